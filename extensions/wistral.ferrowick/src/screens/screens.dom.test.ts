/*
 * Runs the screens against the engine's real document parser and UI controller and reads back what
 * they wrote. The first tests check the documents themselves: that they parse without warnings,
 * that no button is covered and that each element id used by the code exists. The rest open one
 * screen at a time through `openScreens`, press its buttons by id and compare texts, styles and
 * the value with which the screen ends. Schedules come from `town`, a new game with a few fields
 * replaced, and the bag and ledger tests let the screen's callbacks replace the schedule as the
 * game would.
 */
import { yieldToEventLoop } from '@engine/base/signals'
import { muteConsole } from '@engine/testing/probes/console'
import { compileVisualUICustomCssReportForScope } from '@engine/ui/visual-ui/custom-css/compile'
import { parseVisualUIDocument } from '@engine/ui/visual-ui/document/parse-document'
import { VisualUIRuntimeController } from '@engine/ui/visual-ui/renderer/controller'
import type { EngineSDKContext } from '@qev-studio/sdk'
import { expect, test, vi } from 'vitest'
import type { TownRole } from '../data/records'
import type { DaySchedule, RoleSkill, ScheduledEvent, TownItem } from '../schedule/records'
import { newGame } from '../schedule/state'
import { work, 使用物品, 研习角色技能 } from '../schedule/workshop'
import { playDayTurn } from './day-turn'
import { 可视化界面, 扩展界面名称 } from './documents'
import { 显示游玩指南 } from './guide'
import { 显示背包 } from './inventory'
import { 显示制作手册 } from './ledger'
import { 绑定地图HUD } from './map-hud'
import { 等待可视化界面 } from './modal'
import { 显示试玩评测 } from './playtest-report'
import { 显示事件奖励提示 } from './reward-toast'
import type { SubScreens } from './sub-screens'
import { openScreens, readScreenDocument } from './testing/open-screens'
import { 显示工作结算 } from './work-result'
import { 显示工作室 } from './workshop'

const EVENT: ScheduledEvent = { location: 'archive', story: { chapterId: 'c', fragmentId: 'f', cast: [] } }
const SKILL: RoleSkill = { 名称: '速写', 好感门槛: 6, 能力项: 'art', 能力奖励: 2, 进度奖励: 5 }
const [WORKSHOP, HUD, BAG, LEDGER, REPORT, TOAST] = [
  可视化界面.工作室,
  可视化界面.地图,
  可视化界面.背包,
  可视化界面.制作手册,
  可视化界面.试玩评测,
  可视化界面.事件奖励,
]

/**
 * The changes replace whole fields and are not merged into them: `affection: { makoto: 4 }` is
 * then the entire affection record.
 */
const town = (changes: Partial<DaySchedule> = {}): DaySchedule => ({ ...newGame(1), ...changes })
const subScreens = (changes: Partial<SubScreens> = {}): SubScreens => ({
  打开物品界面: async () => {},
  打开制作手册: async () => {},
  打开游玩指南: async () => {},
  openArchive: async () => {},
  ...changes,
})
const item = (id: string, 名称: string): TownItem => ({
  id,
  名称,
  等级: '稀有',
  图标: `./assets/${id}.png`,
  效果: { stats: { art: 1 }, budget: 0, progress: 0 },
})
/**
 * The empty type and description make the ledger fall back to its placeholders, and the portrait
 * carries the `assets/` prefix that the ledger cuts off.
 */
const role = (id: string, 技能?: RoleSkill): TownRole => ({
  id,
  名称: '阿琴',
  角色ID: id,
  头像: '',
  启用: true,
  隔天换地点: true,
  地点: [],
  档案: { 类型: '', 简介: '', 立绘: 'assets/makoto.png', 技能 },
})

/**
 * Takes the schedule first and the context later, because `show` and the table of openers supply
 * the context themselves.
 */
const showWorkshop =
  (schedule: DaySchedule, screens = subScreens()) =>
  (context: EngineSDKContext) =>
    显示工作室(context, { schedule: () => schedule, studioName: '白纸社', subScreens: screens })

/**
 * The HUD binds to a document that is already open, so it is opened here by hand. `done` gathers
 * camera commands and studio visits in the order of the presses, and `round` is an object so that
 * a test can switch `isLeaving` after the binding.
 */
async function openHUD(schedule: DaySchedule) {
  const screens = await openScreens()
  const done: string[] = []
  const round = { isLeaving: false }
  const document = await screens.context.visualUI.open(扩展界面名称(HUD), { modal: true })
  const hud = 绑定地图HUD(document, {
    schedule: () => schedule,
    subScreens: subScreens(),
    isLeaving: () => round.isLeaving,
    moveCamera: (command) => done.push(command),
    goToStudio: () => done.push('studio'),
  })
  return { ...screens.screen(HUD), hud, done, round }
}

