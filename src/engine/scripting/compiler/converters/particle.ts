/*
 * Compiles particle blocks into operations that show or destroy an effect, and tells the
 * performance compiler how long such an effect lives. The mode prop splits everything in two:
 * 'hide' ends an effect with a fade, and any other value shows one that stays open until a later
 * block ends it. Converter, timing and object keys derive the effect id through the same function,
 * which is what lets a hide find its show. A show without a texture produces nothing, and the
 * timing treats it accordingly.
 */
import { createLogger } from '@engine/base/log'
import { presentMembers } from '@engine/content/members'
import { performanceParticleEffectId } from '@engine/content/performance/object-ids'
import { PERFORMANCE_OBJECT_KEYS } from '@engine/content/performance/object-keys'
import { PERFORMANCE_DEFAULT_PARTICLE_FADE_MS } from '@engine/content/performance/segment-timing-defaults'
import { readText } from '@engine/content/read'
import { resolveParticleEffectOptions } from '@engine/content/stage/particle-options'
import type { BlockConverter, BlockProps, ChapterBlock } from '@engine/types/chapter'
import type { EffectScenePlacement } from '@engine/types/render'
import { OPDestroyParticles, OPShowParticles } from '../../operations/effect/particles'
import type { BlockType } from '../block-type'
import {
  fadeTiming,
  openEndedTiming,
  type PerformanceBlockTiming,
  type PerformanceOpenEndedChannel,
  POINT,
} from '../performance/block-timing'
import { readLeadingInteger } from './read-props'

const log = createLogger('[convertParticle]')

const convertParticle: BlockConverter = (block) => {
  const { props = {} } = block
  const id = performanceParticleEffectId(block)
  if (props.mode === 'hide') {
    return new OPDestroyParticles({
      id,
      duration: readLeadingInteger(props.fadeOutDuration) ?? PERFORMANCE_DEFAULT_PARTICLE_FADE_MS,
    })
  }
  const texture_uri = readText(props.textureUri)
  // This test must agree with particleTiming and shownEffect, which also treat a show without a
  // texture as having no effect.
  if (!texture_uri) {
    log.warn(`block ${block.id} 无 textureUri，跳过`)
    return undefined
  }
  return new OPShowParticles(
    presentMembers({
      id,
      texture_uri,
      options: resolveParticleEffectOptions(readText(props.preset), readText(props.optionsJson)),
      scene_placement: readPlacement(props),
      duration: readLeadingInteger(props.fadeInDuration) ?? PERFORMANCE_DEFAULT_PARTICLE_FADE_MS,
    }),
  )
}

function readPlacement(props: BlockProps): EffectScenePlacement | undefined {
  // Outside scene placement the member is undefined, and presentMembers is there to keep such
  // members out of the data.
  if (props.placementMode !== 'scene') return undefined
  // Any side other than 'before', an unset one included, means 'after'.
  return {
    sceneId: readText(props.placementSceneId),
    layerId: readText(props.placementLayerId),
    side: props.placementSide === 'before' ? 'before' : 'after',
  }
}

export const particle: BlockType = {
  convert: convertParticle,
  performance: {
    inSegment: 'allowed',
    inLoop: 'allowed',
    lane: 'particle',
    timing: particleTiming,
    objectKeys(block) {
      const id = performanceParticleEffectId(block)
      // A hide with an empty id names no single effect, so it does not claim the end of one and
      // falls back to the particle key.
      const ends = id !== '' && block.props?.mode === 'hide'
      return ends ? PERFORMANCE_OBJECT_KEYS.endedEffect(id) : [PERFORMANCE_OBJECT_KEYS.particle(id)]
    },
    lifetime: {
      fadeInField: 'fadeInDuration',
      fadeOutField: 'fadeOutDuration',
      defaultFadeMs: PERFORMANCE_DEFAULT_PARTICLE_FADE_MS,
      setFadeIn(node, duration) {
        // The data is replaced by a copy with the new duration, not changed in place. Nodes of
        // other kinds, such as a destroy, are left as they are.
        if (node instanceof OPShowParticles) node.data = { ...node.data, duration }
      },
      // Builds the hide block that matches a shown one, with the id already resolved. The fade is
      // written as text, as authored props are: 500 becomes '500', and convertParticle reads it
      // back as 500.
      endBlock: (block, fadeOutMs) => ({
        type: 'particle',
        props: {
          mode: 'hide',
          effectId: performanceParticleEffectId(block),
          fadeOutDuration: String(fadeOutMs),
        },
      }),
    },
  },
}

function particleTiming(block: ChapterBlock): PerformanceBlockTiming {
  const { props = {} } = block
  if (props.mode === 'hide') {
    return fadeTiming('fadeOutDuration', props.fadeOutDuration, PERFORMANCE_DEFAULT_PARTICLE_FADE_MS)
  }
  // With a texture the effect has no end of its own; without one the block takes up a mere point
  // in time.
  return readText(props.textureUri) ? openEndedTiming(shownEffect(performanceParticleEffectId(block))) : POINT
}

function shownEffect(id: string): PerformanceOpenEndedChannel {
  return {
    // For the effect snow, a hide of snow or a hide with an empty id ends it, and so does a new
    // show of snow, which takes its place. A hide of rain does not, nor does a show of snow
    // without a texture, since that compiles to nothing.
    isEndedBy(later) {
      if (later.type !== 'particle') return false
      const laterId = performanceParticleEffectId(later)
      if (later.props?.mode === 'hide') return laterId === '' || laterId === id
      return readText(later.props?.textureUri) !== '' && laterId === id
    },
  }
}
