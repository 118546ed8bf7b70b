/*
 * Builds the content of a message dialog. The appearance selects a tree function: dark and light
 * share one flat layout with different colours, while spring-book has its own layout and is the
 * only one that reads the message mode. Each tree starts with the background, which follows the
 * canvas; the other parts have fixed coordinates. Texts, the background picture and the flat
 * layout's accent colour are tokens that are filled in later.
 */
import type { VisualUIStylePreset } from '@engine/types/visual-ui'
import { buttonPart, hiddenWhen, part, type TemplateCanvas, type TemplatePart, textPart } from './part'
import { SPRING_BOOK_CANCEL_CSS, SPRING_BOOK_CLOSE_CSS, SPRING_BOOK_CONFIRM_CSS } from './spring-book-css'

export interface MessageContentOptions {
  /**
   * Only "alert" is tested for, so a missing mode gives the same tree as "confirm".
   */
  messageMode?: 'alert' | 'confirm'
}

/**
 * Used as a colour inside styles. This works because filling replaces tokens in style values as
 * well as in props, so it must be replaced before the style reaches the browser.
 */
export const MESSAGE_ACCENT_TOKEN = '{{message.accent}}'
/**
 * The ring takes its colour from the text colour of the element it is applied to. With border-box
 * sizing the 3 px border counts inside the given size.
 */
export const MESSAGE_ICON_RING_CSS =
  'box-sizing: border-box; border: 3px solid currentColor; border-radius: 999px; line-height: 1;'

/**
 * The flex row is what places a badge before the text and centres the two as a group.
 */
export const CENTRED_TITLE_CSS = 'display: flex; align-items: center; justify-content: center;'

/**
 * A ring that holds "!", in front of the title. The CSS styles the box around the text, which does not inherit the
 * text's colour, and the text must give up its full width for the ring to stand beside it.
 */
export function titleBadgeCss(badge: { sizePx: number; fontSizePx: number; gapPx: number; color: string }): string {
  const { sizePx, fontSizePx, gapPx, color } = badge
  // Without "flex: none" a long title could squeeze the ring into an oval. With a size of 43 and a
  // gap of 20 the badge takes 63 px in front of the text.
  const box = `display: grid; place-items: center; flex: none; width: ${sizePx}px; height: ${sizePx}px; margin-right: ${gapPx}px;`
  // Colour, font and spacing are all set here, since the badge must not depend on what the
  // surrounding box happens to have. Zero letter spacing keeps the mark in the middle of the ring.
  const mark = `color: ${color}; font-family: Arial, sans-serif; font-size: ${fontSizePx}px; font-weight: 500; letter-spacing: 0;`
  // The "&" stands for the element that carries the CSS, so this text has to be placed inside a
  // rule for that element. The important flag lets the automatic width win over a width set inline
  // on the child.
  return `& > * { width: auto !important; } &::before { content: "!"; ${box} ${MESSAGE_ICON_RING_CSS} ${mark} }`
}

export function messageBackground({ width, height }: TemplateCanvas): TemplatePart {
  const props = { asset: '{{message.background}}', fit: 'fill' }
  return part('image', '消息框背景', 'message-background', [0, 0, width, height], { radius: 0 }, props)
}

type MessageTree = (canvas: TemplateCanvas, options: MessageContentOptions) => TemplatePart[]

/**
 * The flat entries take no options, so the message mode does not change their tree.
 * springBookMessage is read while this table is being built, which works only because function
 * declarations are hoisted; as a const further down it would fail on load.
 */
const TREES: Readonly<Record<VisualUIStylePreset, MessageTree>> = {
  dark: (canvas) =>
    flatMessage(canvas, {
      strong: '#f4f8f7',
      muted: 'rgba(226,239,237,.7)',
      softFill: 'rgba(255,255,255,.04)',
      onAccent: '#071411',
    }),
  light: (canvas) =>
    flatMessage(canvas, {
      strong: '#071411',
      muted: 'rgba(24,48,59,.7)',
      softFill: 'rgba(255,255,255,.58)',
      onAccent: '#fffaf4',
    }),
  'spring-book': springBookMessage,
}

export function messageContentTemplate(
  canvas: TemplateCanvas,
  appearance: VisualUIStylePreset,
  options: MessageContentOptions = {},
): TemplatePart[] {
  return TREES[appearance](canvas, options)
}

