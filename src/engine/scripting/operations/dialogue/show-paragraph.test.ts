import { sha256Hash } from '@engine/base/sha256'
import { yieldToEventLoop } from '@engine/base/signals'
import { createLineStage } from '@engine/testing/rigs/line-stage'
import { expect, test } from 'vitest'
import { OPShowParagraph } from './show-paragraph'

test('a replay only records each paragraph, all under the id of their display markup', () => {
  const { engine, history, variables, pages, readNow } = createLineStage()
  variables.set('who', 'Ann')
  void new OPShowParagraph({ texts: ['{{who}} &', 'Bob'] }).runImmediately(engine)
  const uuid = `_${sha256Hash('Ann &amp;Bob')}`
  expect(history).toEqual(['Ann &', 'Bob'].map((text) => ({ uuid, text, isReadBefore: false })))
  expect([pages.length, readNow.size]).toEqual([0, 0])
})

test("a preview's start index holds for one run", async () => {
  const { engine, pages } = createLineStage()
  const node = new OPShowParagraph({ texts: ['a', 'b', 'c'], startAtIndex: 2 })
  await node.run(engine)
  await node.run(engine)
  expect(pages.map((page) => page.startAtIndex)).toEqual([2, undefined])
})

test.each([
  [2.7, 2],
  [-1, 0],
  [Infinity, 0],
])('the end state at paragraph %d starts at %d', async (index, startAtIndex) => {
  const { engine, pages } = createLineStage()
  await new OPShowParagraph({ texts: ['a'], groupId: 'g' }).runImmediatelyAtParagraph(engine, index)
  expect(pages).toMatchObject([{ timed: true, groupId: 'g', startAtIndex }])
})

test.each([
  ['a plain box fades out beneath the page', false, 1],
  ['a box with a motion leaves first', true, 0],
])('%s', async (_, customMotion, shown) => {
  const { engine, pages, box } = createLineStage()
  Object.assign(box, { customMotion, closing: new Promise(() => {}) })
  void new OPShowParagraph({ texts: ['a'] }).run(engine)
  await yieldToEventLoop()
  expect(pages).toHaveLength(shown)
})