test.each([...Object.values(可视化界面), 'varnel-comic-dialogue'])('nothing in %s is refused', (name) => {
  const { document, warnings } = parseVisualUIDocument(readScreenDocument(name))
  // An element without custom CSS counts as an empty text, so every element goes through the
  // compiler.
  const css = document.elements.map(({ style }) => String(style?.customCss ?? ''))
  const issues = css.flatMap((text) => compileVisualUICustomCssReportForScope('.a', text).issues)
  expect([warnings, issues]).toEqual([[], []])
})

test.each(Object.values(可视化界面))('nothing in %s lies over a button and takes its presses', (name) => {
  const shown = parseVisualUIDocument(readScreenDocument(name)).document.elements.filter(({ hidden }) => !hidden)
  // Compares centres: a button counts as covered when its middle lies inside an element that comes
  // later in the list. A button from 100 to 140 has its middle at 120; an element from 110 to 140
  // covers it, while one from 130 to 170 overlaps its edge and passes. Both axes have to agree.
  // Hidden elements were filtered out before, so they cover nothing here.
  const covered = shown.filter(({ type, rect: { x, y, w, h } }, index) => {
    const isOver = ({ rect }: (typeof shown)[number]) =>
      Math.abs(rect.x + rect.w / 2 - x - w / 2) < rect.w / 2 && Math.abs(rect.y + rect.h / 2 - y - h / 2) < rect.h / 2
    return type === 'button' && shown.slice(index + 1).some(isOver)
  })
  expect(covered.map(({ id }) => id)).toEqual([])
})

test('every element that the screens write to or listen on is in its document', async () => {
  const used = new Set<string>()
  // Taken before the spies replace them. The spies note the id and then call these originals, so
  // the screens go on working; fetched later, the spies would call themselves without end.
  const { patchElement, onClick } = VisualUIRuntimeController.prototype
  vi.spyOn(VisualUIRuntimeController.prototype, 'patchElement').mockImplementation(function (
    this: VisualUIRuntimeController,
    id,
    patch,
  ) {
    used.add(id)
    patchElement.call(this, id, patch)
  })
  vi.spyOn(VisualUIRuntimeController.prototype, 'onClick').mockImplementation(function (
    this: VisualUIRuntimeController,
    id,
    handler,
  ) {
    used.add(id)
    return onClick.call(this, id, handler)
  })
  // Three kinds of item fill the three slots of a bag page, so the elements of each slot get
  // written and thereby checked.
  const schedule = town({ 背包: { a: 1, b: 1, c: 1 } })
  const items = new Map(['a', 'b', 'c'].map((id) => [id, item(id, id)]))
  const result = { label: '', stats: {}, affection: {}, budget: 0, progress: 0 }
  const openers: Partial<Record<string, (context: EngineSDKContext) => unknown>> = {
    [可视化界面.翻页]: (context) => playDayTurn(context, 2),
    [可视化界面.工作结算]: (context) => 显示工作结算(context, { schedule, studioName: '', result }),
    [WORKSHOP]: showWorkshop(schedule),
    [BAG]: (context) => 显示背包(context, { schedule: () => schedule, items, use: () => null, update() {} }),
    [LEDGER]: (context) =>
      显示制作手册(context, { schedule: () => schedule, roles: [role('makoto', SKILL)], study() {} }),
    [REPORT]: (context) => 显示试玩评测(context, schedule),
    [可视化界面.游玩指南]: 显示游玩指南,
    [TOAST]: (context) => 显示事件奖励提示(context, { affection: { ena: 1 }, 物品奖励: {} }),
  }
  const missing: string[] = []
  const check = (name: string) => {
    const text = JSON.stringify(readScreenDocument(name))
    // Looks each id up in the document's serialised text and reports the absent ones with the
    // screen's name.
    missing.push(...[...used].filter((id) => !text.includes(`"refId":"${id}"`)).map((id) => `${name}: ${id}`))
    // Emptied after each screen, or the ids of one would be searched for in the document of the
    // next.
    used.clear()
  }
  for (const [name, open] of Object.entries(openers)) {
    const { context, host, isOpen, abandonRun } = await openScreens()
    void open?.(context)
    // The guide is opened under its plain name as a document of the project, so the host is asked
    // for that name as well.
    await expect.poll(() => isOpen(name) || host.isVisualUIOpened(name)).toBe(true)
    await yieldToEventLoop()
    // Guards against an empty success: a screen that touched nothing would have no missing ids
    // either.
    expect(used.size, name).toBeGreaterThan(0)
    check(name)
    abandonRun()
  }
  const { hud } = await openHUD(schedule)
  // The two zooms stand at opposite limits: 1 dims the button for zooming out and 2.8 the one for
  // zooming in, so both get a style write.
  hud.更新缩放(1)
  hud.更新缩放(2.8)
  check(HUD)
  expect(missing).toEqual([])
})

