import { beforeEach, expect, test, vi } from 'vitest'
import { capFrameRate, RenderTickerCoordinator } from './render-ticker'

let now: number
let frame: FrameRequestCallback | undefined

beforeEach(() => {
  now = 1000
  vi.spyOn(performance, 'now').mockImplementation(() => now)
  vi.stubGlobal('requestAnimationFrame', (callback: FrameRequestCallback) => {
    frame = callback
    return 1
  })
  vi.stubGlobal('cancelAnimationFrame', () => {})
})

test('the first frame after an idle time is not held back by the frame-rate cap', () => {
  const coordinator = new RenderTickerCoordinator()
  capFrameRate(coordinator.getTicker(), 30)
  coordinator.addBeforeRenderListener(() => {})?.()

  now = 5000
  const times: number[] = []
  const remove = coordinator.addBeforeRenderListener((time) => times.push(time))
  for (const time of [5005, 5010, 5038]) frame?.(time)
  expect(times).toEqual([5005, 5038])

  coordinator.destroy()
  expect(remove).not.toThrow()
  expect(coordinator.addBeforeRenderListener(() => {})).toBeUndefined()
})

test('all listeners are told the same frame time, also after one of them has woken a layer', () => {
  const coordinator = new RenderTickerCoordinator()
  const times: number[] = []
  coordinator.addBeforeRenderListener(() => coordinator.getTicker().add(() => {}))
  coordinator.addBeforeRenderListener((time) => times.push(time))
  now = 1020
  frame?.(1016)
  expect(times).toEqual([1016])
  coordinator.destroy()
})
