/*
 * Recolours a page by walking the style and props of its elements and replacing values by what
 * their keys mean. `renderCanonicalThemeSemantics` runs the passes in order: `transformElement`
 * for the whole tree, then fixed colours for dialogue layers, then, if the recipe ignores tints, a
 * comparison with the authored elements to keep text legible. The walk leads from
 * `transformThemeValue` to text or number rules, and the element goes along because its type
 * decides corners and some colours.
 */
import { isRecord, ownValue } from '@engine/base/records'
import { isFilledText, mapValues } from '@engine/content/members'
import { readRecord } from '@engine/content/read'
import type { VisualUIDocument, VisualUIElement, VisualUIStyle } from '@engine/types/visual-ui'
import {
  VISUAL_UI_SUB_TEMPLATE_APPEARANCE_PROP,
  visualUISubTemplateKind,
} from '@engine/ui/visual-ui/document/template-markers'
import { isColorKey } from '../data/color-keys'
import { rewriteCss } from '../data/css-declarations'
import { isThemeBackdrop, isThemeHeading, mapShared, withChildren } from '../data/document-tools'
import type { ShellRecipe } from '../data/shell-recipe'
import { THEME_LOOKS } from '../data/theme-looks'
import { keepTextLegible } from './legible-text'
import { colorWithSourceAlpha, type Recoloring, replaceColorTokens, targetColor } from './palette-colors'

/**
 * These types get the control shadow with a focus outline, and the control radius.
 */
const CONTROLS = ['button', 'input', 'select', 'switch', 'checkbox']
const TEXT_TYPES = ['text', 'button', 'input', 'select', 'paragraph']
/** What such a key holds is the path of a picture, even if its name speaks of a background. */
const PICTURE_KEY = /(?:image|asset)s?$/i
const HEADING_WEIGHT = 600

/** The element and its descendants in the theme's colours, type, corners and shadows. */
export function transformElement(element: VisualUIElement, recipe: Recoloring): VisualUIElement {
  // The tabs keep a record of their own colours: see `themeCGCharacterTabs`.
  if (visualUISubTemplateKind(element) === 'cg-character-tabs') return element
  // The walk comes first, since the steps below read and overwrite its result. They write to this
  // new object, not to the author's style.
  const style: Record<string, unknown> = {
    ...readRecord(transformThemeValue(element.style ?? {}, ['style'], element, recipe)),
  }
  // The walk has given any `fontFamily` the body font. Here headings get theirs, and texts without
  // a font receive one. Weights that were set are already mapped, so `??=` fills in missing ones.
  if (usesTypography(element)) {
    const { fontFamily, headingFontFamily, bodyWeight, centered } = recipe.typography
    style.fontFamily = isThemeHeading(element) ? headingFontFamily : fontFamily
    style.fontWeight ??= bodyWeight
    if (centered) style.textAlign = 'center'
  }
  // The shadow is written as custom CSS, so an element that still has CSS of its own after the
  // walk keeps that and gets no shadow.
  const elevation = isFilledText(style.customCss) ? undefined : elevationCss(element, style, recipe)
  if (elevation) style.customCss = elevation
  return {
    ...element,
    style,
    props: readRecord(transformThemeValue(element.props ?? {}, ['props'], element, recipe)),
    ...(element.children && { children: element.children.map((child) => transformElement(child, recipe)) }),
  }
}

/**
 * A font size or family in the style is enough, so a `rect` with a `fontSize` is treated as text
 * too.
 */
function usesTypography({ type, style }: VisualUIElement): boolean {
  return (
    TEXT_TYPES.includes(type) ||
    type.startsWith('dialogue-') ||
    style?.fontSize !== undefined ||
    style?.fontFamily !== undefined
  )
}

function elevationCss(element: VisualUIElement, { fill }: VisualUIStyle, { elevation }: ShellRecipe) {
  // The fill comes from the recoloured style. The word `transparent` is no colour token, so it
  // passes the walk unchanged and can be compared here.
  if (!fill || fill === 'transparent' || isThemeBackdrop(element)) return undefined
  if (CONTROLS.includes(element.type)) {
    return `box-shadow: ${elevation.control}; &:focus-visible { outline: 2px solid ${elevation.focus}; outline-offset: 3px; }`
  }
  return element.type === 'rect' || element.type === 'group' ? `box-shadow: ${elevation.panel};` : undefined
}

/** `path` holds the keys from the element to the value. They tell what the value means. */
function transformThemeValue(
  value: unknown,
  path: readonly string[],
  element: VisualUIElement,
  recipe: Recoloring,
): unknown {
  const key = path.at(-1) ?? ''
  if (typeof value === 'string') return transformText(value, path, element, recipe)
  if (typeof value === 'number') return transformNumber(value, key, element, recipe)
  if (Array.isArray(value)) {
    // The index becomes the key of an item, while the name of the list stays in the path. A plain
    // `#fff` in a list of colours therefore matches none of the words in `paletteRole` and becomes
    // `text` by its lightness.
    return value.map((item, index) => transformThemeValue(item, [...path, String(index)], element, recipe))
  }
  if (!isRecord(value)) return value
  return mapValues(value, (member, name) => transformThemeValue(member, [...path, name], element, recipe))
}