test('a modal screen ends with its document, with the run, or with the fault of its filling', async () => {
  const { context, show, isOpen, abandonRun, host } = await openScreens()
  const broken = await show(() =>
    等待可视化界面(context, BAG, () => {
      throw new Error('no items')
    }),
  )
  // The opening itself succeeds. The error thrown while filling is kept and thrown again by the
  // modal, which also closes the document on its way out.
  await expect(broken.ended).rejects.toThrow('no items')
  await expect.poll(() => isOpen(BAG)).toBe(false)

  const closed = await show(() => 等待可视化界面(context, BAG, () => {}))
  expect(closed.settled).not.toHaveBeenCalled()
  // Closed from the host's side, without a button of the screen, to show that the promise follows
  // the document.
  await host.close(`ui:${扩展界面名称(BAG)}`)
  await closed.ended

  const abandoned = await show(() => 等待可视化界面(context, BAG, () => {}))
  abandonRun()
  await abandoned.ended
  await expect.poll(() => isOpen(BAG)).toBe(false)
  const configure = vi.fn()
  // The run is already abandoned, so the call returns before it opens or fills anything.
  await 等待可视化界面(context, BAG, configure)
  expect([isOpen(BAG), configure.mock.calls.length]).toEqual([false, 0])
})

test('the workshop takes the first job that the budget allows, and none under another screen', async () => {
  const { show, screen } = await openScreens()
  let closeBag = () => {}
  // The bag's promise stays pending until the test calls `closeBag`, which holds the workshop in
  // the state of having another screen open.
  const 打开物品界面 = vi.fn(() => new Promise<void>((resolve) => (closeBag = resolve)))
  // A budget of 60 is exactly the price of the first job, so this also shows that spending
  // everything is allowed.
  const { ended } = await show(showWorkshop(town({ budget: 60 }), subScreens({ 打开物品界面 })))
  const { text, style, isHidden, click } = screen(WORKSHOP)
  expect(text('counter')).toBe('日程 1/8 天　经费 60　进度 0/100')
  expect([0, 1, 2, 3].map((job) => text(`job-detail-${job}`))).toEqual([
    '经费 -60 · 进度 +15',
    '经费不足',
    '经费不足',
    '经费 +130 · 进度 +6',
  ])
  expect([style('job-0')?.borderColor, style('job-1')?.borderColor]).toEqual(['#141414', '#757575'])
  expect(['end-day', 'finish', 'ending', 'actions'].map(isHidden)).toEqual([true, true, true, false])

  // Four presses without effect on the outcome, except for the first one on the bag: job 1 is too
  // expensive, and the second bag press and job 0 come while the bag is open.
  await click('job-1')
  await click('bag')
  await click('bag')
  await click('job-0')
  expect(打开物品界面).toHaveBeenCalledTimes(1)
  closeBag()
  // The workshop learns of the closing through a promise, so it needs a turn of the event loop
  // before it takes presses again.
  await yieldToEventLoop()
  await click('job-0')
  expect(await ended).toEqual({ type: 'work', job: 'draft' })
})

// One button serves three situations. The last day yields the same choice as any other finished
// day and differs in its label alone.
test.each([
  ['events are due', { 每日事件: [[EVENT]] }, '前往今日事件', { type: 'view', view: 'map' }],
  ['the work is done', { workedToday: true }, '结束今天', { type: 'end-day' }],
  ['the last day is done', { workedToday: true, day: 8 }, '查看最终结算', { type: 'end-day' }],
])("while %s, the workshop's way on says so", async (_, changes, label, choice) => {
  const { show, screen } = await openScreens()
  const { ended } = await show(showWorkshop(town(changes)))
  expect(screen(WORKSHOP).text('end-day')).toBe(label)
  await screen(WORKSHOP).click('end-day')
  expect(await ended).toEqual(choice)
})

