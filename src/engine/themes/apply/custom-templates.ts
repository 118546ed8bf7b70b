// Whether an author changed the templates that a theme's own layout would replace. The templates are compared with every
// form in which the system itself makes them.
import { getOrCreate } from '@engine/base/maps'
import { isPlainRecord } from '@engine/base/records'
import type { PersonalizationShellThemeId } from '@engine/types/theme'
import type { VisualUIElement } from '@engine/types/visual-ui'
import type { CustomTemplateKinds } from '@engine/types/visual-ui-runtime'
import { VISUAL_UI_SUB_TEMPLATE_SCHEMA_PROP } from '@engine/ui/visual-ui/document/template-markers'
import { createPresetVisualUISubTemplateContainer } from '@engine/ui/visual-ui/style-preset/containers'
import {
  createVisualUISubTemplateContainer,
  findVisualUISubTemplateContainer,
} from '@engine/ui/visual-ui/templates/sub-templates'
import { isVisualUISaveSlotDeleteAction } from '@engine/ui/visual-ui/widgets/save-grid/templates'
import { baseDocument } from '../data/base-documents'
import { applyPersonalizationShellThemePrototypeToElement } from '../families/design-family'
import { preserveThemeElementSemantics } from '../merge/semantics'
import { applyDialogueStyleColorSemantics, transformElement } from '../recolor/recolor-element'
import { THEMES } from '../themes'
import { applyPersonalizationShellTheme } from './apply-theme'
import { loadFinishedPages, type PagesByTheme } from './finished-pages'

type LayoutComponent = 'save-grid' | 'cg-gallery'

/** The signatures of the containers of one kind, and of the delete buttons that stood in them. */
interface StandardTemplates {
  containers: ReadonlySet<string>
  deleteButtons: ReadonlySet<string>
}

const standardTemplates = new Map<string, StandardTemplates>()
const customKinds = new WeakMap<VisualUIElement, readonly string[]>()

export async function loadCustomTemplateKinds(
  themeIds: readonly PersonalizationShellThemeId[],
): Promise<CustomTemplateKinds> {
  const pagesByTheme = await loadFinishedPages(themeIds)
  return (element, themeId) => selectedShellCustomTemplateKinds(element, themeId, pagesByTheme)
}

/** The answer is kept for each element, since a widget asks at every render. */
export function selectedShellCustomTemplateKinds(
  element: VisualUIElement,
  themeId: PersonalizationShellThemeId,
  pagesByTheme: PagesByTheme,
): readonly string[] {
  const { type } = element
  if (type !== 'save-grid' && type !== 'cg-gallery') return []
  const known = customKinds.get(element)
  if (known) return known
  const kinds = comparedKinds(type, element.props?.navigationMode === 'scroll').filter((kind) => {
    const container = findVisualUISubTemplateContainer(element, type, kind)
    return container && !isStandard(container, selectedShellStandardTemplates(type, kind, themeId, pagesByTheme))
  })
  customKinds.set(element, kinds)
  return kinds
}

function comparedKinds(component: LayoutComponent, scrolls: boolean): string[] {
  const navigation = scrolls ? 'scrollbar' : 'pagination'
  return component === 'save-grid'
    ? ['save-slot', 'save-empty-slot', `save-${navigation}`]
    : ['cg-item', `cg-${navigation}`]
}

/** A delete button comes and goes with `allowManagement`, and one that was added to a themed page has no theme. */
function isStandard(container: VisualUIElement, { containers, deleteButtons }: StandardTemplates): boolean {
  const parts = container.children?.filter(
    (part) => !isVisualUISaveSlotDeleteAction(part) || !deleteButtons.has(templateSignature(part)),
  )
  return containers.has(templateSignature({ ...container, children: parts }))
}

function selectedShellStandardTemplates(
  component: LayoutComponent,
  kind: string,
  themeId: PersonalizationShellThemeId,
  pagesByTheme: PagesByTheme,
): StandardTemplates {
  return getOrCreate(standardTemplates, [component, kind, themeId].join(':'), () => {
    const generated = (['dark', 'light'] as const).flatMap((appearance) => [
      createVisualUISubTemplateContainer(component, kind, appearance),
      createPresetVisualUISubTemplateContainer(component, kind, appearance),
    ])
    const themed = generated.map((container) => applyPersonalizationShellThemeToTemplateElement(container, themeId))
    const onPage = componentsOf(standardSelectedThemeDocument(component, themeId, pagesByTheme), component).flatMap(
      (owner) => findVisualUISubTemplateContainer(owner, component, kind) ?? [],
    )
    const all = [...generated, ...themed, ...onPage]
    const deleteButtons = all.flatMap(({ children = [] }) => children.filter(isVisualUISaveSlotDeleteAction))
    return {
      containers: new Set(all.map(withoutDeleteButton).map(templateSignature)),
      deleteButtons: new Set(deleteButtons.map(templateSignature)),
    }
  })
}

function withoutDeleteButton(container: VisualUIElement): VisualUIElement {
  return { ...container, children: container.children?.filter((part) => !isVisualUISaveSlotDeleteAction(part)) }
}

const standardPages = new Map<string, VisualUIElement[]>()

/**
 * The elements of the default shell's page in the theme, and of the same page by the theme's rules alone. Those dress a
 * page on another canvas, and give its templates a few members that the finished page lacks.
 */
function standardSelectedThemeDocument(
  component: LayoutComponent,
  themeId: PersonalizationShellThemeId,
  pagesByTheme: PagesByTheme,
): VisualUIElement[] {
  const page = baseDocument(component === 'save-grid' ? 'save' : 'gallery')
  return getOrCreate(standardPages, [component, themeId].join(':'), () =>
    [pagesByTheme, {}].flatMap((themes) => applyPersonalizationShellTheme(page, themeId, themes).elements),
  )
}

function componentsOf(elements: readonly VisualUIElement[], component: string): VisualUIElement[] {
  return elements.flatMap((element) => [
    ...(element.type === component ? [element] : []),
    ...componentsOf(element.children ?? [], component),
  ])
}

/** Dresses a template that stands alone. Its identity and what its parts do stay. */
function applyPersonalizationShellThemeToTemplateElement(
  container: VisualUIElement,
  themeId: PersonalizationShellThemeId,
): VisualUIElement {
  const { recipe } = THEMES[themeId]
  const recolored = applyDialogueStyleColorSemantics(transformElement(container, recipe), recipe)
  return preserveThemeElementSemantics(container, applyPersonalizationShellThemePrototypeToElement(recolored, themeId))
}

/** Equal for templates that differ only in their ids, or in the version of the generator that made them. */
function templateSignature(template: VisualUIElement): string {
  return JSON.stringify(withoutIds(template), (key, value) => {
    if (key === VISUAL_UI_SUB_TEMPLATE_SCHEMA_PROP) return undefined
    return isPlainRecord(value) ? sortedByKey(value) : value
  })
}

function withoutIds({ id, selectorId, children, ...fields }: VisualUIElement): object {
  return { ...fields, children: children?.map(withoutIds) }
}

function sortedByKey(record: Record<string, unknown>): object {
  return Object.fromEntries(Object.entries(record).sort(([a], [b]) => (a < b ? -1 : 1)))
}
