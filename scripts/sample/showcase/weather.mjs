import { aside, block, closeBox, fragment, heading, leave, scene } from '../story/blocks.mjs'
import { mediaFiles, mediaPath } from './media.mjs'
import { layersOf } from './scenes.mjs'

/** @import { BlockProps, ChapterBlock } from '@engine/types/chapter' */

const AUTUMN = 'station-autumn'
/** A drop's picture is upright, and would spin like a flake. */
const UPRIGHT = { orientation_degrees: 0, scale_percent: 180 }
const IN_DEPTH = { camera_follow: true, camera_interleave: true }

/** @type {import('@engine/types/project-meta').SceneLayerDefinition} */
const leaves = {
  id: 'leaves',
  kind: 'particle',
  assetPath: mediaPath('leaf.webp'),
  distance: 1.3,
  particle: { preset: 'FALLEN_LEAVES' },
}

export const autumnStation = { id: AUTUMN, name: '秋天的车站', layers: layersOf('station').toSpliced(-1, 0, leaves) }

/** @type {(preset: string, picture: string, options?: object) => ChapterBlock} Replaces the weather before it. */
const fall = (preset, picture, options = {}) =>
  block('particle', {
    effectId: 'weather',
    preset,
    textureUri: picture,
    optionsJson: JSON.stringify(options),
    fadeInDuration: '600',
  })

const clearUp = () => block('particle', { mode: 'hide', effectId: 'weather', fadeOutDuration: '800' })

/** @type {(props: BlockProps) => ChapterBlock} */
const camera = (props) =>
  block('camera', { targets: 'scene,characters', easing: 'easeInOut', waitForComplete: 'false', ...props })

/** @type {import('./exhibits.mjs').Exhibit} The eight particle presets, over a scene and inside one. */
export const weather = {
  chapter: {
    id: 'weather',
    name: '天气',
    fragments: [
      fragment(
        'weather',
        '天气',
        scene('lighthouse', 'cover', 600),
        heading('天气'),
        block('showCharacter', {
          characterId: 'mio',
          expression: 'calm',
          position: 'center',
          distance: 'middle',
          cameraBound: true,
          cameraDistance: 0.3,
        }),
        fall('LIGHT_SNOW', mediaPath('flake.webp'), IN_DEPTH),
        '小雪。近处的雪花落在她身前，远处的落在她身后。',
        fall('MODERATE_SNOW', mediaPath('flake.webp'), IN_DEPTH),
        camera({ offsetX: 60, zoom: 1.15, duration: 3000 }),
        '中雪。镜头横移，越近的雪花移动得越多。',
        fall('HEAVY_SNOW', mediaPath('flake.webp'), IN_DEPTH),
        camera({ offsetX: 0, zoom: 1.35, duration: 3000 }),
        '大雪。镜头推近，雪花迎面而来，却不见稀疏。',
        aside('在控制台输入 qev.getSubSystem(2).open()，可以调节这场雪'),
        leave('mio', 'fade'),
        camera({ zoom: 1, duration: 800, waitForComplete: 'true' }),
        fall('LIGHT_RAIN', mediaPath('drop.webp'), UPRIGHT),
        '小雨。',
        fall('MODERATE_RAIN', mediaPath('drop.webp'), UPRIGHT),
        '中雨。',
        fall('HEAVY_RAIN', mediaPath('drop.webp'), UPRIGHT),
        '大雨。',
        fall('FIREFLY', 'images/firefly.webp'),
        '雨停了，萤火虫飞起来。',
        clearUp(),
        scene(AUTUMN, 'cover', 800),
        '落叶是场景的一层：在站台之前，屋檐之后。',
        block('resetCamera'),
        scene('station', 'cover', 800),
        '换了场景，落叶也跟着走了。',
        closeBox(),
      ),
    ],
  },
  extendMeta: (meta) => ({ ...meta, scenes: { scenes: [...(meta.scenes?.scenes ?? []), autumnStation] } }),
  files: mediaFiles('flake.webp', 'drop.webp', 'leaf.webp'),
}
