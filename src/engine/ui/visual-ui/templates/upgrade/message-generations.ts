import type { VisualUIStylePreset } from '@engine/types/visual-ui'
import { VISUAL_UI_SUB_TEMPLATE_APPEARANCES, type VisualUISubTemplateDefinition } from '../catalogue'
import { defaultSubTemplateTree } from '../sub-templates'
import {
  legacyMessageContentTemplateV5,
  MESSAGE_ACCENT_TOKEN,
  MESSAGE_ICON_RING_CSS,
  type MessageContentOptions,
} from '../trees/message'
import { rectOf, type TemplateCanvas, type TemplatePart } from '../trees/part'
import { OLDER_SPRING_BOOK_CSS } from '../trees/spring-book-css'

export const MESSAGE_MODES: readonly MessageContentOptions[] = [{ messageMode: 'alert' }, { messageMode: 'confirm' }]

type Generation = (
  canvas: TemplateCanvas,
  appearance: VisualUIStylePreset,
  options?: MessageContentOptions,
) => TemplatePart[]

/** A generation that differs from the fifth in the spring-book appearance alone. Styles merge key by key. */
function springBookVariant(patches: Readonly<Record<string, Partial<TemplatePart>>>): Generation {
  return (canvas, appearance, options) =>
    legacyMessageContentTemplateV5(canvas, appearance, options).map((part) => {
      const patch = appearance === 'spring-book' ? patches[part.role ?? ''] : undefined
      return patch ? { ...part, ...patch, style: { ...part.style, ...patch.style } } : part
    })
}

const { message2, message3, message4 } = OLDER_SPRING_BOOK_CSS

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

const legacyMessageContentTemplateV3 = springBookVariant({
  'message-cancel': { style: { borderWidth: 2, customCss: message3.cancel } },
  'message-confirm': { style: { borderWidth: 2, customCss: message3.confirm } },
})

const legacyMessageContentTemplateV4 = springBookVariant({
  'message-cancel': { style: { customCss: message4.cancel } },
  'message-confirm': { style: { customCss: message4.confirm } },
})

let generatedParts: readonly TemplatePart[] | undefined

/** The parts of all 27 message trees that any version generated. They are constant, and built on first use. */
export function partsOfAllMessageGenerations(definition: VisualUISubTemplateDefinition): readonly TemplatePart[] {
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