/**
 * Keys with a fixed meaning are settled first and replace the whole string. Custom CSS has to
 * branch off before the colour test, because its declarations carry their own property names.
 */
function transformText(text: string, path: readonly string[], element: VisualUIElement, recipe: Recoloring): string {
  const key = path.at(-1) ?? ''
  const { typography } = recipe
  if (key === 'fontFamily') return typography.fontFamily
  if (key === 'textAlign' && typography.centered) return 'center'
  if (key === 'borderRadius') return `${elementRadius(element, recipe)}px`
  // A theme without an entry in `THEME_LOOKS` keeps the appearance that the template had.
  if (key === VISUAL_UI_SUB_TEMPLATE_APPEARANCE_PROP) return ownValue(THEME_LOOKS, recipe.id)?.templates ?? text
  if (key === 'customCss') return transformCustomCss(text, element, recipe)
  // One colour key anywhere on the path is enough, so members of a nested colour object count. One
  // picture key anywhere rules the text out, even below a colour key.
  if (!path.some(isColorKey) || path.some((step) => PICTURE_KEY.test(step))) return text
  return replaceColorTokens(text, (color) => targetColor(color, key, element, recipe))
}

/** An element's CSS in the colours of the theme, and without fonts of its own. */
function transformCustomCss(css: string, element: VisualUIElement, recipe: Recoloring): string {
  // The property serves as the key: `#fff` under `border` becomes `borderStrong`, under `color` it
  // becomes `text`. A piece without a property is judged by its colour alone. Returning undefined
  // drops the declaration.
  return rewriteCss(css, ({ text, property = 'customCss' }) => {
    if (property.toLowerCase() === 'font-family') return undefined
    return replaceColorTokens(text, (color) => targetColor(color, property, element, recipe))
  }).trim()
}

function transformNumber(value: number, key: string, element: VisualUIElement, recipe: ShellRecipe): number {
  const { typography, shape } = recipe
  switch (key) {
    case 'radius':
    case 'borderRadius':
      return elementRadius(element, recipe)
    case 'borderWidth':
      // An element without a border gets none from the theme.
      return value > 0 ? shape.borderWidth : value
    case 'letterSpacing':
      return typography.letterSpacing
    case 'fontWeight':
      // 600 takes the heading weight, 599 the body weight.
      return value >= HEADING_WEIGHT ? typography.headingWeight : typography.bodyWeight
    default:
      return value
  }
}

/**
 * One radius for each of three groups: pictures, controls with sliders, and all other types.
 */
function elementRadius({ type }: VisualUIElement, { shape }: ShellRecipe): number {
  if (type === 'image') return shape.imageRadius
  return type === 'slider' || CONTROLS.includes(type) ? shape.controlRadius : shape.surfaceRadius
}

/** Dialogue text, names and cursors take one role of the palette each, whatever colour they had. */
export function applyDialogueStyleColorSemantics(root: VisualUIElement, recipe: ShellRecipe): VisualUIElement {
  const { type, style, children } = root
  const element = children
    ? withChildren(
        root,
        mapShared(children, (child) => applyDialogueStyleColorSemantics(child, recipe)),
      )
    : root
  // Has to run after `transformElement`, which picks a role by the old colour: a strong yellow
  // text would be left as `accentStrong`. The alpha read below is the one that pass wrote.
  const target = dialogueColor(type, recipe)
  // A dialogue layer without a colour of its own isn't given one.
  if (!target || typeof style?.color !== 'string') return element
  const color = replaceColorTokens(style.color, ({ alpha }) => colorWithSourceAlpha(target, alpha))
  return { ...element, style: { ...style, color } }
}

function dialogueColor(type: string, { palette }: ShellRecipe): string | undefined {
  switch (type) {
    case 'dialogue-text':
      return palette.text
    case 'dialogue-name':
      return palette.accentStrong
    case 'dialogue-wait-cursor':
      return palette.accent
    default:
      return undefined
  }
}

/** A page in the colours and type of the theme, laid out as before. Stored pages were made without the last step. */
export function renderCanonicalThemeSemantics(document: VisualUIDocument, recipe: Recoloring): VisualUIDocument {
  const elements = document.elements.map((element) =>
    applyDialogueStyleColorSemantics(transformElement(element, recipe), recipe),
  )
  // The authored and the recoloured elements are paired by index, which works because the passes
  // above keep their number and order.
  return {
    ...document,
    elements: recipe.ignoresTints ? keepTextLegible(document.elements, elements, recipe.palette) : elements,
  }
}
