/*
 * Builds the content of the text input dialog for each appearance. A design table holds the
 * colours, extra CSS and the few positions that differ, and one function lays out the same parts
 * in the same order for all of them. Texts are tokens in the "input" namespace, filled in later.
 * The coordinates are fixed for a 1424 by 729 background.
 */
import type { VisualUIStylePreset } from '@engine/types/visual-ui'
import { buttonPart, hiddenWhen, part, type TemplatePart, textPart } from './part'
import { SPRING_BOOK_CANCEL_CSS, SPRING_BOOK_CLOSE_CSS, SPRING_BOOK_CONFIRM_CSS } from './spring-book-css'

/** What the flat appearances have in common. `undefined` marks members that only another appearance sets. */
const FLAT = {
  titleIcon: { hidden: true, x: 400, y: 49 },
  titleX: 452,
  fieldCss: 'box-shadow: inset 0 1px 12px rgba(0,0,0,.2), 0 0 0 1px rgba(127,212,200,.08);',
  error: '#e98b86',
  answer: { borderWidth: 1, radius: 30, fontWeight: undefined },
  css: { close: undefined, cancel: undefined, confirm: undefined },
  hover: {},
}

/**
 * The type check at the end requires an entry for each preset and rejects unknown ones, yet keeps
 * the exact shape of every design. All designs must have the same top-level members, because the
 * template reads them without asking which appearance it has. In the flat designs FLAT is spread
 * first, so a member written after it wins.
 */
const DESIGNS = {
  'spring-book': {
    title: '#304b5e',
    titleIcon: { hidden: false, x: 516, y: 47 },
    titleIconColor: '#91a9b8',
    titleX: 488,
    strong: '#3f494f',
    body: '#4f5558',
    faint: '#8a8984',
    accent: '#df8177',
    divider: 'rgba(203,174,151,.5)',
    labelDivider: 'rgba(167,151,132,.38)',
    field: 'rgba(255,253,248,.72)',
    fieldCss: 'box-shadow: 0 0 18px rgba(223,129,119,.16);',
    error: '#df6d60',
    close: { fill: 'rgba(249,245,237,.42)', borderColor: 'rgba(102,101,97,.32)' },
    closeColor: '#6e7c83',
    cancel: { fill: 'rgba(255,253,248,.56)', borderColor: 'rgba(119,141,162,.72)' },
    confirm: { fill: '#ed8173', borderColor: 'rgba(255,255,255,.68)', color: '#fffaf4' },
    answer: { borderWidth: 0, radius: 0, fontWeight: 400 },
    css: { close: SPRING_BOOK_CLOSE_CSS, cancel: SPRING_BOOK_CANCEL_CSS, confirm: SPRING_BOOK_CONFIRM_CSS },
    hover: { hoverBorderColor: '#ef7f70' },
  },
  light: {
    ...FLAT,
    title: '#071411',
    titleIconColor: '#2b8074',
    strong: '#071411',
    body: 'rgba(24,48,59,.82)',
    faint: 'rgba(24,48,59,.62)',
    accent: '#2b8074',
    divider: 'rgba(43,128,116,.28)',
    labelDivider: 'rgba(43,128,116,.22)',
    field: 'rgba(248,252,253,.88)',
    close: { fill: 'rgba(236,244,248,.9)', borderColor: 'rgba(43,128,116,.24)' },
    closeColor: 'rgba(24,48,59,.82)',
    cancel: { fill: 'rgba(248,252,253,.88)', borderColor: 'rgba(43,128,116,.24)' },
    confirm: { fill: '#2b8074', borderColor: 'rgba(43,128,116,.9)', color: '#fffaf4' },
  },
  dark: {
    ...FLAT,
    title: '#f4f8f7',
    titleIconColor: '#7fd4c8',
    strong: '#f4f8f7',
    body: '#e8edf2',
    faint: 'rgba(226,239,237,.62)',
    accent: '#7fd4c8',
    divider: 'rgba(170,210,204,.36)',
    labelDivider: 'rgba(170,210,204,.26)',
    field: 'rgba(2,8,14,.55)',
    close: { fill: 'rgba(8,13,20,.72)', borderColor: 'rgba(170,210,204,.22)' },
    closeColor: '#e8edf2',
    cancel: { fill: 'rgba(8,13,20,.72)', borderColor: 'rgba(170,210,204,.24)' },
    confirm: { fill: '#5fbbae', borderColor: 'rgba(127,212,200,.9)', color: '#071411' },
  },
} satisfies Record<VisualUIStylePreset, unknown>

