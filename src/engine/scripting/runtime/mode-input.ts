import { isKeptByControl } from '@engine/application/input/page-input'
import { onAbort } from '@engine/base/signals'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { BuiltinInputAction } from '@engine/types/input'
import { UI_CONTAINER_ID_ATTRIBUTE, UI_MODAL_ID_ATTRIBUTE } from '@engine/types/ui'
import { log } from './log'
import { directlySetAutoMode, directlySetSkipMode, setAutoMode, setSkipMode, shouldBlockUserAutoToggle } from './modes'
import type { RuntimeState } from './state'

const MODAL_SELECTOR = `[${UI_MODAL_ID_ATTRIBUTE}]`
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

/** A preview engine shares the page with the game and must not answer its keys. */
function takesInput({ engine }: RuntimeState): boolean {
  return typeof window !== 'undefined' && !engine.isPreviewEngine
}

function deviceInput({ engine }: RuntimeState) {
  return engine.getSubSystem(QEVEngineSubSystem.DeviceInputSystem)
}

export function startModeInput(state: RuntimeState): void {
  log.debug(() => [
    '🔧 [脚本系统] 键绑定配置已加载:',
    {
      skip: deviceInput(state).getActiveKeysForAction(BuiltinInputAction.Skip),
      auto: deviceInput(state).getActiveKeysForAction(BuiltinInputAction.AutoToggle),
    },
  ])
  if (!takesInput(state)) return
  state.inputBinding ??= new AbortController()
  bindEventListeners(state)
  setBlurAutoDisable(state, true)
}

export function stopModeInput(state: RuntimeState): void {
  state.inputBinding?.abort()
  state.inputBinding = undefined
  removeBlurListener(state)
}

/** Listening on the root keeps out what happens elsewhere on the page: keys arrive only while focus is inside. */
export function bindEventListeners(state: RuntimeState): void {
  if (!state.inputBinding) return
  state.inputBinding.abort()
  state.inputBinding = new AbortController()

  const root = state.engine.findRootContainerElement()
  if (!root) return
  const { signal } = state.inputBinding
  const options = { signal }
  const origin = new ModeOrigin(root)
  for (const mode of ['autoMode', 'skipMode'] as const) {
    state.events.on(mode, { key: origin, callback: (isOn) => isOn && origin.noteStart(isUnderModal(state)) })
    onAbort(signal, () => state.events.off(mode, origin))
  }
  log.debug(`📌 [脚本系统] 绑定事件监听器到容器: ${root.id || root.tagName}`)
  root.addEventListener('keydown', (event) => onKeyDown(state, event, origin), options)
  root.addEventListener('keyup', (event) => onKeyUp(state, event), options)
  root.addEventListener('mousedown', (event) => onMouseDown(state, event, origin), options)
}

function isUnderModal(state: RuntimeState): boolean {
  return deviceInput(state).getCurrentChannel() === 'modal'
}

function onMouseDown(state: RuntimeState, event: MouseEvent, origin: ModeOrigin): void {
  origin.notePress(event)
  // Else a press on the toolbar's auto button would end the mode, and its click would start it again.
  if (!isKeptByControl(event) && !origin.includes(event)) interruptModes(state)
}

function onKeyDown(state: RuntimeState, event: KeyboardEvent, origin: ModeOrigin): void {
  // Any key ends a mode, so the repeats of a held key would switch it on and off.
  if (event.repeat || isKeptByControl(event)) return
  if (isUnderModal(state) && origin.includes(event)) return
  const { key } = event
  const channel = deviceInput(state).getCurrentChannel()
  const isReading = channel === 'dialogue' || channel === 'paragraph'

  if (state.skipMode) directlySetSkipMode(state, false)
  else if (isReading && isKeyOf(state, BuiltinInputAction.Skip, key) && !shouldBlockUserAutoToggle(state)) {
    setSkipMode(state, true)
  }

  if (state.autoMode) interruptAutoMode(state)
  else if (isReading && isKeyOf(state, BuiltinInputAction.AutoToggle, key)) setAutoMode(state, true)
}

function onKeyUp(state: RuntimeState, { key }: KeyboardEvent): void {
  if (state.skipMode && isKeyOf(state, BuiltinInputAction.Skip, key)) directlySetSkipMode(state, false)
}

function isKeyOf(state: RuntimeState, action: BuiltinInputAction, key: string): boolean {
  return deviceInput(state).getActiveKeysForAction(action).includes(key)
}

function interruptAutoMode(state: RuntimeState): void {
  if (!shouldBlockUserAutoToggle(state)) directlySetAutoMode(state, false)
}

function interruptModes(state: RuntimeState): void {
  interruptAutoMode(state)
  directlySetSkipMode(state, false)
}

export function setBlurAutoDisable(state: RuntimeState, enabled: boolean): void {
  const wantsListener = enabled && takesInput(state)
  if (enabled === state.blurAutoDisableEnabled && wantsListener === (state.blurEventListener !== undefined)) return
  state.blurAutoDisableEnabled = enabled
  removeBlurListener(state)
  if (wantsListener) {
    state.blurEventListener = () => onBlur(state)
    window.addEventListener('blur', state.blurEventListener)
    log.debug('🔧 [脚本系统] 窗口失焦自动关闭模式事件监听器已添加')
  }
  log.debug(enabled ? '🔧 [脚本系统] 窗口失焦自动关闭模式已启用' : '🔧 [脚本系统] 窗口失焦自动关闭模式已禁用')
}

function removeBlurListener(state: RuntimeState): void {
  if (!state.blurEventListener) return
  window.removeEventListener('blur', state.blurEventListener)
  state.blurEventListener = undefined
  log.debug('🔧 [脚本系统] 窗口失焦自动关闭模式事件监听器已移除')
}

function onBlur(state: RuntimeState): void {
  if (state.autoMode && !shouldBlockUserAutoToggle(state)) log.debug('⚠️ [脚本系统] 窗口失去焦点，关闭自动模式')
  if (state.skipMode) log.debug('⚠️ [脚本系统] 窗口失去焦点，关闭快进模式')
  interruptModes(state)
}
