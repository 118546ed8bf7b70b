// Turns the blocks between two segment markers into one operation that plays them on a timeline.
import { createLogger } from '@engine/base/log'
import { getTextFromContent } from '@engine/content/block'
import { presentMembers } from '@engine/content/members'
import { type PerformanceSegmentRange, resolvePerformanceSegments } from '@engine/content/performance/segment'
import { readTrimmed } from '@engine/content/read'
import type { ChapterBlock, ChapterCompileContext, DialogueGroupHolder } from '@engine/types/chapter'
import type { OPNode, PerformanceSegmentCue } from '@engine/types/operation'
import { OPDialogue } from '../../operations/dialogue/dialogue'
import { OPPerformanceEndWait } from '../../performance/end-wait'
import { OPPerformanceSegment } from '../../performance/performance-segment'
import { setOpBlockSource } from '../block'
import type { BlockPack } from '../compile-output'
import { performanceSegmentCrossesControlFlow } from '../control-flow/structures'
import { resolvePerformanceEmptyDialogueMotion } from '../converters/dialogue/timing'
import type { StoryParagraphTexts } from '../converters/paragraph'
import { isSwitchedOff } from '../converters/table'
import type { PortraitPass } from '../speaking/portrait-pass'
import { createNonRollbackAccumulationTracker, type PerformanceAccumulationTracker } from './accumulation'
import { isPerformanceSegmentBackgroundLoop, readPerformanceSegmentDisabledTracks } from './authored-timing'
import type { PerformanceTimingOptions } from './block-timing'
import { resolveLineCameraTags } from './camera-tags'
import { performanceDialogueObjectKeys } from './dialogue-keys'
import {
  applyPerformanceLifetimeFadeIn,
  buildPerformanceLifetimeEndBlock,
  resolvePerformanceLifetimeEnvelope,
} from './lifetime'
import { createParagraphOps, planPerformanceParagraphGroups } from './paragraph-groups'
import {
  isBlockAllowedInBackgroundPerformance,
  isBlockAllowedInPerformanceSegment,
  performancePartOf,
  resolvePerformanceSegmentLane,
} from './segment-rules'
import {
  computePerformanceSegmentTiming,
  type PerformanceSegmentTiming,
  type PerformanceSegmentTimingEntry,
} from './timeline'
import { createPerformanceTimingOptions } from './timing-options'

const log = createLogger('[blocks-to-ops]')

/**
 * The dialogue group and the portrait pass are handed on to the block conversion as the same
 * objects, so members are converted with the caller's running state.
 */
export interface PerformanceSegmentRequest {
  blocks: readonly ChapterBlock[]
  range: PerformanceSegmentRange
  context: ChapterCompileContext | undefined
  dialogueGroup: DialogueGroupHolder
  portraits: PortraitPass
  sourceFragmentId: string | undefined
}

/**
 * Passed in by the caller, so packing can convert members without importing the general block
 * compiler.
 */
export interface PerformanceSegmentHooks {
  convertBlock(
    block: ChapterBlock,
    context: ChapterCompileContext | undefined,
    dialogueGroup: DialogueGroupHolder,
    portraits?: PortraitPass,
  ): OPNode[]
  collectParagraphTexts(
    blocks: readonly ChapterBlock[],
    context: ChapterCompileContext | undefined,
  ): StoryParagraphTexts
  /**
   * Tells whether an operation belongs to the tidying up after a member's time. Packing asks it
   * from the end of the list backwards.
   */
  isWrapUpOp(block: ChapterBlock, node: OPNode): boolean
}

export interface PackedPerformanceSegment extends BlockPack {
  container: OPPerformanceSegment
  endWait: OPPerformanceEndWait | null
  timing: PerformanceSegmentTiming
}

/** The segments that play on a timeline. The blocks of the others play one after another. */
export function resolvePackablePerformanceSegments(blocks: readonly ChapterBlock[]): {
  byStartIndex: Map<number, PerformanceSegmentRange>
} {
  // Keyed by the index of the start marker. A segment that crosses control flow is left out
  // without a warning here.
  const byStartIndex = new Map<number, PerformanceSegmentRange>()
  const { segments, issues } = resolvePerformanceSegments(blocks)
  for (const segment of segments) {
    if (segment.endIndex === null) {
      log.warn(`演出段${segmentLabel(blocks[segment.startIndex])}没有结束标记，按普通指令顺序播放`)
    } else if (!performanceSegmentCrossesControlFlow(blocks, segment)) {
      byStartIndex.set(segment.startIndex, segment)
    }
  }
  // Other issue codes pass without a warning at this place.
  for (const { code, blockId } of issues) {
    if (code === 'orphan-end-marker') log.warn(`孤立的演出结束标记（${blockId}）没有对应的开始标记，已忽略`)
  }
  return { byStartIndex }
}

