/** What one member of a segment contributes to its timeline. */
import { isPositive } from '@engine/base/numbers'
import { getTextFromContent } from '@engine/content/block'
import { presentMembers } from '@engine/content/members'
import {
  isStageMaskRemoval,
  performanceFloatingTextId,
  performanceParticleEffectId,
  performanceStageMaskId,
} from '@engine/content/performance/object-ids'
import { isBlockAllowedInPerformanceSegment } from '@engine/content/performance/segment-rules'
import {
  PERFORMANCE_DEFAULT_CURTAIN_MS,
  PERFORMANCE_DEFAULT_FLOATING_TEXT_IN_MS,
  PERFORMANCE_DEFAULT_FLOATING_TEXT_MS,
  PERFORMANCE_DEFAULT_FLOATING_TEXT_OUT_MS,
  PERFORMANCE_DEFAULT_PARTICLE_FADE_MS,
  PERFORMANCE_DEFAULT_RESET_CAMERA_MS,
  PERFORMANCE_DEFAULT_SCENE_TRANSITION_MS,
  PERFORMANCE_DESTROY_SCENE_DISPLAY_MS,
  PERFORMANCE_HOLD_FALLBACK_MIN_MS,
  PERFORMANCE_HOLD_FALLBACK_PER_CHAR_MS,
  PERFORMANCE_HOLD_FALLBACK_READING_MARGIN_MS,
  PERFORMANCE_LEGACY_PORTRAIT_MOTION_MS,
} from '@engine/content/performance/segment-timing-defaults'
import { resolvePortraitMotionFromBlock } from '@engine/content/portrait/motion'
import { readNumeric, readText } from '@engine/content/read'
import { isCompositeCurtainProps, resolveCurtainEnvelope } from '@engine/content/stage/curtain'
import { normalizeCharacterPlacementTransition } from '@engine/content/stage/placement'
import { normalizeStageMaskTransitionDuration } from '@engine/content/stage/stage-mask'
import type { BlockProps, ChapterBlock } from '@engine/types/chapter'
import type { PortraitMotion, PortraitMotionPhase } from '@engine/types/portrait-motion'
import { propAsText } from '../block'
import { parseFramesJSON, readTweenedProperties } from '../converters/animate-sprite'
import { parseRemoveCharacterTargets } from '../converters/character/character'
import { readCurtainOperation } from '../converters/curtain'
import { readDefaultOnFlag, readFlag, readLeadingInteger } from '../converters/read-props'
import { normalizeSoundControlAction, resolveSoundTrack } from '../converters/sound'
import { resolveVideoId } from '../converters/video'
import { HOLD_FIELD, readPerformanceLifetime, readPerformanceSegmentHold } from './authored-timing'
import { type CharacterIdOptions, characterIdOf, performanceBlockCharacterId } from './object-keys'
import type { PerformanceOpenEndedChannel } from './open-ended'

export interface PerformanceTimingOptions extends CharacterIdOptions {
  /** The milliseconds that the character's and the project's settings give. */
  getInheritedPortraitMotionDuration?(characterIdOrName: string, phase: PortraitMotionPhase): number | undefined
  /** Milliseconds. The player doesn't know them before it plays. */
  getMediaDuration?(uri: string): number | undefined
}

export interface PerformanceMedia {
  uri: string
  loop: boolean
}

/** The property in which an author edits the duration. */
export interface PerformanceDurationField {
  durationField?: string
  durationFieldType?: 'number' | 'string'
  /** What the member lasts beyond the property's value, in milliseconds. */
  durationFieldOffset?: number
}

export interface PerformanceBlockTiming extends PerformanceDurationField {
  duration: number
  /** Later members without a start of their own wait for this one. */
  advances: boolean
  /** What the member starts lasts until another ends it, or until the segment does. */
  openEnded?: PerformanceOpenEndedChannel
  /** How long it holds up later members, where that is not its whole duration. */
  advanceDuration?: number
  /** What the member starts ends by itself after `duration`, unless another ends it first. */
  lifetimeChannel?: PerformanceOpenEndedChannel
  media?: PerformanceMedia
}

const POINT: Readonly<PerformanceBlockTiming> = Object.freeze({ duration: 0, advances: false })

type BlockTiming = (block: ChapterBlock, options: PerformanceTimingOptions) => PerformanceBlockTiming

