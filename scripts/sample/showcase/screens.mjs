import { aside, closeBox, fragment, heading, line } from '../story/blocks.mjs'
import { DIALOGUE_STYLES } from './screens/dialogue-styles.mjs'
import { SCREEN_FILES } from './screens/files.mjs'
import { PAGES, STAMPS } from './screens/pages.mjs'
import { PAINTED_WORDS, PAINTS } from './screens/paints.mjs'

/** @type {(characterId: string, text: string) => import('@engine/types/chapter').ChapterBlock} */
const say = (characterId, text) => line('dialogue', text, { characterId })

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
        heading('界面'),
        say('neon', '我的底色、虚线和一明一暗的光，都写在框体的自定义 CSS 里。'),
        ...PAINTS.map(({ id }) => say(id, PAINTED_WORDS)),
        say('one-element', '我是旧版的写法：框体、名字和正文都在一个元素里。'),
        '别人说话时，对话框还是原来的样子。',
        aside('设置页、工具栏等页面在 ui 文件夹里，剧情还不能打开它们'),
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
