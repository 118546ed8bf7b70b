import { aside, block, closeBox, fragment, heading, leave, scene } from '../story/blocks.mjs'
import { standing } from '../story/cast.mjs'
import { mediaFiles, mediaPath } from './media.mjs'

/** @import { BlockProps, ChapterBlock } from '@engine/types/chapter' */

const mio = standing('mio', 'left')
const tang = standing('tang', 'right')

const CAMERA = { kind: 'camera' }
const MIO = { kind: 'character', characterId: 'mio' }
const TANG = { kind: 'character', characterId: 'tang' }
const EAVES = { kind: 'sceneLayer', sceneId: 'station', layerId: 'station-3' }

/** @type {(props: BlockProps) => ChapterBlock} */
const camera = (props) => block('camera', { targets: 'scene,characters', easing: 'easeInOut', ...props })

const resetCamera = () => block('resetCamera', { resetMode: 'animated', duration: 900, easing: 'easeInOut' })

/** @type {(props: Record<string, string>) => string} A camera block in the middle of a line's text. */
const cameraTag = (props) => `[camera=move,${encodeURIComponent(JSON.stringify({ version: 1, label: '', props }))}]`

/** @type {(target: object, property: string, valuesByMs: Record<number, number>) => object} */
const track = (target, property, valuesByMs) => ({
  target,
  property,
  keyframes: Object.entries(valuesByMs).map(([time, value]) => ({ time: Number(time), value, easing: 'easeInOut' })),
})

/** @type {(parts: object[], prefix: string) => object[]} */
const withIds = (parts, prefix) => parts.map((part, index) => ({ id: `${prefix}-${index + 1}`, ...part }))

/** @type {(duration: number, tracks: object[], events?: object[]) => string} */
const clipJson = (duration, tracks, events = []) =>
  JSON.stringify({ version: 1, duration, tracks: withIds(tracks, 'track'), events: withIds(events, 'event') })

/** @type {(time: number, sceneId: string) => object} */
const sceneCue = (time, sceneId) => ({
  type: 'sceneCue',
  time,
  sceneId,
  transitionMode: 'cover',
  transitionDuration: 500,
})

/** @type {(target: object, length: number) => object} The values are those of a camera, which moves the other way. */
const stepAside = (target, length) => ({
  ...track(target, 'x', { 0: 0, 1500: -length, 2500: -length, 4000: 0 }),
  valueMode: 'cameraRelative',
})

/** It ends where it began, so it can be looped. */
const ROUND_TRIP = clipJson(
  4000,
  [
    stepAside(MIO, 180),
    stepAside(TANG, -180),
    track(CAMERA, 'zoom', { 0: 1, 2000: 1.25, 4000: 1 }),
    track(CAMERA, 'vignetteIntensity', { 0: 0, 2000: 0.8, 4000: 0 }),
    track(EAVES, 'alpha', { 0: 1, 1000: 0, 3500: 0, 4000: 1 }),
  ],
  [
    { type: 'audioCue', time: 1200, duration: 1200, soundType: 'SE', uri: 'se/door.wav', volume: 0.8 },
    sceneCue(1200, 'lighthouse-lit'),
    {
      type: 'particleCue',
      time: 1200,
      duration: 1600,
      effectId: 'snow',
      preset: 'HEAVY_SNOW',
      textureUri: mediaPath('flake.webp'),
      fadeInDuration: 300,
      fadeOutDuration: 300,
    },
    sceneCue(2800, 'station'),
  ],
)

const SLOW_PAN = clipJson(4000, [
  track(CAMERA, 'offsetX', { 0: 0, 4000: 90 }),
  track(CAMERA, 'zoom', { 0: 1.2, 4000: 1.6 }),
])

/** @type {(zoom: number) => ChapterBlock} A factor on the size that she has now. */
const zoomMio = (zoom) => camera({ objectTargetsJson: JSON.stringify([MIO]), zoom, duration: 700 })

/** @type {(y: string) => object} */
const hopTo = (y) => ({ duration: 220, easing: 'outQuad', properties: { y } })

/** @type {import('./exhibits.mjs').Exhibit} Camera blocks, clips, and a camera move inside a line. */
export const cameras = {
  chapter: {
    id: 'cameras',
    name: '镜头与动画',
    fragments: [
      fragment(
        'cameras',
        '镜头与动画',
        scene('station', 'cover', 600),
        mio.enters('calm', 'fade'),
        tang.enters('calm', 'fade'),
        heading('镜头与动画'),

        camera({ offsetX: -100, zoom: 1.2, duration: 1200 }),
        '镜头推近，移向左边。越近的图层移动得越多。',
        camera({ shakeAmplitude: 24, shakeFrequency: 14, shakeDuration: 900 }),
        '列车驶过，镜头晃了一阵，又停回原处。',
        resetCamera(),
        '镜头缓缓复位。',
        block('animateSprite', { targetId: 'tang', frames: JSON.stringify([hopTo('50%'), hopTo('57%')]), loop: 1 }),
        '阿棠原地跳了两下。',
        zoomMio(1.25),
        '这个镜头只放大澪，别的都不动。',
        zoomMio(0.8),

        '下面是一段动画：两个人、镜头、屋檐、场景、雪和声音，\n都在同一条时间线上。',
        block('stageAnimation', { clipJson: ROUND_TRIP }),
        '播完了一遍，一切回到原处。',
        aside('在控制台输入 qev.getPerformanceClock().pause(1)，\n动画就停在半路；resume(1) 让它继续'),
        block('stageAnimation', { clipJson: ROUND_TRIP, loop: '1', playbackRate: 1.5 }),
        '又连播了两遍，快一些。',
        block('stageAnimation', { clipJson: SLOW_PAN, waitForComplete: 'false' }),
        // With a duration, the block would take over the whole camera.
        camera({ zoom: 1.2 }),
        '这段动画想一边横移一边推近。\n镜头块接管了缩放，横移照旧。',
        resetCamera(),

        `镜头也可以写在句子中间：就在这里，${cameraTag({
          targets: 'scene,characters',
          offsetX: '160',
          zoom: '1.25',
          duration: '1800',
          easing: 'easeInOut',
          waitForComplete: 'true',
        })}它转向了阿棠。`,
        resetCamera(),
        '镜头的演示到此为止。',
        leave('mio', 'fade'),
        leave('tang', 'fade'),
        closeBox(),
      ),
    ],
  },
  files: mediaFiles('flake.webp'),
}