test('a finished schedule leaves only its verdict and the way out', async () => {
  const { show, screen } = await openScreens()
  const { ended } = await show(showWorkshop(town({ finished: true, day: 8, progress: 60, workedToday: true })))
  const { text, isHidden, click } = screen(WORKSHOP)
  const ids = ['actions', 'job-0', 'map', 'end-day', 'ending', 'finish']
  expect(ids.map(isHidden)).toEqual([true, true, true, true, false, false])
  expect([text('title'), text('ending-verdict')]).toEqual(['试玩会', '可玩的原型'])
  await click('finish')
  expect(await ended).toEqual({ type: 'finish' })
})

// The archive stands for any screen that fails. Its rejection is caught, logged and shown as a
// message, and the guide, which does open, takes the message away.
test('a screen that cannot open says so over the workshop, until the next one opens', async () => {
  const warn = muteConsole('warn')
  const { show, screen } = await openScreens()
  await show(showWorkshop(town(), subScreens({ openArchive: () => Promise.reject(new Error('offline')) })))
  const { isHidden, click } = screen(WORKSHOP)
  await click('save')
  expect([isHidden('toolbar-error'), warn.mock.calls[0]?.[0]]).toEqual([false, '[ferrowick] 子界面无法打开'])
  await click('guide')
  expect(isHidden('toolbar-error')).toBe(true)
})

test('the HUD shows the day, and its buttons stop at the limits of the zoom', async () => {
  // After the work one event is still due, so the first pip is used up, the second is red and the
  // third, for the work, is pale. The way to the studio stays hidden for the same reason.
  const worked = work(town(), 'budget')
  const { text, style, isHidden, click, hud, done, round } = await openHUD({ ...worked, 每日事件: [[EVENT]] })
  expect([1, 2, 3].map((pip) => style(`action-point-${pip}`)?.fill)).toEqual(['#fffdfa', '#c51926', '#fffdfa'])
  expect([text('day-value'), text('budget-value'), isHidden('go-studio')]).toEqual(['1 / 8 天', '490', true])
  expect(text('recent-result-values')).toBe('预算管理 +3 · 经费 +130 · 进度 +6')

  // Of the four presses two get through. At zoom 1 zooming out is refused and zooming in passes;
  // at 2.8 it is the other way round.
  hud.更新缩放(1)
  await click('zoom-out')
  await click('zoom-in')
  hud.更新缩放(2.8)
  await click('zoom-in')
  await click('zoom-out')
  expect(done).toEqual(['放大', '缩小'])
  round.isLeaving = true
  // Would swap the two opacities if the round were still going on. They keep the values from zoom
  // 2.8.
  hud.更新缩放(1)
  expect([style('zoom-in')?.opacity, style('zoom-out')?.opacity]).toEqual([55, 100])
})

test('the inventory turns pages, and goes back when the last item of a page is used up', async () => {
  const { show, screen } = await openScreens()
  // An author may call an item what every record inherits.
  const items = new Map(['a', 'b', 'c', 'd', 'valueOf'].map((id) => [id, item(id, `物品${id}`)]))
  let schedule = town({ 背包: { a: 2, b: 1, c: 1, d: 1 } })
  await show((context) =>
    显示背包(context, {
      schedule: () => schedule,
      items,
      use: (used) => 使用物品(schedule, used),
      update: (changed) => (schedule = changed),
    }),
  )
  const { text, image, isHidden, click } = screen(BAG)
  expect(image('item-icon-0'), 'an address, and no path of an asset').toMatch(/^http.*\/assets\/a\.png$/)
  // Five items exist but four kinds are held, 2 + 1 + 1 + 1 = 5 pieces, and four kinds at three a
  // page make two pages. `valueOf` must count as not held.
  expect([text('inventory-counts'), text('inventory-page')]).toEqual(['种类 4    件数 5', '1 / 2'])
  await click('inventory-next')
  expect([text('item-name-0'), isHidden('item-1'), isHidden('use-1')]).toEqual(['物品d', true, true])
  // Uses up the last item of page 2. Three kinds remain, which fit on one page, so the screen
  // falls back to it and slot 0 now holds another item.
  await click('use-0')
  expect([text('item-name-0'), isHidden('inventory-page'), text('inventory-feedback')]).toEqual([
    '物品a',
    true,
    '使用 · 物品d    艺术修养 +1',
  ])

  await click('use-0')
  expect(schedule.背包, 'the second press of a double click uses up no other item').toEqual({ a: 2, b: 1, c: 1 })
  // Puts the clock a second ahead, beyond the 400 ms in which a press counts as part of a double
  // click. The same press now takes one of the two pieces.
  vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 1000)
  await click('use-0')
  expect(schedule.背包).toEqual({ a: 1, b: 1, c: 1 })
})

