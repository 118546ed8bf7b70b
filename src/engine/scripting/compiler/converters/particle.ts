import { createLogger } from '@engine/base/log'
import { presentMembers } from '@engine/content/members'
import { performanceParticleEffectId } from '@engine/content/performance/object-ids'
import { readText } from '@engine/content/read'
import { resolveParticleEffectOptions } from '@engine/content/stage/particle-options'
import type { BlockConverter, BlockProps } from '@engine/types/chapter'
import type { EffectScenePlacement } from '@engine/types/render'
import { OPDestroyParticles, OPShowParticles } from '../../operations/effect/particles'
import { readLeadingInteger } from './read-props'

const log = createLogger('[convertParticle]')

const DEFAULT_FADE_MS = 500

export const convertParticle: BlockConverter = (block) => {
  const { props = {} } = block
  const id = performanceParticleEffectId(block)
  if (props.mode === 'hide') {
    return new OPDestroyParticles({ id, duration: readLeadingInteger(props.fadeOutDuration) ?? DEFAULT_FADE_MS })
  }
  const texture_uri = readText(props.textureUri)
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
      duration: readLeadingInteger(props.fadeInDuration) ?? DEFAULT_FADE_MS,
    }),
  )
}

function readPlacement(props: BlockProps): EffectScenePlacement | undefined {
  if (props.placementMode !== 'scene') return undefined
  return {
    sceneId: readText(props.placementSceneId),
    layerId: readText(props.placementLayerId),
    side: props.placementSide === 'before' ? 'before' : 'after',
  }
}