function springBookMessage(canvas: TemplateCanvas, options: MessageContentOptions): TemplatePart[] {
  // An alert has a single answer: the cancel button is hidden and confirm moves to the middle.
  const alert = options.messageMode === 'alert'
  // Colours and CSS are added per button after the spread. The border is switched off here, so the
  // two answers get their outline, if any, from their custom CSS.
  const answerStyle = {
    borderColor: 'transparent',
    borderWidth: 0,
    radius: 0,
    fontSize: 31,
    fontWeight: 400,
    letterSpacing: 7,
    textAlign: 'center',
  }
  const lineStyle = { fontWeight: 400, letterSpacing: 3, textAlign: 'center' }

  // Everything but the close button is centred on x 836. The title gives 486 + 700 / 2 and a lone
  // confirm button gives 635 + 402 / 2. With two answers, cancel starts at 400 and confirm ends at
  // 1272, which has the same middle. The separate icon and eyebrow parts are kept but always
  // hidden, because the title's own CSS draws the "!" badge.
  return [
    messageBackground(canvas),
    hiddenWhen(
      true,
      textPart('消息语义图标', 'message-title-icon', [0, 0, 43, 43], '!', {
        fontSize: 29,
        fontWeight: 500,
        color: '#394149',
        textAlign: 'center',
      }),
    ),
    hiddenWhen(
      true,
      textPart('消息语义', 'message-eyebrow', [0, 0, 1, 1], '{{message.eyebrow}}', { fontSize: 20, color: '#394149' }),
    ),
    textPart('标题', 'message-title', [486, 150, 700, 43], '{{message.title}}', {
      fontSize: 38,
      fontWeight: 500,
      color: '#394149',
      letterSpacing: 6,
      textAlign: 'center',
      customCss: `${CENTRED_TITLE_CSS} line-height: 1; white-space: nowrap; ${titleBadgeCss({ sizePx: 43, fontSizePx: 29, gapPx: 20, color: '#394149' })}`,
    }),
    buttonPart(
      '关闭按钮',
      'message-close',
      [1447, 169, 70, 70],
      '×',
      {
        fill: 'rgba(250,247,239,.44)',
        borderColor: 'rgba(185,143,82,.68)',
        borderWidth: 2,
        radius: 999,
        fontSize: 47,
        fontWeight: 200,
        color: '#747b7e',
        textAlign: 'center',
        customCss: SPRING_BOOK_CLOSE_CSS,
      },
      { hoverBorderColor: '#ee8172' },
    ),
    textPart('消息内容', 'message-message', [236, 348, 1200, 54], '{{message.message}}', {
      ...lineStyle,
      fontSize: 36,
      color: '#343c42',
      customCss: 'line-height: 1.5; white-space: nowrap;',
    }),
    textPart('辅助说明', 'message-description', [236, 438, 1200, 40], '{{message.description}}', {
      ...lineStyle,
      fontSize: 26,
      color: '#879fb4',
      customCss: 'line-height: 1; white-space: nowrap;',
    }),
    hiddenWhen(
      alert,
      buttonPart('取消按钮', 'message-cancel', [400, 574, 402, 96], '{{message.cancel}}', {
        ...answerStyle,
        fill: 'rgba(120,148,178,.85)',
        color: '#373c3f',
        customCss: SPRING_BOOK_CANCEL_CSS,
      }),
    ),
    buttonPart('确认按钮', 'message-confirm', [alert ? 635 : 870, 574, 402, 96], '{{message.confirm}}', {
      ...answerStyle,
      fill: 'rgba(239,127,112,.96)',
      color: '#fffaf4',
      customCss: SPRING_BOOK_CONFIRM_CSS,
    }),
  ]
}

/** `undefined` marks members that an older form of the tree, or another appearance, sets. */
function flatMessage(
  canvas: TemplateCanvas,
  { strong, muted, softFill, onAccent }: Readonly<Record<'strong' | 'muted' | 'softFill' | 'onAccent', string>>,
): TemplatePart[] {
  // Shape and text settings common to both answers. Border, weight and colours differ between them
  // and are set at each button.
  const answerStyle = { radius: 12, fontSize: 26, letterSpacing: 2, textAlign: 'center' }
  // The column runs from x 110 to 1354: title, message and description span it, and the close and
  // confirm buttons both end at its right edge. Cancel ends at 1086, which leaves 24 px before
  // confirm. Confirm is filled with the accent and therefore takes the onAccent text colour, while
  // cancel only uses the accent for its border.
  return [
    messageBackground(canvas),
    textPart('消息语义图标', 'message-title-icon', [110, 58, 26, 34], '●', {
      fontSize: 22,
      fontWeight: 700,
      color: MESSAGE_ACCENT_TOKEN,
      textAlign: 'center',
      customCss: undefined,
    }),
    textPart('消息语义', 'message-eyebrow', [148, 58, 360, 34], '{{message.eyebrow}}', {
      fontSize: 20,
      fontWeight: 700,
      color: MESSAGE_ACCENT_TOKEN,
      letterSpacing: 5,
      textAlign: 'left',
    }),
    textPart('标题', 'message-title', [110, 122, 1244, 70], '{{message.title}}', {
      fontSize: 48,
      fontWeight: 650,
      color: strong,
      letterSpacing: 1,
      textAlign: 'left',
      customCss: undefined,
    }),
    buttonPart('关闭按钮', 'message-close', [1300, 54, 54, 54], '×', {
      fill: softFill,
      borderColor: MESSAGE_ACCENT_TOKEN,
      borderWidth: 1,
      radius: 999,
      fontSize: 36,
      fontWeight: 200,
      color: strong,
      textAlign: 'center',
      customCss: undefined,
    }),
    textPart('消息内容', 'message-message', [110, 222, 1244, 88], '{{message.message}}', {
      fontSize: 28,
      color: muted,
      letterSpacing: 1,
      textAlign: 'left',
      customCss: 'line-height: 1.8;',
    }),
    textPart('辅助说明', 'message-description', [110, 330, 1244, 58], '{{message.description}}', {
      fontSize: 22,
      color: muted,
      letterSpacing: 1,
      textAlign: 'left',
      customCss: 'line-height: 1.55;',
    }),
    buttonPart('取消按钮', 'message-cancel', [866, 515, 220, 70], '{{message.cancel}}', {
      ...answerStyle,
      fill: softFill,
      borderColor: MESSAGE_ACCENT_TOKEN,
      borderWidth: 1,
      fontWeight: 650,
      color: strong,
      customCss: undefined,
    }),
    buttonPart('确认按钮', 'message-confirm', [1110, 515, 244, 70], '{{message.confirm}}', {
      ...answerStyle,
      fill: MESSAGE_ACCENT_TOKEN,
      borderColor: 'transparent',
      borderWidth: 0,
      fontWeight: 700,
      color: onAccent,
      customCss: undefined,
    }),
  ]
}
