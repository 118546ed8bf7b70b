// The default gallery as another program has stored it. Much of its look is only described in words, so each program has
// values of its own for it. They would pass for the author's edits, and cover those of a theme.
import { presentMembers } from '@engine/content/members'
import { readText } from '@engine/content/read'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { baseDocument } from '../data/base-documents'
import { mapShared } from '../data/document-tools'
import { detectVisualUIThemePage } from '../data/page-kind'
import { renderLegacyCanonicalDocument } from '../families/render-by-rule'
import { COLOR_TOKENS, sameValue } from '../merge/same-value'
import { ensureSubTemplates } from '../merge/sub-templates'
import { clearThemeMetadata } from '../merge/theme-fields'
import { reconcileElementArrays } from '../merge/undo-theme'

const AMBER = '(?:#e3a64b|227,? ?166,? ?75)'

/** What the default CSS of an element holds in the words of any program. Other CSS is the author's. */
const DEFAULT_CSS = new Map([
  // An amber glow and a line every 5 pixels, but no picture.
  ['mask', new RegExp(`^(?!.*url\\()(?=.*${AMBER}).*\\b5px`, 'is')],
  ['grid-overlay', new RegExp(`^(?!.*url\\()(?=.*${AMBER}).*\\b64px`, 'is')],
  // A quarter turn.
  ['close-btn', /\b90deg|\.25turn/],
  ['gallery-tabs', new RegExp(AMBER, 'i')],
])

const CAPTIONS = ['status', 'tab-hint', 'footer-left', 'footer-right']

/** The page with the values from here where neither its author nor its theme has changed them. */
export function inValuesFromHere(page: VisualUIDocument): VisualUIDocument {
  const { elements, themePreset, themeRecipeBase } = page
  const recorded = themeRecipeBase?.elements ?? elements
  if (detectVisualUIThemePage(elements) !== 'gallery' || !isWordedElsewhere(recorded)) return page
  const worded = recorded.map(inWordsFromHere)
  if (!themePreset || !themeRecipeBase) return { ...page, elements: worded }

  const inTheme = (plain: VisualUIElement[]) => {
    const canonical = { ...clearThemeMetadata(page), elements: mapShared(plain, ensureSubTemplates) }
    return renderLegacyCanonicalDocument(canonical, themePreset, { asOtherPrograms: true }).elements
  }
  return {
    ...page,
    elements: reconcileElementArrays({ base: inTheme(worded), rendered: inTheme(recorded), current: elements }),
    themeRecipeBase: { ...themeRecipeBase, elements: worded },
  }
}

/** In a page from here, an author's edits leave most of the default CSS in the same words. */
function isWordedElsewhere(recorded: readonly VisualUIElement[]): boolean {
  const hasWordsFromHere = (element: VisualUIElement) => wordsIn(element).includes(wordsIn(fromHere(element.id)))
  const known = recorded.filter(({ id }) => DEFAULT_CSS.has(id))
  const inOtherWords = known.filter((element) => hasDefaultCss(element) && !hasWordsFromHere(element))
  return inOtherWords.length > 0 && inOtherWords.length >= known.filter(hasWordsFromHere).length
}

/** Its CSS without colours, numbers and blanks. */
function wordsIn(element: VisualUIElement | undefined): string {
  return readText(element?.style?.customCss)
    .replace(COLOR_TOKENS, '')
    .replace(/[\d.\s]+/g, '')
}

function inWordsFromHere(element: VisualUIElement): VisualUIElement {
  const { id, style, props } = element
  const here = fromHere(id)
  if (!here) return element
  const { opacity, fontFamily, color, letterSpacing, customCss } = here.style ?? {}
  const isDefaultCaption = CAPTIONS.includes(id) && sameValue(props, here.props)
  const worded = {
    ...(firstFont(element) === firstFont(here) && { fontFamily }),
    ...(isDefaultCaption && { color, letterSpacing, customCss }),
    ...(hasDefaultCss(element) && { customCss }),
  }
  return { ...element, style: presentMembers({ opacity, ...style, ...worded }) }
}

function hasDefaultCss({ id, style }: VisualUIElement): boolean {
  return DEFAULT_CSS.get(id)?.test(readText(style?.customCss)) ?? false
}

function fromHere(id: string): VisualUIElement | undefined {
  return baseDocument('gallery').elements.find((element) => element.id === id)
}

/** The rest of the list only stands in for it. */
function firstFont({ style }: VisualUIElement): string | undefined {
  return readText(style?.fontFamily).split(',')[0]?.replaceAll(/["']/g, '')
}
