import { errorMessage } from '@engine/base/errors'
import { clamp, nonNegativeNumberOr } from '@engine/base/numbers'
import {
  characterObjectKey,
  DIALOGUE_BOX_OBJECT_KEY,
  isOnStage,
  PARAGRAPH_OBJECT_KEY,
} from '@engine/content/performance/object-keys'
import type { PerformanceSegmentCue } from '@engine/types/operation'
import { log } from '../log'
import type { PerformanceChildTraits } from './child-traits'

/** A moment at which a cue runs children that end what its body began. */
export interface PerformanceCueRelease {
  time: number
  /** The one at which the cue gives up its claims. */
  final: boolean
  wrapUpIndices: number[]
  characters: string[]
}

interface PerformanceReleaseDependency {
  /** Index of an earlier plan. */
  cue: number
  /** Index into that plan's `releases`. */
  release: number
}

/** A cue with everything that its turn depends on. Times are milliseconds on the segment's timeline. */
export interface PerformanceCuePlan {
  index: number
  cue: PerformanceSegmentCue
  start: number
  end: number
  /** When a later cue that needs the same things starts, else `end`. */
  releaseAt: number
  /** Changes the text on screen. */
  text: boolean
  /** Body children that type text. */
  typingIndices: number[]
  objectKeys: string[]
  /** Indices of the children that this cue runs. */
  bodyIndices: number[]
  wrapUpIndices: number[]
  /** Ordered by time; the final one need not be the last. */
  releases: PerformanceCueRelease[]
  /** Earlier plans whose body must have taken effect first. */
  predecessors: number[]
  /** Those that a text lets go first only while that does not make it late. */
  companions: number[]
  releaseDependencies: PerformanceReleaseDependency[]
  entranceCharacters: string[]
  touchedCharacters: string[]
}

interface PerformancePlanOptions {
  warn?(message: string, error?: unknown): void
  /** Absent, every child counts as an ordinary one. */
  classify?(childIndex: number): PerformanceChildTraits
}

/** Orders the cues of a segment and decides what each has to wait for. */
export function planPerformanceSegmentCues(
  cues: readonly PerformanceSegmentCue[],
  childCount: number,
  { warn = log.warn, classify }: PerformancePlanOptions = {},
): PerformanceCuePlan[] {
  const traits = new Map<number, PerformanceChildTraits>()
  const traitsOf = (child: number) => {
    let known = traits.get(child)
    if (!known) {
      known = classifySafely(child, classify, warn)
      traits.set(child, known)
    }
    return known
  }
  const sorted = cues.map((cue) => ({ cue, start: nonNegativeNumberOr(cue.start, 0) })).sort(byStart)

  const claim = createClaims(childCount, warn)
  const drafts = sorted.map(({ cue, start }, index) => draftPlan(cue, index, start, claim, traitsOf))
  const plans = giveCameraTagsRoom(drafts, traitsOf)
  for (const plan of plans) planReleases(plans, plan, traitsOf)
  linkPredecessors(plans, traitsOf)
  keepDrawingOrder(plans, traitsOf)
  letTextsBeginInTime(plans)
  for (const plan of plans) plan.releaseDependencies = findReleaseDependencies(plans, plan)
  return plans
}

const byStart = (first: { start: number }, second: { start: number }) => first.start - second.start

/**
 * When a text reaches a tag depends on the speed at which it is read. Whatever that is, the tag keeps its place among the
 * cues that change the picture, or the end would differ from game to game: it may take effect from the one before it on,
 * and does at the latest when the next one begins.
 */
function giveCameraTagsRoom(
  drafts: readonly PerformanceCuePlan[],
  traitsOf: (child: number) => PerformanceChildTraits,
): PerformanceCuePlan[] {
  const changesPicture = (plan: PerformanceCuePlan) =>
    !plan.cue.cameraTag &&
    (plan.text || plan.touchedCharacters.length > 0 || plan.objectKeys.some(isOnStage) || movesCamera(plan, traitsOf))
  const placed = drafts.map((plan, index) => {
    if (!plan.cue.cameraTag) return plan
    const start = drafts.slice(0, index).findLast(changesPicture)?.start ?? plan.start
    const next = drafts.slice(index + 1).find(changesPicture)
    return { ...plan, start, end: Math.min(plan.end, next?.start ?? plan.end) }
  })
  return placed.sort(byStart).map((plan, index) => ({ ...plan, index }))
}

const movesCamera = ({ bodyIndices }: PerformanceCuePlan, traitsOf: (child: number) => PerformanceChildTraits) =>
  bodyIndices.some((child) => traitsOf(child).touchesAllCharacters)

