/*
 * Draws the whole `MapScreen` on a stubbed page without layout and checks when it reports
 * readiness, how its exit wipe ends, what the pins say and what a broken picture leaves behind.
 * Timeouts are faked before each test, so the waits pass only when a test advances them.
 */
import { mount } from '@engine/testing/rigs/mount'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import type { TownRole } from '../data/records'
import type { TownVisit } from '../schedule/records'
import { newGame } from '../schedule/state'
import { MapScreen, type MapScreenProps } from './map-screen'
import { stubFlatPage } from './testing/flat-page'

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
})
afterEach(() => {
  vi.useRealTimers()
})

/**
 * `decode` stands for the browser's picture decoding, which the readiness hook waits for; by
 * default it succeeds at once. It must be stubbed before the draw, because the hook creates its
 * `Image` in an effect of the first render.
 */
function openScreen(props: Partial<MapScreenProps> = {}, decode = () => Promise.resolve()) {
  stubFlatPage()
  vi.stubGlobal(
    'Image',
    class {
      decode = decode
    },
  )
  const page = mount(null)
  page.draw(<MapScreen state={newGame(1)} image={(file) => file} 进入地点={() => undefined} {...props} />)
  return page
}

const role = (id: string, 名称: string): TownRole => ({
  id,
  名称,
  角色ID: id,
  头像: `${id}.webp`,
  启用: true,
  隔天换地点: true,
  地点: [],
  档案: { 类型: '', 简介: '', 立绘: '' },
})

test.each([
  ['decoded after 200 ms', 200, () => new Promise<void>((resolve) => setTimeout(resolve, 200))],
  ['broken', 0, () => Promise.reject(new Error('broken'))],
  ['never answering', 1000, () => new Promise<void>(() => undefined)],
])('a picture that is %s reveals the map after %s ms', async (_, expectedMs, decode) => {
  const onReady = vi.fn()
  openScreen({ 地图就绪: onReady }, decode)
  // Stops one millisecond short, so the next check proves that the map is not revealed early: for
  // 1000 ms it looks at 999. The broken picture has no wait, and is checked before its rejection
  // has been handled.
  if (expectedMs > 0) await vi.advanceTimersByTimeAsync(expectedMs - 1)
  expect(onReady).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  await expect.poll(() => onReady.mock.calls.length).toBe(1)
})

test('a round can go on when its exit wipe is cancelled', async () => {
  const finished = Promise.reject(new DOMException('', 'AbortError'))
  // Unmounting cancels the stored wipe, so the stub needs `cancel` as well as `finished`.
  Object.assign(Element.prototype, { animate: () => ({ finished, cancel: () => undefined }) })
  onTestFinished(() => void Reflect.deleteProperty(Element.prototype, 'animate'))
  let leave: (() => Promise<void>) | undefined
  const disconnect = vi.fn()
  const page = openScreen({
    连接离场(playOutro) {
      leave = playOutro
      return disconnect
    },
  })
  // The rejected `finished` must not reach the caller, who would otherwise be stopped by the
  // cancelled animation.
  await expect(leave?.()).resolves.toBeUndefined()
  // Drawing nothing unmounts the screen, which runs the cleanup that `连接离场` returned.
  page.draw(null)
  expect(disconnect).toHaveBeenCalledOnce()
})

test('the pins tell what waits at each place', () => {
  // `yiye` is in the cast but gets no role below, while `mafuyu` gets a role but is not in the
  // cast. Neither may show up on the pin.
  const story = { chapterId: '', fragmentId: '', cast: ['ena', 'makoto', 'yiye'] }
  const visits: TownVisit[] = [
    { location: 'archive', story },
    { location: 'coffee', story: { ...story, cast: [] } },
    { location: 'market', emptyVisit: true },
  ]
  const page = openScreen({
    events: new Map(visits.map((visit) => [visit.location, visit])),
    角色: [role('makoto', '真琴'), role('mafuyu', '真冬'), role('ena', '惠娜')],
  })
  const pin = (place: string) => page.find(`button[data-place="${place}"]`)
  const told = (place: string) => [pin(place).getAttribute('aria-label'), pin(place).textContent]
  expect(told('studio')).toEqual(['回工作室 · Tallowby 工作室', '我的工作室Tallowby 工作室'])
  // Names and pictures follow the order of the roles, not of the cast: the cast starts with `ena`,
  // yet 真琴 comes first.
  expect(told('archive')).toEqual(['旧书馆 · 今日事件 · 真琴 · 惠娜', '今日事件旧书馆'])
  expect([...pin('archive').querySelectorAll('img')].map(({ src }) => src.split('/').at(-1))).toEqual([
    'makoto.webp',
    'ena.webp',
  ])
  expect(told('coffee')).toEqual(['栗窗 · 今日事件', '今日事件栗窗'])
  expect(told('market')).toEqual(['商业街 · 可前往看看', '商业街'])
  expect(told('company')).toEqual(['岚渡科技', '岚渡科技'])
})

test('a picture that is missing leaves its place empty', () => {
  const story = { chapterId: '', fragmentId: '', cast: ['ena'] }
  const page = openScreen({
    events: new Map([['archive', { location: 'archive', story }]]),
    角色: [role('ena', '惠娜')],
  })
  // The first `image` element is the town itself, ahead of the posters.
  const [avatar, town] = [page.find('img'), page.find('image')]
  for (const picture of [avatar, town]) picture.dispatchEvent(new Event('error'))
  expect([avatar, town].map(({ style }) => style.visibility)).toEqual(['hidden', 'hidden'])
  expect(page.find('.fwk-satellite').style.visibility).toBe('')
})
