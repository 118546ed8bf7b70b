import { clamp } from '@engine/base/numbers'
import { presentMembers } from '@engine/content/members'
import { PERFORMANCE_OBJECT_KEYS } from '@engine/content/performance/object-keys'
import { readText } from '@engine/content/read'
import { normalizeVideoLayer, videoLayerFollowsCamera } from '@engine/content/stage/video-layer'
import type { BlockConverter, BlockProps, ChapterBlock } from '@engine/types/chapter'
import { type AddVideoData, OPAddVideo, OPRemoveVideo } from '../../operations/effect/video'
import type { BlockType } from '../block-type'
import {
  fadeTiming,
  openEndedTiming,
  type PerformanceBlockTiming,
  type PerformanceOpenEndedChannel,
  POINT,
} from '../performance/block-timing'
import { readFadeDuration, readFlag, readLeadingInteger } from './read-props'

/** Stops every video, in place of an id. */
const ALL_VIDEOS = 'all'

function resolveVideoId(props: BlockProps): string {
  return readText(props.videoId) || 'video'
}

function resolveStoppedVideoId(props: BlockProps): string {
  return readText(props.videoId) || ALL_VIDEOS
}

const convertVideo: BlockConverter = ({ props = {} }) => {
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

const convertStopVideo: BlockConverter = ({ props = {} }) =>
  new OPRemoveVideo({ id: resolveStoppedVideoId(props), fadeOutDuration: readFadeDuration(props.fadeOutDuration) ?? 0 })

export const video: BlockType = {
  convert: convertVideo,
  needsOneOf: ['uri'],
  performance: {
    inSegment: 'allowed',
    inLoop: 'allowed',
    lane: 'video',
    timing: videoTiming,
    objectKeys: ({ props = {} }) => [PERFORMANCE_OBJECT_KEYS.video(resolveVideoId(props))],
    lifetime: {
      fadeInField: 'fadeInDuration',
      fadeOutField: 'fadeOutDuration',
      defaultFadeMs: 0,
      setFadeIn(node, fadeInDuration) {
        if (node instanceof OPAddVideo) node.data = { ...node.data, fadeInDuration }
      },
      endBlock: ({ props = {} }, fadeOutMs) => ({
        type: 'stopVideo',
        props: { videoId: resolveVideoId(props), fadeOutDuration: String(fadeOutMs) },
      }),
    },
  },
}

export const stopVideo: BlockType = {
  convert: convertStopVideo,
  performance: {
    inSegment: 'allowed',
    inLoop: 'allowed',
    lane: 'video',
    timing: ({ props }) => fadeTiming('fadeOutDuration', props?.fadeOutDuration),
    objectKeys({ props = {} }) {
      const id = resolveStoppedVideoId(props)
      return id === ALL_VIDEOS ? [PERFORMANCE_OBJECT_KEYS.video('')] : PERFORMANCE_OBJECT_KEYS.endedEffect(id)
    },
  },
}

function videoTiming({ props = {} }: ChapterBlock): PerformanceBlockTiming {
  const uri = readText(props.uri)
  return uri ? openEndedTiming(playingVideo(resolveVideoId(props)), { uri, loop: readFlag(props.loop) }) : POINT
}

function playingVideo(id: string): PerformanceOpenEndedChannel {
  return {
    isEndedBy({ type, props = {} }) {
      if (type === 'stopVideo') return [ALL_VIDEOS, id].includes(resolveStoppedVideoId(props))
      return type === 'video' && readText(props.uri) !== '' && resolveVideoId(props) === id
    },
  }
}
