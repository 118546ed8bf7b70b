import { type EngineSDKContext, INTERNAL_SYSTEM_SLOT } from '@qev-studio/sdk'

const SLOT = INTERNAL_SYSTEM_SLOT.Toolbar

/** Keeps the Toolbar slot open or closed for the life of an engine, with one slot call under way at a time. */
export class ToolbarKeeper {
  private wantOpen = false
  /** What the last finished call brought about; undefined while the slot's state is unknown. */
  private appliedOpen?: boolean
  private syncing = false
  private requestSeq = 0
  private runSeq = 0

  constructor(private readonly context: EngineSDKContext) {}

  start(): void {
    // Loading a save closes every screen before it starts a run, so this is what brings the toolbar back.
    this.context.subscribe('runtime:started', () => {
      this.runSeq++
      this.appliedOpen = undefined
      this.refreshToolbarState()
    })
    this.context.subscribe('dialogue:changed', () => {
      if (this.isToolbarBoundToScreen()) this.refreshToolbarState()
    })
    this.context.settings.subscribe('showToolbar', () => this.refreshToolbarState())
    this.refreshToolbarState()
  }

  /** A document follows the dialogue box by itself. An extension's screen has to be opened and closed with it. */
  private isToolbarBoundToScreen(): boolean {
    const binding = this.context.system.getBinding(SLOT)
    return binding !== undefined && !binding.startsWith('ui:')
  }

  private refreshToolbarState(): void {
    const { settings, dialogue } = this.context
    const isSwitchedOn = Boolean(settings.get('showToolbar') ?? true)
    this.wantOpen = isSwitchedOn && (!this.isToolbarBoundToScreen() || dialogue.line() !== null)
    this.requestSeq++
    void this.syncToolbarSlot()
  }

  /** Never rejects. A failure that no newer request has overtaken is left for the next trigger to retry. */
  private async syncToolbarSlot(): Promise<void> {
    if (this.syncing) return
    this.syncing = true
    const { system } = this.context
    while (this.appliedOpen !== this.wantOpen) {
      const { wantOpen: target, requestSeq, runSeq } = this
      try {
        await (target ? system.invoke(SLOT, undefined, { modal: false }) : system.close(SLOT))
        if (runSeq === this.runSeq) this.appliedOpen = target
      } catch (error) {
        if (requestSeq !== this.requestSeq) continue
        console.warn(target ? '[toolbar] 工具栏系统槽位打开失败' : '[toolbar] 工具栏系统槽位关闭失败', error)
        break
      }
    }
    this.syncing = false
  }
}
