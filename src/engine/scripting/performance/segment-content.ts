import { unlessFailing } from '@engine/base/errors'
import { nonNegativeNumberOr } from '@engine/base/numbers'
import { sha256Hash } from '@engine/base/sha256'
import { distinctBy } from '@engine/content/members'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import {
  isContentNode,
  numbered,
  type OPNode,
  type PerformanceCameraTag,
  type PerformanceSegmentData,
  type PreloadResource,
} from '@engine/types/operation'
import { ParseMode, type TypewriterCamera } from '@engine/types/text-reveal'
import { dialogueContentParser } from '@engine/ui/text/markup'
import { segmentChildNodeId } from '../operations/content-ids'
import { OPDialogue } from '../operations/dialogue/dialogue'
import { OPShowParagraph } from '../operations/dialogue/show-paragraph'
import { OPShowFloatingText } from '../operations/effect/show-floating-text'
import { resourceKey } from '../preload/resources'
import { log } from './log'
import { type PerformanceChildPolicy, preparePerformanceChildOp } from './planning/child-policy'
import { classifyPerformanceChild, performanceTextStateAfter } from './planning/child-traits'
import { type PerformanceCuePlan, planPerformanceSegmentCues } from './planning/cue-plan'

const EMPTY_CHILD: PerformanceChildPolicy = { execution: 'skip', reason: '空的子指令' }

/**
 * A segment's operations and cues, and how each operation may run inside it. Every start chapter compiles at boot, so
 * all but the policies is worked out on first use.
 */
export class SegmentContent {
  private readonly policies: readonly PerformanceChildPolicy[]
  private readonly warnedSkips = new Set<number>()
  private knownPlans: readonly PerformanceCuePlan[] | undefined
  private knownTags: ReadonlyMap<number, PerformanceCameraTag> | undefined
  private knownDigest: string | undefined
  private knownAddresses: readonly string[] | undefined

  constructor(readonly data: PerformanceSegmentData) {
    this.policies = data.nodes.map((node) =>
      node ? preparePerformanceChildOp(node, data.backgroundLoop) : EMPTY_CHILD,
    )
  }

  get nodes(): readonly OPNode[] {
    return this.data.nodes
  }

  get durationMs(): number {
    return nonNegativeNumberOr(this.data.duration, 0)
  }

  get plans(): readonly PerformanceCuePlan[] {
    this.knownPlans ??= planPerformanceSegmentCues(this.data.cues, this.nodes.length, {
      classify: (index) => classifyPerformanceChild(this.runnable(index)),
    })
    return this.knownPlans
  }

  /** The child, unless a segment may not run it. */
  runnable(index: number): OPNode | undefined {
    return this.policies[index]?.execution === 'skip' ? undefined : this.nodes[index]
  }

  runnableNodes(): OPNode[] {
    return this.nodes.filter((_, index) => this.runnable(index))
  }

  /** What brings or changes characters, their lines included. */
  characterNodes(): OPNode[] {
    const cues = this.plans.filter(({ touchedCharacters }) => touchedCharacters.length > 0)
    return cues.flatMap(({ bodyIndices }) => bodyIndices.flatMap((index) => this.runnable(index) ?? []))
  }

  textStateAfter(index: number): ReturnType<typeof performanceTextStateAfter> {
    return performanceTextStateAfter(this.runnable(index))
  }

  /** Plays one child live. Returns what its cue has to wait for. `camera` hears of the tags in a line. */
  runChild(engine: QEVEngine, index: number, camera?: TypewriterCamera): unknown {
    const node = this.runnable(index)
    if (!node) return this.warnSkipped(index)
    if (this.isUntoldTag(engine, index)) return undefined
    if (node instanceof OPDialogue) return node.runWithoutPause(engine, camera)
    if (this.policies[index]?.execution !== 'background') return node.run(engine)
    void this.runUnawaited(engine, node, index)
    return undefined
  }

  /** A translation may have left out the camera tag that the child belongs to. */
  isUntoldTag(engine: QEVEngine, index: number): boolean {
    this.knownTags ??= new Map(
      this.plans.flatMap(({ cue, bodyIndices }) => {
        const { cameraTag } = cue
        return cameraTag ? bodyIndices.map((child) => [child, cameraTag] as const) : []
      }),
    )
    const tag = this.knownTags.get(index)
    if (!tag) return false
    const line = this.nodes[tag.line]
    return line instanceof OPDialogue && !line.hasCameraTag(engine, tag.key)
  }

  warnSkipped(index: number): void {
    if (!this.nodes[index] || this.warnedSkips.has(index)) return
    this.warnedSkips.add(index)
    const reason = this.policies[index]?.reason ?? '不支持'
    log.warn(`已跳过段内不允许的指令 #${index}（${this.typeOf(index)}）：${reason}`)
  }

  typeOf(index: number): string {
    return this.nodes[index]?.type ?? '未知'
  }

  /** Lines and pages are known to the read records by these ids. */
  renameChildren(segmentNodeId: string): void {
    for (const [number, node] of numbered(this.nodes)) {
      if (node && isContentNode(node)) node.setContentNodeId(segmentChildNodeId(segmentNodeId, number))
    }
  }

  /** The history lists texts in the order of the segment, although one may have to wait for another to end. */
  keepHistoryPlaces(engine: QEVEngine, { bodyIndices }: PerformanceCuePlan): () => void {
    const history = engine.getSubSystem(QEVEngineSubSystem.HistorySystem)
    const places = bodyIndices.flatMap((index) => {
      const node = this.runnable(index)
      return node && isContentNode(node) ? node.keepHistoryPlace(engine) : []
    })
    return () => {
      for (const place of places) history.releaseHistoryPlace(place)
    }
  }

  /** A digest of all texts. It is stored in the read records, so it must come out the same at every launch. */
  get textDigest(): string {
    this.knownDigest ??= unlessFailing(() => sha256Hash(JSON.stringify(this.runnableNodes().flatMap(textsOf))))
    if (this.knownDigest === undefined) {
      log.warn('计算演出段文字摘要失败，已读身份不含文字')
      this.knownDigest = '0'
    }
    return this.knownDigest
  }

  getPreloadURIs(): string[] {
    const addresses = () => [...new Set(this.runnableNodes().flatMap((node) => node.getPreloadURIs()))].filter(Boolean)
    this.knownAddresses ??= addresses()
    return [...this.knownAddresses]
  }

  getPreloadResources(engine: QEVEngine, nodes = this.runnableNodes()): PreloadResource[] {
    const resources = nodes.flatMap((node) => node.getPreloadResources(engine))
    return distinctBy(resources, resourceKey)
  }

  private async runUnawaited(engine: QEVEngine, node: OPNode, index: number): Promise<void> {
    try {
      await node.run(engine)
    } catch (error) {
      log.warn(`后台子指令 #${index}（${node.type}）执行失败`, error)
    }
  }
}

const plainText = (text: string) => dialogueContentParser.parse(text, ParseMode.Erase)

function textsOf(node: OPNode): unknown[] {
  if (node instanceof OPDialogue) {
    const { characterId, name, text } = node.data
    return [['dialogue', characterId || name || '', plainText(text)]]
  }
  if (node instanceof OPShowParagraph) return [['paragraph', node.data.texts.map(plainText)]]
  return node instanceof OPShowFloatingText ? [['floating', plainText(node.data.text)]] : []
}
