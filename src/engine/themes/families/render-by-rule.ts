import type { PersonalizationShellThemeId } from '@engine/types/theme'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { applyVisualUIStylePreset } from '@engine/ui/visual-ui/style-preset/apply-preset'
import { mapShared, mapThemeDocument, patchThemeElement, type ThemeElementPatch } from '../data/document-tools'
import { detectVisualUIThemePage, type ThemePageKind } from '../data/page-kind'
import { readableText } from '../data/readable-text'
import type { ShellRecipe } from '../data/shell-recipe'
import { alignSelectedThemeReferenceIdentity } from '../merge/identity'
import { restoreAuthoredThemeOverrides } from '../merge/restore-edits'
import { preserveThemeSemantics } from '../merge/semantics'
import { withoutDefaultSubTemplates } from '../merge/sub-templates'
import type { Recoloring } from '../recolor/palette-colors'
import { renderCanonicalThemeSemantics } from '../recolor/recolor-element'
import { THEMES, type ThemePainting } from '../themes'
import { applyCompactThemeToolbars, type RuleOptions } from './compact-toolbars'
import { defaultElementsOnCanvasOf } from './default-page'
import { applyPersonalizationShellThemePrototype } from './design-family'
import { applyGalgameSystemCopy } from './interface-copy'

/** Such a theme has no design that would paint the panels and their text anew. */
export function isRecoloredOnly(painting: ThemePainting): boolean {
  return painting.kind === 'palette' && !painting.layout
}

/** Their text stands on the overlay over the scene, which is dark in light themes too. */
const PAGES_ON_THE_SCENE: readonly ThemePageKind[] = ['title', 'paragraph']

/** Dresses an unthemed page by the theme's painting, for pages that the theme brings no document for. */
export function renderLegacyCanonicalDocument(
  document: VisualUIDocument,
  themeId: PersonalizationShellThemeId,
  options: RuleOptions = {},
): VisualUIDocument {
  const { painting } = THEMES[themeId]
  switch (painting.kind) {
    case 'values':
      return painting.layout.page(document)
    case 'paper':
      return renderOnPaper(document, options)
    case 'design':
      return renderDesign(document, themeId, options)
    case 'palette':
      return renderRecipe(document, themeId, options)
  }
}

/** The look draws the templates anew. They keep their ids, so that an author's edits to them can be told apart. */
function renderOnPaper(document: VisualUIDocument, { asOtherPrograms }: RuleOptions): VisualUIDocument {
  if (asOtherPrograms) return applyVisualUIStylePreset(document, 'spring-book')
  const { elements } = document
  const authored = { ...document, elements: mapShared(elements, withoutDefaultSubTemplates) }
  const page = applyVisualUIStylePreset(authored, 'spring-book')
  return { ...page, elements: alignSelectedThemeReferenceIdentity(page.elements, elements) }
}

/** Lays the page out anew, then lays every difference between the author's page and the default one over the design. */
function renderDesign(
  document: VisualUIDocument,
  themeId: PersonalizationShellThemeId,
  options: RuleOptions,
): VisualUIDocument {
  const { recipe } = THEMES[themeId]
  const prototype = applyPersonalizationShellThemePrototype(document, themeId)
  const designed = applyCompactThemeToolbars(document, prototype, recipe, options)
  const { elements } = document
  const base = defaultElementsOnCanvasOf(document)
  const themed = base
    ? {
        ...designed,
        elements: restoreAuthoredThemeOverrides({ base, current: elements, pick: elements, themed: designed.elements }),
      }
    : designed
  return applyGalgameSystemCopy(preserveThemeSemantics(document, themed))
}

/** The theme's colours, with text that can be read where the page shows the scene. */
export function legibleRecipe({ elements }: VisualUIDocument, shellRecipe: ShellRecipe): Recoloring {
  const recipe = { ...shellRecipe, ignoresTints: true }
  if (!PAGES_ON_THE_SCENE.includes(detectVisualUIThemePage(elements))) return recipe
  const { palette } = recipe
  const { overlay, surface } = palette
  const text = readableText(overlay, palette.text, [surface])
  return text === palette.text ? recipe : { ...recipe, palette: { ...palette, text, textMuted: text, sunken: overlay } }
}

/** Recolours the page. The galgame themes also give it their design. */
function renderRecipe(
  document: VisualUIDocument,
  themeId: PersonalizationShellThemeId,
  options: RuleOptions,
): VisualUIDocument {
  const { painting, recipe: shellRecipe } = THEMES[themeId]
  const recipe =
    isRecoloredOnly(painting) && !options.asOtherPrograms ? legibleRecipe(document, shellRecipe) : shellRecipe
  const designed = applyPersonalizationShellThemePrototype(renderCanonicalThemeSemantics(document, recipe), themeId)
  const patched = mapThemeDocument(designed, (element) => {
    const patch = recipePatch(element, recipe)
    return patch ? patchThemeElement(element, patch) : element
  })
  const themed = applyCompactThemeToolbars(document, patched, recipe, options)
  return applyGalgameSystemCopy(preserveThemeSemantics(document, themed))
}

function recipePatch(
  { id, type }: VisualUIElement,
  { palette, typography }: ShellRecipe,
): ThemeElementPatch | undefined {
  const { canvas, surface, border, accent, text, textMuted } = palette
  switch (type) {
    case 'rect':
      return id === 'mask' ? { style: { fill: canvas, opacity: 100, backdropBlur: 0, radius: 0 } } : undefined
    case 'slider':
      return {
        style: { fill: border, borderColor: accent, color: textMuted },
        props: {
          trackHeight: 3,
          trackRadius: 1,
          thumbSize: 14,
          thumbFill: accent,
          thumbRingColor: surface,
          thumbRingWidth: 2,
          thumbShadow: 'none',
          valueFontFamily: typography.fontFamily,
          valueFontScale: 0.85,
        },
      }
    case 'tabs':
      return { props: { inactiveColor: textMuted, hoverColor: text, indicatorFill: accent } }
    default:
      return undefined
  }
}
