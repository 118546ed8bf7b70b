// Between a page as it is stored and its canonical form, which no theme has touched.
import { deepEqual } from '@engine/base/records'
import { presentMembers } from '@engine/content/members'
import type { PersonalizationShellThemeId } from '@engine/types/theme'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { visualUISubTemplateKind } from '@engine/ui/visual-ui/document/template-markers'
import { collectVisualUIThemeOverrides } from '@engine/ui/visual-ui/document/theme-overrides'
import { applyVisualUIStylePreset } from '@engine/ui/visual-ui/style-preset/apply-preset'
import { collectElementsById, mapShared, mapThemeElementTree } from '../data/document-tools'
import { defaultElementsOf } from '../families/default-page'
import { RECOLORED_ONLY, renderLegacyCanonicalDocument } from '../families/render-by-rule'
import { ensureSubTemplates } from '../merge/sub-templates'
import { clearThemeMetadata } from '../merge/theme-fields'
import { reconcileElementArrays } from '../merge/undo-theme'
import { byId } from '../merge/values'
import { themeCGCharacterTabs } from '../recolor/character-tabs'
import { migrateCampusNotesPage } from './campus-notes-migrations'
import type { DocumentThemes } from './document-themes'
import { keepPageEdits } from './page-edits'
import { renderJsonShellTheme, withoutPageTheme } from './render-document-theme'

/** Takes the page's theme off. What differs from the theme's own values is the author's and stays. */
export function canonicalDocument(stored: VisualUIDocument, documentThemes: DocumentThemes): VisualUIDocument {
  const { themePreset, themeRecipeBase, stylePresetBase } = stored
  const fields = clearThemeMetadata(stored)
  if (!themePreset || !themeRecipeBase) {
    const { elements } = stylePresetBase ?? darkPage(stored)
    return { ...fields, elements: mapShared(elements, ensureSubTemplates) }
  }

  const render = (document: VisualUIDocument) =>
    asParsed(renderCanonicalDocument(document, themePreset, documentThemes), document, stored)
  const base = withoutPageTheme(
    stored,
    { ...fields, elements: mapShared(themeRecipeBase.elements, ensureSubTemplates) },
    documentThemes[themePreset],
  )
  const renderedBase = render(base)
  // Pages of other programs lack what `keepPageEdits` and `ignoresTints` do, so the theme's own values are looked for in
  // every form.
  const forms = new Set([
    documentThemes[themePreset] ? renderedBase : keepPageEdits(renderedBase, base, themePreset),
    renderedBase,
    ...(RECOLORED_ONLY.includes(themePreset)
      ? [renderLegacyCanonicalDocument(base, themePreset, { ignoresTints: false })]
      : []),
  ])
  const undone = [...forms].reduce(
    (current, { elements }) => reconcileElementArrays({ base: base.elements, rendered: elements, current }),
    stored.elements,
  )
  const canonical = { ...base, elements: mapShared(undone, ensureSubTemplates) }

  const rendered = deepEqual(canonical.elements, base.elements) ? renderedBase : render(canonical)
  const campusNotes = themePreset === 'campus-notes' ? documentThemes[themePreset] : undefined
  const edited = campusNotes ? migrateCampusNotesPage(stored, stored, campusNotes) : stored
  const themeOverrides = collectVisualUIThemeOverrides(
    rendered.elements,
    edited.elements,
    deepEqual,
    stored.themeOverrides,
  )
  return presentMembers<VisualUIDocument>({ ...canonical, themeOverrides })
}

/**
 * Designs add elements without an anchor and a selector id. The parser gives them both when it reads the stored page,
 * which would pass for an edit and keep the elements on the page in every other theme.
 */
function asParsed(rendered: VisualUIDocument, canonical: VisualUIDocument, stored: VisualUIDocument): VisualUIDocument {
  const [canonicalById, storedById] = [byId(canonical.elements), collectElementsById(stored.elements)]
  const complete = (element: VisualUIElement): VisualUIElement => {
    const { anchor, selectorId } = storedById.get(element.id) ?? {}
    return { anchor, selectorId, ...element }
  }
  const elements = mapShared(rendered.elements, (root) =>
    canonicalById.has(root.id) ? root : mapThemeElementTree(root, complete),
  )
  return { ...rendered, elements }
}

/** Turning a light page dark spells its colours anew, and none of the default page's may then pass for an edit. */
function darkPage(stored: VisualUIDocument): VisualUIDocument {
  const dark = applyVisualUIStylePreset(stored, 'dark')
  const base = stored.stylePreset === 'light' ? defaultElementsOf(dark) : undefined
  if (!base) return dark
  const { stylePresetBase, ...light } = applyVisualUIStylePreset({ ...dark, elements: base }, 'light')
  const rendered = applyVisualUIStylePreset(light, 'dark').elements
  return { ...dark, elements: reconcileElementArrays({ base, rendered, current: dark.elements }) }
}

/** Dresses a canonical page: as the theme's finished page where it has one, else by the rules of its family. */
export function renderCanonicalDocument(
  canonical: VisualUIDocument,
  themeId: PersonalizationShellThemeId,
  documentThemes: DocumentThemes,
): VisualUIDocument {
  const finished = renderJsonShellTheme(canonical, themeId, documentThemes)
  const document = finished?.document ?? renderLegacyCanonicalDocument(canonical, themeId)
  const authored = new Map(
    [...collectElementsById(canonical.elements)].filter(
      ([, element]) => visualUISubTemplateKind(element) === 'cg-character-tabs',
    ),
  )
  const context = { authored, finished: finished?.characterTabTemplateIds }
  const elements = mapShared(document.elements, (element) => themeCGCharacterTabs(element, themeId, context))
  return { ...document, elements }
}
