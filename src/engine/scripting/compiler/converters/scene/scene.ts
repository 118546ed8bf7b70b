/*
 * Converts blocks that show or remove a scene, and tells the performance timeline how long each
 * takes and which objects it claims. Showing prefers a project scene with layers and falls back to
 * a single picture, and both paths meet in one builder that fills in transition, parallax and
 * placement defaults. The timing functions read the same props as the converters but work from the
 * block alone, without the project, so a change to how a prop is read has to be made in both
 * places.
 */
import { presentMembers } from '@engine/content/members'
import { optionalTrimmed } from '@engine/content/optional-fields'
import { CAMERA_OBJECT_KEY, SCENE_OBJECT_KEY } from '@engine/content/performance/object-keys'
import {
  PERFORMANCE_DEFAULT_SCENE_TRANSITION_MS,
  PERFORMANCE_DESTROY_SCENE_DISPLAY_MS,
} from '@engine/content/performance/segment-timing-defaults'
import { readText } from '@engine/content/read'
import {
  computeSceneMouseParallaxAutoScale,
  normalizeSceneMouseParallaxAmplitude,
  normalizeSceneMouseParallaxEdgeEase,
  normalizeSceneMouseParallaxScale,
} from '@engine/content/stage/mouse-parallax'
import {
  DEFAULT_SCENE_TRANSITION_DURATION,
  mapSceneAnchor,
  normalizeSceneCueTransitionMode,
  normalizeSceneDisplayType,
} from '@engine/content/stage/scene-cue'
import type { BlockConverter, BlockProps, ChapterBlock, ChapterCompileContext } from '@engine/types/chapter'
import type { SceneDefinition } from '@engine/types/project-meta'
import type { SceneData, SceneMouseParallax } from '@engine/types/scene'
import { OPChangeScene } from '../../../operations/stage/change-scene'
import { OPDestroyScene } from '../../../operations/stage/destroy-scene'
import type { BlockType } from '../../block-type'
import { durationFieldSpec, type PerformanceBlockTiming, POINT } from '../../performance/block-timing'
import { claims } from '../../performance/part'
import { createSceneDisplayMethod } from '../gallery'
import { readDefaultOnFlag, readFlag, readLeadingInteger } from '../read-props'
import { findScene, toRuntimeSceneLayer, toRuntimeSceneLighting } from './scene-record'
import { normalizeSceneTransitionOptions } from './transition-options'

const ALL_SCENES = 'all'

export function convertScene(
  { id, props = {} }: ChapterBlock,
  context: ChapterCompileContext | undefined,
): OPChangeScene | undefined {
  const scene = findScene(context, props.sceneId)
  // A scene that exists but has no layers is treated like a missing one, so the block's own
  // picture still gets its chance.
  if (scene?.layers?.length) {
    const layers = scene.layers.map(toRuntimeSceneLayer)
    return createSceneChange(props, scene, { sceneId: scene.id, layers, lighting: toRuntimeSceneLighting(scene) })
  }
  // With neither a usable scene nor a picture there is nothing to show, and the block compiles to
  // no operation.
  const uri = readText(props.uri)
  if (!uri) return undefined
  return createSceneChange(props, legacyScene(id, uri, readText(props.sceneName)), { layers: { uri } })
}

const convertDestroyScene: BlockConverter = ({ props = {} }, context) => {
  const sceneId = readText(props.sceneId) || ALL_SCENES
  // "all" needs no lookup. Another id must belong to a known scene, otherwise the block is
  // dropped.
  if (sceneId !== ALL_SCENES && !findScene(context, sceneId)) return undefined
  // A missing animated prop means animated, while one that is present must read as true: an empty
  // text turns the animation off.
  return new OPDestroyScene({
    sceneId,
    animated: props.animated === undefined || readFlag(props.animated),
    wait_for_complete: readFlag(props.waitForComplete),
  })
}

/** Older blocks name one picture instead of a scene; the gallery still wants a scene to record. */
function legacyScene(blockId: string | undefined, uri: string, name: string): SceneDefinition {
  return {
    id: `legacy-scene:${blockId || uri}`,
    name: name || uri,
    layers: [{ id: `legacy-layer:${blockId || 'scene'}`, name: name || '旧版场景', assetPath: uri, distance: 1 }],
  }
}

/**
 * The scene argument feeds the gallery record and the parallax scale, and picture holds what is
 * displayed. Members without a value are left out of the result.
 */
