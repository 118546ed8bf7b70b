import { deepEqual } from '@engine/base/records'
import type { PersonalizationShellThemeId } from '@engine/types/theme'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { transformSpringBookValue } from '@engine/ui/visual-ui/style-preset/colors'
import { detectVisualUIThemePage } from '../data/page-kind'
import { PERSONALIZATION_SHELL_THEME_RECIPES } from '../data/theme-recipes'
import { selectedThemeReferenceDocument } from '../families/base-page'
import { alignSelectedThemeReferenceIdentity } from '../merge/identity'
import { restoreAuthoredThemeOverrides } from '../merge/restore-edits'
import { ensureSubTemplates } from '../merge/sub-templates'
import { renderCanonicalThemeSemantics } from '../recolor/recolor-element'

/** Presets and older projects bring these in looks of their own, which are no edits of the default page. */
const PAGES_WITH_LOOKS = ['dialogue', 'paragraph', 'toolbar']

/**
 * Some designs paint the default page's elements anew, whatever their authors made of them. This lays every difference
 * from the default page over the design, in the theme's colours.
 */
export function keepPageEdits(
  rendered: VisualUIDocument,
  canonical: VisualUIDocument,
  themeId: PersonalizationShellThemeId,
): VisualUIDocument {
  const recolor = RECOLOR_BY_THEME[themeId]
  const reference = selectedThemeReferenceDocument(canonical)
  if (!recolor || !reference || PAGES_WITH_LOOKS.includes(detectVisualUIThemePage(canonical.elements))) return rendered
  const current = canonical.elements
  const completed = reference.elements.map(ensureSubTemplates)
  const base = alignSelectedThemeReferenceIdentity(completed, current, { selectorIds: true })
  if (deepEqual(base, current)) return rendered
  const edited = { base, current, pick: recolor(canonical), themed: rendered.elements }
  return { ...rendered, elements: restoreAuthoredThemeOverrides(edited, { strict: true }) }
}

type Recolor = (page: VisualUIDocument) => VisualUIElement[]

const byRecipe =
  (themeId: PersonalizationShellThemeId): Recolor =>
  (page) =>
    renderCanonicalThemeSemantics(page, PERSONALIZATION_SHELL_THEME_RECIPES[themeId]).elements

/** The designs that paint anew. The selected and curated ones keep the edits by their own rules. */
const RECOLOR_BY_THEME: Readonly<Partial<Record<PersonalizationShellThemeId, Recolor>>> = {
  cinematic: byRecipe('cinematic'),
  'cinematic-centered': byRecipe('cinematic-centered'),
  literary: byRecipe('literary'),
  sharp: byRecipe('sharp'),
  handwritten: byRecipe('handwritten'),
  'spring-book': ({ elements }) => elements.map((element) => transformSpringBookValue(element, [], 'to-spring-book')),
}