function classifySafely(
  child: number,
  classify: PerformancePlanOptions['classify'],
  warn: NonNullable<PerformancePlanOptions['warn']>,
): PerformanceChildTraits {
  try {
    return classify?.(child) ?? {}
  } catch (error) {
    warn(`识别子指令 #${child} 的调度性质失败，按普通指令处理`, errorMessage(error))
    return {}
  }
}

type Claim = (range: readonly number[] | undefined, sourceBlockId: string) => number[]

/** Each child runs once, for the first cue that names it. */
function createClaims(childCount: number, warn: NonNullable<PerformancePlanOptions['warn']>): Claim {
  const claimed = new Set<number>()
  return (range, sourceBlockId) => {
    if (!Array.isArray(range)) return []
    const from = clamp(Math.trunc(nonNegativeNumberOr(range[0], 0)), 0, childCount)
    const to = Math.min(childCount, Math.trunc(nonNegativeNumberOr(range[1], from)))
    const children: number[] = []
    for (let child = from; child < to; child++) {
      if (claimed.has(child)) {
        warn(`子指令 #${child} 同时属于多条指令（来源块 ${sourceBlockId}），只执行第一次`)
        continue
      }
      claimed.add(child)
      children.push(child)
    }
    return children
  }
}

function draftPlan(
  cue: PerformanceSegmentCue,
  index: number,
  start: number,
  claim: Claim,
  traitsOf: (child: number) => PerformanceChildTraits,
): PerformanceCuePlan {
  const bodyIndices = claim(cue.bodyRange, cue.sourceBlockId)
  const wrapUpIndices = claim(cue.wrapUpRange, cue.sourceBlockId)
  const body = bodyIndices.map(traitsOf)
  const entranceCharacters = unique(body.flatMap((traits) => traits.entranceCharacters ?? []))
  const end = Math.max(start, nonNegativeNumberOr(cue.end, start))
  return {
    index,
    cue,
    start,
    end,
    releaseAt: end,
    text: cue.kind === 'dialogue' || cue.kind === 'paragraph' || [...bodyIndices, ...wrapUpIndices].some(changesText),
    typingIndices: bodyIndices.filter((child) => traitsOf(child).typing),
    objectKeys: unique([...cue.objectKeys.filter(Boolean), ...TEXT_KEYS[cue.kind]]),
    bodyIndices,
    wrapUpIndices,
    releases: [],
    predecessors: [],
    companions: [],
    releaseDependencies: [],
    entranceCharacters,
    touchedCharacters: unique([...entranceCharacters, ...body.flatMap((traits) => traits.touchedCharacters ?? [])]),
  }

  function changesText(child: number): boolean {
    return traitsOf(child).text === true
  }
}

const TEXT_KEYS: Record<PerformanceSegmentCue['kind'], string[]> = {
  dialogue: [DIALOGUE_BOX_OBJECT_KEY],
  paragraph: [PARAGRAPH_OBJECT_KEY],
  other: [],
}

function planReleases(
  plans: readonly PerformanceCuePlan[],
  plan: PerformanceCuePlan,
  traitsOf: (child: number) => PerformanceChildTraits,
): void {
  const isFollowedBy = (later: PerformanceCuePlan) =>
    plan.text ? later.text : intersects(later.objectKeys, plan.objectKeys)
  // A tag is waited for until its end, since its text may be slow to reach it.
  plan.releaseAt = plan.cue.cameraTag ? plan.end : startOfNext(plans, plan, isFollowedBy)
  const final: PerformanceCueRelease = { time: plan.releaseAt, final: true, wrapUpIndices: [], characters: [] }
  plan.releases = [final]
  for (const child of plan.wrapUpIndices) {
    const { wrapUpCharacters = [] } = traitsOf(child)
    const release = wrapUpCharacters.length === 0 ? final : releaseFor(wrapUpCharacters)
    release.wrapUpIndices.push(child)
    release.characters = unique([...release.characters, ...wrapUpCharacters])
  }
  plan.releases.sort((first, second) => first.time - second.time)

  /** Whoever leaves at a cue's end has to be gone before a later cue brings the same character back. */
  function releaseFor(characters: readonly string[]): PerformanceCueRelease {
    const time = startOfNext(plans, plan, (later) => intersects(later.entranceCharacters, characters))
    let release = plan.releases.find((known) => known.time === time)
    if (!release) {
      release = { time, final: false, wrapUpIndices: [], characters: [] }
      plan.releases.push(release)
    }
    return release
  }
}

