import { isPerformanceSegmentNode, type OPNode } from '@engine/types/operation'
import { DEFAULT_AUTO_MODE_INTERVAL, DEFAULT_SKIP_MODE_INTERVAL } from '@engine/types/scripting'
import { log } from './log'
import type { RuntimeState } from './state'

const SHORTEST_SKIP_INTERVAL_MS = 20

export function isInSkipMode(state: RuntimeState): boolean {
  return state.skipMode && !state.externalPlaybackSuspended
}

export function isInAutoMode(state: RuntimeState): boolean {
  return state.autoMode && !state.externalPlaybackSuspended
}

export function shouldBlockUserAutoToggle(state: RuntimeState): boolean {
  return state.scriptLockedAutoMode && !state.scriptAllowInterrupt
}

export function directlySetAutoMode(state: RuntimeState, on: boolean, intervalMs = DEFAULT_AUTO_MODE_INTERVAL): void {
  if (on === state.autoMode) return
  state.autoMode = on
  state.skipMode = false
  if (on) state.autoModeIntervalMs = intervalMs
  state.events.emit('autoMode', isInAutoMode(state))
  if (!on) return
  state.events.emit('skipMode', false)
  state.events.emit('autoModeInterval', intervalMs)
}

export function directlySetSkipMode(state: RuntimeState, on: boolean, intervalMs = DEFAULT_SKIP_MODE_INTERVAL): void {
  if (on === state.skipMode) return
  state.skipMode = on
  state.autoMode = false
  state.events.emit('skipMode', isInSkipMode(state))
  if (on) {
    state.events.emit('autoMode', false)
    state.events.emit('skipModeInterval', Math.max(intervalMs || 0, SHORTEST_SKIP_INTERVAL_MS))
  } else if (state.running) {
    resumeLockedAutoMode(state, state.running.node)
  }
}

export function breakSkipMode(state: RuntimeState): void {
  directlySetSkipMode(state, false)
  state.events.emit('breakSkipMode', undefined)
  log.debug('🛑 [脚本系统] 快进模式已中断')
}

export function breakAutoMode(state: RuntimeState): void {
  directlySetAutoMode(state, false)
  state.events.emit('breakAutoMode', undefined)
  log.debug('🛑 [脚本系统] 自动模式已中断')
}

/** The player's switch: the running node may refuse it. */
export function setSkipMode(state: RuntimeState, on: boolean, intervalMs = DEFAULT_SKIP_MODE_INTERVAL): void {
  const node = state.running?.node
  log.debug('⏭️ [脚本系统] 设置快进模式', { on, intervalMs, 当前节点: node?.type })
  if (!on) {
    directlySetSkipMode(state, false)
  } else if (node && !node.shouldBreakSkipMode(state.engine)) {
    log.debug(`✅ [脚本系统] 快进模式已启用，间隔: ${intervalMs}ms`)
    directlySetSkipMode(state, true, intervalMs)
  } else {
    log.warn('⚠️ [脚本系统] 当前节点不允许快进，中断快进模式')
    if (state.performanceInputLockCount > 0 || isPerformanceSegmentNode(node)) directlySetSkipMode(state, false)
    else breakSkipMode(state)
  }
}

/** The player's switch: the running node may refuse to turn it on, the script's lock to turn it off. */
export function setAutoMode(state: RuntimeState, on: boolean, intervalMs = DEFAULT_AUTO_MODE_INTERVAL): void {
  const node = state.running?.node
  log.debug('🚗 [脚本系统] 设置自动模式', { on, intervalMs, 当前节点: node?.type })
  if (!on) {
    if (shouldBlockUserAutoToggle(state)) log.warn('⚠️ [脚本系统] 剧本锁定自动模式中,拒绝关闭 auto 的外部请求')
    else directlySetAutoMode(state, false)
  } else if (node && !node.shouldBreakAutoMode(state.engine)) {
    log.debug(`✅ [脚本系统] 自动模式已启用，间隔: ${intervalMs}ms`)
    directlySetAutoMode(state, true, intervalMs)
  } else {
    log.warn('⚠️ [脚本系统] 当前节点不允许自动播放，中断自动模式')
    breakAutoMode(state)
  }
}

export function setExternalPlaybackSuspended(state: RuntimeState, suspended: boolean): void {
  if (suspended === state.externalPlaybackSuspended) return
  state.externalPlaybackSuspended = suspended
  state.events.emit('autoMode', isInAutoMode(state))
  state.events.emit('skipMode', isInSkipMode(state))
  state.events.emit('external-playback-suspended', suspended)
}

export function setScriptLockedAutoMode(state: RuntimeState, locked: boolean, allowInterrupt: boolean): void {
  state.scriptLockedAutoMode = locked
  state.scriptAllowInterrupt = allowInterrupt
}

/** A replay only notes the script's lock; auto mode itself goes on when the seek has ended. */
export function alignAutoModeWithScriptLock(state: RuntimeState): void {
  if (state.scriptLockedAutoMode) directlySetAutoMode(state, true)
}

/**
 * Under a lock that allows no interruption the text views ignore the player's presses, so with both modes off the
 * story would stand for good. That happens after a choice, and when skipping ends inside the locked stretch.
 */
export function resumeLockedAutoMode(state: RuntimeState, node: OPNode): void {
  if (!shouldBlockUserAutoToggle(state) || state.skipMode || state.isStopRequested) return
  if (!node.shouldBreakAutoMode(state.engine)) directlySetAutoMode(state, true)
}
