// Between a page as it is stored and its canonical form, which no theme has touched.
import { presentMembers } from '@engine/content/members'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { collectVisualUIThemeOverrides } from '@engine/ui/visual-ui/document/theme-overrides'
import { applyVisualUIStylePreset } from '@engine/ui/visual-ui/style-preset/apply-preset'
import { collectElementsById, mapShared, mapThemeElementTree } from '../data/document-tools'
import { detectVisualUIThemePage } from '../data/page-kind'
import { uneditedElementsOf } from '../families/default-page'
import { renderLegacyCanonicalDocument } from '../families/render-by-rule'
import { asShown } from '../merge/as-shown'
import { sameValue } from '../merge/same-value'
import { ensureSubTemplates } from '../merge/sub-templates'
import { clearThemeMetadata } from '../merge/theme-fields'
import { reconcileElementArrays } from '../merge/undo-theme'
import { byId } from '../merge/values'
import { THEMES } from '../themes'
import { dressPage, editsInTheme, keepsColors } from './dress-page'
import type { PagesByTheme } from './finished-pages'
import { finishedPageOf, withoutPageTheme } from './render-finished-page'
import { renderCanonicalDocument } from './render-page'

interface UndressedPage {
  /** The page without its theme. */
  canonical: VisualUIDocument
  /** The page in the theme that it came in. Undefined when it had none. */
  dressed?: VisualUIDocument
}

/** Takes the page's theme off. What differs from the theme's own values is the author's and stays. */
export function undressPage(stored: VisualUIDocument, pagesByTheme: PagesByTheme): UndressedPage {
  const { themePreset, themeRecipeBase, stylePresetBase } = stored
  const fields = clearThemeMetadata(stored)
  if (!themePreset || !themeRecipeBase) {
    const { elements } = stylePresetBase ?? darkPage(stored)
    return { canonical: { ...fields, elements: mapShared(elements, ensureSubTemplates) } }
  }

  const dress = (page: VisualUIDocument) => dressPage(page, themePreset, { pagesByTheme, stored })
  const base = withoutPageTheme(
    stored,
    { ...fields, elements: mapShared(themeRecipeBase.elements, ensureSubTemplates) },
    pagesByTheme[themePreset],
  )
  const dressedBase = dress(base)
  const parsedBase = asParsed(dressedBase.elements, base, stored)
  if (sameValue(stored.elements, parsedBase)) {
    return { canonical: withOverrides(base, dressedBase, stored), dressed: dressedBase }
  }

  const { painting } = THEMES[themePreset]
  const theme = pagesByTheme[themePreset]
  const isByRules = painting.kind === 'design' || !theme || !finishedPageOf(base, theme)
  // The rules say little of a page without a system element, which its author therefore arranged as it was stored.
  const hasOwnForm = isByRules && detectVisualUIThemePage(base.elements) !== 'unknown'
  const page = hasOwnForm ? { ...stored, elements: inOwnForm(stored, base, parsedBase) } : stored

  const undo = (current: VisualUIElement[], { elements }: VisualUIDocument) =>
    reconcileElementArrays({ base: base.elements, rendered: asParsed(elements, base, page), current })
  // Other programs lay only the latest edits over the theme. What the page has from them is no edit either.
  const plain = renderCanonicalDocument(base, themePreset, pagesByTheme)
  const foreignForms = [
    plain,
    ...(painting.kind === 'palette' ? [{ ...base, elements: editsInTheme(base, themePreset, true) }] : []),
  ]
  const canonical = {
    ...base,
    elements: mapShared([dressedBase, ...foreignForms].reduce(undo, page.elements), ensureSubTemplates),
  }
  const rendered = dress(canonical)
  const themed = {
    ...rendered,
    elements: asShown(rendered.elements, asParsed(plain.elements, base, page), page.elements),
  }
  // An author may have chosen the default page's own colour over the theme's, which the canonical page can't tell.
  const dressed = keepsColors(painting)
    ? { ...rendered, elements: asShown(rendered.elements, page.elements, page.elements) }
    : themed
  return { canonical: withOverrides(canonical, themed, page), dressed }
}

/** Other programs store such pages as the family's rules alone make them. What is so gets the theme's value from here. */
function inOwnForm(stored: VisualUIDocument, base: VisualUIDocument, own: VisualUIElement[]): VisualUIElement[] {
  const { themePreset, elements: current } = stored
  if (!themePreset) return current
  const { elements } = renderLegacyCanonicalDocument(base, themePreset, { asOtherPrograms: true })
  return reconcileElementArrays({ base: own, rendered: asParsed(elements, base, stored), current })
}

function withOverrides(
  canonical: VisualUIDocument,
  dressed: VisualUIDocument,
  stored: VisualUIDocument,
): VisualUIDocument {
  const themed = asParsed(dressed.elements, canonical, stored)
  return presentMembers<VisualUIDocument>({
    ...canonical,
    themeOverrides: collectVisualUIThemeOverrides(themed, stored.elements, sameValue, stored.themeOverrides),
  })
}

/**
 * Designs add elements without an anchor and a selector id. The parser gives them both when it reads the stored page,
 * which would pass for an edit and keep the elements on the page in every other theme.
 */
function asParsed(
  rendered: VisualUIElement[],
  canonical: VisualUIDocument,
  stored: VisualUIDocument,
): VisualUIElement[] {
  const [canonicalById, storedById] = [byId(canonical.elements), collectElementsById(stored.elements)]
  const complete = (element: VisualUIElement): VisualUIElement => {
    const { anchor, selectorId } = storedById.get(element.id) ?? {}
    return { anchor, selectorId, ...element }
  }
  return mapShared(rendered, (root) => (canonicalById.has(root.id) ? root : mapThemeElementTree(root, complete)))
}

/** Turning a light page dark clears some shadows, and none of the default page's may then pass for an edit. */
function darkPage(stored: VisualUIDocument): VisualUIDocument {
  const dark = applyVisualUIStylePreset(stored, 'dark')
  const base = stored.stylePreset === 'light' ? uneditedElementsOf(dark) : undefined
  if (!base) return dark
  const { stylePresetBase, ...light } = applyVisualUIStylePreset({ ...dark, elements: base }, 'light')
  const rendered = applyVisualUIStylePreset(light, 'dark').elements
  return { ...dark, elements: reconcileElementArrays({ base, rendered, current: dark.elements }) }
}
