import { block, choice, closeBox, fragment, heading, leave, line, option, scene } from '../story/blocks.mjs'
import { standing } from '../story/cast.mjs'
import { CANVAS, element } from './screens/page.mjs'

/** @import { BlockProps, ChapterBlock } from '@engine/types/chapter' */

const mio = standing('mio', 'right')
const tang = standing('tang', 'left')

/** @type {(props: BlockProps) => ChapterBlock} */
const switchBox = (props) => block('switchDialogueStyle', props)

/** @type {(props: BlockProps) => ChapterBlock} */
const switchPage = (props) => block('switchParagraphStyle', props)

/** @type {(...texts: string[]) => ChapterBlock[]} */
const paragraphs = (...texts) => texts.map((text) => line('storyParagraph', text))

const SUBTITLES = 'ui:subtitles'

/** A strip at the top of the screen that repeats what is being said. */
const subtitles = {
  version: 2,
  name: '字幕',
  canvas: CANVAS,
  elements: [
    element('strip', 'rect', [280, 40, 1360, 160], { style: { fill: 'rgba(10, 16, 28, 0.82)', radius: 80 } }),
    element('face', 'dialogue-portrait', [296, 56, 128, 128], {
      style: { fill: '#101e3e', radius: 64, borderWidth: 3, borderColor: '#7fd4c8' },
    }),
    element('name', 'dialogue-name', [460, 56, 220, 44], {
      style: { fill: '#7fd4c8', color: '#0a101c', fontSize: 26, radius: 22, textAlign: 'center' },
    }),
    element('text', 'dialogue-text', [460, 112, 1120, 72], { style: { color: '#ffffff', fontSize: 28 } }),
  ],
}

/** @type {import('./exhibits.mjs').Exhibit} Looks that change in mid-chapter, and a screen that follows the dialogue. */
export const styles = {
  chapter: {
    id: 'styles',
    name: '换装与字幕',
    fragments: [
      fragment(
        'styles',
        '换装与字幕',
        scene('station', 'cover', 600),
        heading('换装与字幕'),
        block('showExtensionUI', { target: SUBTITLES, seekBehavior: 'restore' }),
        tang.enters('calm', 'fade'),
        tang('laugh', '屏幕上方的字幕条，会跟着我说的话走。'),
        mio.enters('calm', 'fade'),
        mio('calm', '头像、名字和[b]台词[/b]，都是页面里的元素。'),
        block('hideExtensionUI', { target: SUBTITLES }),
        switchBox({ source: 'user', targetId: 'neon' }),
        '对话框换了一套样式。',
        switchBox({ textSpeed: 120, showWaitForIcon: 'false' }),
        '样式没变，字打得更慢，等待提示也不见了。',
        choice(option('在这里存档，读回来还是这个样子'), option('继续')),
        switchBox({ source: 'user', targetId: 'dusk' }),
        '换回原来的对话框。接下来是段落。',
        leave('tang', 'fade'),
        leave('mio', 'fade'),
        switchPage({ source: 'preset', targetId: 'literary' }),
        paragraphs('这一页用的是「文学」样式。', '读过的段落会暗下去。', '海风把最后一班车的灯吹得很远。'),
        switchPage({ source: 'preset', targetId: 'sharp', textSpeed: 10, readMode: 'hide' }),
        paragraphs('这一页用的是「锐利」样式，字也快了。', '读过的段落不再留在页面上。'),
        switchPage({ source: 'preset', targetId: 'cinematic' }),
        closeBox(),
      ),
    ],
  },
  files: { 'ui/subtitles.json': subtitles },
}
