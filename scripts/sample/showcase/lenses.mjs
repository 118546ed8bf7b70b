import { block, choice, closeBox, fragment, heading, leave, option, scene } from '../story/blocks.mjs'

/** @import { BlockProps, ChapterBlock } from '@engine/types/chapter' */
/** @import { Step } from '../story/blocks.mjs' */

const FADE_MS = 600

/** @type {(props: BlockProps) => ChapterBlock} */
const fadeTo = (props) => block('camera', { targets: 'scene,characters', duration: FADE_MS, ...props })

/** @type {(name: string, text: string) => string} */
const caption = (name, text) => `[color=#f3c878][b]${name}[/b][/color]　${text}`

/**
 * Fades an effect in under its name, and out again.
 * @param {string} name
 * @param {string} text
 * @param {Record<string, number>} strength The fields that switch the effect on.
 * @param {BlockProps} [settings] Set beforehand, so that they do not glide.
 * @returns {Step[]}
 */
function lens(name, text, strength, settings) {
  const atRest = Object.keys(strength).map((field) => [field, /pixelateSize|eyelidOpenness/.test(field) ? 1 : 0])
  const off = Object.fromEntries(atRest)
  return [
    settings ? fadeTo({ ...off, ...settings, duration: 0 }) : [],
    fadeTo(strength),
    caption(name, text),
    fadeTo(off),
  ]
}

/** @type {(name: string, text: string, variant: string, settings?: BlockProps) => Step[]} */
const ink = (name, text, inkSplashVariant, settings) =>
  lens(name, text, { inkSplashIntensity: 1 }, { inkSplashVariant, ...settings })

/** @type {(name: string, text: string, variant: string, style: string) => Step[]} */
const smoke = (name, text, smokeOverlayVariant, smokeOverlayStyle) =>
  lens(name, text, { smokeOverlayIntensity: 0.9 }, { smokeOverlayVariant, smokeOverlayStyle })

const SPOTLIGHT = {
  godrayParallel: 'spotlight',
  godrayCenterX: 0.1,
  godrayCenterY: -0.1,
  godrayAngle: -45,
  godrayConeSoftness: 0.6,
  godrayDistance: 0.7,
}
const FINE_LINES = { speedLinesDensity: 0.85, speedLinesLength: 0.85, speedLinesFocus: 0.28, speedLinesCenterY: 0.35 }

const OPTICS = [
  lens('畸变', '画面像隔着一块凸透镜。', { distortionStrength: 0.3 }),
  lens('暗角', '四周暗下去。', { vignetteIntensity: 0.85 }),
  lens('模糊', '整个画面失了焦。', { blurAmount: 12 }),
  lens('色差', '轮廓镶上了红边和蓝边。', { chromaticAberration: 7 }),
  lens('锐化', '细节更分明了。', { sharpenStrength: 1 }),
  lens('旋转模糊', '天旋地转。', { radialBlurStrength: 0.6 }, { radialBlurCenterY: 0.33 }),
  lens('运动模糊', '镜头猛地一甩。', { motionBlurStrength: 0.6 }),
  lens('缩放模糊', '镜头向她冲过去。', { zoomBlurStrength: 0.6 }, { zoomBlurCenterY: 0.33 }),
]

const LIGHT_AND_AIR = [
  lens('体积光', '阳光斜斜地照下来。', { godrayIntensity: 1 }, { godrayParallel: 'true', godrayAngle: 30 }),
  lens('体积光·聚光', '一束光从一角打过来。', { godrayIntensity: 0.8 }, SPOTLIGHT),
  lens('辉光', '亮处晕开了。', { bloomIntensity: 0.9 }),
  lens('漏光', '光从一角漏进了相机。', { lightLeakIntensity: 0.9 }),
  lens('镜头光晕', '太阳正对着镜头。', { lensFlareIntensity: 1 }),
  lens('热浪', '空气热得发颤。', { heatHazeIntensity: 1 }),
  lens(
    '水波',
    '像一颗石子落进了倒影。',
    { waterRippleIntensity: 1 },
    { waterRippleFrequency: 22, waterRippleCenterX: 0.75 },
  ),
  lens('雾', '海雾漫上了站台。', { fogIntensity: 0.85 }),
  smoke('烟雾', '到处都是烟。', 'full', 'warm'),
  smoke('烟雾·柔和', '蒸汽从左边飘来。', 'left', 'soft'),
  smoke('烟雾·浓黑', '右边起火了。', 'right', 'dark'),
]

