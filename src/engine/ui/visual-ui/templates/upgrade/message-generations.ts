/*
 * Rebuilds the message trees of older generations, so that stored parts can be compared with what
 * was once generated. The fifth generation is the base: spring-book has its own full layout here,
 * while the other appearances use the current template. The second, third and fourth are the fifth
 * with patches by role, applied for spring-book alone. The last function gathers these and the
 * current default trees into one flat list. Since the builders from the message tree module are
 * shared, changing their output also changes what counts as an older generation.
 */
import type { VisualUIStylePreset } from '@engine/types/visual-ui'
import { VISUAL_UI_SUB_TEMPLATE_APPEARANCES, type VisualUISubTemplateDefinition } from '../catalogue'
import { defaultSubTemplateTree } from '../sub-templates'
import {
  CENTRED_TITLE_CSS,
  MESSAGE_ACCENT_TOKEN,
  MESSAGE_ICON_RING_CSS,
  type MessageContentOptions,
  messageBackground,
  messageContentTemplate,
  titleBadgeCss,
} from '../trees/message'
import { buttonPart, hiddenWhen, rectOf, type TemplateCanvas, type TemplatePart, textPart } from '../trees/part'
import { OLDER_SPRING_BOOK_CSS } from '../trees/spring-book-css'

/**
 * The alert mode hides the cancel button and centres the confirm button; the confirm mode shows
 * both.
 */
export const MESSAGE_MODES: readonly MessageContentOptions[] = [{ messageMode: 'alert' }, { messageMode: 'confirm' }]

type Generation = (
  canvas: TemplateCanvas,
  appearance: VisualUIStylePreset,
  options?: MessageContentOptions,
) => TemplatePart[]

/**
 * Only the CSS differs by these names; the colours and sizes of each generation are in the layouts
 * below.
 */
const { message2, message3, message4, message5 } = OLDER_SPRING_BOOK_CSS

/** What the dark and light appearances still have, and what spring-book had. */
export function legacyMessageContentTemplateV5(
  canvas: TemplateCanvas,
  appearance: VisualUIStylePreset,
  options: MessageContentOptions = {},
): TemplatePart[] {
  // The current template answers for dark and light, so once their look changes, their old values
  // have to be preserved here first.
  return appearance === 'spring-book'
    ? springBookMessageV5(canvas, options)
    : messageContentTemplate(canvas, appearance, options)
}

/**
 * The layout is centred on x = 732: the title runs from 470 to 994, and the two answers from 300
 * to 674 and from 790 to 1164.
 */
function springBookMessageV5(canvas: TemplateCanvas, { messageMode }: MessageContentOptions): TemplatePart[] {
  // With no mode given this is false, so the result is the layout with two buttons.
  const isAlert = messageMode === 'alert'
  const [strong, muted] = ['#414344', '#869aaa']
  // Shared by both answer buttons and spread first, so that a key set on a button itself would
  // win.
  const answerStyle = { radius: 0, fontSize: 31, letterSpacing: 5, textAlign: 'center' }
  return [
    messageBackground(canvas),
    hiddenWhen(
      true,
      textPart('消息语义图标', 'message-title-icon', [627, 62, 34, 34], '!', {
        fontSize: 25,
        fontWeight: 500,
        color: strong,
        textAlign: 'center',
        customCss: MESSAGE_ICON_RING_CSS,
      }),
    ),
    hiddenWhen(
      true,
      textPart('消息语义', 'message-eyebrow', [148, 58, 360, 34], '{{message.eyebrow}}', {
        fontSize: 20,
        fontWeight: 700,
        color: MESSAGE_ACCENT_TOKEN,
        letterSpacing: 5,
        textAlign: 'left',
      }),
    ),
    textPart('标题', 'message-title', [470, 48, 524, 62], '{{message.title}}', {
      fontSize: 35,
      fontWeight: 500,
      color: strong,
      letterSpacing: 5,
      textAlign: 'center',
      customCss: `${CENTRED_TITLE_CSS} ${titleBadgeCss({ sizePx: 34, fontSizePx: 25, gapPx: 18, color: strong })}`,
    }),
    buttonPart('关闭按钮', 'message-close', [1314, 66, 72, 72], '×', {
      fill: 'rgba(249,245,237,.42)',
      borderColor: 'rgba(189,159,137,.58)',
      borderWidth: 1,
      radius: 999,
      fontSize: 52,
      fontWeight: 200,
      color: '#666b6d',
      textAlign: 'center',
      customCss: message5.close,
    }),
    textPart('消息内容', 'message-message', [140, 180, 1184, 92], '{{message.message}}', {
      fontSize: 34,
      color: strong,
      letterSpacing: 3,
      textAlign: 'center',
      customCss: 'line-height: 1.75;',
    }),
    textPart('辅助说明', 'message-description', [180, 278, 1104, 78], '{{message.description}}', {
      fontSize: 24,
      color: muted,
      letterSpacing: 2,
      textAlign: 'center',
      customCss: 'line-height: 1.55;',
    }),
    hiddenWhen(
      isAlert,
      buttonPart('取消按钮', 'message-cancel', [300, 499, 374, 90], '{{message.cancel}}', {
        ...answerStyle,
        fill: 'rgba(255,253,248,.56)',
        borderColor: 'rgba(119,141,162,.72)',
        borderWidth: 0,
        fontWeight: 400,
        color: strong,
        customCss: message5.cancel,
      }),
    ),
    buttonPart(
      '确认按钮',
      'message-confirm',
      isAlert ? [537, 499, 390, 90] : [790, 499, 374, 90],
      '{{message.confirm}}',
      {
        ...answerStyle,
        fill: MESSAGE_ACCENT_TOKEN,
        borderColor: 'rgba(255,255,255,.68)',
        borderWidth: 0,
        fontWeight: 400,
        color: '#fffaf4',
        customCss: message5.confirm,
      },
    ),
  ]
}