/** Returns undefined when the range has no end: its blocks then play one after another. */
export function packPerformanceSegment(
  request: PerformanceSegmentRequest,
  hooks: PerformanceSegmentHooks,
): PackedPerformanceSegment | undefined {
  const { blocks, range, sourceFragmentId } = request
  const start = blocks[range.startIndex]
  if (!start || range.endIndex === null) return undefined

  const packing = new SegmentPacking(request, hooks, start)
  const { container, timing } = packing.pack()
  // The segment is traced to its start marker and the wait to the end marker, so each of the two
  // operations leads back to its own block.
  setOpBlockSource(container, sourceFragmentId, start.id)
  const endWait = createEndWait(container, start)
  if (endWait) setOpBlockSource(endWait, sourceFragmentId, range.endBlockId)

  // Both markers count: a start at 3 and an end at 6 consume 4 blocks. The arrays returned below
  // need one entry for each of them.
  const consumed = range.endIndex - range.startIndex + 1
  const everyBlock = <Value>(value: Value) => Array.from({ length: consumed }, () => value)
  const generatedOpOffsets = everyBlock(0)
  // The wait is the second of the returned nodes, so the end marker's generated offset is 1. Its
  // plain offset stays 0 and points to the segment.
  if (endWait) generatedOpOffsets[consumed - 1] = 1
  return {
    container,
    endWait,
    timing,
    nodes: endWait ? [container, endWait] : [container],
    consumed,
    blockOpOffsets: everyBlock(0),
    blockGeneratedOpOffsets: generatedOpOffsets,
    blockParagraphSubIdx: everyBlock(undefined),
    blockPerformanceTime: [0, ...timing.memberStartTimes, timing.duration],
  }
}

function createEndWait(container: OPPerformanceSegment, start: ChapterBlock): OPPerformanceEndWait | null {
  const { id, backgroundLoop } = container.data
  // Reads the loop flag from the finished container. A loop gets no wait even if the author asked
  // for one.
  if (backgroundLoop || start.props?.segmentEndBehavior !== 'waitForClick') return null
  return new OPPerformanceEndWait({ segmentId: id })
}

/** One segment on its way to an operation: each member adds its operations, with the cues that time them. */
class SegmentPacking {
  /**
   * The flat list that the cues' ranges and the camera tags' line index point into. It may only
   * grow at its end; inserting or reordering would make the stored indices wrong.
   */
  private readonly nodes: OPNode[] = []
  private readonly cues: PerformanceSegmentCue[] = []
  /**
   * Cues whose operations are held back until the members have added theirs.
   */
  private readonly cameraTags: { cue: PerformanceSegmentCue; nodes: OPNode[] }[] = []
  private readonly id: string
  private readonly label: string
  private readonly isBackgroundLoop: boolean
  private readonly timingOptions: PerformanceTimingOptions
  private readonly accumulation: PerformanceAccumulationTracker

  constructor(
    private readonly request: PerformanceSegmentRequest,
    private readonly hooks: PerformanceSegmentHooks,
    private readonly start: ChapterBlock,
  ) {
    const { range, sourceFragmentId, context, portraits } = request
    // An empty id falls back too. In fragment 'f', a start marker at index 3 gives
    // "performance-segment:f:3".
    this.id = start.id || `performance-segment:${sourceFragmentId || 'fragment'}:${range.startIndex}`
    this.label = segmentLabel(start)
    this.isBackgroundLoop = isPerformanceSegmentBackgroundLoop(start)
    this.timingOptions = createPerformanceTimingOptions(context?.dataSource, {}, portraits.portraitMotionOff)
    // A new tracker for each segment, so what it learns about copied variables doesn't carry over
    // into the next one.
    this.accumulation = createNonRollbackAccumulationTracker(context)
  }

