import { vi } from 'vitest'
import { MAP_SIZE } from '../camera/camera'

/** Gives a page that lays nothing out what a map asks for: a view of the picture's size, seen flat. */
export function stubFlatPage({ reducedMotion = false } = {}): void {
  vi.stubGlobal('matchMedia', (query: string) =>
    Object.assign(new EventTarget(), { matches: query.includes('coarse') || reducedMotion }),
  )
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe() {}
      disconnect() {}
    },
  )
  vi.spyOn(Element.prototype, 'clientWidth', 'get').mockReturnValue(MAP_SIZE.width)
  vi.spyOn(Element.prototype, 'clientHeight', 'get').mockReturnValue(MAP_SIZE.height)
  vi.spyOn(Element.prototype, 'getBoundingClientRect').mockReturnValue(DOMRect.fromRect(MAP_SIZE))
}
