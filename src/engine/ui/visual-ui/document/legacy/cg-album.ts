import { isFiniteNumber } from '@engine/base/numbers'
import { isOneOf, readRecord } from '@engine/content/read'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import {
  VISUAL_UI_SUB_TEMPLATE_CONTENT_BINDING_PROP,
  VISUAL_UI_SUB_TEMPLATE_SCHEMA_PROP,
  visualUISubTemplateKind,
  visualUISubTemplateRole,
  visualUISubTemplateSchema,
} from '../template-markers'

/** Since this schema a CG template shows the entry in a "cg-album" element instead of an image. */
const ALBUM_SCHEMA = 2

type Upgrade = (element: VisualUIElement) => VisualUIElement

/** Upgrades the CG templates of the elements and of both baselines. Branches without one stay the same objects. */
export function upgradeVisualUICGAlbumDocument(document: VisualUIDocument): VisualUIDocument {
  let upgraded = withElements(document)
  for (const key of ['themeRecipeBase', 'stylePresetBase'] as const) {
    const baseline = document[key] && withElements(document[key])
    if (baseline !== document[key]) upgraded = { ...upgraded, [key]: baseline }
  }
  return upgraded
}

function withElements<Holder extends { elements: VisualUIElement[] }>(holder: Holder): Holder {
  const elements = upgradeEach(holder.elements, (element) => upgradeTree(element, undefined))
  return elements === holder.elements ? holder : { ...holder, elements }
}

function upgradeTree(element: VisualUIElement, inheritedMs: unknown): VisualUIElement {
  const transitionMs = element.type === 'cg-gallery' ? element.props?.albumTransitionMs : inheritedMs
  return upgradeChildren(upgradeVisualUICGAlbumTemplate(element, transitionMs), (child) =>
    upgradeTree(child, transitionMs),
  )
}

/** `albumTransitionMs` is the gallery's prop as authored. Returns the same container when nothing in it is old. */
export function upgradeVisualUICGAlbumTemplate(
  container: VisualUIElement,
  albumTransitionMs?: unknown,
): VisualUIElement {
  const kind = visualUISubTemplateKind(container)
  if (kind !== 'cg-detail' && kind !== 'cg-item') return container
  const hasOldSchema = visualUISubTemplateSchema(container) < ALBUM_SCHEMA
  const transitionMs = kind === 'cg-detail' && isFiniteNumber(albumTransitionMs) ? albumTransitionMs : undefined

  const upgradePart: Upgrade = (part) => {
    const current = hasOldSchema ? albumForEntryImage(part) : part
    return upgradeChildren(transitionMs === undefined ? current : withTransition(current, transitionMs), upgradePart)
  }
  const upgraded = upgradeChildren(container, upgradePart)
  if (!hasOldSchema) return upgraded
  return { ...upgraded, props: { ...upgraded.props, [VISUAL_UI_SUB_TEMPLATE_SCHEMA_PROP]: ALBUM_SCHEMA } }
}

/** An image that the author pointed at a picture of their own stays an image. */
function albumForEntryImage(part: VisualUIElement): VisualUIElement {
  if (part.type !== 'image' || !isOneOf(visualUISubTemplateRole(part), ['cg-detail-image', 'cg-image'])) return part
  const { asset, [VISUAL_UI_SUB_TEMPLATE_CONTENT_BINDING_PROP]: binding, ...props } = readRecord(part.props)
  return asset === '{{item.image}}' || binding === 'item.image' ? { ...part, type: 'cg-album', props } : part
}

function withTransition(part: VisualUIElement, transitionMs: number): VisualUIElement {
  if (part.type !== 'cg-album' || part.props?.source || part.props?.transitionMs != null) return part
  return { ...part, props: { ...part.props, transitionMs } }
}

function upgradeChildren(element: VisualUIElement, upgrade: Upgrade): VisualUIElement {
  const children = element.children && upgradeEach(element.children, upgrade)
  return children === element.children ? element : { ...element, children }
}

function upgradeEach(elements: VisualUIElement[], upgrade: Upgrade): VisualUIElement[] {
  const upgraded = elements.map(upgrade)
  return upgraded.every((element, index) => element === elements[index]) ? elements : upgraded
}
