import { isKeptByControl } from '@engine/application/input/page-input'
import { onAbort } from '@engine/base/signals'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { BuiltinInputAction } from '@engine/types/input'
import { UI_CONTAINER_ID_ATTRIBUTE, UI_MODAL_ID_ATTRIBUTE } from '@engine/types/ui'
import { log } from './log'
import type { RuntimeState } from './state'

const MODAL_SELECTOR = `[${UI_MODAL_ID_ATTRIBUTE}]`
const MODE_ACTIONS = [BuiltinInputAction.Skip, BuiltinInputAction.AutoToggle]
const SCREEN_SELECTOR = `${MODAL_SELECTOR}, [${UI_CONTAINER_ID_ATTRIBUTE}]`

/**
 * The screens from which the player has switched the present mode on. The press that leaves such a screen, or a menu
 * below it, must not undo what has just been chosen there.
 */
class ModeOrigin {
  private pressed: Element | undefined
  private screens: readonly Element[] = []

  constructor(private readonly root: Element) {}

  notePress(event: Event): void {
    this.pressed = screenOf(event)
  }

  /** A mode that a key switches on comes from no screen. */
  forgetPress(): void {
    this.pressed = undefined
  }

  noteStart(isUnderModal: boolean): void {
    // A key that presses a button of a modal screen does not get as far as the root.
    const modals = isUnderModal ? this.root.querySelectorAll(MODAL_SELECTOR) : []
    this.screens = [...modals, ...(this.pressed ? [this.pressed] : [])]
  }

  includes(event: Event): boolean {
    const screen = screenOf(event)
    return screen !== undefined && this.screens.includes(screen)
  }
}

function screenOf(event: Event): Element | undefined {
  return event
    .composedPath()
    .find((target): target is Element => target instanceof Element && target.matches(SCREEN_SELECTOR))
}

/**
 * The keys and presses that switch auto and skip mode, and the window's loss of focus, which ends them. A preview engine
 * shares the page with the game and must not answer its keys.
 */
export class ModeInput {
  /** Aborting it takes the key and mouse handlers off the root element. */
  private binding: AbortController | undefined
  private endsModesOnBlur = true
  private blurListener: (() => void) | undefined

  constructor(private readonly state: RuntimeState) {}

  get isBlurAutoDisableEnabled(): boolean {
    return this.endsModesOnBlur
  }

  start(): void {
    log.debug(() => [
      '🔧 [脚本系统] 键绑定配置已加载:',
      {
        skip: this.device.getActiveKeysForAction(BuiltinInputAction.Skip),
        auto: this.device.getActiveKeysForAction(BuiltinInputAction.AutoToggle),
      },
    ])
    if (!this.takesInput) return
    this.binding ??= new AbortController()
    this.bindEventListeners()
    this.setBlurAutoDisable(true)
  }

  stop(): void {
    this.binding?.abort()
    this.binding = undefined
    this.removeBlurListener()
  }

  /** Listening on the root keeps out what happens elsewhere on the page: keys arrive only while focus is inside. */
  bindEventListeners(): void {
    if (!this.binding) return
    this.binding.abort()
    this.binding = new AbortController()

    const { engine, events } = this.state
    const root = engine.findRootContainerElement()
    if (!root) return
    const { signal } = this.binding
    const options = { signal }
    const origin = new ModeOrigin(root)
    for (const mode of ['autoMode', 'skipMode'] as const) {
      events.on(mode, { key: origin, callback: (isOn) => isOn && origin.noteStart(this.isUnderModal) })
      onAbort(signal, () => events.off(mode, origin))
    }
    log.debug(`📌 [脚本系统] 绑定事件监听器到容器: ${root.id || root.tagName}`)
    root.addEventListener('keydown', (event) => this.onKeyDown(event, origin), options)
    root.addEventListener('keyup', (event) => this.onKeyUp(event), options)
    root.addEventListener('mousedown', (event) => this.onMouseDown(event, origin), options)
  }

