import type { PersonalizationShellThemeId } from '@engine/types/theme'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { transformSpringBookValue } from '@engine/ui/visual-ui/style-preset/colors'
import { collectElementsById } from '../data/document-tools'
import { underIdsOf, uneditedElementsOf } from '../families/default-page'
import { isRecoloredOnly, legibleRecipe } from '../families/render-by-rule'
import { restoreAuthoredThemeOverrides } from '../merge/restore-edits'
import { sameValue } from '../merge/same-value'
import { clearThemeMetadata } from '../merge/theme-fields'
import { keepTextLegible } from '../recolor/legible-text'
import { renderCanonicalThemeSemantics } from '../recolor/recolor-element'
import { THEMES, type ThemePainting } from '../themes'
import { finishedPageOf } from './find-finished-page'
import type { PagesByTheme } from './finished-pages'
import { renderCanonicalDocument } from './render-page'

/** Whether an edited page shows exactly the colours that its author chose. */
export function keepsColors({ kind }: ThemePainting): boolean {
  return kind === 'values' || kind === 'design'
}

interface DressOptions {
  pagesByTheme: PagesByTheme
  /** The page as it came, themed or not. */
  stored: VisualUIDocument
}

/**
 * A canonical page in a theme, with all that its author ever changed. A stored page is compared with what this makes of
 * its record, and what differs was edited since.
 */
export function dressPage(
  canonical: VisualUIDocument,
  themeId: PersonalizationShellThemeId,
  { pagesByTheme, stored }: DressOptions,
): VisualUIDocument {
  const rendered = clearThemeMetadata(renderCanonicalDocument(canonical, themeId, pagesByTheme))
  const { painting } = THEMES[themeId]
  const finished = finishedPageOf(canonical, pagesByTheme[themeId])
  // A finished page holds every edit as written. Colours that were chosen in an earlier theme still have to follow.
  if (finished && (painting.kind === 'paper' || !stored.themePreset)) return rendered

  const { elements } = canonical
  const unedited = uneditedElementsOf(canonical) ?? underIdsOf(canonical, recordedElementsOf(stored) ?? elements)
  const edited = finished ? withoutThemeParts(elements, unedited, finished.elements) : elements
  if (sameValue(unedited, edited)) return rendered
  const pick = editsInTheme(canonical, themeId, { isFinished: finished !== undefined })
  const states = { base: unedited, current: edited, pick, themed: rendered.elements }
  return { ...rendered, elements: restoreAuthoredThemeOverrides(states, { strict: true }) }
}

/** What the author's edits in themes started from, as far as the stored page knows. */
export function recordedElementsOf({ themeRecipeBase }: VisualUIDocument): VisualUIElement[] | undefined {
  return themeRecipeBase?.unedited ?? themeRecipeBase?.elements
}

/** The page's own values in the form in which they are laid over the theme's. */
export function editsInTheme(
  canonical: VisualUIDocument,
  themeId: PersonalizationShellThemeId,
  { isFinished }: { isFinished: boolean },
): VisualUIElement[] {
  const { elements } = canonical
  const { painting, recipe } = THEMES[themeId]
  if (painting.kind === 'paper') {
    const recolored = elements.map((element) => transformSpringBookValue(element, [], 'to-spring-book'))
    return keepTextLegible(elements, recolored, recipe.palette)
  }
  if (keepsColors(painting)) return elements
  const recoloring =
    isRecoloredOnly(painting) && !isFinished ? legibleRecipe(canonical, recipe) : { ...recipe, ignoresTints: true }
  return renderCanonicalThemeSemantics(canonical, recoloring).elements
}

/** What only the theme has is in its colours already, and the new rendering holds the author's edits of it. */
function withoutThemeParts(
  elements: VisualUIElement[],
  unedited: VisualUIElement[],
  themed: readonly VisualUIElement[],
): VisualUIElement[] {
  const [known, inTheme] = [collectElementsById(unedited), collectElementsById(themed)]
  const withoutParts = (list: VisualUIElement[]): VisualUIElement[] =>
    list
      .filter(({ id }) => known.has(id) || !inTheme.has(id))
      .map((element) => (element.children ? { ...element, children: withoutParts(element.children) } : element))
  return withoutParts(elements)
}
