import { type RectRow, rectOf } from '@engine/ui/visual-ui/templates/trees/part'
import type { ElementEdit, ElementKey } from '../edit-page'
import type { ThemePageDesign } from '../theme-design'
import { INK, PAGE_FONT, STITCHES, writing } from './look'

/** A cloth band around the foot of the notebook that the dialogue is written in, just below its third line. */
const BAND: RectRow = [348, 1035, 1224, 42]
const END = 18
const TOOLS = ['»', '▷', '✎', '▤', '↧', '↥', '◷', '✧', '◌']
const TOOL_WIDTH = (BAND[2] - 2 * END) / TOOLS.length
const TOOL_HEIGHT = 34
const TOOL_Y = BAND[1] + (BAND[3] - TOOL_HEIGHT) / 2

const CREAM = '#fff6e2'

const BAND_CSS = `
& > div {
  background:
    ${STITCHES} 12px 3px / calc(100% - 24px) 1.5px no-repeat,
    ${STITCHES} 12px calc(100% - 3px) / calc(100% - 24px) 1.5px no-repeat,
    linear-gradient(180deg,#20406a,${INK.navy}) !important;
}
box-shadow: 0 5px 14px rgba(8,21,37,.34);`

function tool(icon: string, index: number): [ElementKey, ElementEdit][] {
  const id = `toolbar-part-${index + 1}`
  return [
    [id, { rect: rectOf([BAND[0] + END + index * TOOL_WIDTH, TOOL_Y, TOOL_WIDTH, TOOL_HEIGHT]) }],
    [`${id}-1`, { props: { text: icon } }],
  ]
}

export const toolbar: ThemePageDesign = {
  name: '对话工具栏 · 放课后纪事',
  change: {
    toolbar: {
      rect: rectOf(BAND),
      style: {
        fontFamily: PAGE_FONT,
        color: CREAM,
        fill: INK.navy,
        borderColor: INK.gold,
        radius: 9,
        customCss: BAND_CSS,
      },
    },
    'toolbar-accent': { rect: rectOf([BAND[0], BAND[1], BAND[2], 1]), style: { fill: 'transparent' } },
    'toolbar-button': {
      props: {
        accentColor: INK.gold,
        hoverColor: '#f6d58c',
        hoverFill: 'rgba(246,213,140,.14)',
        pressedColor: '#f6d58c',
        pressedFill: 'rgba(246,213,140,.24)',
        activeColor: CREAM,
        activeFill: INK.tabRed,
        focusRingColor: '#f6d58c',
      },
    },
    'toolbar-surface': { rect: rectOf([3, 0, TOOL_WIDTH - 6, TOOL_HEIGHT]), style: { radius: 7 } },
    'toolbar-icon': {
      rect: rectOf([16, 2, 32, 30]),
      style: { ...writing({ size: 20, color: '#e2c383', align: 'center' }), fontWeight: 400 },
    },
    'toolbar-label': {
      rect: rectOf([48, 2, TOOL_WIDTH - 58, 30]),
      style: writing({ size: 20, color: CREAM, spacing: 3, align: 'left' }),
    },
    'toolbar-separator': { rect: rectOf([TOOL_WIDTH - 1, 11, 1, 16]), style: { fill: 'rgba(226,195,131,.6)' } },
    ...Object.fromEntries(TOOLS.flatMap(tool)),
  },
}
