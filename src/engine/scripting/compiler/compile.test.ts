/*
 * Compiles small stories built from blocks and checks the operations, the lists nested in them and
 * the maps from blocks to operations. The later stories are fragments whose ways split and meet
 * again, and writing out every way would take practically forever. Those tests therefore count
 * distinct lists, or check that a list is the very same object.
 */
import { applyPerformanceStatePatch, createPerformanceCarry } from '@engine/content/performance/carry'
import { block, mark, outline } from '@engine/testing/fixtures/blocks'
import { textBlock } from '@engine/testing/fixtures/project'
import { muteConsole } from '@engine/testing/probes/console'
import type { BlockCompiler, ChapterBlock, ChapterFragment } from '@engine/types/chapter'
import { expect, test } from 'vitest'
import { OPDestroyCharacter } from '../operations/character/destroy-character'
import { OPDestroyDialogue } from '../operations/stage/destroy-dialogue'
import { convertBlocksToOPNodes, convertBlocksToOPNodesWithMap } from './compile'
import { finishSteps } from './compile-steps'
import { expandFragment, MAX_EXPAND_DEPTH, withRootFragmentStack } from './fragment-expansion'
import { collectNodeLists, markEndChapterNodesAsCallReturn, retargetEndChapterNodes } from './retarget'
import { getPreviewRepresentativeOpIndex } from './wrap-up'

const call = (fragmentId: string) => block('callFragment', { fragmentId })

/** Compiles the first of the fragments. */
function compileChapter(blocksById: Record<string, ChapterBlock[]>) {
  // The first key is the start of the chapter. Keys such as `f0` keep the order in which they were
  // written, but keys such as `0` would be sorted to the front.
  const fragments: ChapterFragment[] = Object.entries(blocksById).map(([id, blocks]) => ({ id, blocks }))
  return convertBlocksToOPNodes(fragments[0]?.blocks ?? [], { fragments })
}

/** Fragments f0 to f(length), each made of the blocks that lead to the next. */
function chain(length: number, link: (next: string) => ChapterBlock[], last: ChapterBlock[]) {
  const links = Array.from({ length }, (_, index) => [`f${index}`, link(`f${index + 1}`)])
  return { ...Object.fromEntries(links), [`f${length}`]: last }
}

const option = (text: string, ...arm: ChapterBlock[]) => [block('choiceOption', { text }), ...arm]
const ask = (...options: ChapterBlock[][]) => [block('choiceStart'), ...options.flat(), block('choiceEnd')]

test('blocks without an operation map to the operation before them', () => {
  const disabled = block('endChapter', { disabled: true })
  // Plain objects inherit the name `constructor`, so a careless lookup by type would find
  // something for it.
  const blocks = [block('comment'), mark('a'), disabled, block('constructor'), block('closeDialogue')]
  const result = convertBlocksToOPNodesWithMap(blocks, { currentFragmentId: 'main' })
  expect(outline(result.opNodes)).toEqual(['a', 'OP_DestroyDialogue'])
  // The comment precedes any operation and gets -1. The disabled block and the unknown one repeat
  // the 0 of `a` here, but have -1 in the next map, having generated nothing themselves.
  expect(result.blockLastOpIdx).toEqual([-1, 0, 0, 0, 1])
  expect(result.blockLastGeneratedOpIdx).toEqual([-1, 0, -1, -1, 1])
  expect(result.opNodes[0]?.blockSource).toEqual({ fragmentId: 'main', blockId: 'a' })
})

// The last of the three operations hides the dialogue. Narration over 0 to 2 is stood for by 1,
// the one before the hiding. A dialogue block that made only the hiding falls back to 1 as well,
// while `closeDialogue` keeps 2.
test.each([
  ['dialogue', 0, 2, 0],
  ['narration', 0, 2, 1],
  ['dialogue', 2, 2, 1],
  ['closeDialogue', 2, 2, 2],
])('a %s block of operations %i to %i is stood for by %i', (type, first, last, expected) => {
  const nodes = [
    ...convertBlocksToOPNodes([mark('line')]),
    new OPDestroyCharacter({ id: 'a' }),
    new OPDestroyDialogue({ animated: true }),
  ]
  expect(getPreviewRepresentativeOpIndex(block(type), nodes, first, last)).toBe(expected)
})

test('a page of paragraphs belongs to its first shown block, and its hiding to the last', () => {
  const paragraph = (id: string, text = id) => textBlock('storyParagraph', text, {}, id)
  const page = [paragraph('blank', ''), paragraph('one'), paragraph('two'), paragraph('tail', '')]
  const result = convertBlocksToOPNodesWithMap([...page, mark('x'), paragraph('alone', '')])
  expect(result.opNodes.map(({ blockSource }) => blockSource?.blockId)).toEqual(['one', 'two', 'x'])
  // The four paragraphs make the page at 0 and its hiding at 1. All four are stood for by 0, so a
  // seek to `tail` stops at the page, though the block generated 1. `alone` makes nothing and
  // takes the 2 of `x`.
  expect(result.blockLastOpIdx).toEqual([0, 0, 0, 0, 2, 2])
  expect(result.blockLastGeneratedOpIdx).toEqual([0, 0, 0, 1, 2, -1])
})

