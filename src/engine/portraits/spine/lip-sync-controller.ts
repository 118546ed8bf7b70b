import { clamp } from '@engine/base/numbers'
import { unlessEmpty } from '@engine/content/members'
import { discreteLipSyncShape, resolveLipSyncShapeAsset } from '@engine/content/portrait/lip-sync'
import { MAX_SPINE_TRACK_INDEX } from '@engine/content/portrait/spine'
import { detectSpineLipSync } from '@engine/content/portrait/spine-lip-sync'
import type {
  LipSyncShape,
  LipSyncShapeNames,
  SpineLipSyncCandidates,
  SpineLipSyncConfig,
  SpineMouthConfig,
} from '@engine/types/portrait'
import type { LipSyncBeat, LipSyncMouth, LipSyncSource } from '@engine/types/portrait-display'
import type { SpineAnimationState, SpineSkeletonAccess, SpineSkeletonData, SpineSlot } from './types'

const MOUTH_TRACK = MAX_SPINE_TRACK_INDEX + 1
const BEAT: LipSyncBeat = { beatMs: 220, openRatio: 0.6 }
/** Under a voice of unknown loudness, the mouth is open and shut for this long in turn. */
const FLAP_MS = 120
const FLAP_OPEN: LipSyncMouth = { openness: 1, shape: 'open' }
const FLAP_SHUT: LipSyncMouth = { openness: 0, shape: 'open' }
/** A shape that lasts less than this would only flicker. */
const SHAPE_SETTLE_MS = 40
const START_MIX_SECONDS = 0.06
const STOP_MIX_SECONDS = 0.12
const OPENNESS_SMOOTHING_MS = 35
const FIRST_STEP_MS = 16
const LONGEST_STEP_MS = 100

export function collectSpineLipSyncCandidates(data: SpineSkeletonData): SpineLipSyncCandidates {
  const namesBySlot = data.slots.map(() => new Set<string>())
  for (const entry of data.skins.flatMap((skin) => skin.getAttachments())) {
    namesBySlot[entry.slotIndex]?.add('placeholder' in entry ? entry.placeholder : entry.name)
  }
  return {
    slots: data.slots.map(({ name }, index) => ({ name, attachments: [...(namesBySlot[index] ?? [])] })),
    animations: data.animations.map(({ name }) => name),
  }
}

/** Moves a skeleton's mouth, by swapping the attachment of a slot or by playing animations on a track of its own. */
export class SpineLipSyncController {
  private source?: LipSyncSource
  private config?: SpineLipSyncConfig
  /** The configuration, reduced to what the skeleton can show. */
  private mouth?: SpineMouthConfig
  private shape?: LipSyncShape
  private pending?: { shape: LipSyncShape; sinceMs: number }
  private openness = 0
  private lastStepMs?: number
  private slotTarget?: string
  private overriddenSlot?: SpineSlot
  private ownAttachment: object | null = null
  private trackAnimation?: string

  constructor(
    private readonly skeleton: SpineSkeletonAccess,
    private readonly state: SpineAnimationState,
    private readonly candidates: SpineLipSyncCandidates,
    private readonly clock: () => number = () => performance.now(),
  ) {
    // Animations always start from the skeleton's own attachment, and the mouth wins over them.
    const apply = state.apply.bind(state)
    state.apply = (posed) => {
      this.restoreSlot()
      const isApplied = apply(posed)
      this.overrideSlot()
      return isApplied
    }
  }

  setSource(source: LipSyncSource | undefined): void {
    this.source = source
  }

  /** Without a configuration, the mouth is looked for among the skeleton's names. */
  setConfig(config: SpineLipSyncConfig | undefined): void {
    this.playOnMouthTrack(undefined, STOP_MIX_SECONDS)
    this.slotTarget = undefined
    this.updateShape(undefined, 0)
    this.config = config
    this.mouth = this.resolveMouth()
  }

  /**
   * A skin must be changed through here. The attachment remembered from the old skin would otherwise come back at
   * the next apply, and the new skin may have other mouths.
   */
  changeSkin(setSkin: () => void): void {
    this.restoreSlot()
    setSkin()
    this.mouth = this.resolveMouth()
  }