test('the ledger teaches a skill once the affection is there', async () => {
  const { show, screen } = await openScreens()
  // Two points short of the skill's threshold of 6, so the skill is shown but cannot be learned
  // yet.
  let schedule = town({ affection: { makoto: 4 } })
  await show((context) =>
    显示制作手册(context, {
      schedule: () => schedule,
      roles: [role('makoto', SKILL), role('yiye', { ...SKILL, 好感门槛: 0 })],
      study: (id, skill) => (schedule = 研习角色技能(schedule, id, skill)),
    }),
  )
  const { text, style, isHidden, click } = screen(LEDGER)
  const profile = () => [text('detail-name'), text('detail-threshold'), text('detail-skill'), text('learn-state')]
  expect(profile()).toEqual(['阿琴', '研习门槛 6', '速写', '还差 2 点好感'])
  expect(isHidden('learn')).toBe(true)

  // This skill has a threshold of 0 and the schedule holds no affection for her. The bar must
  // still be full and the button offered.
  await click('select-yiye')
  expect(style('bond-fill')?.fill).toContain('100%')
  expect([isHidden('learn'), isHidden('learn-state')]).toEqual([false, true])
  // The callback replaces `schedule`, and the screen reads it anew: art rises from 0 to 2 and
  // progress from 0 to 5.
  await click('learn')
  expect([text('learn-state'), text('ledger-stat-art'), text('ledger-progress')]).toEqual(['已掌握', '2', '5 / 100'])

  // She has no role here, so the name comes from the table of heroines, and everything about a
  // skill is hidden. The portrait selects just as the tab does.
  await click('portrait-ena')
  expect(profile().slice(0, 3)).toEqual(['惠娜', '', '暂无可学技能'])
  const ids = ['bond-track', 'bond-fill', 'learn', 'learn-state', 'learn-state-bg']
  expect(ids.map(isHidden)).toEqual([true, true, true, true, true])
})

test.each([
  [{}, '暂无好感记录'],
  [{ makoto: 3, ena: 3 }, '真琴、惠娜 · 3 点'],
  [{ makoto: 3, ena: 3, yiye: 3 }, '真琴等 3 人 · 3 点'],
])('with the affection %j the report says %s', async (affection, expected) => {
  const { show, screen } = await openScreens()
  await show((context) => 显示试玩评测(context, town({ affection })))
  expect(screen(REPORT).text('report-affection')).toBe(expected)
})

test('rewards that follow each other share a toast, which closes after the last one', async () => {
  const { context, host, screen, isOpen } = await openScreens()
  const beans = { beans: { 名称: '咖啡豆', 数量: 1 } }
  显示事件奖励提示(context, { affection: { makoto: 1 }, 物品奖励: beans })
  await expect.poll(() => isOpen(TOAST)).toBe(true)
  await yieldToEventLoop()
  // Replaced after the toast is open, because the polling above needs real time to pass.
  vi.useFakeTimers()
  try {
    显示事件奖励提示(context, { affection: { ena: -1, makoto: 1 }, 物品奖励: beans })
    expect(screen(TOAST).text('reward-message')).toBe('真琴好感 +2 · 惠娜好感 -1\n获得 咖啡豆 ×2')
    await vi.advanceTimersByTimeAsync(2000)
    // Brings her sum from -1 back to 0, which removes her from the text, and restarts the 3200 ms.
    // After 3100 ms the toast is still there, though 5100 ms have passed since the second reward;
    // 200 ms more close it.
    显示事件奖励提示(context, { affection: { ena: 1 }, 物品奖励: {} })
    await vi.advanceTimersByTimeAsync(3100)
    expect(screen(TOAST).text('reward-message')).toBe('真琴好感 +2\n获得 咖啡豆 ×2')
    await vi.advanceTimersByTimeAsync(200)
    expect(host.getVisualUIHandle(扩展界面名称(TOAST))).toBeUndefined()
  } finally {
    // In `finally`, so that a failed expectation does not leave the next test with a stopped
    // clock.
    vi.useRealTimers()
  }
})

test('the day-turn card closes by itself, and stays away while a save is loading', async () => {
  const { context, show, isOpen } = await openScreens()
  const { ended } = await show(() => playDayTurn(context, 2))
  expect(isOpen(可视化界面.翻页)).toBe(true)
  await ended

  // With a save being restored the call must resolve by itself too, without a card that would hold
  // up the loading.
  const restoring = await openScreens({ isRestoring: true })
  await playDayTurn(restoring.context, 2)
  expect(restoring.isOpen(可视化界面.翻页)).toBe(false)
})
