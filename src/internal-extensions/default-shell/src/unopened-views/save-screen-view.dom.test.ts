/*
 * Drives the save screen through its buttons and keys, with the archive and the dialogs faked, and
 * also checks the wording of relative times. openSaves draws one screen and returns spies for the
 * archive calls, the titles of the questions asked and a function that answers them. Questions
 * stay open until a test answers, so it can click again or remove the screen in between.
 */
import { createDeferred } from '@engine/base/deferred'
import { isRecord } from '@engine/base/records'
import { yieldToEventLoop } from '@engine/base/signals'
import { fake } from '@engine/testing/fakes/fake'
import { muteConsole } from '@engine/testing/probes/console'
import { shownToasts } from '@engine/testing/probes/toasts'
import type { SDKArchiveSlot } from '@qev-studio/sdk'
import { flushSync } from 'react-dom'
import { expect, test, vi } from 'vitest'
import { SaveScreen } from '../save-screen/save-screen'
import { drawView, fakeContext } from '../testing/shell-context'
import { formatRelativeTime } from './relative-time'

/**
 * The id -1 marks the quick save; it lies outside the numbered slots, which start at 1.
 */
const summary = (id: number): SDKArchiveSlot => ({
  id,
  createdTime: 0,
  modifiedTime: 0,
  snapshotDataUri: '',
  currentSpeaker: '',
  currentDialogueText: '',
  isQuickSave: id === -1,
})

/** Slot 2 and the quick save are filled. */
function openSaves(payload: Record<string, unknown>, stored?: Record<string, unknown>) {
  const archive = { save: vi.fn(async () => true), load: vi.fn(async () => {}), delete: vi.fn(async () => {}) }
  const questions: unknown[] = []
  // One reply serves every question of a screen, so a screen can be answered only once.
  const reply = createDeferred<unknown>()
  // Stands in for the dialog: it notes the title, waits for the reply and passes it to the
  // question's own callback. A call with another shape throws, so a wrong payload does not go
  // unnoticed.
  async function invoke(_slot: string, question: unknown) {
    if (!isRecord(question) || typeof question.onResolve !== 'function') throw new Error('not a question')
    questions.push(question.title)
    question.onResolve(await reply.promise)
  }
  const context = fakeContext(
    { archive: fake({ ...archive, useSlots: () => [summary(-1), summary(2)] }), system: fake({ invoke }) },
    stored,
  )
  // Yields after resolving so that the code waiting for the reply has run before the test looks at
  // the result.
  function answer(result: unknown) {
    reply.resolve(result)
    return yieldToEventLoop()
  }
  return { ...drawView(new SaveScreen(payload).render(), context), archive, questions, answer }
}

/**
 * Each press is rendered before the next one, so every key starts from the page that the previous
 * one reached.
 */
const pressKey = (key: string) => flushSync(() => window.dispatchEvent(new KeyboardEvent('keydown', { key })))

// Unset and non-numeric counts fall back to 30 slots, which makes five pages. Eight slots need two
// pages, the second with slots 7 and 8, and zero still shows one page without cards.
test.each([
  [undefined, '05 / 05', '#25 #26 #27 #28 #29 #30'],
  ['many', '05 / 05', '#25 #26 #27 #28 #29 #30'],
  [8, '02 / 02', '#07 #08'],
  [0, '01 / 01', ''],
])('with slotCount %s the last page is %s', (slotCount, counter, numbers) => {
  const { texts, button } = openSaves({}, { slotCount })
  // The leading left key and the surplus right keys must have no effect at either end.
  for (const key of ['ArrowLeft', ...Array(6).fill('ArrowRight')]) pressKey(key)
  expect([texts('.qev-header-count'), texts('.qev-card-badge').join(' ')]).toEqual([[counter], numbers])
  expect(button('下一页')).toHaveProperty('disabled', true)
})

test('a page slides in from the side that it lies on', () => {
  const { button, find } = openSaves({})
  const directionAfter = (label: string) => {
    flushSync(() => button(label).click())
    return find('.qev-saves-grid').dataset.direction
  }
  // The second click on page 4 is already on that page, so the direction stays "right". Going back
  // one page gives "left", and page 5 lies to the right again.
  expect(['第 4 页', '第 4 页', '上一页', '第 5 页'].map(directionAfter)).toEqual(['right', 'right', 'left', 'right'])
})

test.each([
  ['done', async () => true, ['✓已保存到 #01']],
  ['declined', async () => false, []],
  ['failed', () => Promise.reject(new Error('full')), ['×保存失败']],
])('a save runs alone, and once it is %s the cards work again', async (_, outcome, toasts) => {
  muteConsole('error')
  const { button, archive, all } = openSaves({})
  archive.save.mockImplementation(outcome)
  // Both clicks fall into one flushSync, before the buttons are drawn as disabled, so the refusal
  // of the second save cannot come from the disabled attribute.
  flushSync(() => {
    button('保存到空槽位 #01').click()
    button('覆盖存档 #02').click()
  })
  expect(all('.qev-card button:enabled')).toEqual([])
  // All six cards of the page are usable again after success, refusal and failure alike.
  await expect.poll(() => all('.qev-card-button:enabled')).toHaveLength(6)
  expect([archive.save.mock.calls, shownToasts()]).toEqual([[[1]], toasts])
})

// Loading from the title asks nothing and runs even though the answer is false. From the game only
// a result of exactly true loads; the text "yes" does not.
test.each([
  ['title', false, [], [[2]]],
  ['game', true, ['提示'], [[2]]],
  ['game', 'yes', ['提示'], []],
])('a load from the %s, answered %s', async (source, result, asked, loads) => {
  const { button, archive, questions, answer } = openSaves({ mode: 'load', source })
  // The empty slot is disabled, and the repeated click on slot 2 must lead to neither a second
  // question nor a second load.
  for (const label of ['空槽位 #01', '读取存档 #02', '读取存档 #02']) button(label).click()
  await answer(result)
  expect([questions, archive.load.mock.calls]).toEqual([asked, loads])
})

test('deleting asks first, and an answer after the screen has gone deletes nothing', async () => {
  const [open, gone] = [openSaves({}), openSaves({})]
  for (const { button } of [open, gone]) button('删除存档 #02').click()
  // Unmounts one of the two screens while its question is still open.
  gone.draw(null)
  await Promise.all([open.answer(true), gone.answer(true)])
  expect([open.archive.delete.mock.calls, gone.archive.delete.mock.calls]).toEqual([[[2]], []])
  expect([open.questions, shownToasts()]).toEqual([['删除存档 #02'], ['·已删除 #02']])
  expect(openSaves({}, { allowDelete: false }).all('.qev-card-delete')).toEqual([])
})

test.each([
  [-5, '刚刚'],
  [0.99, '刚刚'],
  [59.9, '59 分钟前'],
  [1439, '23 小时前'],
  [1440, '26/03/04 00:07'],
])('a save made %s minutes ago reads %s', (minutes, label) => {
  // The date is built from local parts and the label is formatted in local time, so the expected
  // text does not depend on the machine's time zone. Month 2 is March.
  const savedAt = new Date(2026, 2, 4, 0, 7).getTime()
  vi.spyOn(Date, 'now').mockReturnValue(savedAt + minutes * 60_000)
  expect(formatRelativeTime(savedAt)).toBe(label)
})
