// What the screens of the sample games are put together from.
import { mkdirSync, writeFileSync } from 'node:fs'

/**
 * @import { VisualUIAnimation, VisualUIDocument, VisualUIElement, VisualUIProps, VisualUIStyle } from '@engine/types/visual-ui'
 */
/** @typedef {[x: number, y: number, w: number, h: number]} Box */
/** @typedef {[w: number, h: number]} Size */
/** @typedef {Partial<Omit<VisualUIElement, 'id' | 'type' | 'rect'>>} Content */

/**
 * What tells the screens of one game from those of another.
 * @typedef {object} Look
 * @property {string} font
 * @property {string} text
 * @property {string} muted
 * @property {string} accent
 * @property {string} onAccent
 * @property {VisualUIStyle & { radius: number }} card A ground that holds something.
 * @property {VisualUIStyle} emptyCard
 * @property {VisualUIStyle} button
 * @property {VisualUIStyle} mainButton
 * @property {VisualUIStyle} field
 * @property {VisualUIStyle} [dialog] A card over everything else.
 * @property {VisualUIElement[]} veil What dims the game behind a screen.
 * @property {VisualUIElement[]} ground What a whole menu stands on.
 * @property {(props: VisualUIProps) => VisualUIElement[]} heading What a menu is called, as the `props` of a text.
 * @property {{ text: string, box: Box }} close
 * @property {VisualUIStyle} tabs
 * @property {VisualUIProps} tabsProps
 * @property {string} track
 * @property {VisualUIProps} sliderProps
 * @property {VisualUIProps} switchProps
 * @property {VisualUIProps} selectProps
 * @property {Record<string, string>} tones
 */

/** On a phone, 1920 pixels shrink to 693. */
export const SMALL = 32
export const NORMAL = 38
export const LARGE = 56

/** @param {Box} box */
export const rectOf = ([x, y, w, h]) => ({ x, y, w, h })

/** @type {(id: string, type: string, box: Box, content?: Content) => VisualUIElement} */
export const element = (id, type, box, content) => ({ id, type, rect: rectOf(box), ...content })

/** @type {(look: Look, id: string, box: Box, text: string, style?: VisualUIStyle, content?: Content) => VisualUIElement} */
export const text = (look, id, box, text, style, content) =>
  element(id, 'text', box, {
    ...content,
    style: { fontFamily: look.font, fontSize: NORMAL, color: look.text, ...style },
    props: { text },
  })

/** @type {(look: Look, id: string, box: Box, text: string, onClick: object, style?: VisualUIStyle) => VisualUIElement} */
export const button = (look, id, box, text, onClick, style) =>
  element(id, 'button', box, {
    style: { fontFamily: look.font, fontSize: NORMAL, ...look.button, ...style },
    props: { text },
    events: { onClick },
  })

/**
 * The elements from which a list or a dialog draws each of its items, by the part that each plays there.
 * @type {(kind: string, schema: number, size: Size, parts: Record<string, VisualUIElement>) => VisualUIElement}
 */
export const template = (kind, schema, [w, h], parts) => ({
  id: kind,
  type: 'group',
  rect: { x: 0, y: 0, w, h },
  // The version of the kind's default template, as `templates/catalogue.ts` has it. An older one would be upgraded.
  props: {
    __smartTemplateKind: kind,
    __smartTemplateAppearance: 'dark',
    __smartTemplateSchema: schema,
  },
  children: Object.entries(parts).map(([role, part]) => ({
    ...part,
    id: `${kind}-${role}`,
    props: { ...part.props, __smartTemplateRole: role },
  })),
})

/** @type {(box: Box, type: string, style?: VisualUIStyle, props?: VisualUIProps) => VisualUIElement} A part that takes its id from its role. */
export const part = (box, type, style, props) =>
  element('', type, box, { style: { opacity: 100, ...style }, props: { ...props } })

/** @type {(look: Look, box: Box, text: string, style?: VisualUIStyle) => VisualUIElement} */
export const textPart = (look, box, text, style) =>
  part(box, 'text', { fontFamily: look.font, fontSize: SMALL, color: look.text, ...style }, { text })

/** @type {(look: Look, box: Box, text: string, style?: VisualUIStyle) => VisualUIElement} */
export const buttonPart = (look, box, text, style) =>
  part(box, 'button', { fontFamily: look.font, fontSize: NORMAL, ...look.button, ...style }, { text })

/** @satisfies {VisualUIAnimation} */
export const FADE = {
  enter: { preset: 'fade', durationMs: 220, delayMs: 0 },
  exit: { preset: 'fade', durationMs: 180, delayMs: 0 },
}

/** @type {(name: string, elements: VisualUIElement[], more?: Partial<VisualUIDocument>) => VisualUIDocument} */
export const screen = (name, elements, more) => ({
  version: 2,
  name,
  canvas: { width: 1920, height: 1080 },
  transition: FADE,
  elements,
  ...more,
})

/** @type {(folder: URL, screens: Record<string, VisualUIDocument>) => void} */
export function writeScreens(folder, screens) {
  for (const [name, content] of Object.entries(screens)) {
    const file = new URL(`${name}.json`, folder)
    mkdirSync(new URL('.', file), { recursive: true })
    writeFileSync(file, `${JSON.stringify(content, null, 2)}\n`)
  }
}
