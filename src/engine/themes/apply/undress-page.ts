// Between a page as it is stored and its canonical form, which no theme has touched.
import { presentMembers } from '@engine/content/members'
import type { PersonalizationShellThemeId } from '@engine/types/theme'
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
import { finishedPageOf, withoutPageTheme } from './find-finished-page'
import type { PagesByTheme } from './finished-pages'
import { renderCanonicalDocument } from './render-page'

interface UndressedPage {
  /** The page without its theme. */
  canonical: VisualUIDocument
  /** The page in the theme that it came in. Undefined when it had none. */
  dressed?: VisualUIDocument
}

/**
 * Takes the page's theme off. A stored page has a record of the canonical page that it was made from. What it has
 * otherwise than that page dressed again is the author's and stays.
 */
export function undressPage(stored: VisualUIDocument, pagesByTheme: PagesByTheme): UndressedPage {
  const { themePreset: themeId, themeRecipeBase } = stored
  if (!themeId || !themeRecipeBase) return { canonical: withoutStylePreset(stored) }

  const recorded = withoutPageTheme(
    stored,
    { ...clearThemeMetadata(stored), elements: mapShared(themeRecipeBase.elements, ensureSubTemplates) },
    pagesByTheme[themeId],
  )
  const dress = (canonical: VisualUIDocument) => dressPage(canonical, themeId, { pagesByTheme, stored })
  const dressedRecord = dress(recorded)
  const unedited = asParsed(dressedRecord.elements, recorded, stored)
  if (sameValue(stored.elements, unedited)) {
    return { canonical: withOverrides(recorded, unedited, stored), dressed: dressedRecord }
  }

  const page = { ...stored, elements: inOwnForm(stored, { themeId, recorded, unedited, pagesByTheme }) }
  const plain = asParsed(renderCanonicalDocument(recorded, themeId, pagesByTheme).elements, recorded, stored)
  const { painting } = THEMES[themeId]
  // Other programs lay only the latest edits over the theme. What the page has from them is no edit either.
  const renderings = [unedited, plain]
  if (painting.kind === 'palette') renderings.push(asParsed(editsInTheme(recorded, themeId, true), recorded, stored))
  const elements = renderings.reduce(
    (current, rendered) => reconcileElementArrays({ base: recorded.elements, rendered, current }),
    page.elements,
  )
  const canonical = { ...recorded, elements: mapShared(elements, ensureSubTemplates) }

  const dressed = dress(canonical)
  const themed = asShown(dressed.elements, plain, page.elements)
  // An author may have chosen the default page's own colour over the theme's, which the canonical page can't tell.
  const shown = keepsColors(painting) ? asShown(dressed.elements, page.elements, page.elements) : themed
  return { canonical: withOverrides(canonical, themed, page), dressed: { ...dressed, elements: shown } }
}

interface RecordedPage {
  themeId: PersonalizationShellThemeId
  recorded: VisualUIDocument
  unedited: VisualUIElement[]
  pagesByTheme: PagesByTheme
}

/** Other programs store such pages as the family's rules alone make them. What is so gets the theme's value from here. */
function inOwnForm(
  stored: VisualUIDocument,
  { themeId, recorded, unedited, pagesByTheme }: RecordedPage,
): VisualUIElement[] {
  const isByRules = THEMES[themeId].painting.kind === 'design' || !finishedPageOf(recorded, pagesByTheme[themeId])
  // The rules say little of a page without a system element, which its author therefore arranged as it was stored.
  if (!isByRules || detectVisualUIThemePage(recorded.elements) === 'unknown') return stored.elements
  const { elements } = renderLegacyCanonicalDocument(recorded, themeId, { asOtherPrograms: true })
  const rendered = asParsed(elements, recorded, stored)
  return reconcileElementArrays({ base: unedited, rendered, current: stored.elements })
}

function withOverrides(
  canonical: VisualUIDocument,
  themed: readonly VisualUIElement[],
  { elements, themeOverrides }: VisualUIDocument,
): VisualUIDocument {
  return presentMembers<VisualUIDocument>({
    ...canonical,
    themeOverrides: collectVisualUIThemeOverrides(themed, elements, sameValue, themeOverrides),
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

function withoutStylePreset(stored: VisualUIDocument): VisualUIDocument {
  const { elements } = stored.stylePresetBase ?? darkPage(stored)
  return { ...clearThemeMetadata(stored), elements: mapShared(elements, ensureSubTemplates) }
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
