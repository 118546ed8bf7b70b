/*
 * Turns the default choice dialog into strips of ruled paper with numbered tags. The page design
 * moves and restyles the parts by element id, and the CSS strings add what plain style fields
 * don't hold: torn edges, doodles, the ribbon and the states of an option. LIST_CSS reaches into
 * the rendered options through their data attributes and class names, so a renamed attribute or
 * class silently drops its rules.
 */
import type { ThemePageDesign } from '../theme-design'
import { ruledPaperCss, UNPAINTED, writing } from './look'

/**
 * The list and the option text share this style, and the text repeats its colour for the hover and
 * pressed states. A raised option therefore shows in its tag, edge and ribbon, not in its letters.
 */
const LABEL = writing({ size: 43, color: '#18385f', spacing: 4 })
const TAG_TEXT = '#fff8e9'
/** An ideographic space. */
const GAP = '\u3000'

/**
 * The leading & ties these selectors to the element that carries the custom CSS, so they work only
 * nested in its rule.
 */
const OPTION = '& [data-choice-index]'
/**
 * An option without the disabled attribute counts as enabled too, since only the exact value
 * "true" is excluded.
 */
const ENABLED = `${OPTION}:not([data-choice-disabled="true"])`
const DISABLED = `${OPTION}[data-choice-disabled="true"]`

/** A part of the option that is under the pointer, has the focus or is chosen. */
const raised = (part = '') =>
  [`${ENABLED}:hover`, `${ENABLED}:focus-visible`, `${OPTION}[data-choice-active="true"]`]
    .map((option) => option + part)
    .join(', ')

/**
 * One rule for each of the first four options, matched by index; a fifth option matches none of
 * them. The rules set only glyphs and, at index 1, a red colour. Position and font have to come
 * from another rule for the same pseudo-element, like the one in PAPER_STRIP_CSS.
 */
const doodles = [`✧${GAP}${GAP}✈`, `☆${GAP}✧`, `☁${GAP}✧${GAP}✈`, `✎${GAP}◎${GAP}✧`].map((glyphs, index) => {
  const color = index === 1 ? ' color: rgba(215,88,77,.34);' : ''
  return `& [data-choice-index="${index}"] .vui-choice-item-surface::after { content: "${glyphs}";${color} }`
})

/**
 * The part is added to every selector inside raised, because text put after the joined list would
 * reach only its last one. The disabled rules must stay last: an option that is both active and
 * disabled matches two !important tag backgrounds of equal weight, and the later, grey one wins.
 * The ribbon covers 4 to 53 px from the option's right edge, hence the padding of the text.
 * Overflow stays visible because the ribbon rises 7 px above its option.
 */
const LIST_CSS = `
position: relative; overflow: visible !important;
font-family: "FangSong","STFangsong","Songti SC","Noto Serif CJK SC",serif;
& [data-visual-ui-smart="choice-list"], & [role="menu"] { overflow: visible !important; }
${OPTION} {
  transform-origin: left center;
  transition: transform 180ms cubic-bezier(.22,1,.36,1), filter 180ms ease;
}
${raised()} { z-index: 6; outline: none !important; transform: translateX(-4px) scaleX(1.025); }
${ENABLED}:active, ${OPTION}[data-choice-confirmed="true"] {
  transform: translateX(-2px) translateY(2px) scaleX(1.018) !important;
}
/* Room for the ribbon. */
& .vui-choice-text { padding-right: 38px; }
& .vui-choice-item-surface { filter: drop-shadow(0 10px 14px rgba(43,35,27,.2)); }
${raised(' .vui-choice-item-surface')} {
  border-color: #d7584d !important;
  box-shadow: inset 0 0 0 3px rgba(255,255,255,.56), inset 0 0 0 5px rgba(215,88,77,.18), 0 12px 24px rgba(82,43,34,.24) !important;
}
${raised(' .vui-choice-item-surface::before')} { border-color: rgba(215,88,77,.9); }
${raised(' .vui-choice-number')} {
  background: linear-gradient(135deg,#db5d50,#bd3f39) !important;
  border-color: #9d302e !important;
}
${raised('::after')} {
  content: "✧"; position: absolute; top: -7px; right: 4px; z-index: 8; width: 49px; height: 76px;
  display: grid; place-content: center; color: #fff0b6; font: 23px Georgia, serif;
  background: linear-gradient(90deg,#a9781f,#e4bb54 36%,#b37c21); border: 1px solid #8d641e;
  clip-path: polygon(0 0,100% 0,100% 100%,50% 78%,0 100%);
  filter: drop-shadow(0 4px 4px rgba(77,50,18,.28)); pointer-events: none;
}
${doodles.join('\n')}
${DISABLED} .vui-choice-item-surface { filter: grayscale(.72) drop-shadow(0 7px 10px rgba(43,35,27,.12)); }
${DISABLED} .vui-choice-number {
  background: linear-gradient(135deg,#b9b8b3,#8f8f8d) !important;
  border-color: #858581 !important;
}`

/**
 * The points are percentages, so the outline stretches with the strip. At 823 by 106 px, a dip of
 * 3% in the top edge is about 3 px deep, and 1% at the left end is about 8 px.
 */
