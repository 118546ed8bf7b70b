import {
  type DialogueNode,
  isContentNode,
  isDialogueNode,
  isPerformanceSegmentNode,
  numbered,
  type OPNode,
} from '@engine/types/operation'
import type { FragmentRef } from '@engine/types/scripting'
import { appendedNodeOwner, contentNodeId, MAIN_LIST_SEGMENT_OWNER } from '../operations/content-ids'
import { log } from './log'
import type { RuntimeState } from './state'

/** The list that the run loop plays, and the cursor in it. It is edited in place: the loop knows it by identity. */
export class MainList {
  private list: OPNode[] = []
  private readonly indicesByUUID = new Map<string, number>()
  private cursorIndex = 0
  /** Listeners redraw on every index they get, so during a seek only the latest is kept for them. */
  private heldCursor: number | undefined
  private publishedCursor = 0
  private hasJumped = false
  private transferred: { fragment: FragmentRef; gameList: readonly OPNode[] } | undefined
  private transferRequests = 0

  constructor(private readonly state: RuntimeState) {}

  get nodes(): readonly OPNode[] {
    return this.list
  }

  get cursor(): number {
    return this.cursorIndex
  }

  /** Absent behind the end. */
  get nodeAtCursor(): OPNode | undefined {
    return this.list[this.cursorIndex]
  }

  /** A node moved the cursor itself: nested lists end, and the loop does not advance. */
  get isJumping(): boolean {
    return this.hasJumped
  }

  /** The lines get their content ids from the engine; only segments get theirs here. */
  add(nodes: readonly OPNode[]): void {
    if (this.state.run.isDestroyed) return
    for (const [number, node] of numbered(nodes)) {
      if (isPerformanceSegmentNode(node)) assignContentNodeId(node, MAIN_LIST_SEGMENT_OWNER, number)
      this.list.push(node)
    }
  }

  append(nodes: readonly OPNode[]): void {
    for (const [index, node] of [...nodes].entries()) {
      // Asked first, since a signature is costly.
      if (isContentNode(node)) assignContentNodeId(node, appendedNodeOwner(node.signature), index)
      this.indicesByUUID.set(node.uuid, this.list.length)
      this.list.push(node)
    }
  }

  /** Both ends included. Like the removal by count, it leaves the cursor where it is. */
  removeFromTo(from: number, to: number | 'end'): void {
    const last = to === 'end' ? this.list.length - 1 : to
    if (from < 0 || last < 0) log.error('❌ [脚本系统] 无效的索引', { fromIndex: from, toIndex: last })
    else if (from > last) log.error('❌ [脚本系统] toIndex 必须大于 fromIndex')
    else this.remove(from, last - from + 1, 'toIndex')
  }

  removeByCount(from: number, count: number): void {
    if (from < 0 || count < 0) log.error('❌ [脚本系统] 无效的索引或数量', { fromIndex: from, count })
    else this.remove(from, count, 'remove count')
  }

  indexOfUUID(uuid: string): number {
    // The cache is filled when a run starts, so it lacks what was added since.
    const index = this.indicesByUUID.get(uuid) ?? this.list.findIndex((node) => node.uuid === uuid)
    if (index < 0) log.warn(`⚠️ [脚本系统] 未找到 UUID 为 ${uuid} 的节点`)
    return index
  }

  nearestDialogueBefore(from: number): { index: number; node: DialogueNode | undefined } {
    for (let index = Math.min(from, this.list.length - 1); index >= 0; index--) {
      const node = this.list[index]
      if (isDialogueNode(node)) return { index, node }
    }
    return { index: -1, node: undefined }
  }

  rebuildCache(): void {
    this.indicesByUUID.clear()
    for (const [index, node] of this.list.entries()) this.indicesByUUID.set(node.uuid, index)
  }

  moveTo(index: number): void {
    const { boundary, seekTimes } = this.state
    this.cursorIndex = index
    seekTimes.cursorMoved()
    if (boundary.isOpen) this.heldCursor = index
    else this.publish(index)
  }

  moveSilentlyTo(index: number): void {
    this.cursorIndex = index
  }

  /** Nested lists end after their current node, and the main loop goes on at the index. */
  jumpTo(index: number): void {
    const target = this.list[index]
    if (!target) {
      log.error('❌ [脚本系统] 跳转失败，索引超出范围', { 请求索引: index, 有效范围: `0-${this.list.length - 1}` })
      return
    }
    log.debug('🔀 [脚本系统] 执行跳转', { from: this.cursorIndex, to: index, 目标节点类型: target.type })
    const { narration, decisionVisits } = this.state
    narration.reset()
    // A load need not take the way back again, and would then meet the earlier visits in place of the later ones.
    if (index <= this.cursorIndex) decisionVisits.reset()
    this.moveTo(index)
    this.hasJumped = true
  }

  /** The loop plays the node at the cursor once more. */
  repeatStep(): void {
    this.hasJumped = true
  }

  stepStarted(): void {
    this.hasJumped = false
  }

  stepEnded(): void {
    if (this.hasJumped) log.debug('🔀 [脚本系统] 检测到跳转，保持当前游标位置')
    else this.moveTo(this.cursorIndex + 1)
  }

  publishCursor(): void {
    this.publish(this.cursorIndex)
  }

  /** A restart or a load may end where the list begins, to which nothing has moved the cursor. */
  publishCursorIfUnknown(): void {
    if (!this.transferred && this.cursorIndex !== this.publishedCursor) this.publishCursor()
  }

  publishHeldCursor(): void {
    if (this.heldCursor !== undefined) this.publish(this.heldCursor)
  }

  /** Set while the list is the one call of a fragment that the script was transferred to. */
  get transferredFragment(): FragmentRef | undefined {
    return this.transferred?.fragment
  }

  /** The game's own list, also while a transfer has put it aside. */
  get ownNodes(): readonly OPNode[] {
    return this.transferred?.gameList ?? this.list
  }

  /** Returns whether a newer transfer has been asked for since. */
  requestTransfer(): () => boolean {
    const request = ++this.transferRequests
    return () => request !== this.transferRequests
  }

  transferTo(fragment: FragmentRef, call: OPNode, gameList = this.ownNodes): void {
    this.list = [call]
    this.transferred = { fragment, gameList }
  }

  clear(): void {
    this.list = []
    this.transferred = undefined
    this.cursorIndex = 0
    this.indicesByUUID.clear()
    this.state.narration.reset()
  }

  reset(): void {
    this.clear()
    this.hasJumped = false
    this.heldCursor = undefined
  }

  private publish(index: number): void {
    const { seekTimes, events, boundary, preloader } = this.state
    this.heldCursor = undefined
    this.publishedCursor = index
    seekTimes.measureSync('cursor-publish', () => events.emit('cursorChange', index))
    seekTimes.cursorPublished()
    if (!boundary.isOpen) preloader.preloadNodeResources()
  }

  private remove(from: number, count: number, limitName: string): void {
    const { length } = this.list
    if (from >= length) {
      log.warn('⚠️ [脚本系统] fromIndex 超出范围', { fromIndex: from, 队列长度: length })
      return
    }
    if (from + count > length) log.warn(`${limitName} out of range. Will remove all nodes from fromIndex.`)
    this.list.splice(from, count)
    this.rebuildCache()
  }
}

export function assignContentNodeId(node: OPNode, owner: string, index: number): void {
  if (isContentNode(node)) node.setContentNodeId(contentNodeId(owner, index))
}
