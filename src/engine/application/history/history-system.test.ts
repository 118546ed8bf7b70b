/*
 * Checks the history list, its notifications, its kept places and the recorded decisions. The
 * setup fills the list before it subscribes the callback, so the counted calls come only from the
 * test itself.
 */
import { createTestEngine } from '@engine/testing/test-engine'
import type { HistoryPlace } from '@engine/types/play-records'
import { expect, test, vi } from 'vitest'
import { QEVHistorySystem } from './history-system'

function setUp(lines: string[] = []) {
  const history = new QEVHistorySystem(createTestEngine().engine)
  history.addHistoryDataBatch(lines.map((text) => ({ text })))
  const callback = vi.fn()
  history.on({ callback })
  return { history, callback }
}

test('a seek is announced once, with plain text', () => {
  const { history, callback } = setUp()
  history.beginSeekNotificationBatch()
  // Two batches are open now, so the first end below must stay silent.
  history.beginSeekNotificationBatch()
  history.addHistoryData({ text: 'one[br]two', name: 'Mio' })
  history.addHistoryData({})
  history.endSeekNotificationBatch()
  expect(callback).not.toHaveBeenCalled()
  history.endSeekNotificationBatch()
  // The held change has been announced already, so an empty batch adds no further call.
  history.beginSeekNotificationBatch()
  history.endSeekNotificationBatch()
  expect(callback.mock.calls).toEqual([[[{ text: 'one\ntwo', name: 'Mio' }, { text: '' }]]])
})

// Fractions are cut off, so 2.7 removes two of three and leaves one. A count of 9 is limited to
// the three that exist, while zero, negative numbers and NaN change nothing and announce nothing.
test.each([
  [0, 3],
  [-1, 3],
  [Number.NaN, 3],
  [2.7, 1],
  [9, 0],
])('truncating by %d leaves %d of three', (count, left) => {
  const { history, callback } = setUp(['a', 'b', 'c'])
  history.truncateHistoryData(count)
  expect(history.getHistoryData()).toHaveLength(left)
  expect(callback).toHaveBeenCalledTimes(left === 3 ? 0 : 1)
})

test('what is told late goes to the place that was kept for it', () => {
  const { history } = setUp(['a'])
  const add = (text: string, place?: HistoryPlace) => history.addHistoryDataBatch([{ text }], place)
  // Both places start at index 1, right after 'a', and only the order in which they were asked for
  // puts the second ahead of the third.
  const [second, third] = [history.keepHistoryPlace(), history.keepHistoryPlace()]
  add('d')
  add('c', third)
  add('b1', second)
  add('b2', second)
  // Releasing keeps what has already been told there, but 'e' no longer finds the place and goes
  // to the end.
  history.releaseHistoryPlace(third)
  add('e', third)
  const texts = () => history.getHistoryData().map(({ text }) => text)
  expect(texts()).toEqual(['a', 'b1', 'b2', 'c', 'd', 'e'])
  history.clearHistoryData()
  add('f')
  // Clearing the list has dropped the place, so 'g' is appended too.
  add('g', second)
  expect(texts()).toEqual(['f', 'g'])
})

test('what has come to a place goes without the entries around it', () => {
  const { history } = setUp(['a'])
  const [line, later] = [history.keepHistoryPlace(), history.keepHistoryPlace()]
  history.addHistoryDataBatch([{ text: 'b' }])
  history.addHistoryDataBatch([{ text: 'line' }, { text: 'line' }], line)
  // Only the two entries told at this place go; 'later' then lands where they stood, ahead of 'b'.
  history.withdrawHistoryPlace(line)
  history.addHistoryDataBatch([{ text: 'later' }], later)
  history.addHistoryDataBatch([{ text: 'line' }], line)
  expect(history.getHistoryData().map(({ text }) => text)).toEqual(['a', 'later', 'b', 'line'])
})

test('decisions outlast the list and never write into the save they came from', () => {
  const { history } = setUp(['a'])
  const saved = { gate: 0 }
  history.setHistoryChoiceDatas(saved)
  history.recordBranchChoice('river', 1)
  history.clearHistoryData()
  // The name 'constructor' would find an inherited member in a plain object; here it has to count
  // as undecided.
  expect(['gate', 'river', 'constructor'].map((id) => history.getHisotryChoiceData(id))).toEqual([0, 1, -1])
  expect(saved).toEqual({ gate: 0 })
})
