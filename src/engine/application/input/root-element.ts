// The page has one element that takes the game's keys and presses. A preview engine never registers one.
let rootElement: HTMLElement | null = null

export function getEngineRootElement(): HTMLElement | null {
  return rootElement
}

export function setEngineRootElement(element: HTMLElement | null): void {
  rootElement = element
}
