// Pages are compared in one form: with a container for every template that their components could store.
import { deepEqual } from '@engine/base/records'
import { readOneOf } from '@engine/content/read'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { legacyVisualUISelectorId, visualUISelectorId } from '@engine/ui/visual-ui/document/selector-id'
import { VISUAL_UI_SUB_TEMPLATE_APPEARANCE_PROP } from '@engine/ui/visual-ui/document/template-markers'
import {
  VISUAL_UI_SUB_TEMPLATE_APPEARANCES,
  visualUISubTemplateDefinitions,
} from '@engine/ui/visual-ui/templates/catalogue'
import { defaultTemplateContainerId } from '@engine/ui/visual-ui/templates/container'
import {
  createVisualUIDataListTemplateContainer,
  findVisualUIDataListTemplateContainer,
  VISUAL_UI_DATA_LIST_TEMPLATE_DEFINITIONS,
} from '@engine/ui/visual-ui/templates/lists/data-list'
import {
  createVisualUIGlossaryTemplateContainer,
  findVisualUIGlossaryTemplateContainer,
  VISUAL_UI_GLOSSARY_TEMPLATE_DEFINITIONS,
} from '@engine/ui/visual-ui/templates/lists/glossary'
import {
  createVisualUISubTemplateContainer,
  findVisualUISubTemplateContainer,
  type VisualUISubTemplateOptions,
} from '@engine/ui/visual-ui/templates/sub-templates'
import { upgradeDefaultVisualUISubTemplateAppearance } from '@engine/ui/visual-ui/templates/upgrade/upgrade'
import { isVisualUISaveSlotDeleteAction } from '@engine/ui/visual-ui/widgets/save-grid/templates'
import { mapShared, withChildren } from '../data/document-tools'

/** A toolbar button is part of a composed toolbar, which has no stored template. */
const SMART_COMPONENTS = [
  'music-gallery',
  'save-grid',
  'cg-gallery',
  'fragment-gallery',
  'history-list',
  'toolbar',
  'input-dialog',
  'message-box',
]

/** Adds the template containers that the element and its descendants lack, and brings stored ones up to date. */
export function ensureSubTemplates(element: VisualUIElement): VisualUIElement {
  const stored = element.children ?? []
  const children = [...upgradeContainers(element, stored), ...missingContainers(element)]
  const completed = mapShared(children, ensureSubTemplates)
  const isUnchanged = completed.length === stored.length && completed.every((child, index) => child === stored[index])
  return isUnchanged ? element : { ...element, children: completed }
}

/** Leaves out the containers that `ensureSubTemplates` added, for a style that brings templates of its own. */
export function withoutDefaultSubTemplates(element: VisualUIElement): VisualUIElement {
  const { children: stored, ...fields } = element
  if (!stored) return element
  const defaults = missingContainers(fields)
  const own = stored.filter((child) => !defaults.some((container) => deepEqual(child, container)))
  if (own.length === 0 && defaults.length > 0) return fields
  return withChildren(element, mapShared(own.length === stored.length ? stored : own, withoutDefaultSubTemplates))
}

function upgradeContainers(owner: VisualUIElement, children: VisualUIElement[]): VisualUIElement[] {
  if (!SMART_COMPONENTS.includes(owner.type)) return children
  const kinds = new Map(
    visualUISubTemplateDefinitions(owner.type).map(({ kind }) => [
      findVisualUISubTemplateContainer(owner, owner.type, kind),
      kind,
    ]),
  )
  return mapShared(children, (child) => {
    const kind = kinds.get(child)
    return kind ? upgradeContainer(owner, child, kind) : child
  })
}

function upgradeContainer(owner: VisualUIElement, stored: VisualUIElement, kind: string): VisualUIElement {
  // The upgrade replaces fields of the container and of its children, and edits nothing inside them.
  const container = { ...stored, children: stored.children?.map((child) => ({ ...child })) }
  const appearance = readOneOf(
    stored.props?.[VISUAL_UI_SUB_TEMPLATE_APPEARANCE_PROP],
    VISUAL_UI_SUB_TEMPLATE_APPEARANCES,
    'dark',
  )
  const changed = upgradeDefaultVisualUISubTemplateAppearance(
    container,
    owner.type,
    kind,
    appearance,
    templateOptions(owner),
  )
  return changed ? container : stored
}

function templateOptions({ type, props }: VisualUIElement): VisualUISubTemplateOptions {
  return type === 'message-box' ? { messageMode: props?.mode === 'alert' ? 'alert' : 'confirm' } : {}
}

function missingContainers(owner: VisualUIElement): VisualUIElement[] {
  switch (owner.type) {
    case 'data-list':
      return VISUAL_UI_DATA_LIST_TEMPLATE_DEFINITIONS.flatMap(({ kind }) =>
        findVisualUIDataListTemplateContainer(owner, kind)
          ? []
          : withSteadyIds(owner, kind, createVisualUIDataListTemplateContainer(kind)),
      )
    case 'glossary':
      return VISUAL_UI_GLOSSARY_TEMPLATE_DEFINITIONS.flatMap(({ kind }) =>
        findVisualUIGlossaryTemplateContainer(owner, kind)
          ? []
          : withSteadyIds(owner, kind, createVisualUIGlossaryTemplateContainer(kind)),
      )
    default:
      return SMART_COMPONENTS.includes(owner.type) ? missingSubTemplates(owner) : []
  }
}

function missingSubTemplates(owner: VisualUIElement): VisualUIElement[] {
  return visualUISubTemplateDefinitions(owner.type).flatMap(({ kind }) => {
    if (findVisualUISubTemplateContainer(owner, owner.type, kind)) return []
    const container = createVisualUISubTemplateContainer(owner.type, kind, 'dark', templateOptions(owner))
    if (kind === 'save-slot' && owner.props?.allowManagement !== true) {
      container.children = container.children?.filter((part) => !isVisualUISaveSlotDeleteAction(part))
    }
    return withSteadyIds(owner, kind, container)
  })
}

/** Under fresh ids, a template would count as the author's own the next time that the page is themed. */
function withSteadyIds(owner: VisualUIElement, kind: string, container: VisualUIElement): VisualUIElement {
  const rename = (element: VisualUIElement, id: string): VisualUIElement => ({
    ...element,
    id,
    selectorId: legacyVisualUISelectorId(id, visualUISelectorId(owner)),
    ...(element.children && { children: element.children.map((child, index) => rename(child, `${id}-${index}`)) }),
  })
  return rename(container, defaultTemplateContainerId(owner, kind))
}