  /** One step, before the skeleton's update. Returns whether the mouth may look different after it. */
  beforeUpdate(): boolean {
    const nowMs = this.clock()
    const stepMs = this.lastStepMs === undefined ? FIRST_STEP_MS : clamp(nowMs - this.lastStepMs, 0, LONGEST_STEP_MS)
    this.lastStepMs = nowMs

    const target = this.sample(nowMs)
    this.updateShape(target && discreteLipSyncShape(target), nowMs)
    this.openness += ((target?.openness ?? 0) - this.openness) * (1 - Math.exp(-stepMs / OPENNESS_SMOOTHING_MS))

    const { mouth, shape, slotTarget, trackAnimation } = this
    if (!mouth || !shape) {
      this.slotTarget = undefined
      this.playOnMouthTrack(undefined, STOP_MIX_SECONDS)
    } else if (mouth.mode === 'slot') {
      this.slotTarget = assetFor(shape, mouth.attachments)
    } else if (mouth.openAnimationName) {
      this.scrub(mouth.openAnimationName)
      return true
    } else {
      this.playOnMouthTrack(assetFor(shape, mouth.animations), START_MIX_SECONDS)
    }
    return slotTarget !== this.slotTarget || trackAnimation !== this.trackAnimation
  }

  private resolveMouth(): SpineMouthConfig | undefined {
    if (this.config?.enabled === false) return undefined
    const mouth = this.config ?? detectSpineLipSync(this.candidates)
    if (!mouth) return undefined

    if (mouth.mode === 'slot') {
      if (!this.skeleton.findSlot(mouth.slotName)) return undefined
      const attachments = keepNames(mouth.attachments, (name) => !!this.skeleton.getAttachment(mouth.slotName, name))
      return unlessEmpty(attachments) && { ...mouth, attachments }
    }
    const exists = (name: string) => this.candidates.animations.includes(name)
    const animations = keepNames(mouth.animations, exists)
    if (mouth.openAnimationName && exists(mouth.openAnimationName)) return { ...mouth, animations }
    return unlessEmpty(animations) && { mode: 'animation', animations }
  }

  private sample(nowMs: number): LipSyncMouth | undefined {
    const sample = this.mouth && this.source?.(BEAT)
    if (sample !== 'speaking') return sample ?? undefined
    return Math.floor(nowMs / FLAP_MS) % 2 === 1 ? FLAP_OPEN : FLAP_SHUT
  }

  private updateShape(shape: LipSyncShape | undefined, nowMs: number): void {
    if (shape && this.shape && shape !== this.shape) {
      if (this.pending?.shape !== shape) this.pending = { shape, sinceMs: nowMs }
      if (nowMs - this.pending.sinceMs < SHAPE_SETTLE_MS) return
    }
    this.shape = shape
    this.pending = undefined
  }

  /** Loops the animation, or empties the track for none. */
  private playOnMouthTrack(animationName: string | undefined, mixSeconds: number, { loop = true } = {}): void {
    if (animationName === this.trackAnimation) return
    this.trackAnimation = animationName
    if (animationName) this.state.setAnimation(MOUTH_TRACK, animationName, loop).mixDuration = mixSeconds
    else this.state.setEmptyAnimation(MOUTH_TRACK, mixSeconds)
  }

  /** Holds the animation at the point that the openness names. */
  private scrub(animationName: string): void {
    this.playOnMouthTrack(animationName, START_MIX_SECONDS, { loop: false })
    const entry = this.state.tracks[MOUTH_TRACK]
    if (!entry?.animation) return
    entry.timeScale = 0
    entry.trackTime = clamp(this.openness, 0, 1) * entry.animation.duration
  }

  private overrideSlot(): void {
    if (this.mouth?.mode !== 'slot' || !this.slotTarget) return
    const slot = this.skeleton.findSlot(this.mouth.slotName)
    const attachment = slot && this.skeleton.getAttachment(this.mouth.slotName, this.slotTarget)
    if (!attachment) return
    this.overriddenSlot = slot
    this.ownAttachment = slot.getAttachment()
    slot.setAttachment(attachment)
  }

  private restoreSlot(): void {
    this.overriddenSlot?.setAttachment(this.ownAttachment)
    this.overriddenSlot = undefined
  }
}

function keepNames(names: LipSyncShapeNames, isKept: (name: string) => boolean): LipSyncShapeNames {
  return Object.fromEntries(Object.entries(names).filter(([, name]) => isKept(name)))
}

function assetFor(shape: LipSyncShape, names: LipSyncShapeNames): string | undefined {
  return resolveLipSyncShapeAsset(shape, (candidate) =>
    candidate === 'open' ? (names.open ?? names.a ?? names.i ?? names.u ?? names.e ?? names.o) : names[candidate],
  )
}