const TIMINGS: ReadonlyMap<string, BlockTiming> = new Map<string, BlockTiming>([
  ['dialogue', textBlockTiming],
  ['narration', textBlockTiming],
  ['storyParagraph', textBlockTiming],
  ['showCharacter', showCharacterTiming],
  ['removeCharacter', removeCharacterTiming],
  ['updateCharacter', updateCharacterTiming],
  ['animateSprite', animateSpriteTiming],
  ['camera', cameraTiming],
  ['resetCamera', resetCameraTiming],
  ['scene', sceneTiming],
  ['destroyScene', destroySceneTiming],
  ['curtain', curtainTiming],
  ['stageMask', stageMaskTiming],
  ['hideStageMask', hideStageMaskTiming],
  ['sound', soundTiming],
  ['stopSound', stopSoundTiming],
  ['adjustVolume', adjustVolumeTiming],
  ['video', videoTiming],
  ['stopVideo', stopVideoTiming],
  ['particle', particleTiming],
  ['floatingText', floatingTextTiming],
])

export function describePerformanceBlockTiming(
  block: ChapterBlock,
  options: PerformanceTimingOptions,
): PerformanceBlockTiming {
  const describe = isBlockAllowedInPerformanceSegment(block) ? TIMINGS.get(block.type) : undefined
  return describe?.(block, options) ?? POINT
}

function durationFieldSpec(
  durationField: string,
  durationFieldType: 'number' | 'string',
  offset = 0,
): PerformanceDurationField {
  return offset > 0
    ? { durationField, durationFieldType, durationFieldOffset: offset }
    : { durationField, durationFieldType }
}

function limitedTiming(
  block: ChapterBlock,
  lifetimeChannel: PerformanceOpenEndedChannel,
  { advance, media }: { advance?: number; media?: PerformanceMedia } = {},
): PerformanceBlockTiming | undefined {
  const lifetime = readPerformanceLifetime(block)
  if (lifetime === undefined) return undefined
  return presentMembers({
    duration: lifetime,
    advances: advance !== undefined,
    advanceDuration: advance,
    lifetimeChannel,
    media,
  })
}

function openEndedTiming(openEnded: PerformanceOpenEndedChannel, media?: PerformanceMedia): PerformanceBlockTiming {
  return presentMembers({ duration: 0, advances: false, openEnded, media })
}

/** The line stays for its hold; later members wait, because only one text is on screen at a time. */
function textBlockTiming(block: ChapterBlock, options: PerformanceTimingOptions): PerformanceBlockTiming {
  const { length } = [...getTextFromContent(block.content)]
  if (length === 0) {
    const { enter, exit } = resolvePerformanceEmptyDialogueMotion(block, options)
    return enter + exit > 0 ? { duration: enter + exit, advances: true } : POINT
  }
  const reading = length * PERFORMANCE_HOLD_FALLBACK_PER_CHAR_MS + PERFORMANCE_HOLD_FALLBACK_READING_MARGIN_MS
  return {
    duration: readPerformanceSegmentHold(block) ?? Math.max(PERFORMANCE_HOLD_FALLBACK_MIN_MS, reading),
    advances: true,
    ...durationFieldSpec(HOLD_FIELD, 'number'),
  }
}

/** What a dialogue block without text still does: its speaker enters, leaves or both. */
export function resolvePerformanceEmptyDialogueMotion(
  block: ChapterBlock,
  options: PerformanceTimingOptions,
): { shows: boolean; removes: boolean; enter: number; exit: number } {
  const { type, props = {} } = block
  const characterId = performanceBlockCharacterId(block, options)
  if (type !== 'dialogue' || !characterId || props.showCharacter !== true) {
    return { shows: false, removes: false, enter: 0, exit: 0 }
  }
  const portraitOnly = readFlag(props.dialoguePortraitOnly)
  const shows = readDefaultOnFlag(props.isFirst) && !portraitOnly
  const removes = readDefaultOnFlag(props.isLast) && !readDefaultOnFlag(props.keepCharacter)
  return {
    shows,
    removes,
    enter: shows ? dialogueGroupMotionDuration(block, characterId, 'enter', options) : 0,
    exit: removes && !portraitOnly ? dialogueGroupMotionDuration(block, characterId, 'exit', options) : 0,
  }
}

export function dialogueGroupMotionDuration(
  { props }: ChapterBlock,
  characterId: string,
  phase: PortraitMotionPhase,
  options: PerformanceTimingOptions,
): number {
  const prefix = phase === 'enter' ? 'entryMotion' : 'exitMotion'
  const own = resolvePortraitMotionFromBlock(props, phase, undefined, prefix)
  return own ? motionDuration(own) : inheritedMotionDuration(characterId, phase, options)
}

function motionDuration({ preset, durationMs }: PortraitMotion): number {
  return preset === 'none' ? 0 : durationMs
}

function inheritedMotionDuration(
  characterIdOrName: string,
  phase: PortraitMotionPhase,
  { getInheritedPortraitMotionDuration }: PerformanceTimingOptions,
): number {
  const inherited = getInheritedPortraitMotionDuration?.(characterIdOrName, phase)
  return Number.isFinite(inherited) ? Math.max(0, inherited ?? 0) : PERFORMANCE_LEGACY_PORTRAIT_MOTION_MS
}

