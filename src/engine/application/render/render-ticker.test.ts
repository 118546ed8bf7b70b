import { expect, test, vi } from 'vitest'
import { capFrameRate, RenderTickerCoordinator } from './render-ticker'

test('the first frame after an idle time is not held back by the frame-rate cap', () => {
  let now = 1000
  let frame: FrameRequestCallback | undefined
  vi.spyOn(performance, 'now').mockImplementation(() => now)
  vi.stubGlobal('requestAnimationFrame', (callback: FrameRequestCallback) => {
    frame = callback
    return 1
  })
  vi.stubGlobal('cancelAnimationFrame', () => {})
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
