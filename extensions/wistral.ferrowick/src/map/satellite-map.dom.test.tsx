/*
 * Prepares a page for the map on which size, media settings, timeouts and animation frames are all
 * under the test's control.
 */
import { mount } from '@engine/testing/rigs/mount'
import { act } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { newGame } from '../schedule/state'
import { MapScreen, type MapScreenProps } from './map-screen'

const VIEW = { width: 1672, height: 941 }
const EVENT = { location: 'archive', story: { chapterId: 'chapter', fragmentId: 'fragment', cast: [] } }

beforeEach(() => {
  // Frames are faked together with timeouts, so camera motion cannot run on between two checks.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'requestAnimationFrame', 'cancelAnimationFrame'] })
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

/** A map of the picture's own size, on a page that lays nothing out. It is flat unless the pointer is fine. */
function openMap(media: readonly string[], props: Partial<MapScreenProps> = {}) {
  // A query matches when it contains one of these strings: with `fine` in the list, `(pointer:
  // fine)` matches and `(pointer: coarse)` does not.
  const settings = new Set(media)
  vi.stubGlobal('matchMedia', (query: string) =>
    Object.assign(new EventTarget(), { matches: [...settings].some((setting) => query.includes(setting)) }),
  )
  vi.stubGlobal('ResizeObserver', class {
    observe() {}
    disconnect() {}
  })
  vi.stubGlobal('Image', class {
    decode = () => Promise.resolve()
  })
  vi.spyOn(Element.prototype, 'clientWidth', 'get').mockReturnValue(VIEW.width)
  vi.spyOn(Element.prototype, 'clientHeight', 'get').mockReturnValue(VIEW.height)
  // The rectangle starts at 0, 0, so client coordinates equal positions inside the viewport.
  vi.spyOn(Element.prototype, 'getBoundingClientRect').mockReturnValue(DOMRect.fromRect(VIEW))
  Element.prototype.setPointerCapture = () => undefined
}
