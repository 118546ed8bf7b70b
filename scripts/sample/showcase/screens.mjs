import { block, closeBox, fragment, heading, line, scene } from '../story/blocks.mjs'
import { DIALOGUE_STYLES } from './screens/dialogue-styles.mjs'
import { SCREEN_FILES } from './screens/files.mjs'
import { PAGES, STAMPS } from './screens/pages.mjs'
import { PAINTED_WORDS, PAINTS } from './screens/paints.mjs'

/** @type {(characterId: string, text: string) => import('@engine/types/chapter').ChapterBlock} */
const say = (characterId, text) => line('dialogue', text, { characterId })

/** @param {string} name The story waits until the player closes the page. */
const openPage = (name) => block('showExtensionUI', { target: `ui:${name}`, modal: true })

/** @type {(name: string, ...lines: import('@engine/types/chapter').ChapterBlock[]) => import('@engine/types/chapter').ChapterBlock[]} */
const underToolbar = (name, ...lines) => [
  block('showExtensionUI', { target: `ui:${name}`, seekBehavior: 'restore' }),
  ...lines,
  block('hideExtensionUI', { target: `ui:${name}` }),
]

/** @param {string} text */
const narrate = (text) => line('narration', text)

const speakers = DIALOGUE_STYLES.map(({ id, name }) => ({
  id,
  name,
  expressions: [],
  dialogueStyle: { source: 'user', id },
}))

/** @type {import('./exhibits.mjs').Exhibit} Dialogue boxes and pages that a game maker has drawn. */
export const screens = {
  chapter: {
    id: 'screens',
    name: '界面',
    fragments: [
      fragment(
        'screens',
        '界面',
        scene('station', 'cover', 600),
        heading('界面'),
        say('neon', '我的底色、虚线和一明一暗的光，都写在框体的自定义 CSS 里。'),
        ...PAINTS.map(({ id }) => say(id, PAINTED_WORDS)),
        say('one-element', '我是旧版的写法：框体、名字和正文都在一个元素里。'),
        '别人说话时，对话框还是原来的样子。',
        '接下来是三个页面。先是设置，改动立刻生效。',
        openPage('settings'),
        '第二页读写游戏变量。',
        openPage('variables'),
        `你盖了 {{${STAMPS}}} 个邮戳。第三页是自定义 CSS。`,
        openPage('paints'),
        underToolbar(
          'toolbar-composed',
          narrate('工具栏不挡剧情。在这一句按「快存」。'),
          narrate('再按「快读」，就回到上一句。'),
        ),
        underToolbar('toolbar-dark', narrate('旧式工具栏有三种配色。这是深色。')),
        underToolbar('toolbar-light', narrate('这是浅色。')),
        underToolbar('toolbar-spring-book', narrate('这是春日书页。')),
        closeBox(),
      ),
    ],
  },
  variables: [{ name: STAMPS, type: 'number', defaultValue: 0 }],
  extendMeta: (meta) => ({
    ...meta,
    characters: { ...meta.characters, characters: [...(meta.characters?.characters ?? []), ...speakers] },
    personalization: {
      ...meta.personalization,
      userSettings: [...(meta.personalization?.userSettings ?? []), ...DIALOGUE_STYLES],
    },
  }),
  files: {
    ...SCREEN_FILES,
    ...Object.fromEntries(Object.entries(PAGES).map(([name, page]) => [`ui/${name}.json`, page])),
  },
}