/** The start of the first later cue that passes the test within the plan's time, else the plan's end. */
function startOfNext(
  plans: readonly PerformanceCuePlan[],
  { index, end }: PerformanceCuePlan,
  isWanted: (later: PerformanceCuePlan) => boolean,
): number {
  for (let position = index + 1; position < plans.length; position++) {
    const later = plans[position]
    if (!later || later.start >= end) break
    if (isWanted(later)) return later.start
  }
  return end
}

/**
 * Whether the later of two cues must let the earlier one go first although they share no object. One in the middle of
 * its time has begun already, and if it has not, it is held up for long: nobody else has to wait with it.
 */
const comesFirst = (earlier: PerformanceCuePlan, later: PerformanceCuePlan) =>
  earlier.start === later.start || earlier.end <= later.start

/** A line moves more characters than its speaker: those that listen, or on whom the camera focuses. */
const changedObjects = ({ objectKeys, touchedCharacters }: PerformanceCuePlan) =>
  unique([...objectKeys, ...touchedCharacters.map(characterObjectKey)])

/**
 * The last holder of each object. A camera move also waits for what is done to any character: it takes along only who is
 * there, and a change may let go of the camera. For the same reason no such change may overtake a move that is listed
 * before it, and nor may the next move, which a line can make without claiming the camera.
 */
function linkPredecessors(
  plans: readonly PerformanceCuePlan[],
  traitsOf: (child: number) => PerformanceChildTraits,
): void {
  const holders = new Map<string, number>()
  const changes = new Map<string, number>()
  const moves: PerformanceCuePlan[] = []
  for (const plan of plans) {
    const keys = changedObjects(plan)
    const before = keys.flatMap((key) => holders.get(key) ?? [])
    const isMove = movesCamera(plan, traitsOf)
    const lastMove = moves.findLast((move) => comesFirst(move, plan))
    if (lastMove && (isMove || plan.touchedCharacters.length > 0)) before.push(lastMove.index)
    if (isMove) {
      before.push(...changes.values())
      moves.push(plan)
    }
    plan.predecessors = unique(before).sort((first, second) => first - second)
    for (const id of plan.touchedCharacters) changes.set(id, plan.index)
    for (const key of keys) holders.set(key, plan.index)
  }
}

/** Who enters later stands in front, unless a camera sorts by depth and focus: the characters that it has just then. */
function keepDrawingOrder(
  plans: readonly PerformanceCuePlan[],
  traitsOf: (child: number) => PerformanceChildTraits,
): void {
  const isOrdering = ({ entranceCharacters, bodyIndices }: PerformanceCuePlan) =>
    entranceCharacters.length > 0 || bodyIndices.some((child) => traitsOf(child).sortsCharacters)
  const ordering = plans.filter(isOrdering)
  for (const [position, plan] of ordering.entries()) {
    const earlier = ordering.slice(0, position).filter((other) => comesFirst(other, plan))
    const before = [...plan.predecessors, ...earlier.map(({ index }) => index)]
    plan.predecessors = unique(before).sort((first, second) => first - second)
  }
}

/**
 * A text that came late would be gone before it is read, so it has to wait only for cues that change what it claims
 * itself. Whatever follows it waits for the others in its place.
 */
function letTextsBeginInTime(plans: readonly PerformanceCuePlan[]): void {
  const changed = plans.map(changedObjects)
  for (const plan of plans) {
    const before = unique(plan.predecessors.flatMap((cue) => [cue, ...(plans[cue]?.companions ?? [])]))
    const isNeeded = (cue: number) => !plan.text || intersects(changed[cue] ?? [], plan.objectKeys)
    plan.predecessors = before.filter(isNeeded).sort((first, second) => first - second)
    plan.companions = before.filter((cue) => !isNeeded(cue))
  }
}

function findReleaseDependencies(
  plans: readonly PerformanceCuePlan[],
  plan: PerformanceCuePlan,
): PerformanceReleaseDependency[] {
  const dependencies: PerformanceReleaseDependency[] = []
  for (const earlier of plans.slice(0, plan.index)) {
    const sharesObject = intersects(earlier.objectKeys, plan.objectKeys)
    for (const [release, { time, final, characters }] of earlier.releases.entries()) {
      const isNeeded =
        sharesObject ||
        (final && earlier.text && plan.text) ||
        intersects(plan.touchedCharacters, characters) ||
        intersects(plan.objectKeys, characters.map(characterObjectKey))
      if (time <= plan.start && isNeeded) dependencies.push({ cue: earlier.index, release })
    }
  }
  return dependencies
}

function unique<Item>(items: readonly Item[]): Item[] {
  return [...new Set(items)]
}

function intersects(some: readonly string[], others: readonly string[]): boolean {
  return some.length > 0 && others.length > 0 && some.some((item) => others.includes(item))
}
