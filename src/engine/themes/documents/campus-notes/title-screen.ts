import { rectOf } from '@engine/ui/visual-ui/templates/trees/part'
import { TITLE_MENU_IDS } from '../../data/document-tools'
import type { ElementEdit, ElementKey } from '../edit-page'
import type { ThemePageDesign } from '../theme-design'
import { buttonCss, INK, LATIN_FONT, pageBackground, STITCHES, UNPAINTED, writing } from './look'

/** The notebook lies at the left, and the game's own title picture shows beside it. */
const COLUMN = { x: 288, width: 466 }
const ROW = { top: 292, height: 88, step: 112 }

const LABEL_PLACE = 'justify-content: flex-start; padding: 0 78px 0 16px;'

/** A line of the table of contents: dots lead from the entry to its number. */
const ENTRY_CSS = buttonCss({
  rest: `
${LABEL_PLACE}
& [data-visual-ui-button-body]::after {
  content: ""; flex: 1; margin: 20px 0 0 18px; border-bottom: 3px dotted rgba(46,64,83,.36);
}
&::before {
  content: ""; position: absolute; right: 4px; bottom: 10px; left: 12px; height: 3px; background: ${INK.tabRed};
  opacity: 0; transform: rotate(-.6deg) scaleX(.4); transform-origin: left;
  transition: opacity 150ms ease, transform 220ms ease;
}
&:hover::before, &:focus-visible::before { opacity: 1; transform: rotate(-.6deg) scaleX(1); }
`,
  easedMs: { color: 150, transform: 150 },
  raised: `color: ${INK.tabRed}; outline: none;`,
  pressed: 'transform: translateY(2px);',
})

/** A cloth label, like the titles of the dialogs. */
const START_CSS = buttonCss({
  rest: `
${LABEL_PLACE} padding-left: 34px;
background: repeating-linear-gradient(0deg,rgba(255,255,255,.03) 0 1px,transparent 1px 5px), ${INK.navy};
clip-path: polygon(16px 0,calc(100% - 16px) 0,100% 50%,calc(100% - 16px) 100%,16px 100%,0 50%);
&::before {
  content: ""; position: absolute; inset: 8px 20px; pointer-events: none;
  background: ${STITCHES} top / 100% 2px no-repeat, ${STITCHES} bottom / 100% 2px no-repeat;
}
`,
  easedMs: { color: 150, background: 150, transform: 180 },
  raised: 'color: #f6d58c; background-color: #24507f; outline: none; transform: translateX(6px);',
  pressed: 'transform: translateX(6px) translateY(2px);',
})

function menuEntry(id: string, index: number): [ElementKey, ElementEdit][] {
  const isStart = index === 0
  const y = ROW.top + index * ROW.step
  const entry: ElementEdit = {
    rect: rectOf([COLUMN.x, y, COLUMN.width, ROW.height]),
    anchor: 'tl',
    style: {
      ...writing({ size: 44, color: isStart ? '#fff6e2' : INK.navy, spacing: 7, align: 'left' }),
      ...UNPAINTED,
      customCss: isStart ? START_CSS : ENTRY_CSS,
    },
  }
  const number: ElementEdit = {
    rect: rectOf([COLUMN.x + COLUMN.width - 76, y, 48, ROW.height]),
    anchor: 'tl',
    style: {
      fontFamily: LATIN_FONT,
      fontSize: 25,
      fontWeight: 400,
      color: isStart ? '#e2c383' : INK.gold,
      letterSpacing: 1,
      textAlign: 'right',
      customCss: undefined,
    },
  }
  return [
    [id, entry],
    [`menu-num-${index + 1}`, number],
  ]
}

const imprint = (x: number, width: number, textAlign: 'left' | 'center' | 'right'): ElementEdit => ({
  rect: rectOf([x, 1022, width, 34]),
  anchor: 'tl',
  style: {
    fontFamily: LATIN_FONT,
    fontSize: 17,
    color: '#6b6456',
    letterSpacing: 3,
    textAlign,
    opacity: 100,
    customCss: '',
  },
})

export const titleScreen: ThemePageDesign = {
  name: '标题画面 · 放课后纪事',
  place: [
    {
      after: 'vignette',
      elements: [
        pageBackground({ id: 'campus-notes-title-background', name: '标题画面笔记本', file: 'title-background.png' }),
        {
          id: 'campus-notes-title-caption',
          type: 'text',
          name: '文字_目录_英文',
          rect: rectOf([298, 116, 330, 26]),
          anchor: 'tl',
          style: {
            fontFamily: LATIN_FONT,
            fontSize: 19,
            fontWeight: 600,
            color: INK.navy,
            letterSpacing: 5,
            opacity: 100,
          },
          animation: {
            enter: { preset: 'slide-left', durationMs: 360, delayMs: 80 },
            exit: { preset: 'fade', durationMs: 160, delayMs: 60 },
          },
          props: { text: 'CONTENTS' },
        },
        {
          id: 'campus-notes-title-heading',
          type: 'text',
          name: '文字_目录',
          rect: rectOf([292, 144, 330, 86]),
          anchor: 'tl',
          style: { ...writing({ size: 70, color: INK.navy, spacing: 12 }), opacity: 100 },
          animation: {
            enter: { preset: 'rise', durationMs: 460, delayMs: 120 },
            exit: { preset: 'sink', durationMs: 220, delayMs: 40 },
          },
          props: { text: '目录' },
        },
      ],
    },
    // The others show through their entries.
    { after: 'menu-start', elements: ['menu-num-1'] },
  ],
  change: {
    vignette: {
      style: {
        customCss:
          'background: radial-gradient(ellipse 70% 80% at 100% 0%, rgba(255,238,205,.26), transparent 62%), linear-gradient(90deg, rgba(20,36,58,.34), transparent 62%); pointer-events: none;',
      },
    },
    'top-line': {
      rect: rectOf([294, 246, 454, 12]),
      anchor: 'tl',
      style: { color: INK.navy, opacity: 72 },
      props: { thickness: 2 },
    },
    ...Object.fromEntries(TITLE_MENU_IDS.flatMap(menuEntry)),
    'studio-tag': imprint(900, 400, 'left'),
    'version-tag': imprint(1240, 320, 'right'),
    copyright: imprint(1620, 240, 'right'),
  },
}
