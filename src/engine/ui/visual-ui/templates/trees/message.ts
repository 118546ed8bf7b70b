import type { VisualUIStylePreset } from '@engine/types/visual-ui'
import { buttonPart, hiddenWhen, part, type TemplateCanvas, type TemplatePart, textPart } from './part'
import {
  OLDER_SPRING_BOOK_CSS,
  SPRING_BOOK_CANCEL_CSS,
  SPRING_BOOK_CLOSE_CSS,
  SPRING_BOOK_CONFIRM_CSS,
} from './spring-book-css'

export interface MessageContentOptions {
  messageMode?: 'alert' | 'confirm'
}

export const MESSAGE_ACCENT_TOKEN = '{{message.accent}}'
export const MESSAGE_ICON_RING_CSS =
  'box-sizing: border-box; border: 3px solid currentColor; border-radius: 999px; line-height: 1;'

const CENTRED_TITLE_CSS = 'display: flex; align-items: center; justify-content: center;'

/**
 * A ring that holds "!", in front of the title. The CSS styles the box around the text, which does not inherit the
 * text's colour, and the text must give up its full width for the ring to stand beside it.
 */
function titleBadgeCss(badge: { sizePx: number; fontSizePx: number; gapPx: number; color: string }): string {
  const { sizePx, fontSizePx, gapPx, color } = badge
  const box = `display: grid; place-items: center; flex: none; width: ${sizePx}px; height: ${sizePx}px; margin-right: ${gapPx}px;`
  const mark = `color: ${color}; font-family: Arial, sans-serif; font-size: ${fontSizePx}px; font-weight: 500; letter-spacing: 0;`
  return `& > * { width: auto !important; } &::before { content: "!"; ${box} ${MESSAGE_ICON_RING_CSS} ${mark} }`
}

function background({ width, height }: TemplateCanvas): TemplatePart {
  const props = { asset: '{{message.background}}', fit: 'fill' }
  return part('image', '消息框背景', 'message-background', [0, 0, width, height], { radius: 0 }, props)
}