test('calls, conditions and choices play other fragments in place', () => {
  const warn = muteConsole('warn')
  const choices = JSON.stringify([
    { text: 'go', fragmentId: 'b' },
    { text: 'lost', fragmentId: 'gone' },
    { text: 'count', mode: 'vars', varOps: [{ name: 'gold', value: 5 }, {}] },
  ])
  const nodes = compileChapter({
    a: [
      call('b'),
      call('empty'),
      block('if', { expression: 'true', thenFragmentId: 'b', elseFragmentId: 'gone' }),
      block('branch', { choices }, 'ask'),
      block('branch', { choices: '[{' }),
    ],
    b: [mark('x')],
    empty: [block('endChapter', { disabled: true })],
  })
  // The lost option keeps an empty list, so the options after it keep their places. The call of
  // the empty fragment, the unreadable choices and the nameless variable change leave nothing.
  expect(outline(nodes)).toEqual([{ 'call-b': [['x']] }, { 'if-b': [['x']] }, { ask: [['x'], [], ['gold']] }])
  expect(warn).toHaveBeenCalledTimes(2)
})

test('a fragment that calls itself is cut at once', () => {
  muteConsole('warn')
  expect(outline(compileChapter({ a: [mark('x'), block('if', { thenFragmentId: 'a' })] }))).toEqual([
    'x',
    { 'if-a': [[]] },
  ])
})

test('a chain that is too long is cut with a warning', () => {
  const warn = muteConsole('warn')
  const nodes = compileChapter(chain(MAX_EXPAND_DEPTH, (next) => [mark('link'), call(next)], [mark('end')]))
  // The fragment at the cut keeps its mark and loses its call, which leaves one operation in the
  // deepest list.
  expect([...collectNodeLists(nodes)].at(-1)).toHaveLength(1)
  expect(warn).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('嵌套展开深度超过'))
})

test('a thousand fragments, each of which asks and jumps to the next, compile to the last', () => {
  const warn = muteConsole('warn')
  const nodes = compileChapter(chain(1000, (next) => ask(option('on', call(next))), [mark('end')]))
  expect([...collectNodeLists(nodes)].at(-1)).toMatchObject([{ blockSource: { fragmentId: 'f1000', blockId: 'end' } }])
  expect(warn).not.toHaveBeenCalled()
})

test('sixty choices whose ways meet again compile to sixty lists, and their one end is retargeted', () => {
  const fork = (fragmentId: string) => [block('branch', { choices: [{ fragmentId }, { fragmentId }] })]
  const nodes = compileChapter(chain(60, fork, [block('endChapter')]))
  const lists = [...collectNodeLists(nodes)]
  // One list for the start and one for each of f1 to f60. Written out, f60 alone would appear 2^60
  // times.
  expect(lists).toHaveLength(61)
  // The debug log asks for it, and would never get an answer if every way were written out.
  expect(nodes[0]?.signature).not.toBe(lists[1]?.[0]?.signature)

  // Picked before the changes, so the checks below also prove that nodes are changed in place.
  const end = lists.at(-1)?.[0]
  retargetEndChapterNodes(nodes, 7)
  expect(end?.data).toEqual({ targetNodeIndex: 7 })
  markEndChapterNodesAsCallReturn(nodes)
  expect(end?.data).toEqual({ returnFromCall: true })
})

test('a shared list marks the carry as its compile did, and another carried state compiles anew', () => {
  const changingState: BlockCompiler = (blocks, context) => {
    if (context?.performanceCarry) applyPerformanceStatePatch(context.performanceCarry, { props: {}, camera: 'real' })
    return convertBlocksToOPNodesWithMap(blocks, context)
  }
  const fragment = { id: 'b', blocks: [mark('x')] }
  const performanceCarry = createPerformanceCarry()
  const fragments = [{ id: 'c', blocks: [block('portraitStyleRule', { performanceStateVersion: 1 })] }]
  const context = withRootFragmentStack([], { performanceCarry, fragments })
  const expand = () => finishSteps(expandFragment(fragment, '', context), changingState)
  const first = expand()

  // Cleared by hand, so that only the reuse can set it again. The camera mode must read 'off' and
  // not 'real', as a change made inside the fragment stays out of the caller's carry.
  performanceCarry.nestedDiverged = false
  expect(expand()).toBe(first)
  expect(performanceCarry).toMatchObject({ nestedDiverged: true, cameraMode: 'off' })

  applyPerformanceStatePatch(performanceCarry, { props: {}, camera: 'spatial' })
  expect(expand()).not.toBe(first)
})

/**
 * Each link doubles the number of ways, so 40 links have 2^40.
 */
const fork = (next: string) => ask(option('left', call(next)), option('right', call(next)))

/**
 * Adding `length` keeps the step of -5 from going below zero: among 500 fragments, f0 leads to
 * f495.
 */
const roads = (length: number) =>
  Object.fromEntries(
    Array.from({ length }, (_, index) => [
      `f${index}`,
      ask(...[1, 2, 3, 7, -5].map((step) => option('go', call(`f${(index + step + length) % length}`)))),
    ]),
  )

// In the third case `next` is one ahead of the link, so for f5 the call after the choice goes to
// f5 itself.
test.each([
  ['an option at the end that asks again', chain(40, fork, ask(option('again', call('f40')), option('done')))],
  ['an option at the end that starts over', chain(40, fork, ask(option('again', call('f0')), option('done')))],
  [
    'a way back at every link',
    chain(40, (next) => [...fork(next), call(`f${Number(next.slice(1)) - 1}`)], [mark('end')]),
  ],
  ['a way on, ahead or back at every link', roads(500)],
  ['the depth limit', chain(MAX_EXPAND_DEPTH + 5, fork, [mark('end')])],
])('%s does not make the choices before it double', (_, fragments) => {
  const warn = muteConsole('warn')
  // The bound follows the depth limit, not the number of ways.
  expect(collectNodeLists(compileChapter(fragments)).size).toBeLessThan(4 * MAX_EXPAND_DEPTH)
  expect(warn).toHaveBeenCalled()
})