  pack(): { container: OPPerformanceSegment; timing: PerformanceSegmentTiming } {
    const { blocks, range, context } = this.request
    // Timing receives the whole range, not just the members that will be played.
    const timing = computePerformanceSegmentTiming(blocks, range, this.timingOptions)
    const disabledTracks = readPerformanceSegmentDisabledTracks(this.start)
    const isOnDisabledTrack = (index: number) => {
      const block = blocks[index]
      return block !== undefined && disabledTracks.has(resolvePerformanceSegmentLane(block))
    }
    // Paragraph groups are planned from the played members alone, so a paragraph on a disabled
    // lane can't become part of a page.
    const played = range.memberIndices.filter((index) => !isOnDisabledTrack(index))
    const paragraphs = planPerformanceParagraphGroups(blocks, played, context, this.hooks, this.id)

    for (const entry of timing.entries) {
      const block = blocks[entry.index]
      // The lane is tested first. A disabled member is thus skipped silently, and the accumulation
      // tracker doesn't see it either.
      if (!block || isOnDisabledTrack(entry.index) || !this.isAllowed(block)) continue
      const plan = paragraphs.get(entry.index)
      if (plan) this.addCue(entry, { ...createParagraphOps(plan), paragraph: plan.paragraph })
      else if (entry.kind !== 'paragraph') this.addMember(block, entry)
    }
    // Behind all others, as the players' read records know each line by its place in the list.
    for (const { cue, nodes } of this.cameraTags) cue.bodyRange = this.append(nodes, cue.sourceBlockId)

    // Sorting works on a copy and moves cues only, so their ranges into the node list stay valid.
    // Cues with the same start keep the order in which they were added.
    const container = new OPPerformanceSegment(
      presentMembers({
        id: this.id,
        name: readTrimmed(this.start.props?.name) || undefined,
        duration: timing.duration,
        nodes: this.nodes,
        cues: [...this.cues].sort((one, other) => one.start - other.start),
        forceWatch: this.start.props?.segmentForceWatch === true && !this.isBackgroundLoop,
        backgroundLoop: this.isBackgroundLoop || undefined,
      }),
    )
    return { container, timing }
  }

  /**
   * Checks run from the block's type to its content, and the first that fails gives the warning,
   * so a skipped member is reported once.
   */
  private isAllowed(block: ChapterBlock): boolean {
    const { label } = this
    if (!isBlockAllowedInPerformanceSegment(block)) {
      log.warn(`演出段${label}内不允许的指令 ${block.type} 已跳过`)
      return false
    }
    if (this.isBackgroundLoop && !isBlockAllowedInBackgroundPerformance(block)) {
      log.warn(`后台循环的演出段${label}内不允许的指令 ${block.type} 已跳过`)
      return false
    }
    // A type may name something it would add to, as with a Steam stat; undefined means that it
    // adds to nothing of this kind.
    const accumulated = performancePartOf(block).accumulates?.(block.props ?? {})
    if (accumulated !== undefined) {
      log.warn(`演出段${label}内不允许累加 ${accumulated} ${block.type}，已跳过`)
      return false
    }
    // The tracker goes last and meets the members in the order of the entries, because the answer
    // can depend on earlier ones: after copy = best, the block best = copy + 1 is refused.
    const variable = this.accumulation.check(block)
    if (variable !== null) {
      log.warn(
        `演出段${label}内不允许累加读档不会回滚的变量「${variable}」（跨存档或每次启动重置）${block.type}，已跳过`,
      )
    }
    return variable === null
  }

  private addMember(block: ChapterBlock, entry: PerformanceSegmentTimingEntry): void {
    const nodes = this.convert(block)
    // A member without operations gets no cue, and one that was split is already complete, so
    // neither reaches the lifetime or wrap-up handling.
    if (nodes.length === 0 || this.addSplitCue(block, entry, nodes)) return
    const envelope = entry.lifetime && resolvePerformanceLifetimeEnvelope(block)
    if (envelope) applyPerformanceLifetimeFadeIn(block, nodes, envelope.fadeIn)

    // Only the unbroken run of wrap-up operations at the end is split off. For ShowCharacter,
    // Dialogue, DestroyCharacter, DestroyDialogue the last other index is 1, so the body has 2. If
    // the list holds nothing but wrap-up, -1 + 1 leaves an empty body.
    const bodyLength = nodes.findLastIndex((node) => !this.hooks.isWrapUpOp(block, node)) + 1
    const isLine = entry.kind === 'dialogue'
    // A line's keys come from its body and wrap-up together, so a character it merely removes is
    // claimed as well. Other members use the keys that timing has worked out.
    this.addCue(entry, {
      body: nodes.slice(0, bodyLength),
      wrapUp: nodes.slice(bodyLength),
      objectKeys: isLine ? performanceDialogueObjectKeys(nodes) : entry.objectKeys,
      end: bodyLength < nodes.length ? entry.end - this.exitWithin(block) : entry.end,
    })
    // Must follow addCue, since the tag cues store the line's position in the node list and the
    // line has to be in it by then.
    if (isLine) this.addCameraTags(entry, nodes)
    if (envelope && entry.lifetime?.autoEnd) this.addLifetimeEnd(block, entry, envelope.fadeOut)
  }