/** A generation that differs from the fifth in the spring-book appearance alone. Styles merge key by key. */
function springBookVariant(patches: Readonly<Record<string, Partial<TemplatePart>>>): Generation {
  // Returns a builder that makes a fresh fifth-generation tree on each call and copies the parts
  // it patches. For dark and light there is no patch, so those parts pass through unchanged.
  return (canvas, appearance, options) =>
    legacyMessageContentTemplateV5(canvas, appearance, options).map((part) => {
      const patch = appearance === 'spring-book' ? patches[part.role ?? ''] : undefined
      // Top-level keys such as `rect` are replaced whole, but `style` is merged last, or the patch
      // would drop every style key it does not name. A patch of `borderWidth: 2` thus turns the
      // fifth generation's 0 into 2 and leaves its font size of 31 alone.
      return patch ? { ...part, ...patch, style: { ...part.style, ...patch.style } } : part
    })
}

/**
 * Here the icon is visible in its own place, so `hidden: false` has to override the base's true.
 * The undefined `customCss` removes the title's badge CSS while keeping the key present, which
 * marks it as owned by the generator. Both answers are also bolder than in the fifth.
 */
const legacyMessageContentTemplateV2 = springBookVariant({
  'message-title-icon': {
    rect: rectOf([438, 54, 46, 50]),
    hidden: false,
    style: { fontSize: 34, fontWeight: 700, color: MESSAGE_ACCENT_TOKEN, customCss: MESSAGE_ICON_RING_CSS },
  },
  'message-title': { rect: rectOf([500, 48, 500, 62]), style: { customCss: undefined } },
  'message-cancel': { style: { borderWidth: 2, fontWeight: 650, customCss: message2.cancel } },
  'message-confirm': { style: { borderWidth: 2, fontWeight: 700, customCss: message2.confirm } },
})

/**
 * Differs from the fifth in the border width and CSS of the two answers; their font weight stays
 * 400.
 */
const legacyMessageContentTemplateV3 = springBookVariant({
  'message-cancel': { style: { borderWidth: 2, customCss: message3.cancel } },
  'message-confirm': { style: { borderWidth: 2, customCss: message3.confirm } },
})

/**
 * Only the CSS of the two answers differs from the fifth, so the border width stays 0.
 */
const legacyMessageContentTemplateV4 = springBookVariant({
  'message-cancel': { style: { customCss: message4.cancel } },
  'message-confirm': { style: { customCss: message4.confirm } },
})

/**
 * Shared by all callers for the life of the module, so the list and its parts must be treated as
 * read-only.
 */
let generatedParts: readonly TemplatePart[] | undefined

/** The parts of all 27 message trees that any version generated. They are constant, and built on first use. */
export function partsOfAllMessageGenerations(definition: VisualUISubTemplateDefinition): readonly TemplatePart[] {
  // Each appearance gives one tree of the second generation, built without a mode, and four trees
  // for each of the two modes: 1 + 2 * 4 = 9, times three appearances is 27. The first call's
  // definition fixes the list; later calls do not read their argument, so they have to pass the
  // same one. Identical parts from different generations are not merged.
  generatedParts ??= VISUAL_UI_SUB_TEMPLATE_APPEARANCES.flatMap((appearance) => [
    ...legacyMessageContentTemplateV2(definition.canvas, appearance),
    ...MESSAGE_MODES.flatMap((mode) => [
      ...defaultSubTemplateTree(definition, appearance, mode),
      ...legacyMessageContentTemplateV3(definition.canvas, appearance, mode),
      ...legacyMessageContentTemplateV4(definition.canvas, appearance, mode),
      ...legacyMessageContentTemplateV5(definition.canvas, appearance, mode),
    ]),
  ])
  return generatedParts
}
