/*
 * Finds easings, targets, tracks, events and frames that have no effect in the blocks that move
 * something. checkMotion looks up the easings by block type, then sends clipJson to checkClip and
 * frames to checkFrames by way of checkJson, which parses the text. Targets from blocks, tracks
 * and events meet in checkTarget, where they are compared with the project's characters, scenes
 * and layers. The engine's own normalizers and readers do the reading, so what they drop can be
 * reported.
 */
import { ownValue, type UnknownRecord } from '@engine/base/records'
import { readJsonText } from '@engine/content/optional-fields'
import { readList, readRecord, readText, readTrimmed } from '@engine/content/read'
import { normalizeEvent, STAGE_ANIMATION_EVENT_TYPES } from '@engine/content/stage/clip-event'
import { STAGE_ANIMATION_TRACK_PROPERTIES, stageAnimationTrackTargets } from '@engine/content/stage/clip-track'
import { normalizeObjectTargets, normalizeStageAnimationTarget } from '@engine/content/stage/target'
import { readAnimationFrame } from '@engine/scripting/compiler/converters/animate-sprite'
import { BLOCK_SOUND_TYPES } from '@engine/scripting/compiler/converters/sound'
import { CAMERA_EASING_VALUES, OPAnimateEasingType } from '@engine/types/easing'
import { SCENE_TRANSITION_MODES } from '@engine/types/scene'
import type { StageAnimationTarget } from '@engine/types/stage-clip'
import { describeJsonError } from '../project/fetch-file'
import { checkName, type ProjectNames, unknownName } from './project-names'

type Authored = Readonly<UnknownRecord>

const SPRITE_EASINGS = Object.values(OPAnimateEasingType)
/** The props that name an easing, by the type of block. Steps and keyframes have theirs inside. */
const EASINGS: Readonly<Record<string, Readonly<Record<string, readonly string[]>>>> = {
  camera: { easing: CAMERA_EASING_VALUES },
  resetCamera: { easing: ['linear', 'easeInOut'] },
  animateSprite: { easing: SPRITE_EASINGS },
  updateCharacter: { placementTransitionEasing: SPRITE_EASINGS },
  portraitStyleRule: { transitionEasing: SPRITE_EASINGS, focusMotionEasing: SPRITE_EASINGS },
}

/** What a block that moves figures, layers or the camera asks for in vain. */
export function checkMotion(type: string, props: Authored, names: ProjectNames): string[] {
  return [...checkEasings(type, props), ...checkTargets(type, props, names)]
}

function checkEasings(type: string, props: Authored): string[] {
  return Object.entries(ownValue(EASINGS, type) ?? {}).flatMap(([name, known]) =>
    checkName(`缓动（${name}）`, readText(props[name]), known),
  )
}

function checkTargets(type: string, props: Authored, names: ProjectNames): string[] {
  if (type === 'stageAnimation') return checkJson('clipJson', props, (clip) => checkClip(readRecord(clip), names))
  if (type !== 'animateSprite') return []
  const { targetType = 'character', targetId, sceneId } = props
  // targetId goes in as both characterId and layerId, and the kind decides which one counts.
  // Without a targetType, 'tnag' is looked up as a character.
  const target = { kind: targetType, characterId: targetId, layerId: targetId, sceneId }
  return [...checkTarget(normalizeStageAnimationTarget(target), names), ...checkJson('frames', props, checkFrames)]
}

function checkJson(name: string, props: Authored, check: (value: unknown) => string[]): string[] {
  const authored = props[name] ?? ''
  if (authored === '') return []
  const value = readJsonText(authored)
  return value === undefined ? [describeJsonError(readText(authored), `${name} 不是合法 JSON`)] : check(value)
}

function checkFrames(frames: unknown): string[] {
  if (!Array.isArray(frames)) return ['frames 必须是列表，否则不起作用']
  return frames.flatMap((frame: unknown, index) => {
    const where = `frames 第 ${index + 1} 步`
    const read = readAnimationFrame(frame)
    if (!read) return [`${where}没有 duration（数字），不起作用`]
    const { properties, easing } = readRecord(frame)
    // What was written is compared with what the reader kept: of { x: '50%', opacity: 1 } it keeps
    // x alone, so opacity is reported. The easing of the step joins both sides to be compared in
    // the same way; unset values are skipped.
    const used = { ...read.properties, easing: read.easing }
    return Object.entries({ ...readRecord(properties), easing })
      .filter(([name, value]) => (value ?? '') !== '' && ownValue<unknown>(used, name) === undefined)
      .map(([name]) => `${where}的 "${name}" 不起作用`)
  })
}

