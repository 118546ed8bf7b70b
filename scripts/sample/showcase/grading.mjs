import { encodePng } from '../../png.mjs'
import { aside, block, closeBox, fragment, heading, leave, scene } from '../story/blocks.mjs'

/** @import { BlockProps, ChapterBlock } from '@engine/types/chapter' */
/** @typedef {(red: number, green: number, blue: number) => number[]} Grade All values run from 0 to 1. */

const CUBE_LEVELS = 9
const STRIP_LEVELS = 16

/** @type {Grade} */
const violetDusk = (red, green, blue) => [0.08 + 0.92 * red ** 0.8, 0.8 * green ** 1.2, 0.2 + 0.75 * blue]

/** @type {Grade} */
function nightVision(red, green, blue) {
  const light = (0.3 * red + 0.59 * green + 0.11 * blue) ** 0.7
  return [0.45 * light ** 2, light, 0.4 * light ** 2]
}

/** @type {(levels: number) => number[]} */
const steps = (levels) => Array.from({ length: levels }, (_, level) => level / (levels - 1))

/** @param {Grade} grade */
function cubeFile(grade) {
  const values = steps(CUBE_LEVELS)
  const colors = values.flatMap((blue) => values.flatMap((green) => values.map((red) => grade(red, green, blue))))
  const lines = colors.map((color) => color.map((value) => value.toFixed(4)).join(' '))
  return [`LUT_3D_SIZE ${CUBE_LEVELS}`, ...lines, ''].join('\n')
}

/** @param {Grade} grade One tile for each level of blue, side by side. */
function stripImage(grade) {
  const values = steps(STRIP_LEVELS)
  const samples = values.flatMap((green) => values.flatMap((blue) => values.flatMap((red) => grade(red, green, blue))))
  return encodePng(
    Uint8Array.from(samples, (value) => Math.round(value * 255)),
    STRIP_LEVELS ** 2,
    STRIP_LEVELS,
  )
}

/** @type {(props: BlockProps) => ChapterBlock} */
const fadeTo = (props) => block('camera', { targets: 'scene,characters', duration: 500, ...props })

/** @type {(lutPreset: string, text: string) => import('../story/blocks.mjs').Step[]} */
const showLut = (lutPreset, text) => [fadeTo({ lutPreset, lutIntensity: 1 }), text, fadeTo({ lutIntensity: 0 })]

/** @type {import('./exhibits.mjs').Exhibit} LUTs from every source, and the lens that also covers the dialogue box. */
export const grading = {
  chapter: {
    id: 'grading',
    name: '调色与录像带',
    fragments: [
      fragment(
        'grading',
        '调色与录像带',
        scene('station', 'cover', 600),
        block('showCharacter', { characterId: 'mio', expression: 'calm', position: 'center', distance: 'middle' }),
        heading('调色与录像带'),
        ...showLut('sepia', '内置的 LUT「sepia」：一张旧照片。'),
        ...showLut('moonlight', '内置的 LUT「moonlight」：月光之下。'),
        ...showLut('luts/violet-dusk.cube', '来自 .cube 文件的 LUT：紫色的黄昏。'),
        ...showLut('luts/night-vision.png', '来自图片的 LUT：夜视仪。'),
        ...showLut('luts/broken.cube', '这个 LUT 文件是坏的，画面保持原色。'),
        aside('控制台里有一条警告，说明它坏在哪里'),
        fadeTo({ vhsIntensity: 0.7, vhsJitter: 0.15 }),
        '录像带。舞台在抖动，对话框还不受影响。',
        fadeTo({ uiEffects: 'true' }),
        '现在对话框也在带子里了。字依然读得清，点击依然有效。',
        block('resetCamera', { resetMode: 'animated', duration: 500 }),
        '带子放完了。',
        leave('mio', 'fade'),
        closeBox(),
      ),
    ],
  },
  files: {
    'assets/luts/violet-dusk.cube': cubeFile(violetDusk),
    'assets/luts/night-vision.png': stripImage(nightVision),
    'assets/luts/broken.cube': 'LUT_3D_SIZE 2\n0 0 0\n1 0 0\n',
  },
}
