import { aside, block, closeBox, fragment, heading, line, scene } from '../story/blocks.mjs'
import { ACCENT, button, CANVAS, element } from './screens/page.mjs'

/**
 * @import { BlockProps, ChapterBlock } from '@engine/types/chapter'
 * @import { DialoguePreset } from '@engine/types/project-meta'
 */

/** @type {(props: BlockProps) => ChapterBlock} */
const switchPage = (props) => block('switchParagraphStyle', props)

/** @type {(...texts: string[]) => ChapterBlock[]} Blocks that follow one another make one page. */
const paragraphs = (...texts) => texts.map((text) => line('storyParagraph', text))

const LETTER = [
  '灯塔的日志一共十二本，最后一本只写了一半。',
  '第一页：今夜有雾，点灯。海上没有船。',
  '第二页：雾没有散。有人在雾里敲钟，[wait]一下，[wait]又一下。',
  '第三页：我把灯转向钟声的方向。钟停了。',
  '第四页：今天来了一只信天翁，停在栏杆上，看着我吃完了早饭。它的脚上系着一段红线，线头已经褪成了白色，不知道走了多远。',
  '第五页：它还在。我分给它半条鱼，它等我转过身才肯吃。吃完也不走，把头埋进翅膀里，和我一起等天黑。',
  '第六页：风从东边来，带着糖和煤的味道。邮船应该快到了。我把码头的台阶扫了一遍，又剪了灯芯。',
  '第七页：邮船没有来。我把望远镜擦了两遍，海面上还是只有雾。晚饭多煮了一份，怕半夜有人敲门。',
  '第八页：夜里又听见钟声。这一次我没有转灯，而是自己走下台阶，走到码头的尽头。',
  '第九页：码头上有一盏灯，和我的一模一样。灯下放着一封信，写着我的名字。字迹也是我的，可我不记得写过。',
  '第十页：我还没有拆。',
  '第十一页：信天翁飞走了。它带走了那段红线。',
  '第十二页：今夜没有雾。我把信拆开了。',
  '后面的纸都是空白的。',
]

const CSS = `transform: translateX(24px);
transition: transform 400ms ease, opacity 400ms ease;
&::before { content: '✓'; position: absolute; left: -40px; color: ${ACCENT}; }`

/** @type {(id: string, name: string, customCss: string) => DialoguePreset} */
const notebook = (id, name, customCss) => ({
  id,
  name,
  paragraphVisualUI: {
    version: 2,
    name,
    canvas: CANVAS,
    elements: [
      element('mask', 'background-mask', [0, 0, CANVAS.width, CANVAS.height], {
        style: { fill: '#0a101c', opacity: 60 },
      }),
      element('words', 'paragraph', [360, 120, 1200, 680], {
        style: { fontSize: 32, color: '#f5f5f0', fill: 'rgba(16, 30, 62, 0.9)', radius: 24 },
        props: {
          gap: 28,
          lineHeight: 1.7,
          inactiveColor: '#8fa3c4',
          textPadding: { top: 64, right: 96, bottom: 64, left: 96 },
          readStyle: { color: '#8fa3c4', customCss },
        },
      }),
      element('speed', 'slider', [360, 850, 560, 64], { props: { bind: 'textSpeed' } }),
      element('note', 'input', [1000, 850, 560, 64], { props: { placeholder: '在这里写下批注' } }),
    ],
  },
})

const BOX_STYLE = 'dusk'
const BOX_WITH_BUTTON = 'dusk-with-button'

/** @type {import('./exhibits.mjs').Exhibit} Pages of paragraphs in their looks, and controls that stand beside a text. */
export const pages = {
  chapter: {
    id: 'pages',
    name: '整页文字',
    fragments: [
      fragment(
        'pages',
        '整页文字',
        scene('lighthouse', 'cover', 600),
        heading('整页文字'),
        '有些故事一页一页地读。这一页比屏幕长，会跟着正在读的段落走。',
        paragraphs(...LETTER),
        '页面有五种自带的样式。',
        switchPage({ source: 'preset', targetId: 'cinematic-centered', readMode: 'keep' }),
        paragraphs('「电影留白」。', '读过的段落不变暗。', '没有边框，两侧留白。'),
        switchPage({ source: 'preset', targetId: 'literary', historyLimit: 1 }),
        paragraphs('「书页」。', '读过的段落只留一段。', '所以第一段已经不见了。'),
        switchPage({ source: 'preset', targetId: 'sharp', readMode: 'hide' }),
        paragraphs('「锐利」。', '一次只看一段。'),
        switchPage({ source: 'preset', targetId: 'handwritten' }),
        paragraphs('「手写」。', '读过的段落会暗下去。'),
        switchPage({ source: 'user', targetId: 'notebook' }),
        paragraphs(
          '页面上也可以放控件：左边调文字速度，右边写批注。',
          '在它们上面点击或打字，都不会翻页。',
          '读过的段落，由作者的 CSS 打上勾。',
        ),
        switchPage({ source: 'user', targetId: 'notebook-refused' }),
        paragraphs('这一页的 CSS 要播放动画，所以整段都不生效。', '原因写在控制台里。'),
        switchPage({ source: 'preset', targetId: 'cinematic' }),
        block('switchDialogueStyle', { source: 'user', targetId: BOX_WITH_BUTTON }),
        '对话框旁边也可以有按钮。它和对话框一起来，一起走。',
        aside('点「收起」试试，再点一下舞台'),
        block('switchDialogueStyle', { source: 'user', targetId: BOX_STYLE }),
        closeBox(),
      ),
    ],
  },
  extendMeta(meta) {
    const { userSettings = [], paragraphUserStyles = [], ...looks } = meta.personalization ?? {}
    const box = userSettings.find(({ id }) => id === BOX_STYLE)
    /** @type {any} */
    const document = box?.dialogueBoxVisualUI
    const hide = button('put-away', '收起', [1640, 880, 160, 64], { type: 'dialogue.hide' })
    const withButton = { ...document, elements: [...document.elements, hide] }
    return {
      ...meta,
      personalization: {
        ...looks,
        userSettings: [...userSettings, { ...box, id: BOX_WITH_BUTTON, dialogueBoxVisualUI: withButton }],
        paragraphUserStyles: [
          ...paragraphUserStyles,
          notebook('notebook', '批注本', CSS),
          notebook('notebook-refused', '批注本（CSS 被拒绝）', `${CSS} animation: spin 1s infinite;`),
        ],
      },
    }
  },
}
