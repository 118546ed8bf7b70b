import { aside, block, closeBox, fragment, heading, scene } from '../story/blocks.mjs'
import { galleryPage } from './gallery/page.mjs'
import { findScene } from './scenes.mjs'
import { lamplitPostOffice } from './speakers.mjs'
import { autumnStation } from './weather.mjs'

/** @import { ChapterBlock } from '@engine/types/chapter' */
/** @import { SceneDefinition } from '@engine/types/project-meta' */

const SHELL = 'qev.internal.default-shell'
const CHAPTER = 'gallery'
const NIGHT = 'nightfall'
const VIEWS = 'views'

/** @type {(method: string, params?: object) => ChapterBlock} */
const call = (method, params = {}) =>
  block('callExtensionFunction', { target: `${SHELL}/${method}`, paramsJson: JSON.stringify(params) })

/** @type {(scenes: SceneDefinition[], params?: object) => ChapterBlock} With the copies of the scenes that the editor adds. */
function unlockScenes([first, ...further], params) {
  if (!first) throw new Error('A gallery entry needs a scene.')
  return call('add-to-gallery', {
    scene: first.id,
    _sceneName: first.name,
    _sceneLayers: JSON.stringify(first.layers),
    _sceneLighting: JSON.stringify(first.lighting),
    _cgScenes: further.map(({ id, name, layers, lighting }) => ({ sceneId: id, title: name, layers, lighting })),
    ...params,
  })
}

/** @type {(image: string, title: string, characters?: string) => ChapterBlock} */
const unlockPicture = (image, title, characters) => call('add-single-cg-to-gallery', { image, title, characters })

/** @type {(audio: string, title: string, artist: string, description: string) => ChapterBlock} */
const unlockMusic = (audio, title, artist, description) =>
  call('add-music-to-gallery', { audio, title, artist, description })

/** Names a fragment that does not exist. Behind a variable, because the check of the project's files would complain. */
const TORN_PAGE = { name: 'tornPage', type: 'string', defaultValue: 'gallery-torn' }

/** Its pictures were never drawn. */
const seaFloor = {
  id: 'sea-floor',
  name: '海底',
  layers: ['water', 'sand'].map((name) => ({ id: name, assetPath: `images/scenes/sea-floor-${name}.webp` })),
}

const memory = fragment(
  'gallery-memory',
  '一封旧信',
  scene('post-office', 'fade-to-black', 600, { autoAddToGallery: 'false' }),
  '柜台底下压着一封旧信，收信人是「将来的我」。',
  '信里只有一句话：灯亮的时候，回来看看。',
  closeBox(),
)

const pictures = [
  unlockScenes([lamplitPostOffice], { characters: '澪' }),
  unlockScenes([autumnStation]),
  unlockScenes([findScene('lighthouse'), findScene('post-office'), findScene('lighthouse-lit')], {
    album: NIGHT,
    title: '入夜以后',
    characters: '澪,阿棠',
  }),
  call('add-cg-to-gallery', {
    image: 'images/scenes/station-sky.webp',
    _cgImage2: 'images/scenes/post-office-room.webp',
    _cgImage3: 'images/scenes/lighthouse-sky.webp',
    album: VIEWS,
    title: '三处风景',
  }),
  unlockPicture('images/mio/smile-face.webp', '澪的笑', '澪'),
  unlockPicture('images/tang/laugh-face.webp', '阿棠大笑', '阿棠'),
  unlockPicture('live2d/cat-still.webp', '站台上的猫'),
  unlockPicture('images/scenes/lost-photo.webp', '弄丢的照片'),
  unlockScenes([seaFloor]),
]

const music = [
  unlockMusic('bgm/theme.wav', '灯塔圆舞曲', '八音盒', '第一次回到镇上时听见的曲子。'),
  unlockMusic('se/sea.wav', '潮声', '海', '涨潮的夜里，从窗口录下来的。'),
  unlockMusic('voice/welcome.wav', '留言机', '阿棠', '只有一句话的磁带。'),
]

const fragments = [
  call('add-fragment-to-gallery', {
    fragment: memory.id,
    chapterId: CHAPTER,
    description: '重放完会回到标题。',
    cover: 'media/post-office.webp',
  }),
  call('add-fragment-to-gallery', {
    fragment: { kind: 'var', ref: TORN_PAGE.name },
    chapterId: CHAPTER,
    title: '撕掉的一页',
  }),
]

/** Where the player has not unlocked one of them, its place shows "???". */
const ORDER = [
  lamplitPostOffice.id,
  autumnStation.id,
  `cg-scene-album:${NIGHT}`,
  `cg-album:${VIEWS}`,
  'secret-letter',
  'cg-album:images/mio/smile-face.webp',
  'secret-ship',
]

/** Nine at first, one that comes later, and the two secrets. */
const PICTURE_COUNT = 12

const openGallery = () => block('showExtensionUI', { target: 'ui:gallery', modal: true })

/** @type {import('./exhibits.mjs').Exhibit} Pictures, scenes, music and fragments that blocks unlock, on a page of the project's. */
export const gallery = {
  chapter: {
    id: CHAPTER,
    name: '鉴赏',
    fragments: [
      fragment(
        'gallery',
        '鉴赏',
        scene('lighthouse', 'cut', 0, { autoAddToGallery: 'false' }),
        heading('鉴赏'),
        call('clear-gallery'),
        ...pictures,
        ...music,
        ...fragments,
        '先清空了鉴赏，再放进九幅影像、三段声音和两个片段。',
        aside('现在按 F5 存档'),
        openGallery(),
        unlockPicture('images/mio/sad-face.webp', '后来的澪', '澪'),
        '又多了一幅「后来的澪」，翻到第二页就能看见。',
        openGallery(),
        aside('按 F9 读档再往下看：它不见了，因为这里的记录跟随存档'),
        closeBox(),
      ),
      memory,
    ],
  },
  variables: [TORN_PAGE],
  extendMeta: (meta) => ({
    ...meta,
    extensionSettings: {
      .../** @type {object} */ (meta.extensionSettings),
      [SHELL]: {
        'gallery-screen.unlockScope': 'slot',
        'gallery-screen.cgOrder': ORDER.map((entryId) => ({ entryId, asset: '' })),
      },
    },
  }),
  files: {
    'ui/gallery.json': galleryPage(PICTURE_COUNT, {
      images: `cg-album:${VIEWS}`,
      scenes: `cg-scene-album:${NIGHT}`,
    }),
  },
}
