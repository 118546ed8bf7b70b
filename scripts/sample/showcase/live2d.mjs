import { readFileSync } from 'node:fs'
import { catFiles, catSettings, MODEL, TEXTURE } from '../models/live2d/cat.mjs'
import { standInCoreScript } from '../models/live2d/stand-in-core.mjs'
import { aside, block, closeBox, fragment, heading, leave, line, scene } from '../story/blocks.mjs'
import { standing, voiced } from '../story/cast.mjs'
import { MEDIA_FOLDER } from './media.mjs'

/** @import { BlockProps, ChapterBlock } from '@engine/types/chapter' */

const pathOf = (file = '') => `live2d/${file}`
const CORE = 'stand-in-core.js'
const STILL = 'cat-still.webp'
const FILE_PATHS = Object.fromEntries([TEXTURE, ...Object.keys(catFiles)].map((file) => [file, pathOf(file)]))

/** @type {(name: string, look: object) => import('@engine/types/character-record').CharacterExpression} */
const expression = (name, look) => ({
  name,
  assetPath: pathOf(STILL),
  graphicsOverride: { heightRatio: 0.77 },
  dialoguePortrait: { source: 'dynamic', crop: { x: 0.08, y: 0.05, w: 0.84, h: 0.63 } },
  presentation: {
    type: 'live2d',
    coreAssetPath: pathOf(CORE),
    modelAssetPath: pathOf(MODEL),
    fileAssetPaths: FILE_PATHS,
    ...look,
  },
})

const CAT = {
  id: 'postmaster',
  name: '局长',
  expressions: [
    expression('calm', {}),
    expression('smile', { expressionName: 'smile' }),
    expression('surprised', { expressionName: 'surprised' }),
    expression('nod', { motionName: 'Nod', expressionName: 'smile' }),
    expression('sleepy', { controls: { parameterValues: { ParamEyeOpen: 0.3, ParamAngleZ: 20 } } }),
    expression('missing', { fileAssetPaths: { ...FILE_PATHS, [TEXTURE]: pathOf('missing.webp') } }),
  ],
}

const PLACE = { characterId: CAT.id, position: 'left', distance: 'middle' }
const tang = standing('tang', 'right')

/** @type {(expression: string, text: string, props?: BlockProps) => ChapterBlock} */
const cat = (expression, text, props) =>
  line('dialogue', text, { ...PLACE, expression, showCharacter: true, entryMotionPreset: 'none', ...props })

/** @param {string} expression */
const catEnters = (expression) => block('showCharacter', { ...PLACE, expression, motionPreset: 'fade' })

/** @param {'set' | 'off'} state Dims whoever listens, and crossfades expressions. */
const speakingRules = (state) =>
  block('portraitStyleRule', { performanceStateVersion: 1, stateSpeaking: state, stateCrossfade: state })

/** @type {import('./exhibits.mjs').Exhibit} A model of our own, on a stand-in for the Cubism Core. */
export const live2d = {
  chapter: {
    id: 'live2d',
    name: 'Live2D 立绘',
    fragments: [
      fragment(
        'live2d',
        'Live2D 立绘',
        scene('station', 'cover', 600),
        speakingRules('set'),
        heading('Live2D 立绘'),
        catEnters('calm'),
        tang.enters('calm', 'fade'),
        '局长是一个 Live2D 模型。它呼吸、眨眼，还摇尾巴。',
        cat('calm', '你好，欢迎回来！', voiced('voice/welcome.wav')),
        cat('calm', '没有配音的时候，我的嘴跟着字动，一个字也不会落下。'),
        cat('calm', '一句话说到一半，[wait=500][expression=surprised]表情也可以换掉！'),
        tang('calm', '轮到我说话，局长就暗下去。'),
        cat('nod', '点头是一段动作，播完了会从头再来。'),
        cat('sleepy', '参数也可以钉住：眼睛只睁三成，头歪向一边。'),
        cat('smile', '在这里存档再读档，我还是这个表情。'),
        leave(CAT.id, 'fade'),
        '局长淡出了。下一个模型少了一张贴图。',
        catEnters('missing'),
        aside('它站在左边，却看不见；控制台里有一条警告'),
        tang('laugh', '故事照样往下讲。'),
        speakingRules('off'),
        leave(CAT.id, 'none'),
        leave('tang', 'fade'),
        closeBox(),
      ),
    ],
  },
  extendMeta: (meta) => ({
    ...meta,
    characters: { ...meta.characters, characters: [...(meta.characters?.characters ?? []), CAT] },
  }),
  files: Object.fromEntries(
    Object.entries({
      ...catFiles,
      [MODEL]: catSettings,
      [CORE]: standInCoreScript('4'),
      [TEXTURE]: readFileSync(new URL(TEXTURE, MEDIA_FOLDER)),
      [STILL]: readFileSync(new URL(STILL, MEDIA_FOLDER)),
    }).map(([file, content]) => [`assets/${pathOf(file)}`, content]),
  ),
}
