import { block, closeBox, fragment, heading, leave, scene } from '../story/blocks.mjs'
import { mediaFiles, mediaPath } from './media.mjs'

/** @import { BlockProps, ChapterBlock } from '@engine/types/chapter' */

const FADE_MS = 500
/** A circle on a stage of 16 by 9. */
const ROUND = { shape: 'ellipse', centerY: 38, width: 36, height: 64 }
const LEAF = { shape: 'image', image: mediaPath('leaf.webp'), imageFit: 'contain', centerY: 40, width: 80, height: 90 }

/** @type {(maskId: string, props: BlockProps) => ChapterBlock} */
const mask = (maskId, props) => block('stageMask', { maskId, enterDuration: FADE_MS, ...props })

/** @type {(props: BlockProps) => ChapterBlock} */
const clip = (props) => mask('clip', { mode: 'clip', ...props })

/** @type {(plane: string, color: string, step: number) => ChapterBlock} One of four cards that overlap like stairs. */
const card = (plane, color, step) =>
  mask(plane, {
    plane,
    color,
    visibility: 'outside',
    shape: 'rounded-rect',
    radius: 36,
    centerX: 22 + 19 * step,
    centerY: 30 + 17 * step,
    width: 28,
    height: 28,
    enterDuration: 250,
  })

const hideAll = () => block('hideStageMask', { exitDuration: FADE_MS })

/** @type {import('./exhibits.mjs').Exhibit} Masks that cut the stage, and masks that lie over it. */
export const masks = {
  chapter: {
    id: 'masks',
    name: '蒙层',
    fragments: [
      fragment(
        'masks',
        '蒙层',
        scene('lighthouse', 'cover', 600),
        heading('蒙层'),
        block('showCharacter', { characterId: 'mio', expression: 'calm', position: 'center', distance: 'middle' }),
        clip({ ...ROUND, scope: 'scene' }),
        '圆形的裁切，只裁场景。',
        hideAll(),
        clip({ ...ROUND, scope: 'selected', targetsJson: JSON.stringify([{ kind: 'character', characterId: 'mio' }]) }),
        '只裁她一个人。',
        clip({ ...ROUND, scope: 'stage' }),
        '场景和人物一起裁。',
        mask('sheet', { ...ROUND, plane: 'top', color: '#5a1426' }),
        '盖上一张同样形状的覆盖层，边缘正好重合。',
        hideAll(),
        clip({ ...LEAF, scope: 'stage', rotation: -12 }),
        '形状也可以是一张图片。',
        hideAll(),
        mask('sheet', {
          ...ROUND,
          plane: 'top',
          feather: 40,
          fillMode: 'gradient',
          gradientStart: '#f3c878',
          gradientEnd: '#3a2460',
          gradientDirection: 'diag-down',
          vignetteEnabled: true,
          noiseEnabled: true,
          noiseAmount: 40,
        }),
        '覆盖层可以羽化，带上渐变、暗角和颗粒。',
        mask('sheet', {
          ...LEAF,
          plane: 'top',
          fillMode: 'texture',
          texture: mediaPath('leaf.webp'),
          textureFit: 'tile',
          textureScale: 50,
        }),
        '也可以铺满纹理。',
        hideAll(),
        clip({ scope: 'scene', centerX: 60, width: 80, height: 100 }),
        card('behind-scene', '#3f8f6b', 0),
        card('bottom', '#3f6fb5', 1),
        card('top', '#d8903c', 2),
        card('topmost', '#c8465a', 3),
        '四个平面：绿的在场景后，蓝的在人物后，\n橙的在对话框后，红的在最前。',
        hideAll(),
        leave('mio', 'fade'),
        closeBox(),
      ),
    ],
  },
  files: mediaFiles('leaf.webp'),
}
