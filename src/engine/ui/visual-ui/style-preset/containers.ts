// Template containers in the look of a page. Widgets call `resolve…`, whose default containers are shared and frozen.
// `create…` gives fresh ids at every call, for whoever stores the container in a document.
import { getOrCreateRecent } from '@engine/base/maps'
import { deepFreeze } from '@engine/base/records'
import { readLooseNumber } from '@engine/content/read'
import { SPRING_BOOK_PROJECT_PRESET_DIR } from '@engine/themes/data/spring-book-assets'
import type { VisualUIElement, VisualUIStylePreset } from '@engine/types/visual-ui'
import { upgradeVisualUICGAlbumTemplate } from '../document/legacy/cg-album'
import { defaultTemplateContainerId } from '../templates/container'
import {
  createVisualUIDataListTemplateContainer,
  findVisualUIDataListTemplateContainer,
  type VisualUIDataListTemplateKind,
} from '../templates/lists/data-list'
import {
  createVisualUIGlossaryTemplateContainer,
  findVisualUIGlossaryTemplateContainer,
  type VisualUIGlossaryDetailLayout,
  type VisualUIGlossaryTemplateKind,
} from '../templates/lists/glossary'
import {
  createVisualUISubTemplateContainer,
  findVisualUISubTemplateContainer,
  type VisualUISubTemplateOptions,
} from '../templates/sub-templates'
import type { TemplateCanvas } from '../templates/trees/part'
import { createSpringBookVisualUISubTemplateContainer } from './spring-book/sub-templates'
import { applyVisualUIStylePresetToTemplateElement } from './template-preset'

/** These kinds are generated in the colours of the preset; recolouring would turn them back. */
const SELF_COLORED_KINDS = ['toolbar-content', 'cg-character-tabs', 'input-content', 'message-content']

/** Every kind in every preset makes about 100; the rest is room for options, which hold authored values. */
const DEFAULT_CONTAINER_LIMIT = 256

const defaultContainers = new Map<string, VisualUIElement>()

/** Parts are keyed by their ids, so a container generated for each render would remount them and restart their motion. */
function sharedContainer(inputs: readonly unknown[], create: () => VisualUIElement): VisualUIElement {
  return getOrCreateRecent(defaultContainers, DEFAULT_CONTAINER_LIMIT, JSON.stringify(inputs), () =>
    deepFreeze(create()),
  )
}

/** Throws when the component has no such kind. */
export function createPresetVisualUISubTemplateContainer(
  component: string,
  kind: string,
  preset: VisualUIStylePreset,
  options: VisualUISubTemplateOptions = {},
): VisualUIElement {
  if (preset === 'spring-book') {
    return upgradeVisualUICGAlbumTemplate(
      createSpringBookVisualUISubTemplateContainer(component, kind, SPRING_BOOK_PROJECT_PRESET_DIR, options),
    )
  }
  const container = createVisualUISubTemplateContainer(component, kind, preset, options)
  return SELF_COLORED_KINDS.includes(kind) ? container : applyVisualUIStylePresetToTemplateElement(container, preset)
}

/** The owner's stored container of the kind, else the preset's default. */
export function resolvePresetVisualUISubTemplateContainer(
  owner: VisualUIElement,
  component: string,
  kind: string,
  preset: VisualUIStylePreset,
  options: VisualUISubTemplateOptions = {},
): VisualUIElement {
  const transitionMs = owner.props?.albumTransitionMs
  const stored = findVisualUISubTemplateContainer(owner, component, kind)
  if (stored) return upgradeVisualUICGAlbumTemplate(stored, transitionMs)
  return sharedContainer([component, kind, preset, options, transitionMs], () =>
    upgradeVisualUICGAlbumTemplate(
      createPresetVisualUISubTemplateContainer(component, kind, preset, options),
      transitionMs,
    ),
  )
}

/** What a widget draws one of its parts from. */
export interface VisualUISubTemplate {
  canvas: TemplateCanvas
  elements: readonly VisualUIElement[]
  /** Made by the system, and not by the page's author. */
  isDefault: boolean
}

/** A template without elements counts as none: the widget then draws that part in its built-in look. */
export function drawableTemplate(
  owner: VisualUIElement,
  kind: string,
  container: VisualUIElement,
): VisualUISubTemplate | undefined {
  const { id, children: elements = [] } = container
  if (elements.length === 0) return undefined
  const isStored = owner.children?.some((child) => child.id === id) ?? false
  const isDefault = !isStored || id === defaultTemplateContainerId(owner, kind)
  return { canvas: visualUISmartTemplateContainerCanvas(container), elements, isDefault }
}

export function resolvePresetVisualUISubTemplate(
  owner: VisualUIElement,
  component: string,
  kind: string,
  preset: VisualUIStylePreset,
): VisualUISubTemplate | undefined {
  const container = resolvePresetVisualUISubTemplateContainer(owner, component, kind, preset)
  return drawableTemplate(owner, kind, container)
}

export function createPresetVisualUIDataListTemplateContainer(
  kind: VisualUIDataListTemplateKind,
  preset: VisualUIStylePreset,
): VisualUIElement {
  return applyVisualUIStylePresetToTemplateElement(createVisualUIDataListTemplateContainer(kind), preset)
}

export function resolvePresetVisualUIDataListTemplateContainer(
  list: VisualUIElement,
  kind: VisualUIDataListTemplateKind,
  preset: VisualUIStylePreset,
): VisualUIElement {
  return (
    findVisualUIDataListTemplateContainer(list, kind) ??
    sharedContainer(['data-list', kind, preset], () => createPresetVisualUIDataListTemplateContainer(kind, preset))
  )
}

function createPresetVisualUIGlossaryTemplateContainer(
  kind: VisualUIGlossaryTemplateKind,
  preset: VisualUIStylePreset,
  detailLayout: VisualUIGlossaryDetailLayout = 'text',
): VisualUIElement {
  return applyVisualUIStylePresetToTemplateElement(createVisualUIGlossaryTemplateContainer(kind, detailLayout), preset)
}

export function resolvePresetVisualUIGlossaryTemplateContainer(
  glossary: VisualUIElement,
  kind: VisualUIGlossaryTemplateKind,
  preset: VisualUIStylePreset,
  detailLayout: VisualUIGlossaryDetailLayout = 'text',
): VisualUIElement {
  return (
    findVisualUIGlossaryTemplateContainer(glossary, kind) ??
    sharedContainer(['glossary', kind, preset, detailLayout], () =>
      createPresetVisualUIGlossaryTemplateContainer(kind, preset, detailLayout),
    )
  )
}

/** The design size of a template: its container's, and never so small that scaling from it divides by zero. */
export function visualUISmartTemplateContainerCanvas({ rect }: VisualUIElement): TemplateCanvas {
  return { width: readLooseNumber(rect.w, 1, 1), height: readLooseNumber(rect.h, 1, 1) }
}
