import { loadPlayerModule } from '../../player-module.mjs'
import { aside, block, closeBox, fragment, heading, scene } from '../story/blocks.mjs'
import { keeper } from '../story/cast.mjs'

/** @type {typeof import('./theme-boxes')} */
const { presetDialogueBoxes } = await loadPlayerModule(new URL('theme-boxes.ts', import.meta.url))

/**
 * The keeper speaks, whose name and lines have no colours of their own.
 * @type {(targetId: string, text: string) => import('@engine/types/chapter').ChapterBlock[]}
 */
const wear = (targetId, text) => [block('switchDialogueStyle', { source: 'preset', targetId }), keeper(text)]

/** @type {import('./exhibits.mjs').Exhibit} The dialogue boxes of the themes. Naming a theme does not bring them. */
export const themes = {
  chapter: {
    id: 'themes',
    name: '主题对话框',
    fragments: [
      fragment(
        'themes',
        '主题对话框',
        scene('station', 'cover', 600),
        heading('主题对话框'),
        aside('界面主题不会改动对话框。这些样式要抄进项目里'),
        ...wear('classic', '「经典」：没有边框，台词直接落在画面上。'),
        ...wear('scene-original', '「原配色 A」：描边的字直接落在场景上。'),
        ...wear('axis-original', '「原配色 C」：名字和台词都居中。'),
        ...wear('scene-vivid', '「V3 彩色 A」：米白的字，描着青灰色的边。'),
        ...wear('scene-electric', '「V4 彩色 A」：字是纯白的，描边近乎黑色。'),
        ...wear('travel', '「旅行票册」：台词写在一张票页上。'),
        ...wear('weave', '「琥珀织纹」：台词写在一幅织物上。'),
        ...wear('cinematic', '「电影感」：白字落在画面下沿渐隐的暗处。'),
        ...wear('cinematic-centered', '「电影居中」：像字幕一样居中，没有底色。'),
        ...wear('literary', '「书卷感」：两侧留白更宽，行距也更舒展。'),
        ...wear('sharp', '「锐利现代」：字大一些，行距收紧。'),
        ...wear('handwritten', '「手绘温柔」：名字带一点嫩绿。'),
        ...wear('spring-book', '「春日书简」：台词写在信纸上。'),
        ...wear('spring-book-letter', '只抄「春日书简」的设置，不抄图层，\n就看得到手写字体。'),
        ...wear('campus-notes', '「放课后纪事」：台词写在活页纸上。'),
        ...wear('grassland', '「握草·原」：名字两旁有金色的纹饰。'),
        ...wear('mascot', '「看板娘」：名字写在玫红色的姓名牌上。'),
        block('switchDialogueStyle', { source: 'user', targetId: 'dusk' }),
        '换回原来的对话框。',
        closeBox(),
      ),
    ],
  },
  extendMeta: (meta) => ({
    ...meta,
    personalization: { ...meta.personalization, presetDialogueBoxes },
  }),
}
