/** The element and all that hold it, passing from a shadow root to its host. */
export function selfAndAncestors(element: Element): Element[] {
  const parent = element.parentNode instanceof ShadowRoot ? element.parentNode.host : element.parentElement
  return parent ? [element, ...selfAndAncestors(parent)] : [element]
}

export function isInStage(stage: Element, element: Element): boolean {
  return selfAndAncestors(element).includes(stage)
}

/** The element and its ancestors below the stage. */
export function pathToStage(stage: Element, element: Element): Element[] {
  const path = selfAndAncestors(element)
  return path.slice(0, Math.max(0, path.indexOf(stage)))
}

/** The focused element, also inside shadow roots. */
export function activeElement(): Element | null {
  let active = document.activeElement
  while (active?.shadowRoot?.activeElement) active = active.shadowRoot.activeElement
  return active
}