function ownMotionTiming(motion: PortraitMotion): PerformanceBlockTiming {
  const field = motion.preset === 'none' ? {} : durationFieldSpec('motionDuration', 'number')
  return { duration: motionDuration(motion), advances: true, ...field }
}

function showCharacterTiming(block: ChapterBlock, options: PerformanceTimingOptions): PerformanceBlockTiming {
  const { props = {} } = block
  const own = resolvePortraitMotionFromBlock(props, 'enter')
  if (own) return ownMotionTiming(own)
  const appearsAtOnce = readFlag(props.cameraBound) && !readDefaultOnFlag(props.animated)
  const inherited = () => inheritedMotionDuration(performanceBlockCharacterId(block, options), 'enter', options)
  return { duration: appearsAtOnce ? 0 : inherited(), advances: true }
}

function removeCharacterTiming({ props = {} }: ChapterBlock, options: PerformanceTimingOptions) {
  const targets = parseRemoveCharacterTargets(props)
  if (targets.length === 0) return POINT
  const own = resolvePortraitMotionFromBlock(props, 'exit')
  if (own) return ownMotionTiming(own)
  const exits = targets.map((target) => inheritedMotionDuration(characterIdOf(target, options), 'exit', options))
  return { duration: Math.max(...exits), advances: true }
}

function updateCharacterTiming({ props = {} }: ChapterBlock): PerformanceBlockTiming {
  const { enabled, durationMs } = normalizeCharacterPlacementTransition({
    enabled: readDefaultOnFlag(props.placementTransitionEnabled),
    durationMs: readNumeric(props.placementTransitionDuration),
  })
  if (!enabled) return POINT
  return { duration: durationMs, advances: true, ...durationFieldSpec('placementTransitionDuration', 'number') }
}

function animateSpriteTiming({ props = {} }: ChapterBlock): PerformanceBlockTiming {
  const loops = readLoops(props)
  const frames = parseFramesJSON(props.frames)
  const animates = (properties: object) => Object.keys(properties).length > 0
  const moves =
    frames.length > 0 ? frames.some(({ properties }) => animates(properties)) : animates(readTweenedProperties(props))
  if (!moves) return POINT
  if (loops === Infinity) return openEndedTiming({ kind: 'until-segment-end' })
  const pass =
    frames.length > 0
      ? frames.reduce((sum, frame) => sum + (frame.duration ?? 0), 0)
      : Math.max(0, readNumeric(props.duration) ?? 0)
  const field = frames.length === 0 && loops === 0 ? durationFieldSpec('duration', 'string') : {}
  return { duration: pass * (loops + 1), advances: true, ...field }
}

function readLoops({ loop }: BlockProps): number {
  const loops = Number(propAsText(loop))
  return loops > 0 ? Math.floor(loops) : 0
}

function cameraTiming({ props = {} }: ChapterBlock): PerformanceBlockTiming {
  if (props.targetSelectionPending === 'true') return POINT
  const positive = (value: unknown) => {
    const number = readNumeric(value)
    return isPositive(number) ? number : 0
  }
  const move = positive(props.duration)
  const shakes = readNumeric(props.shakeAmplitude) !== undefined && readNumeric(props.shakeFrequency) !== undefined
  const shake = shakes ? move || positive(props.shakeDuration) : 0
  const duration = Math.max(move, shake)
  const field = durationFieldSpec(move === 0 && shake > 0 ? 'shakeDuration' : 'duration', 'string')
  return { duration, advances: duration > 0, ...field }
}

function resetCameraTiming({ props = {} }: ChapterBlock): PerformanceBlockTiming {
  if (props.resetMode !== 'animated') return POINT
  const duration = Math.max(0, readNumeric(props.duration) ?? PERFORMANCE_DEFAULT_RESET_CAMERA_MS)
  return { duration, advances: duration > 0, ...durationFieldSpec('duration', 'string') }
}

function sceneTiming({ props = {} }: ChapterBlock): PerformanceBlockTiming {
  if (props.transitionMode === 'cut') return POINT
  const authored = readLeadingInteger(props.transitionDuration) ?? -1
  const duration = authored >= 0 ? authored : PERFORMANCE_DEFAULT_SCENE_TRANSITION_MS
  return { duration, advances: duration > 0, ...durationFieldSpec('transitionDuration', 'string') }
}

function destroySceneTiming({ props = {} }: ChapterBlock): PerformanceBlockTiming {
  const isAnimated = props.animated === undefined || readFlag(props.animated)
  return isAnimated ? { duration: PERFORMANCE_DESTROY_SCENE_DISPLAY_MS, advances: true } : POINT
}

