/*
 * Turns the dialogue history into ruled notebook rows. The row's former parts are dropped and six
 * new ones are put into the history-item template, five of them under the roles of the parts they
 * replace and one as a dividing line. The row's texts are placeholders filled from the entry. The
 * list paints hover, selection and focus itself, so those colours reach it as CSS variables in its
 * custom CSS.
 */
import { rectOf } from '@engine/ui/visual-ui/templates/trees/part'
import type { ThemePageDesign } from '../theme-design'
import { buttonCss, closeButton, INK, LATIN_FONT, PAGE_FONT, pageBackground, UNPAINTED, writing } from './look'
import { CLEAR_MASK, pageHeading } from './page-parts'
import { templatePart } from './template-part'

/**
 * Used alone for a hovered row and under the hatching of a selected one. It stands last in the
 * selected value because a CSS background accepts a plain colour only in its final layer.
 */
const GREEN = 'rgba(92,122,98,.09)'
/**
 * The list is 1486 wide and its scroll controls take 62, which leaves exactly 1424 for a row.
 * Change the three together.
 */
const ROW_WIDTH = 1424
/**
 * With no gap, the 630 high list shows four whole rows (528) and part of a fifth. The parts of a
 * row are centred near y 66, half this height, so a new height means moving them too.
 */
const ROW_HEIGHT = 132

/** Colours of the rows, which the list paints itself. */
const ROW_STATES_CSS = [
  `--history-row-hover: ${GREEN};`,
  `--history-row-selected: repeating-linear-gradient(4deg,rgba(68,101,78,.16) 0 2px,rgba(68,101,78,.09) 2px 5px), ${GREEN};`,
  '--history-row-focus: rgba(212,71,56,.34);',
].join(' ')

/**
 * The selector in raisedWhile ties the raised look to aria-pressed as well, so a button that is
 * switched on keeps it without the pointer. Every property the states change, apart from the
 * outline, has an easing time.
 */
const VOICE_CSS = buttonCss({
  easedMs: { 'border-color': 160, color: 160, background: 160, transform: 160 },
  raised: `border-color: ${INK.red}; color: ${INK.red}; background: rgba(255,248,237,.86); outline: none; transform: translateY(-1px);`,
  raisedWhile: '[aria-pressed="true"]',
  pressed: 'transform: translateY(1px) scale(.98);',
})

export const historyScreen: ThemePageDesign = {
  name: '历史记录 · 放课后纪事',
  firstTemplateId: 'mtxhmjxc-289',
  drop: ['close-btn', 'surface', 'history-index', 'history-speaker', 'history-text', 'history-voice'],
  place: [
    {
      at: 'back',
      elements: [
        pageBackground({
          id: 'campus-notes-history-background',
          name: '历史记录装饰背景',
          file: 'history-background.png',
        }),
      ],
    },
    { before: 'history-list', elements: [closeButton({ id: 'close-btn', at: [1701, 80] })] },
    {
      into: 'history-item',
      elements: [
        templatePart({
          id: 'campus-history-surface',
          type: 'rect',
          name: '历史行纸面',
          role: 'surface',
          at: [0, 0, ROW_WIDTH, ROW_HEIGHT],
          style: {
            fill: 'transparent',
            borderColor: 'rgba(55,91,67,.58)',
            borderWidth: 0,
            radius: 0,
            customCss:
              'border-bottom: 2px solid rgba(55,91,67,.58) !important; background: linear-gradient(90deg,rgba(92,122,98,.08),transparent 82%);',
          },
        }),
        templatePart({
          id: 'campus-history-index',
          type: 'text',
          name: '历史时间',
          role: 'history-index',
          at: [19, 48, 219, 36],
          style: { fontFamily: LATIN_FONT, fontSize: 25, color: INK.gold, letterSpacing: 1 },
          props: { text: '{{entry.index}}' },
        }),
        templatePart({
          id: 'campus-history-speaker',
          type: 'text',
          name: '历史角色',
          role: 'history-speaker',
          at: [262, 46, 138, 38],
          style: writing({ size: 28, color: INK.body, spacing: 3 }),
          props: { text: '{{entry.speaker}}' },
        }),
        templatePart({
          id: 'campus-history-rule',
          type: 'rect',
          name: '历史分隔线',
          role: 'history-rule',
          at: [424, 50, 2, 32],
          style: { fill: 'rgba(29,65,92,.58)' },
        }),
        templatePart({
          id: 'campus-history-text',
          type: 'text',
          name: '历史正文',
          role: 'history-text',
          at: [449, 38, 710, 55],
          style: { ...writing({ size: 22, color: INK.body, spacing: 1 }), lineHeight: 1.5 },
          props: { text: '{{entry.text}}' },
        }),
        templatePart({
          id: 'campus-history-voice',
          type: 'button',
          name: '语音重放',
          role: 'history-voice',
          at: [1183, 41, 202, 51],
          style: {
            ...writing({ size: 20, color: INK.body, align: 'center' }),
            fill: 'rgba(251,247,239,.56)',
            borderColor: INK.body,
            borderWidth: 2,
            radius: 8,
            customCss: VOICE_CSS,
          },
          props: { text: '◖))  语音重放' },
        }),
      ],
    },
  ],
  change: {
    mask: CLEAR_MASK,
    ...pageHeading('DIALOGUE LOG'),
    'title-accent': {
      rect: rectOf([145, 205, 160, 4]),
      style: { fill: '#d55446', opacity: 0, customCss: ' box-shadow: 0 0 14px rgba(94,184,212,0.5);' },
    },
    hint: {
      rect: rectOf([597, 165, 420, 32]),
      style: writing({ size: 22, color: INK.navy, spacing: 2, align: 'left' }),
      props: { text: '滚动回看  ·  点击重放语音' },
    },
    'history-list': {
      rect: rectOf([252, 284, 1486, 630]),
      style: {
        fontFamily: PAGE_FONT,
        fontSize: 22,
        color: INK.body,
        letterSpacing: undefined,
        ...UNPAINTED,
        customCss: ROW_STATES_CSS,
      },
      props: {
        maxEntries: 80,
        gap: 0,
        accentColor: '#d55446',
        paperLayout: true,
        showScrollControls: true,
        scrollControlsWidth: 62,
        scrollTrackColor: 'rgba(20,50,87,.72)',
        scrollThumbColor: INK.navy,
        scrollButtonColor: INK.body,
        previewSelectedIndex: 2,
        previewTimelineLabels: [
          '15:42:18',
          '15:42:45',
          '15:43:12',
          '15:43:39',
          '15:44:06',
          '15:44:33',
          '15:45:01',
          '15:45:28',
        ],
      },
    },
    'history-item': { rect: { w: ROW_WIDTH, h: ROW_HEIGHT } },
  },
}
