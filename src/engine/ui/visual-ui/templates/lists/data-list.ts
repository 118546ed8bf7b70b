/*
 * Supplies the default templates of a data list and fills a template's elements with the values of
 * an item or a pager. A container is a group marked with its kind, and its children are marked
 * with their roles; later steps find both by these markers and not by name or position. Filling
 * resolves tokens through a lookup and then adjusts the filled element according to its role.
 */
import { ownValue } from '@engine/base/records'
import { readOneOf } from '@engine/content/read'
import type { VisualUIElement } from '@engine/types/visual-ui'
import {
  VISUAL_UI_DATA_LIST_TEMPLATE_KIND_PROP,
  VISUAL_UI_DATA_LIST_TEMPLATE_ROLE_PROP,
} from '../../document/template-markers'
import {
  createTemplateContainer,
  createTemplateElement,
  findTemplateContainer,
  type TemplateDefinition,
} from '../container'
import { fillTemplateElement } from '../tokens'
import { DATA_LIST_CARD_TREE, DATA_LIST_MEDIA_TREE, DATA_LIST_PAGER_TREE, DATA_LIST_ROW_TREE } from '../trees/data-list'
import { SCROLLBAR_TREE } from '../trees/navigation'
import { dimPagerButton, fieldText, isEmptyProp, pagerTokens, type VisualUITemplatePager } from './list-values'

/**
 * Serves as type, as check on stored markers and as order of the definitions. A kind added here
 * also needs an entry in TEMPLATES.
 */
const KINDS = ['row', 'card', 'media', 'pagination', 'scrollbar'] as const
const ROLES = [
  'surface',
  'image',
  'content-surface',
  'title',
  'subtitle',
  'pagination-previous',
  'pagination-label',
  'pagination-next',
  'scrollbar-track',
  'scrollbar-thumb',
] as const

export type VisualUIDataListTemplateKind = (typeof KINDS)[number]
type VisualUIDataListTemplateRole = (typeof ROLES)[number]

/**
 * The values that tokens can name. An item has one set for display and may have a second for what
 * is fetched.
 */
interface ItemContent {
  title: string
  subtitle: string
  image: string
  fields: unknown
}

interface VisualUIDataListTemplateItem extends ItemContent {
  /** The position in the whole list, from 0. */
  index: number
  /** What the page may fetch of the item, if that is not all. */
  fetchable?: ItemContent
}

const TEMPLATES = {
  row: { label: '列表项模板', canvas: { width: 520, height: 72 }, tree: DATA_LIST_ROW_TREE },
  card: { label: '网格项模板', canvas: { width: 240, height: 280 }, tree: DATA_LIST_CARD_TREE },
  media: { label: '图文列表项模板', canvas: { width: 520, height: 112 }, tree: DATA_LIST_MEDIA_TREE },
  pagination: { label: '分页模板', canvas: { width: 216, height: 40 }, tree: DATA_LIST_PAGER_TREE },
  scrollbar: { label: '滚动条模板', canvas: { width: 24, height: 360 }, tree: SCROLLBAR_TREE },
}

export const VISUAL_UI_DATA_LIST_TEMPLATE_DEFINITIONS: readonly TemplateDefinition<VisualUIDataListTemplateKind>[] =
  KINDS.map((kind) => ({ kind, label: TEMPLATES[kind].label, canvas: TEMPLATES[kind].canvas }))

function createDefaultVisualUIDataListTemplate(kind: string): VisualUIElement[] {
  // An unknown kind gets the card's tree.
  const { tree } = TEMPLATES[readOneOf(kind, KINDS, 'card')]
  return tree.map((part) => createTemplateElement(part, VISUAL_UI_DATA_LIST_TEMPLATE_ROLE_PROP))
}

export function createVisualUIDataListTemplateContainer(kind: VisualUIDataListTemplateKind): VisualUIElement {
  // The spread supplies label and canvas; the markers let the container be found again by kind.
  return createTemplateContainer({
    ...TEMPLATES[kind],
    markers: { [VISUAL_UI_DATA_LIST_TEMPLATE_KIND_PROP]: kind },
    children: createDefaultVisualUIDataListTemplate(kind),
  })
}

/** @public For an editor that shows which template an element is. */
export function visualUIDataListTemplateKind(element: VisualUIElement): VisualUIDataListTemplateKind | null {
  return readOneOf(element.props?.[VISUAL_UI_DATA_LIST_TEMPLATE_KIND_PROP], KINDS, null)
}

/**
 * Null for an element without a role marker or with an unknown one, so such an element gets no
 * treatment by role.
 */
export function visualUIDataListTemplateRole(element: VisualUIElement): VisualUIDataListTemplateRole | null {
  return readOneOf(element.props?.[VISUAL_UI_DATA_LIST_TEMPLATE_ROLE_PROP], ROLES, null)
}

export function findVisualUIDataListTemplateContainer(
  list: VisualUIElement,
  kind: VisualUIDataListTemplateKind,
): VisualUIElement | null {
  return findTemplateContainer(list, VISUAL_UI_DATA_LIST_TEMPLATE_KIND_PROP, kind)
}

function itemToken(item: VisualUIDataListTemplateItem, token: string, isWords: boolean) {
  // "item.title" gives "title". The s flag lets a field's name contain line breaks, and spaces
  // around the name are cut off.
  const name = /^item\.(.+)$/s.exec(token)?.[1]?.trim()
  // A token without the "item." prefix is not an item's, and stays unresolved here.
  if (name === undefined) return undefined
  const { index, fetchable = item } = item
  // Words may show the whole item, whereas other content, such as an asset, is limited to what the
  // page may fetch. Without a separate fetchable set both read the same values. Swapping the two
  // would let a page request what it was meant merely to display.
  const { title, subtitle, image, fields } = isWords ? item : fetchable
  // The built-in names come before the item's fields, so a field called "title" cannot replace the
  // title, not even an empty one. The index is shown from 1: the item at 0 gives "1".
  return ownValue({ title, subtitle, image, index: String(index + 1) }, name) ?? fieldText(fields, name)
}

export function materializeVisualUIDataListTemplateElement(
  element: VisualUIElement,
  item: VisualUIDataListTemplateItem,
): VisualUIElement {
  return fillTemplateElement(
    element,
    (token, isWords) => itemToken(item, token, isWords),
    (filled, stored) => {
      // The role comes from the stored element, while the hiding is done on the filled one. An
      // empty subtitle or image is hidden, but an empty title stays visible.
      const role = visualUIDataListTemplateRole(stored)
      if (role === 'subtitle' && isEmptyProp(filled, 'text')) filled.hidden = true
      if (role === 'image' && isEmptyProp(filled, 'asset')) filled.hidden = true
    },
  )
}

export function materializeVisualUIDataListPaginationTemplateElement(
  element: VisualUIElement,
  pager: VisualUITemplatePager,
): VisualUIElement {
  // Pager tokens are looked up by their full name, with no prefix removed as for items.
  const tokens = pagerTokens(pager)
  return fillTemplateElement(
    element,
    (token) => ownValue(tokens, token),
    (filled, stored) => dimPagerButton(filled, visualUIDataListTemplateRole(stored), pager),
  )
}
