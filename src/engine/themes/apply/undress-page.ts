// Between a page as it is stored and its canonical form, which no theme has touched.
import { presentMembers } from '@engine/content/members'
import type { PersonalizationShellThemeId } from '@engine/types/theme'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { collectVisualUIThemeOverrides } from '@engine/ui/visual-ui/document/theme-overrides'
import { applyVisualUIStylePreset } from '@engine/ui/visual-ui/style-preset/apply-preset'
import { collectElementsById, mapShared, mapThemeElementTree, withChildren } from '../data/document-tools'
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

/** A stored page whose theme comes off. */
interface ThemedPage {
  stored: VisualUIDocument
  themeId: PersonalizationShellThemeId
  pagesByTheme: PagesByTheme
  /** The canonical page that the stored one was made from. */
  recorded: VisualUIDocument
  /** That page in the theme, as its author found it. What the stored page has otherwise was edited since. */
  unedited: VisualUIElement[]
}

/** Takes the page's theme off. What differs from the theme's own values is the author's and stays. */
export function undressPage(stored: VisualUIDocument, pagesByTheme: PagesByTheme): UndressedPage {
  const { themePreset: themeId, themeRecipeBase } = stored
  if (!themeId || !themeRecipeBase) return { canonical: withoutStylePreset(stored) }

  const recorded = withoutPageTheme(
    stored,
    { ...clearThemeMetadata(stored), elements: mapShared(themeRecipeBase.elements, ensureSubTemplates) },
    pagesByTheme[themeId],
  )
  const dressed = dressPage(recorded, themeId, { pagesByTheme, stored })
  const unedited = asParsed(dressed.elements, recorded, stored)
  return sameValue(stored.elements, unedited)
    ? { canonical: withOverrides(recorded, unedited, stored), dressed }
    : undressEditedPage({ stored, themeId, pagesByTheme, recorded, unedited })
}

function undressEditedPage(page: ThemedPage): UndressedPage {
  const { stored, themeId, pagesByTheme, recorded } = page
  const current = withoutForeignRules(page)
  const rendering = asParsed(renderCanonicalDocument(recorded, themeId, pagesByTheme).elements, recorded, stored)
  const canonical = { ...recorded, elements: withoutTheme(current, rendering, page) }

  const dressed = dressPage(canonical, themeId, { pagesByTheme, stored })
  // An edit of one element can change what the rules make of others, which stay as their author saw them.
  const themed = asShown(dressed.elements, rendering, current)
  // An author may have chosen the default page's own colour over the theme's, which the canonical page can't tell.
  const shown = keepsColors(THEMES[themeId].painting)
    ? asShown(dressed.elements, current, current)
    : withStoredCss(themed, current)
  return {
    canonical: withOverrides(canonical, themed, { ...stored, elements: current }),
    // Edits from before the theme lie over it here. Where other programs show the theme's own value, that stays.
    dressed: { ...dressed, elements: asShown(shown, rendering, stored.elements) },
  }
}

/** Other programs store a theme's CSS in other words. As an edit, it would be recoloured. */
function withStoredCss(themed: VisualUIElement[], stored: readonly VisualUIElement[] = []): VisualUIElement[] {
  const storedById = byId(stored)
  return themed.map((element) => {
    const { style, children } = storedById.get(element.id) ?? {}
    const customCss = style?.customCss
    const styled = customCss ? { ...element, style: { ...element.style, customCss } } : element
    return element.children ? withChildren(styled, withStoredCss(element.children, children)) : styled
  })
}

/** The canonical elements: the recorded ones with the author's edits. */
function withoutTheme(
  current: VisualUIElement[],
  rendering: VisualUIElement[],
  { stored, themeId, recorded, unedited }: ThemedPage,
): VisualUIElement[] {
  // Other programs lay only the latest edits over the rendering. Earlier ones then stand on the page as it has them, or
  // recoloured, and are no new edits.
  const forms = [unedited, rendering]
  if (THEMES[themeId].painting.kind === 'palette') {
    forms.push(asParsed(editsInTheme(recorded, themeId, { isFinished: true }), recorded, stored))
  }
  const undo = (edited: VisualUIElement[], rendered: VisualUIElement[]) =>
    reconcileElementArrays({ base: recorded.elements, rendered, current: edited })
  return mapShared(forms.reduce(undo, current), ensureSubTemplates)
}

/**
 * Other programs draw pages by the rules of the theme's family where this one has a form of its own. What is still as
 * those rules made it gets the value from here, or it would pass for an edit.
 */
function withoutForeignRules({ stored, themeId, pagesByTheme, recorded, unedited }: ThemedPage): VisualUIElement[] {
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
