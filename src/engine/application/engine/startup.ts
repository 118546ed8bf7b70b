import { createLogger } from '@engine/base/log'
import { yieldToEventLoop } from '@engine/base/signals'
import { assertSavedPlaceExists } from '@engine/scripting/runtime/restore/saved-place'
import type { ArchiveRecord } from '@engine/types/archive'
import type { QEVEngine } from '@engine/types/engine'
import type { OPNode } from '@engine/types/operation'
import type { ScriptRunOptions } from '@engine/types/scripting'
import type { UIObject } from '@engine/types/ui'
import type { PartRegistry } from './engine-parts'

const log = createLogger('[Game Start]')

const WHOLE_NUMBER = /^-?\d+$/

/** One step of the start-up chain, such as a splash screen or the script itself. */
class QEVGameStage {
  private nextStage?: QEVGameStage

  constructor(private readonly stageResolver: () => Promise<void>) {}

  /** The link is read only after this stage has ended, so a stage appended meanwhile is still reached. */
  async runStage(): Promise<void> {
    await this.stageResolver()
    await this.nextStage?.runStage()
  }

  findTailStage(): QEVGameStage {
    return this.nextStage?.findTailStage() ?? this
  }

  appendStageToTail(stage: QEVGameStage): QEVGameStage {
    return this.findTailStage().setNextStage(stage)
  }

  setNextStage(stage: QEVGameStage): QEVGameStage {
    this.nextStage = stage
    return stage
  }
}

/** The way from an initialised engine to its first script run: a save named in the address, or the opening screens. */
export class Startup {
  private firstStage?: QEVGameStage
  private restored: ArchiveRecord | null = null

  constructor(
    private readonly engine: QEVEngine,
    private readonly parts: PartRegistry,
    private readonly onNewGame: () => Promise<void>,
  ) {}

  async prepare(onRestored?: (archive: ArchiveRecord | null) => void, firstUI?: UIObject, secondUI?: UIObject) {
    this.restored = null
    const takeFlag = this.engine.isPreviewEngine ? () => null : takePageFlag
    const archiveId = takeFlag('archiveID')
    const restartsFromMenu = takeFlag('restartFromMenu') !== null
    if (archiveId) return this.restore(archiveId, onRestored)
    if (firstUI && !restartsFromMenu) this.appendStageUI(firstUI)
    if (secondUI) this.appendStageUI(secondUI)
    onRestored?.(null)
  }

  async run(nodes: readonly OPNode[], startIndex: number, options: ScriptRunOptions): Promise<void> {
    const { restored } = this
    this.restored = null
    const resumesSave = !options.seekPurpose && restored?.cursorIndex === startIndex
    const seekPurpose = resumesSave ? 'archive-restore' : options.seekPurpose
    let hasArrived = false
    async function onTargetReached() {
      options.onTargetReached?.()
      // As in a load: a schedule looks for its next chapter only now.
      await yieldToEventLoop()
      hasArrived = true
    }
    const head = this.appendStage(
      new QEVGameStage(async () => {
        log.debug('Starting new game...')
        this.parts.get('ScriptingSystem').clearNodes().addOPNode(nodes)
        try {
          // The story was still on its way when the save was applied.
          if (restored) await assertSavedPlaceExists(this.engine, nodes, restored)
          if (seekPurpose !== 'archive-restore') await this.onNewGame()
          await this.engine.start(startIndex, { ...options, seekPurpose, onTargetReached })
        } catch (error) {
          if (!restored || hasArrived || this.engine.isDestroyed()) throw error
          log.error('The archived game does not fit the story.', error)
          reportUnloadable(restored.id)
          await this.engine.reload(nodes, 0, { hard: true })
        }
      }),
    )
    await head.runStage()
  }

  private async restore(archiveId: string, onRestored?: (archive: ArchiveRecord | null) => void): Promise<void> {
    if (!WHOLE_NUMBER.test(archiveId)) return
    log.debug('Loading archived game...')
    const archive = await this.restoreUnlessUnreadable(Number(archiveId))
    this.restored = archive
    onRestored?.(archive)
    if (!archive) reportUnloadable(archiveId)
  }

  /** A save that fails half applied still fails the start: a new game would inherit a part of it. */
  private async restoreUnlessUnreadable(id: number): Promise<ArchiveRecord | null> {
    let isUntouched = true
    try {
      return await this.parts.get('ArchiveSystem').restoreArchiveData(id, () => {
        isUntouched = false
      })
    } catch (error) {
      if (!isUntouched || this.engine.isDestroyed()) throw error
      log.error('The archived game cannot be read.', error)
      return null
    }
  }

  /** Returns the head of the chain. */
  private appendStage(stage: QEVGameStage): QEVGameStage {
    this.firstStage?.appendStageToTail(stage)
    this.firstStage ??= stage
    return this.firstStage
  }

  private appendStageUI(ui: UIObject): void {
    const show = () =>
      new Promise<void>((stageResolver, reject) => {
        const options = { size: '(100%, 100%)', position: '(center,center)', interactable: true, stageResolver }
        this.parts.get('UISystem').openStageUI(ui, options).catch(reject)
      })
    this.appendStage(new QEVGameStage(show))
  }
}

function reportUnloadable(archiveId: string | number): void {
  alert(`Unable to load archived: ${archiveId}.save`)
}

/** Reads a flag of the page address and removes it there, so that reloading the page does not repeat it. */
function takePageFlag(name: 'archiveID' | 'restartFromMenu'): string | null {
  if (typeof location === 'undefined') return null
  const address = new URL(location.href)
  const value = address.searchParams.get(name)
  if (value === null) return null
  address.searchParams.delete(name)
  history.replaceState(history.state, document.title, address)
  return value
}