/**
 * Only the look depends on the appearance. The list of parts and their roles stay the same, so
 * code that finds a part by its role works with every design.
 */
export function inputContentTemplate(appearance: VisualUIStylePreset): TemplatePart[] {
  const design = DESIGNS[appearance]
  // For the flat designs css holds undefined members and hover is an empty object, so both can be
  // passed on without a check.
  const { titleIcon, css, hover } = design
  const { borderWidth, radius, fontWeight } = design.answer
  // Shared by cancel and confirm to keep the two the same size and shape. Their colours come from
  // the design, and the border width set here applies to both whatever border colour they have.
  const answerStyle = { borderWidth, radius, fontSize: 28, fontWeight, letterSpacing: 5 }

  // The title icon stays in the list even when hidden. The flat title is centred on the 1424 px
  // width (452 + 520 / 2 = 712); spring-book moves it right by 36 px to make room for the icon.
  // The field surface spans x 150 to 1274 and y 326 to 418 with a 2 px border, so the control at
  // [401, 328, 871, 88] fills exactly the inside to the right of the label divider at x 400. Move
  // these together. The error text lies over the lower right of the control, and the counter sits
  // below the field.
  return [
    part(
      'image',
      '输入框背景',
      'input-background',
      [0, 0, 1424, 729],
      { radius: 0 },
      { asset: '{{input.background}}', fit: 'fill' },
    ),
    hiddenWhen(
      titleIcon.hidden,
      textPart('标题图标', 'input-title-icon', [titleIcon.x, titleIcon.y, 66, 48], '≋', {
        fontSize: 38,
        color: design.titleIconColor,
        textAlign: 'center',
      }),
    ),
    textPart('标题', 'input-title', [design.titleX, 34, 520, 74], '{{input.title}}', {
      fontSize: 42,
      fontWeight: 500,
      color: design.title,
      letterSpacing: 7,
      textAlign: 'center',
    }),
    buttonPart(
      '关闭按钮',
      'input-close',
      [1310, 72, 62, 62],
      '×',
      {
        ...design.close,
        borderWidth: 1,
        radius: 12,
        fontSize: 48,
        fontWeight: 200,
        color: design.closeColor,
        customCss: css.close,
      },
      hover,
    ),
    textPart('说明文字', 'input-description', [180, 166, 1064, 60], '{{input.description}}', {
      fontSize: 30,
      color: design.body,
      letterSpacing: 3,
      textAlign: 'center',
      customCss: 'line-height: 1.6;',
    }),
    part('rect', '说明分隔线', 'input-divider', [272, 244, 880, 1], { fill: design.divider }),
    part('rect', '输入区背景', 'input-field-surface', [150, 326, 1124, 92], {
      fill: design.field,
      borderColor: design.accent,
      borderWidth: 2,
      radius: 12,
      customCss: design.fieldCss,
    }),
    textPart('输入标签', 'input-label', [178, 343, 222, 58], '{{input.label}}', {
      fontSize: 28,
      color: design.strong,
      letterSpacing: 4,
      textAlign: 'left',
    }),
    part('rect', '标签分隔线', 'input-label-divider', [400, 343, 1, 58], { fill: design.labelDivider }),
    // The dialog lays its real text field over this part and takes the field's look from it.
    part(
      'rect',
      '输入控件',
      'input-control',
      [401, 328, 871, 88],
      {
        fill: 'transparent',
        borderColor: 'transparent',
        borderWidth: 0,
        radius: 0,
        fontSize: 34,
        color: design.strong,
        letterSpacing: 1,
      },
      { placeholder: '{{input.placeholder}}' },
    ),
    textPart('校验提示', 'input-error', [940, 382, 300, 25], '{{input.error}}', {
      fontSize: 17,
      color: design.error,
      letterSpacing: 1,
      textAlign: 'right',
    }),
    textPart('字符计数', 'input-counter', [0, 432, 1424, 28], '{{input.counter}}', {
      fontSize: 18,
      color: design.faint,
      letterSpacing: 3,
      textAlign: 'center',
    }),
    buttonPart(
      '取消按钮',
      'input-cancel',
      [774, 603, 272, 72],
      '{{input.cancel}}',
      { ...design.cancel, color: design.strong, ...answerStyle, customCss: css.cancel },
      hover,
    ),
    buttonPart(
      '确认按钮',
      'input-confirm',
      [1072, 603, 272, 72],
      '{{input.confirm}}',
      { ...design.confirm, ...answerStyle, customCss: css.confirm },
      hover,
    ),
  ]
}
