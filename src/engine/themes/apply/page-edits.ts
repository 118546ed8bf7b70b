import { deepEqual } from '@engine/base/records'
import type { PersonalizationShellThemeId } from '@engine/types/theme'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { transformSpringBookValue } from '@engine/ui/visual-ui/style-preset/colors'
import { detectVisualUIThemePage } from '../data/page-kind'
import { PERSONALIZATION_SHELL_THEME_RECIPES } from '../data/theme-recipes'
import { defaultElementsOf } from '../families/default-page'
import { restoreAuthoredThemeOverrides } from '../merge/restore-edits'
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
  const current = canonical.elements
  if (!recolor || PAGES_WITH_LOOKS.includes(detectVisualUIThemePage(current))) return rendered
  const base = defaultElementsOf(canonical)
  if (!base || deepEqual(base, current)) return rendered
  const edited = { base, current, pick: recolor(canonical), themed: rendered.elements }
  return { ...rendered, elements: restoreAuthoredThemeOverrides(edited, { strict: true }) }
}

type Recolor = (page: VisualUIDocument) => VisualUIElement[]

const byRecipe =
  (themeId: PersonalizationShellThemeId): Recolor =>
  (page) =>
    renderCanonicalThemeSemantics(page, { ...PERSONALIZATION_SHELL_THEME_RECIPES[themeId], ignoresTints: true })
      .elements

/** The designs that paint anew. The selected and curated ones keep the edits by their own rules. */
const RECOLOR_BY_THEME: Readonly<Partial<Record<PersonalizationShellThemeId, Recolor>>> = {
  cinematic: byRecipe('cinematic'),
  'cinematic-centered': byRecipe('cinematic-centered'),
  literary: byRecipe('literary'),
  sharp: byRecipe('sharp'),
  handwritten: byRecipe('handwritten'),
  'spring-book': ({ elements }) => elements.map((element) => transformSpringBookValue(element, [], 'to-spring-book')),
}