function curtainTiming({ props = {} }: ChapterBlock): PerformanceBlockTiming {
  if (isCompositeCurtainProps(props)) {
    const { fadeIn, hold, fadeOut } = resolveCurtainEnvelope(props)
    const fades = fadeIn + fadeOut
    return { duration: fades + hold, advances: true, ...durationFieldSpec('holdDuration', 'string', fades) }
  }
  if (!readCurtainOperation(props)) return POINT
  const duration = Math.max(0, readLeadingInteger(props.duration || undefined) ?? PERFORMANCE_DEFAULT_CURTAIN_MS)
  return { duration, advances: true, ...durationFieldSpec('duration', 'string') }
}

function stageMaskTiming(block: ChapterBlock): PerformanceBlockTiming {
  if (isStageMaskRemoval(block)) return hideStageMaskTiming(block)
  const enter = normalizeStageMaskTransitionDuration(block.props?.enterDuration)
  const channel = { kind: 'stage-mask', maskId: performanceStageMaskId(block) } as const
  return (
    limitedTiming(block, channel, { advance: enter }) ?? {
      ...openEndedTiming(channel),
      advances: true,
      advanceDuration: enter,
    }
  )
}

function hideStageMaskTiming({ props }: ChapterBlock): PerformanceBlockTiming {
  const duration = normalizeStageMaskTransitionDuration(props?.exitDuration)
  return { duration, advances: true, ...durationFieldSpec('exitDuration', 'number') }
}

function soundTiming(block: ChapterBlock): PerformanceBlockTiming {
  const { props = {} } = block
  const uri = readText(props.uri)
  if (!uri) return POINT
  const { type: soundType, id: soundId } = resolveSoundTrack(props)
  const channel = { kind: 'sound', soundType, soundId } as const
  const media = { uri, loop: readFlag(props.loop) }
  return limitedTiming(block, channel, { media }) ?? openEndedTiming(channel, media)
}

/** A fade that goes on behind the later members. */
function fadeTiming(durationField: string, value: unknown, defaultMs = 0): PerformanceBlockTiming {
  const duration = Math.max(0, readLeadingInteger(value) ?? defaultMs)
  return { duration, advances: false, ...durationFieldSpec(durationField, 'string') }
}

function stopSoundTiming({ props = {} }: ChapterBlock): PerformanceBlockTiming {
  if (normalizeSoundControlAction(props.action) !== 'stop') return POINT
  return fadeTiming('fadeDuration', props.fadeDuration)
}

function adjustVolumeTiming({ props = {} }: ChapterBlock): PerformanceBlockTiming {
  return fadeTiming('fadeDuration', props.fadeDuration)
}

function videoTiming(block: ChapterBlock): PerformanceBlockTiming {
  const { props = {} } = block
  const uri = readText(props.uri)
  if (!uri) return POINT
  const channel = { kind: 'video', videoId: resolveVideoId(props) } as const
  const media = { uri, loop: readFlag(props.loop) }
  return limitedTiming(block, channel, { media }) ?? openEndedTiming(channel, media)
}

function stopVideoTiming({ props = {} }: ChapterBlock): PerformanceBlockTiming {
  return fadeTiming('fadeOutDuration', props.fadeOutDuration)
}

function particleTiming(block: ChapterBlock): PerformanceBlockTiming {
  const { props = {} } = block
  if (props.mode === 'hide') {
    return fadeTiming('fadeOutDuration', props.fadeOutDuration, PERFORMANCE_DEFAULT_PARTICLE_FADE_MS)
  }
  if (!readText(props.textureUri)) return POINT
  const channel = { kind: 'particle', effectId: performanceParticleEffectId(block) } as const
  return limitedTiming(block, channel) ?? openEndedTiming(channel)
}

function floatingTextTiming(block: ChapterBlock): PerformanceBlockTiming {
  const { props = {} } = block
  const duration = readNumeric(props.duration) ?? PERFORMANCE_DEFAULT_FLOATING_TEXT_MS
  if (props.infinite === 'true' || duration < 0) {
    const floatingTextId = performanceFloatingTextId(block)
    return openEndedTiming({ kind: 'floating-text', floatingTextId, explicitId: floatingTextId !== '' })
  }
  const fades =
    Math.max(0, readNumeric(props.inDuration) ?? PERFORMANCE_DEFAULT_FLOATING_TEXT_IN_MS) +
    Math.max(0, readNumeric(props.outDuration) ?? PERFORMANCE_DEFAULT_FLOATING_TEXT_OUT_MS)
  return { duration: duration + fades, advances: false, ...durationFieldSpec('duration', 'string', fades) }
}