function createSceneChange(props: BlockProps, scene: SceneDefinition, picture: SceneData): OPChangeScene {
  const mode = normalizeSceneCueTransitionMode(props.transitionMode)
  // Zero is a valid authored duration, so the check below is for undefined and not for falsiness:
  // "0" stays 0, while "-5" and unreadable text take the default.
  const duration = readLeadingInteger(props.transitionDuration)
  // Layers without a distance are skipped, but a distance of 0 is kept.
  const distances = scene.layers?.flatMap(({ distance }) => distance ?? []) ?? []
  return new OPChangeScene(
    presentMembers<SceneData>({
      ...picture,
      animated: true,
      transition_mode: mode,
      transition_duration: duration !== undefined && duration >= 0 ? duration : DEFAULT_SCENE_TRANSITION_DURATION,
      transition_options: normalizeSceneTransitionOptions(mode, props),
      wait_for_complete: readFlag(props.waitForComplete),
      reset_camera: readFlag(props.resetCamera),
      mouse_parallax: normalizeSceneMouseParallax(props, distances),
      display_type: normalizeSceneDisplayType(props.displayType) ?? 'cover',
      position: readText(props.position) || '(center,center)',
      anchor: mapSceneAnchor(props.anchor),
      size: optionalTrimmed(props.size),
      on_display_method: createSceneDisplayMethod(scene, props),
    }),
  )
}

function normalizeSceneMouseParallax(
  props: BlockProps,
  layerDistances: readonly number[],
): SceneMouseParallax | undefined {
  // Undefined makes the builder leave the member out, so the other parallax props have no effect
  // until this one is on.
  if (!readFlag(props.mouseParallaxEnabled)) return undefined
  // The amplitude is normalized first because the automatic scale is computed from it. With the
  // test scene's distances of 2 and 0.5, an amplitude of 10 gives a scale of 1.4.
  const amplitudePercent = normalizeSceneMouseParallaxAmplitude(props.mouseParallaxAmplitude)
  return {
    amplitudePercent,
    scale:
      props.mouseParallaxScaleMode === 'custom'
        ? normalizeSceneMouseParallaxScale(props.mouseParallaxScale)
        : computeSceneMouseParallaxAutoScale(amplitudePercent, layerDistances),
    edgeEasePercent: normalizeSceneMouseParallaxEdgeEase(props.mouseParallaxEdgeEase),
    returnToCenterOnLeave: readDefaultOnFlag(props.mouseParallaxReturnOnLeave),
  }
}

export const scene: BlockType = {
  convert: convertScene,
  needsOneOf: ['sceneId', 'uri'],
  performance: {
    inSegment: 'allowed',
    inLoop: 'allowed',
    lane: 'scene',
    timing: sceneTiming,
    // Resetting the camera changes a second object, so the block must claim it as well as the
    // scene.
    objectKeys: ({ props }) =>
      readFlag(props?.resetCamera) ? [SCENE_OBJECT_KEY, CAMERA_OBJECT_KEY] : [SCENE_OBJECT_KEY],
  },
}

export const destroyScene: BlockType = {
  convert: convertDestroyScene,
  performance: {
    inSegment: 'allowed',
    inLoop: 'allowed',
    lane: 'scene',
    timing: destroySceneTiming,
    objectKeys: claims(SCENE_OBJECT_KEY),
  },
}

function sceneTiming({ props = {} }: ChapterBlock): PerformanceBlockTiming {
  // A cut is instantaneous and ignores any authored duration.
  if (props.transitionMode === 'cut') return POINT
  // The -1 sends missing and unreadable text down the same path as a negative number. "800" gives
  // 800, "-5" gives the default, and "0" gives 0.
  const authored = readLeadingInteger(props.transitionDuration) ?? -1
  const duration = authored >= 0 ? authored : PERFORMANCE_DEFAULT_SCENE_TRANSITION_MS
  // A duration of 0 does not advance the timeline, though the field stays described as a duration
  // kept as text.
  return { duration, advances: duration > 0, ...durationFieldSpec('transitionDuration', 'string') }
}

function destroySceneTiming({ props = {} }: ChapterBlock): PerformanceBlockTiming {
  // This is the same test that the converter makes, so the timeline reserves time exactly when the
  // removal is animated.
  const isAnimated = props.animated === undefined || readFlag(props.animated)
  return isAnimated ? { duration: PERFORMANCE_DESTROY_SCENE_DISPLAY_MS, advances: true } : POINT
}
