/*
 * Builds the default sub-templates of a visual UI component and finds stored ones again. Both
 * builders and the finder first look up the component and kind in the catalogue, and each treats a
 * missing definition in its own way. The definition then gives the canvas and picks a tree of
 * plain parts, and createTemplateElement turns each part into an element under the role marker.
 * The container wraps these elements with markers for kind, appearance and schema, and the finder
 * later searches by the kind marker.
 */
import type { VisualUIElement, VisualUIStylePreset } from '@engine/types/visual-ui'
import {
  VISUAL_UI_SUB_TEMPLATE_APPEARANCE_PROP,
  VISUAL_UI_SUB_TEMPLATE_KIND_PROP,
  VISUAL_UI_SUB_TEMPLATE_ROLE_PROP,
  VISUAL_UI_SUB_TEMPLATE_SCHEMA_PROP,
} from '../document/template-markers'
import {
  type VisualUISubTemplateDefinition,
  visualUISubTemplateAppearanceCanvas,
  visualUISubTemplateDefinition,
} from './catalogue'
import { createTemplateContainer, createTemplateElement, findTemplateContainer } from './container'
import { type CGCharacterTabsOptions, cgCharacterTabsTemplate } from './trees/cg-character-tabs'
import { CG_DETAIL_TREE, CG_ITEM_TREE, FRAGMENT_ITEM_TREE } from './trees/gallery'
import { HISTORY_ITEM_TREE } from './trees/history'
import { inputContentTemplate } from './trees/input'
import { type MessageContentOptions, messageContentTemplate } from './trees/message'
import { MUSIC_ITEM_TREE, MUSIC_PLAYER_TREE } from './trees/music'
import { PAGER_TREE, SCROLLBAR_TREE } from './trees/navigation'
import type { TemplatePart } from './trees/part'
import { SAVE_EMPTY_SLOT_TREE, SAVE_SLOT_TREE } from './trees/save'
import { toolbarContentTemplate } from './trees/toolbar'

/**
 * Options for the kinds whose tree depends on more than the appearance. A kind reads only its own
 * members: messageMode goes to the message tree, cgCharacterTabs to the tabs, and the other kinds
 * ignore both.
 */
export interface VisualUISubTemplateOptions extends MessageContentOptions {
  cgCharacterTabs?: CGCharacterTabsOptions
}

/** The default tree of a kind as data. A kind that ignores the appearance is dark; the style presets recolour it. */
export function defaultSubTemplateTree(
  definition: VisualUISubTemplateDefinition,
  appearance: VisualUIStylePreset,
  options: VisualUISubTemplateOptions = {},
): readonly TemplatePart[] {
  // Only the trees that are built per call from a canvas use this: tabs, toolbar and message. The
  // constant trees carry fixed coordinates.
  const canvas = visualUISubTemplateAppearanceCanvas(definition, appearance)
  // The constant cases return the module's own array, the same one at every call, so callers must
  // map it and not change it. There is no default branch, so a new kind in the union needs a case
  // here before the function can return a tree on every path.
  switch (definition.kind) {
    case 'music-item':
      return MUSIC_ITEM_TREE
    case 'music-player':
      return MUSIC_PLAYER_TREE
    case 'save-slot':
      return SAVE_SLOT_TREE
    case 'save-empty-slot':
      return SAVE_EMPTY_SLOT_TREE
    case 'cg-item':
      return CG_ITEM_TREE
    case 'cg-detail':
      return CG_DETAIL_TREE
    case 'fragment-item':
      return FRAGMENT_ITEM_TREE
    case 'history-item':
      return HISTORY_ITEM_TREE
    case 'music-pagination':
    case 'save-pagination':
    case 'cg-pagination':
    case 'fragment-pagination':
      return PAGER_TREE
    case 'save-scrollbar':
    case 'cg-scrollbar':
    case 'fragment-scrollbar':
      return SCROLLBAR_TREE
    case 'cg-character-tabs':
      return cgCharacterTabsTemplate(canvas, appearance, options.cgCharacterTabs)
    case 'toolbar-content':
      return toolbarContentTemplate(canvas, appearance)
    case 'input-content':
      return inputContentTemplate(appearance)
    case 'message-content':
      return messageContentTemplate(canvas, appearance, options)
    // A toolbar button draws its own children.
    case 'toolbar-button-content':
      // An empty tree is a valid result here. The container for this kind is still created, with
      // no children.
      return []
  }
}

/** Fresh ids at every call. Empty when the component has no such kind. */
export function createDefaultVisualUISubTemplate(
  component: string,
  kind: string,
  appearance: VisualUIStylePreset = 'dark',
  options: VisualUISubTemplateOptions = {},
): VisualUIElement[] {
  const definition = visualUISubTemplateDefinition(component, kind)
  // An unknown kind gives an empty list here, while the container builder below throws for the
  // same input.
  if (!definition) return []
  return defaultSubTemplateTree(definition, appearance, options).map((part) =>
    createTemplateElement(part, VISUAL_UI_SUB_TEMPLATE_ROLE_PROP),
  )
}

/** Fresh ids at every call, so a view must keep the result or it remounts every part. */
export function createVisualUISubTemplateContainer(
  component: string,
  kind: string,
  appearance: VisualUIStylePreset = 'dark',
  options: VisualUISubTemplateOptions = {},
): VisualUIElement {
  const definition = visualUISubTemplateDefinition(component, kind)
  // A container needs the label, canvas and schema of a definition, so there is nothing sensible
  // to return without one.
  if (!definition) throw new Error(`不支持的智能组件模板: ${component}/${kind}`)
  // The appearance goes both into the marker and into the children. Keep the two the same, or the
  // marker would name a look that the parts do not have.
  return createTemplateContainer({
    label: definition.label,
    canvas: visualUISubTemplateAppearanceCanvas(definition, appearance),
    markers: {
      [VISUAL_UI_SUB_TEMPLATE_KIND_PROP]: kind,
      [VISUAL_UI_SUB_TEMPLATE_APPEARANCE_PROP]: appearance,
      [VISUAL_UI_SUB_TEMPLATE_SCHEMA_PROP]: definition.schema,
    },
    children: createDefaultVisualUISubTemplate(component, kind, appearance, options),
  })
}

/** The owner's stored container of a kind. A kind that the component does not have is never found. */
export function findVisualUISubTemplateContainer(
  owner: VisualUIElement,
  component: string,
  kind: string,
): VisualUIElement | null {
  // The catalogue is asked before the owner is searched, so a stored container whose kind does not
  // belong to this component gives null.
  if (!visualUISubTemplateDefinition(component, kind)) return null
  return findTemplateContainer(owner, VISUAL_UI_SUB_TEMPLATE_KIND_PROP, kind)
}
