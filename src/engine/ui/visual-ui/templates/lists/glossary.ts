/*
 * Builds the default templates of a glossary and finds them again in a stored one. A container is
 * marked with its kind and the parts inside it with their roles, and lookups go by those markers.
 * Starting canvases and part trees come from TEMPLATES, and its canvas is also what a stored size
 * falls back to when it is missing or too small. A glossary without containers is read through its
 * own children and its itemTemplateCanvas prop.
 */
import { readLooseNumber, readOneOf, readRecord } from '@engine/content/read'
import type { VisualUIElement } from '@engine/types/visual-ui'
import {
  VISUAL_UI_GLOSSARY_TEMPLATE_KIND_PROP,
  VISUAL_UI_GLOSSARY_TEMPLATE_ROLE_PROP,
} from '../../document/template-markers'
import {
  createTemplateContainer,
  createTemplateElement,
  findTemplateContainer,
  type TemplateDefinition,
} from '../container'
import {
  GLOSSARY_CATEGORY_TREE,
  GLOSSARY_ITEM_TREE,
  GLOSSARY_PORTRAIT_DETAIL_TREE,
  GLOSSARY_TEXT_DETAIL_TREE,
} from '../trees/glossary'
import { PAGER_TREE, SCROLLBAR_TREE } from '../trees/navigation'
import type { TemplateCanvas } from '../trees/part'

const KINDS = ['category', 'item', 'detail', 'pagination', 'scrollbar'] as const
const ROLES = [
  'surface',
  'selection',
  'title',
  'subtitle',
  'lock',
  'unread',
  'category-surface',
  'category-label',
  'detail-title',
  'detail-subtitle',
  'detail-category',
  'detail-body',
  'detail-image',
  'detail-accent',
  'pagination-previous',
  'pagination-label',
  'pagination-next',
  'scrollbar-track',
  'scrollbar-thumb',
] as const

export type VisualUIGlossaryTemplateKind = (typeof KINDS)[number]
export type VisualUIGlossaryTemplateRole = (typeof ROLES)[number]
export type VisualUIGlossaryDetailLayout = 'text' | 'portrait'

const MIN_CANVAS_WIDTH_PX = 120
/**
 * A scrollbar needs its own minimum, because its default width of 24 would fail the 120 that
 * applies to the other kinds.
 */
const MIN_SCROLLBAR_WIDTH_PX = 8
const MIN_CANVAS_HEIGHT_PX = 32

/**
 * Each canvas here reaches the minimums above, so a size that falls back to it passes the same
 * check.
 */
const TEMPLATES = {
  category: { label: '分类页签模板', canvas: { width: 150, height: 36 }, tree: GLOSSARY_CATEGORY_TREE },
  item: { label: '词条项模板', canvas: { width: 520, height: 72 }, tree: GLOSSARY_ITEM_TREE },
  detail: { label: '词条详情模板', canvas: { width: 760, height: 520 }, tree: GLOSSARY_TEXT_DETAIL_TREE },
  pagination: { label: '分页模板', canvas: { width: 180, height: 36 }, tree: PAGER_TREE },
  scrollbar: { label: '滚动条模板', canvas: { width: 24, height: 360 }, tree: SCROLLBAR_TREE },
}

export const VISUAL_UI_GLOSSARY_TEMPLATE_DEFINITIONS: readonly TemplateDefinition<VisualUIGlossaryTemplateKind>[] =
  KINDS.map((kind) => ({ kind, label: TEMPLATES[kind].label, canvas: TEMPLATES[kind].canvas }))

function createDefaultVisualUIGlossaryTemplate(
  kind: string,
  detailLayout: VisualUIGlossaryDetailLayout = 'text',
): VisualUIElement[] {
  // The portrait layout counts for the detail kind alone and is ignored for the others. A string
  // outside KINDS gets the item tree.
  const portrait = kind === 'detail' && detailLayout === 'portrait'
  const tree = portrait ? GLOSSARY_PORTRAIT_DETAIL_TREE : TEMPLATES[readOneOf(kind, KINDS, 'item')].tree
  return tree.map((part) => createTemplateElement(part, VISUAL_UI_GLOSSARY_TEMPLATE_ROLE_PROP))
}

export function createVisualUIGlossaryTemplateContainer(
  kind: VisualUIGlossaryTemplateKind,
  detailLayout: VisualUIGlossaryDetailLayout = 'text',
): VisualUIElement {
  return createTemplateContainer({
    ...TEMPLATES[kind],
    markers: { [VISUAL_UI_GLOSSARY_TEMPLATE_KIND_PROP]: kind },
    children: createDefaultVisualUIGlossaryTemplate(kind, detailLayout),
  })
}

/**
 * Null means that the element is no container, which is how visualUIGlossaryTemplateElements tells
 * loose parts from containers.
 */
function visualUIGlossaryTemplateKind(element: VisualUIElement): VisualUIGlossaryTemplateKind | null {
  return readOneOf(element.props?.[VISUAL_UI_GLOSSARY_TEMPLATE_KIND_PROP], KINDS, null)
}

export function visualUIGlossaryTemplateRole(element: VisualUIElement): VisualUIGlossaryTemplateRole | null {
  return readOneOf(element.props?.[VISUAL_UI_GLOSSARY_TEMPLATE_ROLE_PROP], ROLES, null)
}

export function findVisualUIGlossaryTemplateContainer(
  glossary: VisualUIElement,
  kind: VisualUIGlossaryTemplateKind,
): VisualUIElement | null {
  return findTemplateContainer(glossary, VISUAL_UI_GLOSSARY_TEMPLATE_KIND_PROP, kind)
}

/** Older documents have no containers: the glossary's own children are its item template. */
export function visualUIGlossaryTemplateElements(
  glossary: VisualUIElement,
  kind: VisualUIGlossaryTemplateKind,
): VisualUIElement[] {
  const container = findVisualUIGlossaryTemplateContainer(glossary, kind)
  // A container without children gives an empty list, so an emptied template does not fall back to
  // the loose children.
  if (container) return container.children ?? []
  return glossary.children?.filter((child) => visualUIGlossaryTemplateKind(child) === null) ?? []
}

export function visualUIGlossaryTemplateCanvas(
  glossary: VisualUIElement,
  kind: VisualUIGlossaryTemplateKind,
): TemplateCanvas {
  const rect = findVisualUIGlossaryTemplateContainer(glossary, kind)?.rect
  // The container's rectangle wins over the older prop, and both pass through the same check of
  // minimums.
  const size = rect ? { width: rect.w, height: rect.h } : glossary.props?.itemTemplateCanvas
  return normalizeVisualUIGlossaryTemplateCanvas(size, kind)
}

export function normalizeVisualUIGlossaryTemplateCanvas(
  value: unknown,
  kind: VisualUIGlossaryTemplateKind = 'item',
): TemplateCanvas {
  const size = readRecord(value)
  const dimension = (key: keyof TemplateCanvas, minimum: number) => {
    const length = readLooseNumber(size[key], 0)
    // The length is compared before it is rounded, and a short one is replaced by the default, not
    // raised to the minimum. For an item, width 100 becomes 520 while height 40 stays; for a
    // scrollbar, width 8.5 becomes 9 and height 31 becomes 360. A missing length reads as 0 and so
    // takes the default too.
    return length >= minimum ? Math.round(length) : TEMPLATES[kind].canvas[key]
  }
  return {
    width: dimension('width', kind === 'scrollbar' ? MIN_SCROLLBAR_WIDTH_PX : MIN_CANVAS_WIDTH_PX),
    height: dimension('height', MIN_CANVAS_HEIGHT_PX),
  }
}
