// A capture draws a copy of the page, in which every animation starts over. These give the copy the look of the moment.
import { ARCHIVE_SNAPSHOT_EXCLUDE_ATTRIBUTE, UI_CONTAINER_ID_ATTRIBUTE, UI_MODAL_ID_ATTRIBUTE } from '@engine/types/ui'

const MOTION_PROPERTIES = ['opacity', 'transform', 'translate', 'rotate', 'scale', 'filter', 'clip-path']
const SNAPSHOT_EXCLUDED_SELECTOR = `[${ARCHIVE_SNAPSHOT_EXCLUDE_ATTRIBUTE}="true"]`

const ELEMENT_ATTRIBUTE = 'data-visual-ui-selector-id'
/** In its copy the capture library makes elements of ::before and ::after, which would shift the count. */
const AUTHORED_DESCENDANTS = ':not(html2canvaspseudoelement, html2canvaspseudoelement *)'

/** In the copy a video is a canvas with none of its styles, so a blended one would cover the scene with black. */
const VIDEO_SELECTOR = '[data-video-id] > *'
const COMPOSITOR_OVERLAY_SELECTORS = [
  '[data-qev-curtain-full-overlay]',
  '[data-qev-scene-crossfade-overlay]',
  VIDEO_SELECTOR,
]
/** Without `filter`: the capture library draws nothing of a video that has the "brightness(1)" of its fade. */
const COMPOSITOR_OVERLAY_PROPERTIES = ['opacity', 'background-color', 'mix-blend-mode', 'transform']

interface FrozenMotion {
  containerAttribute: string
  containerId: string
  elementId: string
  /** The node's place among the element (0) and its descendants. */
  descendant: number
  /** Those of `MOTION_PROPERTIES`. */
  values: string[]
}

interface FrozenOverlay {
  selector: string
  index: number
  values: string[]
}

export function captureAnimatedUIStyles(root: ParentNode): FrozenMotion[] {
  const records: FrozenMotion[] = []
  for (const container of root.querySelectorAll(`[${UI_MODAL_ID_ATTRIBUTE}], [${UI_CONTAINER_ID_ATTRIBUTE}]`)) {
    if (container.closest(SNAPSHOT_EXCLUDED_SELECTOR)) continue
    const containerAttribute = container.hasAttribute(UI_MODAL_ID_ATTRIBUTE)
      ? UI_MODAL_ID_ATTRIBUTE
      : UI_CONTAINER_ID_ATTRIBUTE
    const containerId = container.getAttribute(containerAttribute) ?? ''
    for (const element of container.querySelectorAll<HTMLElement>(`[${ELEMENT_ATTRIBUTE}]`)) {
      const elementId = element.getAttribute(ELEMENT_ATTRIBUTE) ?? ''
      for (const [descendant, node] of withDescendants(element).entries()) {
        if (!isAnimated(node)) continue
        const values = computedValues(node, MOTION_PROPERTIES)
        records.push({ containerAttribute, containerId, elementId, descendant, values })
      }
    }
  }
  return records
}

export function restoreAnimatedUIStyles(root: ParentNode, records: readonly FrozenMotion[]): void {
  for (const { containerAttribute, containerId, elementId, descendant, values } of records) {
    const container = findByAttribute(root, containerAttribute, containerId)
    const element = container && findByAttribute(container, ELEMENT_ATTRIBUTE, elementId)
    const node = element && withDescendants(element)[descendant]
    if (node) freeze(node, MOTION_PROPERTIES, values)
  }
}

/** The curtain, the scene's crossfade and the videos, which the browser's compositor fades. */
export function captureCompositorOverlays(root: ParentNode): FrozenOverlay[] {
  return COMPOSITOR_OVERLAY_SELECTORS.flatMap((selector) =>
    [...root.querySelectorAll(selector)].map((overlay, index) => ({
      selector,
      index,
      values: computedValues(overlay, COMPOSITOR_OVERLAY_PROPERTIES),
    })),
  )
}

export function restoreCompositorOverlays(root: ParentNode, records: readonly FrozenOverlay[]): void {
  for (const { selector, index, values } of records) {
    const overlay = root.querySelectorAll<HTMLElement>(selector)[index]
    if (overlay) freeze(overlay, COMPOSITOR_OVERLAY_PROPERTIES, values)
  }
}

/** Ids are authored, so they are compared and never put into a selector. */
function findByAttribute(root: ParentNode, attribute: string, value: string): HTMLElement | undefined {
  return [...root.querySelectorAll<HTMLElement>(`[${attribute}]`)].find((one) => one.getAttribute(attribute) === value)
}

function withDescendants(element: HTMLElement): HTMLElement[] {
  return [element, ...element.querySelectorAll<HTMLElement>(AUTHORED_DESCENDANTS)]
}

function isAnimated(node: Element): boolean {
  const { animationName } = getComputedStyle(node)
  return (animationName !== '' && animationName !== 'none') || node.getAnimations().length > 0
}

function computedValues(node: Element, properties: readonly string[]): string[] {
  const style = getComputedStyle(node)
  return properties.map((property) => style.getPropertyValue(property))
}

function freeze(node: HTMLElement, properties: readonly string[], values: readonly string[]): void {
  for (const animation of node.getAnimations()) animation.cancel()
  node.style.setProperty('animation', 'none', 'important')
  node.style.setProperty('transition', 'none', 'important')
  for (const [index, property] of properties.entries()) {
    const value = values[index]
    if (value) node.style.setProperty(property, value, 'important')
  }
}