export function messageContentTemplate(
  canvas: TemplateCanvas,
  appearance: VisualUIStylePreset,
  options: MessageContentOptions = {},
): TemplatePart[] {
  if (appearance !== 'spring-book') return legacyMessageContentTemplateV5(canvas, appearance, options)
  const alert = options.messageMode === 'alert'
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

  return [
    background(canvas),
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

const FIFTH_GENERATION_COLORS = {
  'spring-book': { strong: '#414344', muted: '#869aaa', softFill: 'rgba(255,253,248,.56)', onAccent: '#fffaf4' },
  light: { strong: '#071411', muted: 'rgba(24,48,59,.7)', softFill: 'rgba(255,255,255,.58)', onAccent: '#fffaf4' },
  dark: { strong: '#f4f8f7', muted: 'rgba(226,239,237,.7)', softFill: 'rgba(255,255,255,.04)', onAccent: '#071411' },
}

/** Still the current tree of the dark and light appearances; only spring-book has moved on. */
export function legacyMessageContentTemplateV5(
  canvas: TemplateCanvas,
  appearance: VisualUIStylePreset,
  options: MessageContentOptions = {},
): TemplatePart[] {
  const spring = appearance === 'spring-book'
  const springAlert = spring && options.messageMode === 'alert'
  const { strong, muted, softFill, onAccent } = FIFTH_GENERATION_COLORS[appearance]
  const css = spring ? OLDER_SPRING_BOOK_CSS.message5 : undefined
  const textAlign = spring ? 'center' : 'left'
  const answerStyle = {
    radius: spring ? 0 : 12,
    fontSize: spring ? 31 : 26,
    letterSpacing: spring ? 5 : 2,
    textAlign: 'center',
  }
  const springConfirmRect = springAlert ? ([537, 499, 390, 90] as const) : ([790, 499, 374, 90] as const)

  return [
    background(canvas),
    hiddenWhen(
      spring,
      textPart(
        '消息语义图标',
        'message-title-icon',
        spring ? [627, 62, 34, 34] : [110, 58, 26, 34],
        spring ? '!' : '●',
        {
          fontSize: spring ? 25 : 22,
          fontWeight: spring ? 500 : 700,
          color: spring ? strong : MESSAGE_ACCENT_TOKEN,
          textAlign: 'center',
          customCss: spring ? MESSAGE_ICON_RING_CSS : undefined,
        },
      ),
    ),
    hiddenWhen(
      spring,
      textPart('消息语义', 'message-eyebrow', [148, 58, 360, 34], '{{message.eyebrow}}', {
        fontSize: 20,
        fontWeight: 700,
        color: MESSAGE_ACCENT_TOKEN,
        letterSpacing: 5,
        textAlign: 'left',
      }),
    ),
    textPart('标题', 'message-title', spring ? [470, 48, 524, 62] : [110, 122, 1244, 70], '{{message.title}}', {
      fontSize: spring ? 35 : 48,
      fontWeight: spring ? 500 : 650,
      color: strong,
      letterSpacing: spring ? 5 : 1,
      textAlign,
      customCss: spring
        ? `${CENTRED_TITLE_CSS} ${titleBadgeCss({ sizePx: 34, fontSizePx: 25, gapPx: 18, color: strong })}`
        : undefined,
    }),
    buttonPart('关闭按钮', 'message-close', spring ? [1314, 66, 72, 72] : [1300, 54, 54, 54], '×', {
      fill: spring ? 'rgba(249,245,237,.42)' : softFill,
      borderColor: spring ? 'rgba(189,159,137,.58)' : MESSAGE_ACCENT_TOKEN,
      borderWidth: 1,
      radius: 999,
      fontSize: spring ? 52 : 36,
      fontWeight: 200,
      color: spring ? '#666b6d' : strong,
      textAlign: 'center',
      customCss: css?.close,
    }),
    textPart(
      '消息内容',
      'message-message',
      spring ? [140, 180, 1184, 92] : [110, 222, 1244, 88],
      '{{message.message}}',
      {
        fontSize: spring ? 34 : 28,
        color: spring ? strong : muted,
        letterSpacing: spring ? 3 : 1,
        textAlign,
        customCss: spring ? 'line-height: 1.75;' : 'line-height: 1.8;',
      },
    ),
    textPart(
      '辅助说明',
      'message-description',
      spring ? [180, 278, 1104, 78] : [110, 330, 1244, 58],
      '{{message.description}}',
      {
        fontSize: spring ? 24 : 22,
        color: muted,
        letterSpacing: spring ? 2 : 1,
        textAlign,
        customCss: 'line-height: 1.55;',
      },
    ),
    hiddenWhen(
      springAlert,
      buttonPart(
        '取消按钮',
        'message-cancel',
        spring ? [300, 499, 374, 90] : [866, 515, 220, 70],
        '{{message.cancel}}',
        {
          ...answerStyle,
          fill: softFill,
          borderColor: spring ? 'rgba(119,141,162,.72)' : MESSAGE_ACCENT_TOKEN,
          borderWidth: spring ? 0 : 1,
          fontWeight: spring ? 400 : 650,
          color: strong,
          customCss: css?.cancel,
        },
      ),
    ),
    buttonPart(
      '确认按钮',
      'message-confirm',
      spring ? springConfirmRect : [1110, 515, 244, 70],
      '{{message.confirm}}',
      {
        ...answerStyle,
        fill: MESSAGE_ACCENT_TOKEN,
        borderColor: spring ? 'rgba(255,255,255,.68)' : 'transparent',
        borderWidth: 0,
        fontWeight: spring ? 400 : 700,
        color: onAccent,
        customCss: css?.confirm,
      },
    ),
  ]
}
