/*
 * Turns loosely typed authored records into the typed, timed events of a clip. The event's time is
 * bounded first, then the record and its place in the clip go to the reader registered for its
 * type, which fills in defaults or returns undefined to drop the event. Cutting scene cues short
 * is a separate pass, because it compares events with each other and needs them all read and
 * sorted. The two predicates at the end tell callers whether a shake or a scene cue would have any
 * effect. Nothing here changes its input.
 */
import { isRecord, ownValue, type UnknownRecord } from '@engine/base/records'
import type {
  StageAnimationAudioCue,
  StageAnimationEvent,
  StageAnimationParticleCue,
  StageAnimationSceneCue,
  StageAnimationShake,
} from '@engine/types/stage-clip'
import { presentMembers, unlessEmpty } from '../members'
import { optionalFlag, optionalText, optionalTrimmed } from '../optional-fields'
import { readLooseNumber, readOneOf, readRecord, readText } from '../read'
import { normalizeCameraPatch, normalizeObjectCameraPatch } from './camera-patch'
import { createStageAnimationId } from './clip-id'
import { normalizeSceneLightingConfig } from './lighting'
import {
  DEFAULT_PARTICLE_PRESET,
  DEFAULT_SCENE_TRANSITION_DURATION,
  normalizeSceneAnchor,
  normalizeSceneCueLayers,
  normalizeSceneCueTransitionMode,
  normalizeSceneCueTransitionOptions,
  normalizeSceneDisplayType,
} from './scene-cue'
import { normalizeObjectEventTargetSelection } from './target'

type RawEvent = Readonly<UnknownRecord>

interface EventPlace {
  /**
   * Already bounded to the clip, so `rest` cannot fall below zero.
   */
  time: number
  /** What is left of the clip after `time`. */
  rest: number
  /** In the authored list, dropped entries counted. */
  index: number
}

/**
 * Undefined means that the record is unusable and the event is dropped.
 */
type ReadEvent = (raw: RawEvent, place: EventPlace) => StageAnimationEvent | undefined

/**
 * Keyed by the event union, so a new event type does not compile until it has a reader.
 */
const EVENT_READERS: Readonly<Record<StageAnimationEvent['type'], ReadEvent>> = {
  cameraShake: (raw, { time }) => ({ id: readId(raw), type: 'cameraShake', time, ...readShake(raw) }),
  objectShake(raw, { time }) {
    const selection = normalizeObjectEventTargetSelection(raw)
    // A missing selection is returned as it is, which drops the event: there would be nothing to
    // shake.
    return selection && { id: readId(raw), type: 'objectShake', time, ...selection, ...readShake(raw) }
  },
  cameraPatch(raw, { time }) {
    const patch = unlessEmpty(normalizeCameraPatch(raw.patch))
    // A patch with no usable field left counts as no patch, and the event goes with it.
    return patch && { id: readId(raw), type: 'cameraPatch', time, patch }
  },
  objectCameraPatch(raw, { time }) {
    const selection = normalizeObjectEventTargetSelection(raw)
    const patch = unlessEmpty(normalizeObjectCameraPatch(raw.patch))
    // Both halves are required here, something to act on and something to change.
    return selection && patch && { id: readId(raw), type: 'objectCameraPatch', time, ...selection, patch }
  },
  particleCue: readParticleCue,
  audioCue: readAudioCue,
  sceneCue: readSceneCue,
}
export const STAGE_ANIMATION_EVENT_TYPES: readonly string[] = Object.keys(EVENT_READERS)

/**
 * The index must be the position in the authored list, before any dropping or sorting, because
 * cues without a stack order take it as theirs.
 */
export function normalizeEvent(value: unknown, index: number, clipDuration: number): StageAnimationEvent | undefined {
  const raw = readRecord(value)
  const time = readLooseNumber(raw.time, 0, 0, clipDuration)
  // The remainder comes from the bounded time, not the authored one: in a clip of 3000, a time of
  // 2800 leaves 200.
  const event = readEvent(raw, { time, rest: clipDuration - time, index })
  // Readers may set optional members to undefined; they are removed here, so that a clip equals
  // its own JSON round trip.
  return event && presentMembers({ ...event, muted: optionalFlag(raw.muted) })
}

function readEvent(raw: RawEvent, place: EventPlace): StageAnimationEvent | undefined {
  // An unknown type finds no reader, and the optional call then yields undefined.
  return ownValue<ReadEvent>(EVENT_READERS, readText(raw.type))?.(raw, place)
}

function readId(raw: RawEvent, prefix = 'event'): string {
  // A generated id differs on every run, so reading the same id-less record twice gives two
  // different events.
  return optionalText(raw.id) ?? createStageAnimationId(prefix)
}

/** A length of time within `limit`, the default included. */
function readSpan(value: unknown, fallback: number, limit: number): number {
  // The limit is applied after the default is chosen, since a default can be too long as well:
  // with 200 left, a missing duration of 1000 becomes 200.
  return Math.min(readLooseNumber(value, fallback, 0), limit)
}

function readWhole(value: unknown, fallback: number): number {
  // Rounds to the nearest whole number after negative input has been raised to 0.
  return Math.round(readLooseNumber(value, fallback, 0))
}

/**
 * Shared by camera and object shakes, so both get the same defaults. The duration is not tied to
 * the clip's remainder, and zeros are kept: whether the shake runs is decided by
 * `willStartStageAnimationShake`. A randomness of 0 becomes undefined and so disappears from the
 * event.
 */
