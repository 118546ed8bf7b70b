import { isKeptByControl } from '@engine/application/input/page-input'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { BuiltinInputAction } from '@engine/types/input'
import { log } from './log'
import { directlySetAutoMode, directlySetSkipMode, setAutoMode, setSkipMode, shouldBlockUserAutoToggle } from './modes'
import type { RuntimeState } from './state'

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
  const options = { signal: state.inputBinding.signal }
  log.debug(`📌 [脚本系统] 绑定事件监听器到容器: ${root.id || root.tagName}`)
  root.addEventListener('keydown', (event) => onKeyDown(state, event), options)
  root.addEventListener('keyup', (event) => onKeyUp(state, event), options)
  root.addEventListener('mousedown', (event) => onMouseDown(state, event), options)
}

function onMouseDown(state: RuntimeState, event: MouseEvent): void {
  // Else a press on the toolbar's auto button would end the mode, and its click would start it again.
  if (!isKeptByControl(event)) interruptModes(state)
}

function onKeyDown(state: RuntimeState, event: KeyboardEvent): void {
  // Any key ends a mode, so the repeats of a held key would switch it on and off.
  if (event.repeat || isKeptByControl(event)) return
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
