import { aside, block, closeBox, fragment, heading, line, pause, scene } from '../story/blocks.mjs'

/** @import { BlockProps, ChapterBlock } from '@engine/types/chapter' */

const BLACK = '#000000'
const WINE = '#5a1426'

/** @type {(mode: string, color: string, curtainSize?: number) => ChapterBlock} */
const draw = (mode, color, curtainSize) => block('curtain', { op: 'close', mode, color, curtainSize, duration: 700 })

/** @type {(mode: string) => ChapterBlock} */
const lift = (mode) => block('curtain', { op: 'open', mode, duration: 700 })

/** @type {(text: string, props: BlockProps) => ChapterBlock} */
const float = (text, props) =>
  line('floatingText', text, { textShadow: '0 2px 14px #000, 0 0 4px #000', fontSize: 44, ...props })

/** @type {import('./exhibits.mjs').Exhibit} The four forms of the curtain, and texts that float over the stage. */
export const curtain = {
  chapter: {
    id: 'curtain',
    name: '幕布与浮字',
    fragments: [
      fragment(
        'curtain',
        '幕布与浮字',
        scene('station', 'cover', 600),
        heading('幕布与浮字'),
        draw('letterbox', BLACK, 140),
        '上下的黑边，像一部宽银幕电影。',
        lift('letterbox'),
        draw('pillarbox', WINE, 240),
        '左右的幕布，换了颜色，也换了宽度。',
        lift('pillarbox'),
        draw('windowbox', WINE, 110),
        '四边一起合拢。',
        lift('windowbox'),
        draw('full-screen', WINE),
        '整幅幕布遮住舞台，对话框留在它前面。',
        lift('full-screen'),
        '再来一次黑色的：幕后换景，再淡回来。',
        closeBox(),
        draw('full-screen', BLACK),
        scene('lighthouse', 'cut', 0),
        pause(300),
        lift('full-screen'),
        float('海角的灯塔\n[color=#f3c878]— 入夜 —[/color]', {
          fontSize: 96,
          letterSpacing: 16,
          textAlign: 'center',
          position: '(50%,42%)',
          animIn: 'fade,blur,scale',
          scaleFrom: 1.2,
          inDuration: 900,
          duration: 1800,
          outDuration: 700,
          recordHistory: 'true',
        }),
        '地名淡入，故事等它走了才继续。',
        float('第三天 · 晴', {
          floatingTextId: 'date',
          infinite: 'true',
          position: '(96%,6%)',
          anchor: 'top-right',
          animIn: 'fade,slide',
          animOut: 'fade,slide',
          slideFrom: 'right',
          slideDistance: 120,
          inDuration: 600,
        }),
        '角上的日期不挡故事，也不会自己消失。',
        aside('菜单打开时，浮字会停下来等你'),
        block('hideFloatingText', { floatingTextId: 'date' }),
        '现在让它退场。',
        closeBox(),
      ),
    ],
  },
}