const FILM_AND_SCREEN = [
  lens('色调', '褪成了棕褐色。', { colorToneIntensity: 1, colorExposure: -0.3 }, { colorToneMode: 'sepia' }),
  lens('LUT', '按一张色表重新上色。', { lutIntensity: 1 }, { lutPreset: 'moonlight' }),
  lens('老电影', '噪点和划痕。', { oldFilmIntensity: 0.7 }),
  lens('胶片颗粒', '每一帧的颗粒都不一样。', { filmGrainIntensity: 0.8 }, { filmGrainSize: 2.5 }),
  lens('马赛克', '只剩下色块。', { pixelateSize: 24 }),
  lens('故障', '信号坏了。', { glitchIntensity: 0.8 }),
  lens('显像管', '一台老电视。', { crtIntensity: 1 }),
  lens('录像带', '一盘看了太多遍的带子。', { vhsIntensity: 1 }),
  lens('抖动', '每种原色只剩三级。', { ditherIntensity: 1 }, { ditherLevels: 3 }),
]

const COMICS = [
  lens('网点', '印在漫画杂志上。', { halftoneIntensity: 1 }, { halftoneScale: 10 }),
  lens('描边', '用墨线勾出轮廓。', { outlineIntensity: 1 }, { outlineThickness: 2 }),
  lens('冲击', '当头一棒。', { shockIntensity: 0.8 }),
  lens(
    '速度线',
    '所有的线都指向她。',
    { speedLinesIntensity: 1 },
    { ...FINE_LINES, speedLinesMode: 'radial', speedLinesSpeed: 2 },
  ),
  lens('速度线·平行', '疾驰而过。', { speedLinesIntensity: 1 }, { speedLinesMode: 'horizontal', speedLinesSpeed: 4 }),
  ink('泼墨', '墨点溅上了镜头。', 'cluster'),
  ink('泼墨·迸溅', '一大滴墨炸开。', 'burst', { inkSplashCenterX: 0.25 }),
  ink('泼墨·一笔', '一笔扫过。', 'slash', { inkSplashCenterX: 0.5 }),
  [
    fadeTo({ mirrorShatterIntensity: 0.24 }),
    caption('镜面破碎', '先是裂纹。'),
    fadeTo({ mirrorShatterIntensity: 0.45 }),
    caption('镜面破碎', '然后碎片飞散。'),
    fadeTo({ mirrorShatterIntensity: 1, duration: 1000 }),
    fadeTo({ mirrorShatterIntensity: 0, duration: 1200 }),
  ],
  lens('眼睑', '困得睁不开眼。', { eyelidOpenness: 0.5 }, { eyelidCenterY: 0.4 }),
]

const GROUPS = { 镜头与模糊: OPTICS, 光与空气: LIGHT_AND_AIR, 胶片与屏幕: FILM_AND_SCREEN, 漫画与演出: COMICS }

/** @type {import('./exhibits.mjs').Exhibit} Every lens effect by name, over a scene with a character. */
export const lenses = {
  chapter: {
    id: 'lenses',
    name: '镜头效果',
    fragments: [
      fragment(
        'lenses',
        '镜头效果',
        scene('station', 'cover', 600),
        block('showCharacter', { characterId: 'mio', expression: 'calm', position: 'center', distance: 'middle' }),
        heading('三十二种镜头效果'),
        choice(...Object.entries(GROUPS).map(([name, group]) => option(name, ...group.flat()))),
        block('resetCamera'),
        closeBox(),
        leave('mio', 'fade'),
      ),
    ],
  },
}
