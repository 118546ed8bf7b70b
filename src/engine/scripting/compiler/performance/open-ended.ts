/** What a member starts and leaves running, and what ends it. */
import {
  isStageMaskRemoval,
  performanceFloatingTextId,
  performanceParticleEffectId,
  performanceStageMaskId,
} from '@engine/content/performance/object-ids'
import { readText } from '@engine/content/read'
import type { ChapterBlock } from '@engine/types/chapter'
import type { QEVSoundType } from '@engine/types/kinds'
import { normalizeSoundControlAction, resolveSoundTrack } from '../converters/sound'
import { resolveStoppedVideoId, resolveVideoId } from '../converters/video'

/**
 * Holds ids that are already resolved, because the check below compares them with ids resolved
 * from the later block in the same way.
 */
export type PerformanceOpenEndedChannel =
  | { kind: 'sound'; soundType: QEVSoundType; soundId: string }
  | { kind: 'video'; videoId: string }
  | { kind: 'particle'; effectId: string }
  /** Without an id of its own, the text can only be hidden together with all others. */
  | { kind: 'floating-text'; floatingTextId: string; explicitId: boolean }
  | { kind: 'stage-mask'; maskId: string }
  | { kind: 'until-segment-end' }

/** Whether a later block stops or replaces it. */
export function terminatesPerformanceOpenEnded(channel: PerformanceOpenEndedChannel, later: ChapterBlock): boolean {
  const { type, props = {} } = later
  switch (channel.kind) {
    case 'sound': {
      // Another control action than 'stop' leaves the sound running. A sound block counts as a
      // replacement when it has a uri, and in both cases type and id must match.
      const stops = type === 'stopSound' && normalizeSoundControlAction(props.action) === 'stop'
      if (!stops && !(type === 'sound' && readText(props.uri))) return false
      const track = resolveSoundTrack(props)
      return track.type === channel.soundType && track.id === channel.soundId
    }
    case 'video':
      // A stop that resolves to 'all' ends this video whatever its id.
      if (type === 'stopVideo') return ['all', channel.videoId].includes(resolveStoppedVideoId(props))
      return type === 'video' && readText(props.uri) !== '' && resolveVideoId(props) === channel.videoId
    case 'particle': {
      if (type !== 'particle') return false
      const id = performanceParticleEffectId(later)
      // Hiding without an id ends the effect too, while showing replaces it only with a texture
      // and the same id.
      if (props.mode === 'hide') return id === '' || id === channel.effectId
      return readText(props.textureUri) !== '' && id === channel.effectId
    }
    case 'floating-text': {
      if (type !== 'floatingText' && type !== 'hideFloatingText') return false
      const id = performanceFloatingTextId(later)
      // A text without an id of its own is never replaced by a later one; a hide block without an
      // id still ends it.
      return (type === 'hideFloatingText' && id === '') || (channel.explicitId && id === channel.floatingTextId)
    }
    case 'stage-mask': {
      if (type !== 'stageMask' && type !== 'hideStageMask') return false
      const id = performanceStageMaskId(later)
      // An empty id reaches this mask only from a removal. A new mask has to carry the same id to
      // replace it.
      return (isStageMaskRemoval(later) && id === '') || id === channel.maskId
    }
    case 'until-segment-end':
      return false
  }
}