  /** Cues of their own, so that they have a place among all others that change the picture during the line. */
  private addCameraTags(entry: PerformanceSegmentTimingEntry, nodes: readonly OPNode[]): void {
    const line = nodes.find((node) => node instanceof OPDialogue)
    if (!line?.data.inlineCameraCues) return
    const { inlineCameraCues: _, ...data } = line.data
    for (const { key, nodes, objectKeys, reachedAt, holdMs } of resolveLineCameraTags(line.data)) {
      // Starts when the text reaches the tag, but no later than the member's end. With a start of
      // 1000 and ten characters at 30 ms it is 1300; after a wait for the player, reachedAt is
      // infinite and the end is used.
      const cue = this.addCue(entry, {
        body: [],
        start: Math.min(entry.end, entry.start + reachedAt),
        kind: 'other',
        objectKeys,
        cameraTag: { key, line: this.nodes.indexOf(line), holdMs },
      })
      // The cue has an empty range for now; pack() gives it the real one once the members are
      // through.
      this.cameraTags.push({ cue, nodes })
    }
    // The line gets a copy of its data without the camera cues, which now live in the cues added
    // above. This has to wait until the loop is over, as the loop's source reads them from the old
    // data.
    line.data = data
  }

  private convert(block: ChapterBlock): OPNode[] {
    const { context, dialogueGroup, portraits } = this.request
    // Returns no operations for a switched-off block, which makes addMember drop it without a
    // warning.
    if (isSwitchedOff(block)) return []
    return this.hooks.convertBlock(block, context, dialogueGroup, portraits)
  }

  /** A speaker who says nothing leaves within the member's time, not after it. */
  private exitWithin(block: ChapterBlock): number {
    if (getTextFromContent(block.content)) return 0
    return resolvePerformanceEmptyDialogueMotion(block, this.timingOptions).exit
  }

  /** What a block does at the two ends of its time are cues of their own, so the wait between them is none. */
  private addSplitCue(block: ChapterBlock, entry: PerformanceSegmentTimingEntry, nodes: readonly OPNode[]): boolean {
    const split = performancePartOf(block).splitCue?.(block.props ?? {}, nodes)
    if (!split) return false
    const { first, last } = split
    const { start, end } = entry
    // For a curtain from 0 to 3000 with fades of 500 and 800, the cues are 0 to 500 and 2200 to
    // 3000. The limits keep both within the member's time if a fade is longer than it.
    this.addCue(entry, { body: [first.node], end: Math.min(end, start + first.durationMs) })
    this.addCue(entry, { body: [last.node], start: Math.max(start, end - last.durationMs) })
    return true
  }

  private addLifetimeEnd(block: ChapterBlock, entry: PerformanceSegmentTimingEntry, fadeOut: number): void {
    const endBlock = buildPerformanceLifetimeEndBlock(block, fadeOut)
    // Takes the member's own id, so the operations that end the effect are traced to the block
    // that started it.
    const body = endBlock ? this.convert({ ...endBlock, id: block.id }) : []
    // The end cue finishes together with the lifetime: 600 with a fade of 150 gives 450 to 600. A
    // fade longer than the member starts with it.
    if (body.length > 0) this.addCue(entry, { body, start: Math.max(entry.start, entry.end - fadeOut) })
  }

  /** What the cue does not say itself is as in the member's entry. */
  private addCue(
    entry: PerformanceSegmentTimingEntry,
    cue: {
      body: OPNode[]
      wrapUp?: OPNode[]
      start?: number
      end?: number
    } & Partial<Pick<PerformanceSegmentCue, 'kind' | 'objectKeys' | 'paragraph' | 'cameraTag'>>,
  ): PerformanceSegmentCue {
    const { wrapUp = [], paragraph, cameraTag } = cue
    // Body and wrap-up are appended one right after the other, so their ranges adjoin. An empty
    // wrap-up would give a range of no length and is left out of the cue.
    const bodyRange = this.append(cue.body, entry.blockId)
    const wrapUpRange = this.append(wrapUp, entry.blockId)
    const added: PerformanceSegmentCue = presentMembers({
      sourceBlockId: entry.blockId,
      start: cue.start ?? entry.start,
      end: cue.end ?? entry.end,
      lane: entry.lane,
      kind: cue.kind ?? entry.kind,
      objectKeys: [...(cue.objectKeys ?? entry.objectKeys)],
      bodyRange,
      wrapUpRange: wrapUp.length > 0 ? wrapUpRange : undefined,
      paragraph,
      cameraTag,
    })
    this.cues.push(added)
    return added
  }

  /**
   * Returns a half-open range: two nodes added to a list of 5 give [5, 7]. An empty block id is
   * recorded as undefined.
   */
  private append(nodes: readonly OPNode[], blockId: string): [from: number, to: number] {
    const from = this.nodes.length
    for (const node of nodes) setOpBlockSource(node, this.request.sourceFragmentId, blockId || undefined)
    this.nodes.push(...nodes)
    return [from, this.nodes.length]
  }
}

/**
 * Falls back from the trimmed name to the id, then to an empty string, so a warning still reads as
 * a sentence when the segment has neither.
 */
function segmentLabel(start: ChapterBlock | undefined): string {
  const name = readTrimmed(start?.props?.name) || start?.id
  return name ? `「${name}」` : ''
}