const TORN_EDGE =
  'polygon(1% 2%,10% 0,22% 2%,35% 1%,48% 3%,61% 1%,75% 2%,88% 0,100% 3%,99% 96%,88% 98%,74% 97%,60% 100%,47% 98%,34% 99%,20% 97%,1% 99%)'

/**
 * The inner frame has a transparent border from the start, and LIST_CSS only colours it on raised
 * options, so nothing shifts when it appears. The relative position anchors both pseudo-elements
 * to the strip.
 */
const PAPER_STRIP_CSS = `
position: relative; overflow: visible !important;
${ruledPaperCss({
  speck: 'radial-gradient(circle at 17% 24%,rgba(255,255,255,.72) 0 1px,transparent 1.8px)',
  tile: '27px 15px',
  fibre: 'rgba(103,80,51,.018)',
  ruleEveryPx: 34,
  rule: 'rgba(85,99,108,.16)',
  sheet: 'linear-gradient(105deg,rgba(255,252,245,.99),rgba(244,236,221,.98))',
})}
clip-path: ${TORN_EDGE};
box-shadow: inset 0 1px rgba(255,255,255,.9), 0 10px 18px rgba(43,35,27,.18);
&::before {
  content: ""; position: absolute; inset: 5px; border: 1px solid transparent;
  clip-path: polygon(0 0,100% 0,100% 100%,0 100%,0 0); pointer-events: none;
}
&::after {
  content: "✧${GAP}${GAP}✈"; position: absolute; top: 24px; right: 62px; color: rgba(34,63,91,.2);
  font: 31px Georgia,"Times New Roman",serif; letter-spacing: 8px; pointer-events: none;
}`

/** The two spots are the holes of a binder. */
const TAG_CSS = `
position: relative; overflow: visible !important;
background: linear-gradient(135deg,#2a4b73,#17365d) !important;
border: 1px solid #132b4b; border-radius: 4px;
box-shadow: inset 0 0 0 2px rgba(255,255,255,.1), 0 5px 8px rgba(29,34,39,.24);
&::before {
  content: ""; position: absolute; top: 14px; left: -6px; width: 11px; height: 11px; border-radius: 50%;
  background: #b7a27f; box-shadow: 0 36px 0 #b7a27f, inset 2px 2px 2px rgba(58,43,28,.25);
}`

/**
 * UNPAINTED is spread after LABEL, so its values win where both set a field. The tag starts at x
 * 543, left of the strip at 553 and the list at 545, so it sticks out of both. The confirm delay
 * of 260 ms is longer than the 180 ms transition in LIST_CSS; keep that order when changing
 * either.
 */
export const choiceDialog: ThemePageDesign = {
  name: '剧情选项 · 放课后纪事',
  change: {
    'choice-dialog-list': {
      rect: { x: 545, y: 266, w: 865, h: 524 },
      style: { ...LABEL, ...UNPAINTED, customCss: LIST_CSS },
      props: {
        gap: 22,
        itemHeight: 120,
        showNumbers: true,
        confirmDelayMs: 260,
        previewChoices: ['一起去图书馆', '先去看看社团招新', '到天台吹会儿风', '留在教室继续值日'],
        previewDisabledIndex: 3,
        previewSelectedIndex: 1,
      },
    },
    'choice-dialog-item': {
      rect: { x: 553, y: 286, w: 823, h: 106 },
      style: {
        fill: 'rgba(249,243,232,.97)',
        borderColor: 'rgba(90,76,58,.32)',
        radius: 2,
        customCss: PAPER_STRIP_CSS,
      },
      props: {
        hoverFill: 'rgba(255,249,239,.99)',
        pressedFill: 'rgba(250,239,220,.99)',
        disabledFill: 'rgba(232,229,222,.92)',
        focusColor: '#d7584d',
      },
    },
    'choice-dialog-indicator': {
      rect: { x: 672, y: 286, w: 2, h: 120 },
      style: { fill: '#d05850', radius: 0, opacity: 52, customCss: 'box-shadow:1px 0 rgba(255,255,255,.54);' },
      props: { disabledOpacity: 32, glow: 0 },
    },
    'choice-dialog-number': {
      rect: { x: 543, y: 307, w: 98, h: 76 },
      style: {
        fontFamily: 'Georgia, "Times New Roman", serif',
        fontSize: 43,
        fontWeight: 400,
        letterSpacing: 2,
        color: TAG_TEXT,
        textAlign: 'center',
        opacity: 100,
        fill: '#243b61',
        customCss: TAG_CSS,
      },
      props: {
        hoverColor: TAG_TEXT,
        pressedColor: TAG_TEXT,
        disabledColor: 'rgba(255,255,255,.82)',
        disabledOpacity: 100,
      },
    },
    'choice-dialog-text': {
      rect: { x: 739, y: 292, w: 620, h: 94 },
      style: LABEL,
      props: {
        hoverColor: LABEL.color,
        pressedColor: LABEL.color,
        disabledColor: 'rgba(74,78,78,.48)',
        lineHeight: 1.35,
      },
    },
  },
}