function readShake(raw: RawEvent): StageAnimationShake {
  return {
    duration: readLooseNumber(raw.duration, 300, 0),
    amplitude: readLooseNumber(raw.amplitude, 8, 0),
    frequency: readLooseNumber(raw.frequency, 18, 0),
    amplitudeRandomness: readLooseNumber(raw.amplitudeRandomness, 0, 0, 1) || undefined,
    frequencyRandomness: readLooseNumber(raw.frequencyRandomness, 0, 0, 1) || undefined,
    falloff: raw.falloff === 'expo' ? 'expo' : 'linear',
    axis: readOneOf(raw.axis, ['x', 'y'], 'both'),
    // A new field of a shake has to be read here; optional ones would otherwise be dropped in silence.
  } satisfies { [Key in keyof Required<StageAnimationShake>]: StageAnimationShake[Key] }
}

function readParticleCue(raw: RawEvent, { time, rest, index }: EventPlace): StageAnimationParticleCue {
  // Read once and kept, because the effect id falls back to it; a second call could generate
  // another id.
  const id = readId(raw, 'particle')
  // The fades below are limited by this result, not by `rest`, so neither can be longer than the
  // cue itself.
  const duration = readSpan(raw.duration, 1000, rest)
  return {
    id,
    type: 'particleCue',
    time,
    duration,
    stackOrder: readWhole(raw.stackOrder, index),
    effectId: optionalText(raw.effectId) ?? id,
    preset: optionalText(raw.preset) ?? DEFAULT_PARTICLE_PRESET,
    textureUri: readText(raw.textureUri),
    optionsJson: optionalTrimmed(raw.optionsJson) && readText(raw.optionsJson),
    fadeInDuration: readSpan(raw.fadeInDuration, 300, duration),
    fadeOutDuration: readSpan(raw.fadeOutDuration, 300, duration),
    options: isRecord(raw.options) ? raw.options : undefined,
  }
}

function readAudioCue(raw: RawEvent, { time, rest, index }: EventPlace): StageAnimationAudioCue {
  // Same order as for particles: the duration is settled first, then each fade is held within it.
  const duration = readSpan(raw.duration, 1500, rest)
  return {
    id: readId(raw, 'audio'),
    type: 'audioCue',
    time,
    duration,
    stackOrder: readWhole(raw.stackOrder, index),
    soundType: readOneOf(raw.soundType, ['SE', 'VOCAL'], 'BGM'),
    uri: readText(raw.uri),
    soundId: optionalTrimmed(raw.soundId),
    volume: readLooseNumber(raw.volume, 1, 0, 1),
    loop: raw.loop === true,
    fadeInDuration: readSpan(raw.fadeInDuration, 0, duration),
    fadeOutDuration: readSpan(raw.fadeOutDuration, 0, duration),
  }
}

function readSceneCue(raw: RawEvent, { time, rest }: EventPlace): StageAnimationSceneCue | undefined {
  const sceneId = optionalTrimmed(raw.sceneId)
  // The scene id is the one field without a fallback, and blank text counts as missing.
  if (!sceneId) return undefined
  // An absent duration stays absent, which `clampSceneCueOverlaps` respects, while one that is
  // present but unreadable becomes 0.
  return {
    id: readId(raw),
    type: 'sceneCue',
    time,
    duration: raw.duration === undefined ? undefined : readSpan(raw.duration, 0, rest),
    sceneId,
    sceneName: optionalTrimmed(raw.sceneName),
    transitionMode: normalizeSceneCueTransitionMode(raw.transitionMode),
    transitionDuration: readWhole(raw.transitionDuration, DEFAULT_SCENE_TRANSITION_DURATION),
    transitionOptions: normalizeSceneCueTransitionOptions(raw.transitionOptions),
    resetCamera: optionalFlag(raw.resetCamera),
    displayType: normalizeSceneDisplayType(raw.displayType),
    position: optionalTrimmed(raw.position),
    anchor: normalizeSceneAnchor(raw.anchor),
    size: optionalTrimmed(raw.size),
    layers: unlessEmpty(normalizeSceneCueLayers(raw.layers)),
    lighting: normalizeSceneLightingConfig(raw.lighting),
  }
}

/** A scene cue lasts at most until the next one. The events must be in order of time. */
export function clampSceneCueOverlaps(
  events: readonly StageAnimationEvent[],
  clipDuration: number,
): StageAnimationEvent[] {
  // The next cue is found by list position, hence the need for sorted input. In a clip of 3000, a
  // cue at 1000 lasting 2000 is cut to 800 by another at 1800. Of two cues at the same time, the
  // earlier in the list gets 0.
  return events.map((event, index) => {
    if (event.type !== 'sceneCue' || event.duration === undefined) return event
    const next = events.find((other, position) => position > index && other.type === 'sceneCue')
    return { ...event, duration: Math.min(event.duration, (next?.time ?? clipDuration) - event.time) }
  })
}

/** A shake that fails this does nothing. */
export function willStartStageAnimationShake(
  shake: Pick<StageAnimationShake, 'duration' | 'amplitude' | 'frequency'>,
): boolean {
  // One zero among the three is enough to stop the shake, and so is a NaN or an infinity.
  return [shake.duration, shake.amplitude, shake.frequency].every((value) => Number.isFinite(value) && value > 0)
}

/**
 * Reading leaves out an empty layer list, so absent and empty are treated alike.
 */
export function isExecutableStageAnimationSceneCue(cue: StageAnimationSceneCue): boolean {
  return Boolean(cue.layers?.length)
}