  setBlurAutoDisable(enabled: boolean): void {
    const wantsListener = enabled && this.takesInput
    if (enabled === this.endsModesOnBlur && wantsListener === (this.blurListener !== undefined)) return
    this.endsModesOnBlur = enabled
    this.removeBlurListener()
    if (wantsListener) {
      this.blurListener = () => this.onBlur()
      window.addEventListener('blur', this.blurListener)
      log.debug('🔧 [脚本系统] 窗口失焦自动关闭模式事件监听器已添加')
    }
    log.debug(enabled ? '🔧 [脚本系统] 窗口失焦自动关闭模式已启用' : '🔧 [脚本系统] 窗口失焦自动关闭模式已禁用')
  }

  private get takesInput(): boolean {
    return typeof window !== 'undefined' && !this.state.engine.isPreviewEngine
  }

  private get device() {
    return this.state.engine.getSubSystem(QEVEngineSubSystem.DeviceInputSystem)
  }

  private get isUnderModal(): boolean {
    return this.device.getCurrentChannel() === 'modal'
  }

  private onMouseDown(event: MouseEvent, origin: ModeOrigin): void {
    origin.notePress(event)
    // Else a press on the toolbar's auto button would end the mode, and its click would start it again.
    if (!isKeptByControl(event) && !origin.includes(event)) this.interruptModes()
  }

  private onKeyDown(event: KeyboardEvent, origin: ModeOrigin): void {
    // Any key ends a mode, so the repeats of a held key would switch it on and off.
    if (event.repeat) this.onSkipKeyHeld(event, origin)
    if (event.repeat || isKeptByControl(event)) return
    if (this.isUnderModal && origin.includes(event)) return
    const { modes } = this.state
    const { key } = event
    const isReading = !this.isUnderModal
    if (isReading && MODE_ACTIONS.some((action) => this.isKeyOf(action, key))) origin.forgetPress()

    if (modes.isSkipModeOn) modes.directlySetSkipMode(false)
    else if (isReading && this.isKeyOf(BuiltinInputAction.Skip, key) && !modes.shouldBlockUserAutoToggle()) {
      modes.setSkipMode(true)
    }

    if (modes.isAutoModeOn) this.interruptAutoMode()
    else if (isReading && this.isKeyOf(BuiltinInputAction.AutoToggle, key)) modes.setAutoMode(true)
  }

  /**
   * The skip key may have been held since before a choice, at which skipping ended. Unlike a press, this asks nothing of
   * a text that may not be skipped: each refusal turns the page, and a held key would race through the story.
   */
  private onSkipKeyHeld(event: KeyboardEvent, origin: ModeOrigin): void {
    const { modes } = this.state
    if (this.isUnderModal || isKeptByControl(event) || !this.isKeyOf(BuiltinInputAction.Skip, event.key)) return
    if (modes.isSkipModeOn || modes.isAutoModeOn || modes.shouldBlockUserAutoToggle()) return
    if (!modes.isReadingSkippableText()) return
    origin.forgetPress()
    modes.directlySetSkipMode(true)
  }

  private onKeyUp({ key }: KeyboardEvent): void {
    const { modes } = this.state
    if (modes.isSkipModeOn && this.isKeyOf(BuiltinInputAction.Skip, key)) modes.directlySetSkipMode(false)
  }

  private isKeyOf(action: BuiltinInputAction, key: string): boolean {
    return this.device.getActiveKeysForAction(action).includes(key)
  }

  private onBlur(): void {
    const { modes } = this.state
    if (modes.isAutoModeOn && !modes.shouldBlockUserAutoToggle()) {
      log.debug('⚠️ [脚本系统] 窗口失去焦点，关闭自动模式')
    }
    if (modes.isSkipModeOn) log.debug('⚠️ [脚本系统] 窗口失去焦点，关闭快进模式')
    this.interruptModes()
  }

  private interruptModes(): void {
    this.interruptAutoMode()
    this.state.modes.directlySetSkipMode(false)
  }

  private interruptAutoMode(): void {
    const { modes } = this.state
    if (!modes.shouldBlockUserAutoToggle()) modes.directlySetAutoMode(false)
  }

  private removeBlurListener(): void {
    if (!this.blurListener) return
    window.removeEventListener('blur', this.blurListener)
    this.blurListener = undefined
    log.debug('🔧 [脚本系统] 窗口失焦自动关闭模式事件监听器已移除')
  }
}