function checkClip({ tracks, events }: Authored, names: ProjectNames): string[] {
  if (!Array.isArray(tracks) && !Array.isArray(events)) return ['clipJson 没有 tracks 或 events，不会播放']
  return [
    ...readList(tracks).flatMap((track, index) =>
      checkTrack(readRecord(track), names).map((finding) => `clipJson 第 ${index + 1} 条轨道：${finding}`),
    ),
    ...readList(events).flatMap((event, index) =>
      checkEvent(readRecord(event), names).map((finding) => `clipJson 第 ${index + 1} 个事件：${finding}`),
    ),
  ]
}

function checkTrack(track: Authored, names: ProjectNames): string[] {
  const target = normalizeStageAnimationTarget(track.target)
  // The kind of target decides which properties are allowed, so the check cannot go on without
  // one.
  if (!target) return ['target 不完整，不起作用']
  const property = readTrimmed(track.property)
  const known: readonly string[] = STAGE_ANIMATION_TRACK_PROPERTIES[target.kind]
  // A track without a property is reported too: the empty name is not in the list, whereas
  // checkName would let it pass.
  return [
    ...(known.includes(property) ? [] : [unknownName('属性（property）', property, known)]),
    ...[target, ...normalizeObjectTargets(track.targets)].flatMap((each) => checkTarget(each, names)),
    ...readList(track.keyframes).flatMap((keyframe) =>
      checkName('缓动（easing）', readText(readRecord(keyframe).easing), CAMERA_EASING_VALUES),
    ),
  ]
}

function checkEvent(authored: Authored, names: ProjectNames): string[] {
  const type = readText(authored.type)
  if (!STAGE_ANIMATION_EVENT_TYPES.includes(type)) {
    return [unknownName('事件类型（type）', type, STAGE_ANIMATION_EVENT_TYPES)]
  }
  const event = normalizeEvent(authored, 0, Infinity)
  // An objectShake without a target comes out as nothing and ends here.
  if (!event) return [`"${type}" 没有可用的内容，不起作用`]
  if ('target' in event) return stageAnimationTrackTargets(event).flatMap((target) => checkTarget(target, names))
  // The sound type is read from the authored event, so the text quotes what stands in the file.
  if (event.type === 'audioCue') {
    return checkName('声音类型（soundType）', readText(authored.soundType), BLOCK_SOUND_TYPES)
  }
  if (event.type !== 'sceneCue') return []
  // A cue that brings its own layers is not asked for a scene of the project.
  return [
    ...(event.layers ? [] : checkName('场景', event.sceneId, [...names.scenes.keys()])),
    ...checkName('转场（transitionMode）', readText(authored.transitionMode), SCENE_TRANSITION_MODES),
  ]
}

function checkTarget(target: StageAnimationTarget | undefined, { scenes, characters }: ProjectNames): string[] {
  // A missing target passes here; for the main target of a track, checkTrack has already reported
  // it.
  if (!target || target.kind === 'camera') return []
  if (target.kind === 'character') {
    const { characterId, expressionName = '' } = target
    const { expressions = [] } = characters.get(characterId) ?? {}
    const unknown = checkName('角色', characterId, [...characters.keys()])
    // An unknown character ends the check; its expression would otherwise be held against an empty
    // list and give a second finding.
    return unknown.length > 0 ? unknown : checkName('表情', expressionName, expressions)
  }
  const { sceneId } = target
  if (!sceneId) return ['图层需要写明 sceneId']
  const layers = scenes.get(sceneId)
  if (!layers) return [unknownName('场景', sceneId, [...scenes.keys()])]
  // For a whole scene the id is enough; a layer is also looked up among the layers of that scene.
  return target.kind === 'sceneLayer' ? checkName('图层', target.layerId, layers) : []
}
