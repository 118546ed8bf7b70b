import { isDialogueNode, isPerformanceSegmentNode, type OPNode, OPType } from '@engine/types/operation'
import { DEFAULT_AUTO_MODE_INTERVAL, DEFAULT_SKIP_MODE_INTERVAL } from '@engine/types/scripting'
import { log } from './log'
import type { RuntimeState } from './state'

const SHORTEST_SKIP_INTERVAL_MS = 20

/** Auto and skip mode, of which at most one is on, and the script's lock on auto mode. */
export class PlaybackModes {
  private auto = false
  private skip = false
  private hasSkipped = false
  private autoIntervalMs = DEFAULT_AUTO_MODE_INTERVAL
  private isLocked = false
  private lockAllowsInterrupt = true
  private isSuspended = false

  constructor(private readonly state: RuntimeState) {}

  /** Also while something outside the story suspends it. */
  get isAutoModeOn(): boolean {
    return this.auto
  }

  /** Also while something outside the story suspends it. */
  get isSkipModeOn(): boolean {
    return this.skip
  }

  get autoModeIntervalMs(): number {
    return this.autoIntervalMs
  }

  get isExternalPlaybackSuspended(): boolean {
    return this.isSuspended
  }

  get isScriptLockedAutoMode(): boolean {
    return this.isLocked
  }

  get canInterruptScriptAuto(): boolean {
    return this.lockAllowsInterrupt
  }

  isInSkipMode(): boolean {
    return this.skip && !this.isSuspended
  }

  isInAutoMode(): boolean {
    return this.auto && !this.isSuspended
  }

  shouldBlockUserAutoToggle(): boolean {
    return this.isLocked && !this.lockAllowsInterrupt
  }

  isReadingSkippableText(): boolean {
    const { engine, running } = this.state
    const { node } = running
    const isText = isDialogueNode(node) || node?.type === OPType.OP_ShowParagraph
    return isText && !node.shouldBreakSkipMode(engine)
  }

  directlySetAutoMode(on: boolean, intervalMs = DEFAULT_AUTO_MODE_INTERVAL): void {
    if (on === this.auto) return
    const { events } = this.state
    this.auto = on
    this.skip = false
    if (on) this.autoIntervalMs = intervalMs
    events.emit('autoMode', this.isInAutoMode())
    if (!on) return
    events.emit('skipMode', false)
    events.emit('autoModeInterval', intervalMs)
  }

  directlySetSkipMode(on: boolean, intervalMs = DEFAULT_SKIP_MODE_INTERVAL): void {
    if (on === this.skip) return
    const { events, running } = this.state
    this.skip = on
    this.hasSkipped = false
    this.auto = false
    events.emit('skipMode', this.isInSkipMode())
    if (on) {
      events.emit('autoMode', false)
      events.emit('skipModeInterval', Math.max(intervalMs || 0, SHORTEST_SKIP_INTERVAL_MS))
    } else if (running.node) {
      this.resumeLockedAutoMode(running.node)
    }
  }

  breakSkipMode(): void {
    this.directlySetSkipMode(false)
    this.state.events.emit('breakSkipMode', undefined)
    log.debug('🛑 [脚本系统] 快进模式已中断')
  }

  breakAutoMode(): void {
    this.directlySetAutoMode(false)
    this.state.events.emit('breakAutoMode', undefined)
    log.debug('🛑 [脚本系统] 自动模式已中断')
  }

  /** The player's switch: the running node may refuse it. */
  setSkipMode(on: boolean, intervalMs = DEFAULT_SKIP_MODE_INTERVAL): void {
    const { engine, running, activePerformance } = this.state
    const node = running.node
    log.debug('⏭️ [脚本系统] 设置快进模式', { on, intervalMs, 当前节点: node?.type })
    if (!on) {
      this.directlySetSkipMode(false)
    } else if (node && !node.shouldBreakSkipMode(engine)) {
      log.debug(`✅ [脚本系统] 快进模式已启用，间隔: ${intervalMs}ms`)
      this.directlySetSkipMode(true, intervalMs)
    } else {
      log.warn('⚠️ [脚本系统] 当前节点不允许快进，中断快进模式')
      if (activePerformance.isInputLocked || isPerformanceSegmentNode(node)) this.directlySetSkipMode(false)
      else this.breakSkipMode()
    }
  }

  /** The player's switch: the running node may refuse to turn it on, the script's lock to turn it off. */
  setAutoMode(on: boolean, intervalMs = DEFAULT_AUTO_MODE_INTERVAL): void {
    const node = this.state.running.node
    log.debug('🚗 [脚本系统] 设置自动模式', { on, intervalMs, 当前节点: node?.type })
    if (!on) {
      if (this.shouldBlockUserAutoToggle()) log.warn('⚠️ [脚本系统] 剧本锁定自动模式中,拒绝关闭 auto 的外部请求')
      else this.directlySetAutoMode(false)
    } else if (node && !node.shouldBreakAutoMode(this.state.engine)) {
      log.debug(`✅ [脚本系统] 自动模式已启用，间隔: ${intervalMs}ms`)
      this.directlySetAutoMode(true, intervalMs)
    } else {
      log.warn('⚠️ [脚本系统] 当前节点不允许自动播放，中断自动模式')
      this.breakAutoMode()
    }
  }

  /** Ends auto mode before a node that demands attention. */
  settleAutoMode(next: OPNode): void {
    if (this.auto && next.shouldBreakAutoMode(this.state.engine)) this.breakAutoMode()
  }

  /** Ends skip mode before a node that demands attention; returns whether the node is skipped. */
  settleSkipMode(next: OPNode): boolean {
    const { engine } = this.state
    if (this.skip && next.shouldBreakSkipMode(engine)) {
      if (isPerformanceSegmentNode(next)) this.directlySetSkipMode(false)
      else this.breakSkipMode()
    }
    return this.isInSkipMode() && next.isSkippable(engine)
  }

  /** To be called before a node is skipped. Returns whether it is the first since skip mode came on. */
  beginSkipping(): boolean {
    const isFirst = !this.hasSkipped
    this.hasSkipped = true
    return isFirst
  }

  setExternalPlaybackSuspended(suspended: boolean): void {
    if (suspended === this.isSuspended) return
    const { events } = this.state
    this.isSuspended = suspended
    events.emit('autoMode', this.isInAutoMode())
    events.emit('skipMode', this.isInSkipMode())
    events.emit('external-playback-suspended', suspended)
  }

  setScriptLockedAutoMode(locked: boolean, allowInterrupt: boolean): void {
    this.isLocked = locked
    this.lockAllowsInterrupt = allowInterrupt
  }

  /** A replay only notes the script's lock; auto mode itself goes on when the seek has ended. */
  alignAutoModeWithScriptLock(): void {
    if (this.isLocked) this.directlySetAutoMode(true)
  }

  /**
   * Under a lock that allows no interruption the text views ignore the player's presses, so with both modes off the
   * story would stand for good. That happens after a choice, and when skipping ends inside the locked stretch.
   */
  resumeLockedAutoMode(node: OPNode): void {
    if (!this.shouldBlockUserAutoToggle() || this.skip || this.state.run.isStopRequested) return
    if (!node.shouldBreakAutoMode(this.state.engine)) this.directlySetAutoMode(true)
  }

  /** For another story. The interval is the player's, and a suspension ends only where it began. */
  reset(): void {
    this.auto = false
    this.skip = false
    this.setScriptLockedAutoMode(false, true)
  }
}
