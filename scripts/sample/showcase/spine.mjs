import { CAT_PAGE, catAtlas, catSkeleton } from '../models/spine-cat.mjs'
import { block, closeBox, fragment, heading, leave, line, scene } from '../story/blocks.mjs'
import { voiced } from '../story/cast.mjs'
import { mediaFiles, mediaPath } from './media.mjs'

/**
 * @import { BlockProps, ChapterBlock } from '@engine/types/chapter'
 * @import { CharacterExpression, CharacterRecord, SpinePresentation } from '@engine/types/character-record'
 * @import { SpinePortraitRuntimeVersion as Version } from '@engine/types/portrait'
 */

const VERSIONS = /** @type {const} */ (['3.8', '4.3'])
const skeletonPath = (version = '') => `models/spine/cat-${version}.json`
const atlasPath = (version = '') => `models/spine/cat-${version}.atlas`

/** @type {(name: string, version: Version, look: Partial<SpinePresentation>) => CharacterExpression} */
const expression = (name, version, look) => ({
  name,
  assetPath: '',
  graphicsOverride: { heightRatio: 0.74 },
  dialoguePortrait: { source: 'dynamic', crop: { x: 0.05, y: 0.02, w: 0.84, h: 0.62 } },
  presentation: {
    type: 'spine',
    runtimeVersion: version,
    skeletonAssetPath: skeletonPath(version),
    atlasAssetPath: atlasPath(version),
    textureAssetPaths: { [CAT_PAGE.name]: mediaPath(CAT_PAGE.name) },
    animationName: 'idle',
    additionalTracks: [{ trackIndex: 1, animationName: 'blink', loopDelay: 2.5 }],
    ...look,
  },
})

/** @type {(id: string, name: string, version: Version, look: Partial<SpinePresentation>, otherSkin: string) => CharacterRecord} */
const cat = (id, name, version, look, otherSkin) => ({
  id,
  name,
  expressions: [
    expression('calm', version, look),
    expression('wave', version, { ...look, animationName: 'wave' }),
    expression('changed', version, { ...look, skinName: otherSkin }),
  ],
})

/** @type {import('@engine/types/portrait').SpineLipSyncConfig} */
const BY_LOUDNESS = { mode: 'animation', animations: {}, openAnimationName: 'talk' }

const CATS = [
  // No lip sync is configured: the player finds the slot named "mouth" by itself.
  cat('stamp', '邮票', '4.3', { skinName: 'blue' }, 'red'),
  cat('postmark', '邮戳', '3.8', { skinName: 'red', lipSync: BY_LOUDNESS }, 'blue'),
  {
    id: 'stray',
    name: '迷路的猫',
    dialoguePortraitEnabled: false,
    expressions: [expression('calm', '4.3', { skeletonAssetPath: skeletonPath('lost') })],
  },
]

/** @type {(characterId: string, position: string) => { enters: () => ChapterBlock, says: (expression: string, text: string, props?: BlockProps) => ChapterBlock }} */
function placed(characterId, position) {
  const place = { characterId, position }
  return {
    enters: () => block('showCharacter', { ...place, expression: 'calm', motionPreset: 'fade' }),
    says: (expression, text, props) =>
      line('dialogue', text, { ...place, expression, showCharacter: true, entryMotionPreset: 'none', ...props }),
  }
}

const stamp = placed('stamp', 'left')
const postmark = placed('postmark', 'right')
const stray = placed('stray', 'center')

/** @type {(state: 'set' | 'off') => ChapterBlock} */
const dimListeners = (state) => block('portraitStyleRule', { performanceStateVersion: 1, stateSpeaking: state })

/** @type {import('./exhibits.mjs').Exhibit} One figure in both versions, and one whose skeleton is missing. */
export const spine = {
  chapter: {
    id: 'spine',
    name: 'Spine 立绘',
    fragments: [
      fragment(
        'spine',
        'Spine 立绘',
        scene('post-office', 'cover', 600),
        dimListeners('set'),
        stamp.enters(),
        postmark.enters(),
        heading('Spine 立绘'),
        stamp.says('calm', '我是 4.3 的骨骼。没有配音的时候，\n嘴巴跟着文字，一个口型一个口型地换。'),
        postmark.says('calm', '我是 3.8 的。我的嘴是一段动画，\n张多大，就停在动画的哪里。'),
        stamp.says('wave', '你好，欢迎回来！', voiced('voice/welcome.wav')),
        postmark.says('wave', '你看，灯亮了。', voiced('voice/light.wav')),
        stamp.says('calm', '话说到一半，[wait=500][expression=changed]就能换一身衣服，动作也不会断。'),
        postmark.says(
          'calm',
          '那我穿你的。[wait=500][expression=changed]好了。[wait=900][expression=wave]不，还是红的好看。',
        ),
        '现在按 F5 存档、F9 读档，皮肤和动作都还是这样。',
        stray.enters(),
        stray.says('calm', '我的骨骼文件丢了，所以你看不见我。故事照样往下走。'),
        leave('stray', 'none'),
        dimListeners('off'),
        leave('stamp', 'fade'),
        leave('postmark', 'fade'),
        closeBox(),
      ),
    ],
  },
  extendMeta: (meta) => ({
    ...meta,
    characters: { ...meta.characters, characters: [...(meta.characters?.characters ?? []), ...CATS] },
  }),
  files: {
    ...mediaFiles(CAT_PAGE.name),
    ...Object.fromEntries(
      VERSIONS.flatMap((version) => [
        [`assets/${skeletonPath(version)}`, catSkeleton(version)],
        [`assets/${atlasPath(version)}`, catAtlas(version)],
      ]),
    ),
  },
}
