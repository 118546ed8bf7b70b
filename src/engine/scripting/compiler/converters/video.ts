import { clamp } from '@engine/base/numbers'
import { presentMembers } from '@engine/content/members'
import { readText } from '@engine/content/read'
import { normalizeVideoLayer, videoLayerFollowsCamera } from '@engine/content/stage/video-layer'
import type { BlockConverter, BlockProps } from '@engine/types/chapter'
import { type AddVideoData, OPAddVideo, OPRemoveVideo } from '../../operations/effect/video'
import { readFadeDuration, readFlag, readLeadingInteger } from './read-props'

export function resolveVideoId(props: BlockProps): string {
  return readText(props.videoId) || 'video'
}

export function resolveStoppedVideoId(props: BlockProps): string {
  return readText(props.videoId) || 'all'
}

export const convertVideo: BlockConverter = ({ props = {} }) => {
  const uri = readText(props.uri)
  if (!uri) return undefined
  const loop = readFlag(props.loop)
  const layer = normalizeVideoLayer(props.layer)
  return new OPAddVideo(
    presentMembers<AddVideoData>({
      id: resolveVideoId(props),
      uri,
      loop,
      muted: readFlag(props.muted),
      // The number 0 stands for "not set"; only the text "0" is invisible.
      alpha: clamp(readLeadingInteger(props.alpha || undefined) ?? 100, 0, 100) / 100,
      waitForFinished: !loop && readFlag(props.waitForFinished),
      mode: props.mode === 'mixed' ? 'mixed' : 'normal',
      fadeInDuration: readFadeDuration(props.fadeInDuration),
      layer: layer === 'background' ? undefined : layer,
      cameraBound: videoLayerFollowsCamera(layer, readFlag(props.cameraBound)) || undefined,
    }),
  )
}

export const convertStopVideo: BlockConverter = ({ props = {} }) =>
  new OPRemoveVideo({ id: resolveStoppedVideoId(props), fadeOutDuration: readFadeDuration(props.fadeOutDuration) ?? 0 })
