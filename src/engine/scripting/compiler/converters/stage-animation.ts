/*
 * Converts a block holding a serialized stage clip into one operation, after filling in what the
 * clip refers to by name. The clip is parsed first, then character tracks receive portrait files,
 * scene cues receive layers and lighting, and particle cues receive their resolved options. A
 * reference that cannot be resolved leaves its target or event as it was, so one missing character
 * or scene does not lose the rest of the clip.
 */
import { positiveOr } from '@engine/base/numbers'
import { presentMembers } from '@engine/content/members'
import { readNumeric } from '@engine/content/read'
import { parseStageAnimationClip } from '@engine/content/stage/clip'
import { stageAnimationTrackTargets } from '@engine/content/stage/clip-track'
import { resolveParticleEffectOptions } from '@engine/content/stage/particle-options'
import { targetListOf } from '@engine/content/stage/target'
import type { BlockConverter, ChapterBlock, ChapterCompileContext } from '@engine/types/chapter'
import type {
  StageAnimationClip,
  StageAnimationEvent,
  StageAnimationTarget,
  StageAnimationTrack,
} from '@engine/types/stage-clip'
import { OPStageAnimation } from '../../operations/camera/stage-animation'
import { propAsText } from '../block'
import type { BlockType } from '../block-type'
import { refusedInSegments } from '../performance/part'
import { findCharacter, findExpression } from './character/lookup'
import { resolvePortraitSources } from './character/sources'
import { waitsForComplete } from './read-props'
import { findScene, toRuntimeSceneLayer, toRuntimeSceneLighting } from './scene/scene-record'

type Context = ChapterCompileContext | undefined

const convertStageAnimation: BlockConverter = (block, context) => {
  const clip = buildRuntimeStageAnimationClip(block, context)
  // A clip with neither tracks nor events has nothing to play, and the block is dropped.
  if (clip.tracks.length === 0 && clip.events.length === 0) return undefined
  const { props = {} } = block
  // The time serves as an id only when the block has none, so such an id differs between compiles.
  // The loop prop means endless for the text "Infinity"; otherwise it is rounded down and kept at
  // 0 or above, so 2.7 gives 2 and -1 gives 0. A missing loop is 0.
  return new OPStageAnimation({
    id: block.id || `stage-animation-${Date.now()}`,
    clip,
    loop: propAsText(props.loop) === 'Infinity' ? Infinity : Math.max(0, Math.floor(readNumeric(props.loop) ?? 0)),
    playbackRate: positiveOr(readNumeric(props.playbackRate), 1),
    waitForComplete: waitsForComplete(props),
  })
}

/** The block's clip with the portraits, scenes and particle options it names, so that it plays without the project. */
function buildRuntimeStageAnimationClip(block: ChapterBlock, context: Context): StageAnimationClip {
  const clip = parseStageAnimationClip(block.props?.clipJson)
  return {
    ...clip,
    tracks: clip.tracks.map((track) => resolveTrack(track, context)),
    events: clip.events.map((event) => resolveEvent(event, context)),
  }
}

function resolveTrack(track: StageAnimationTrack, context: Context): StageAnimationTrack {
  // The kind of the main target decides for the whole track, so tracks for other kinds pass
  // through untouched.
  if (track.target.kind !== 'character') return track
  const targets = stageAnimationTrackTargets(track).map((target) => withPortrait(target, context))
  // The first resolved target becomes the main one, which keeps it in step with the list. An empty
  // list falls back to the track's own target.
  return presentMembers({ ...track, target: targets[0] ?? track.target, targets: targetListOf(targets) })
}

function withPortrait(target: StageAnimationTarget, context: Context): StageAnimationTarget {
  if (target.kind !== 'character') return target
  const character = findCharacter(context, { id: target.characterId, name: '' })
  // If the named expression is not found, a lookup without a name picks the character's expression
  // instead.
  const expression = findExpression(character, target.expressionName) ?? findExpression(character)
  if (!character || !expression) return target
  const { uri, ...sources } = resolvePortraitSources(character, expression, '', undefined) ?? {}
  // Without a picture file the original target is more useful than a half-filled one.
  if (!uri) return target
  // The expression's real name is stored, which may differ from the requested one after the
  // fallback. The object is built anew, so other members of the old target are not carried over.
  return {
    kind: 'character',
    characterId: target.characterId,
    expressionName: expression.name,
    assetPath: uri,
    ...sources,
    flipX: expression.portraitFlipX === true,
  }
}

function resolveEvent(event: StageAnimationEvent, context: Context): StageAnimationEvent {
  if (event.type === 'particleCue') {
    // The authored optionsJson stays on the event beside the resolved options.
    return { ...event, options: resolveParticleEffectOptions(event.preset, event.optionsJson) }
  }
  if (event.type !== 'sceneCue') return event
  const scene = findScene(context, event.sceneId)
  // A scene that is missing or has no layers leaves the cue as authored.
  if (!scene?.layers?.length) return event
  // The id by position comes before the spread, so a layer's own id wins. A layer without one
  // keeps "layer-0", "layer-1" and so on, because its absent id is left out of the converted
  // layer.
  return presentMembers({
    ...event,
    sceneName: scene.name,
    layers: scene.layers.map((layer, index) => ({ id: `layer-${index}`, ...toRuntimeSceneLayer(layer) })),
    lighting: toRuntimeSceneLighting(scene),
  })
}

export const stageAnimation: BlockType = {
  convert: convertStageAnimation,
  needsOneOf: ['clipJson'],
  performance: refusedInSegments('nested-stage-animation'),
}
