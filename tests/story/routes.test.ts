// @vitest-environment jsdom
import { block } from '@engine/testing/fixtures/blocks'
import { textBlock } from '@engine/testing/fixtures/project'
import type { ChapterBlock } from '@engine/types/chapter'
import { expect, test, vi } from 'vitest'
import { launch } from './launch'
import { filesOf } from './random/project'

test.each([
  ['minimal', [1], ['末班车晚了', '有点饿了', '橘子 \\| 给她半个包子', '包子！谢谢', '车来了。（完）']],
  [
    'chapter-flow',
    [0, 0, 0],
    ['咽口水', '钟楼有九十九级', '已经送出 1 只', '钟楼有九十九级', '已经送出 2 只', '星星。（完）'],
  ],
  ['chapter-flow', [1, 1, 0, 0], ['闻瘦了', '水獭肚皮', '还剩一只', '已经送出 2 只', '满月。（完）']],
  ['chapter-flow', [1, 0, 1, 1], ['已经送出 1 只', '擦亮一点', '篮子空了', '星星。（完）']],
  ['fragment-flow', [0, 1, 0], ['关于海的梦', '海落了你一身', '翻过 1 处', '把梦叠好', '梦见了海。（完）']],
  ['fragment-flow', [1, 0, 1, 1], ['关于雪的梦', '半句话', '踮着脚', '翻过 2 处', '午睡', '字条', '梦见了雪。（完）']],
])('%s answered with %j tells that route to its end', async (project, answers, expected) => {
  const errors = vi.spyOn(console, 'error')
  const game = await launch(project)
  const unanswered = [...answers]
  const told = []
  while (!game.isOver) {
    told.push(game.text)
    await game.advance(game.isAsked ? unanswered.shift() : 0)
  }
  expect(told.join('\n')).toMatch(new RegExp(`${expected.join('.*')}$`, 's'))
  expect(unanswered).toEqual([])
  expect(errors).not.toHaveBeenCalled()
})

test('conditions that were written without an id each have an answer of their own', async () => {
  const when = (expression: string, ...blocks: ChapterBlock[]) => [
    block('conditionStart', { expression }),
    ...blocks,
    block('conditionEnd'),
  ]
  const tell = (text: string) => textBlock('narration', text)
  const chapter = (id: string, ...blocks: ChapterBlock[]) => {
    const called = { id: 'called', blocks: [tell('called')] }
    return { id, fragments: [{ id: 'main', blocks }, called] }
  }
  const first = chapter(
    'c0',
    ...when('a == 0', ...when('a == 0', tell('nested'))),
    ...when('a == 0', ...when('a > 0', tell('never'))),
    block('if', { expression: 'a == 0', thenFragmentId: 'called' }),
    block('if', { expression: 'a > 0', thenFragmentId: 'called' }),
  )
  const second = chapter('c1', ...when('a > 0', tell('never')), tell('The end.'))
  const game = await launch(filesOf({ seed: 1, chapters: [first, second] }, 'conditions'))
  const told = []
  for (; !game.isOver; await game.advance()) told.push(game.text)
  expect(told).toEqual(['nested', 'called', 'The end.'])
})
