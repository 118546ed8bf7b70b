import { applyPerformanceStatePatch, createPerformanceCarry } from '@engine/content/performance/carry'
import { block, mark, outline } from '@engine/testing/fixtures/blocks'
import { muteConsole } from '@engine/testing/probes/console'
import type { BlockCompiler, ChapterBlock } from '@engine/types/chapter'
import { expect, test } from 'vitest'
import { convertBlocksToOPNodes, convertBlocksToOPNodesWithMap } from '../compile'
import { finishSteps } from '../compile-steps'
import { readConditionElseKind } from './markers'
import { packControlFlowStructure } from './pack'
import { resolveControlFlowStructures } from './resolve'
import { performanceSegmentCrossesControlFlow } from './structures'

const MARKERS: Record<string, ChapterBlock> = {
  choice: block('choiceStart', {}, 'choice'),
  option: block('choiceOption', { text: 'option' }),
  blank: block('choiceOption', { text: ' ' }),
  '/choice': block('choiceEnd'),
  if: block('conditionStart', { expression: 'a' }, 'if'),
  elif: block('conditionElse', { expression: 'b' }, 'elif'),
  else: block('conditionElse'),
  '/if': block('conditionEnd'),
}

/** Marker names and marks, divided by blanks. A leading "-" disables the block. */
function script(text: string): ChapterBlock[] {
  return text.split(' ').map((word) => {
    const name = word.replace(/^-/, '')
    const named = MARKERS[name] ?? mark(name)
    return { ...named, props: { ...named.props, disabled: name !== word } }
  })
}

test.each([
  ['choice option a b option /choice c', [{ choice: [['a', 'b'], []] }, 'c'], []],
  ['choice a -option b option c /choice', ['a', { choice: [['c']] }], ['preamble-content']],
  ['choice option if a /if option b /choice', [{ choice: [[{ if: [['a']] }], ['b']] }], []],
  ['choice option if a /choice b', [{ choice: [[{ if: [['a']] }]] }, 'b'], ['unclosed']],
  ['choice blank a b', [{ choice: [['a', 'b']] }], ['unclosed', 'empty-option-text']],
  ['choice a /choice b', ['b'], ['no-options', 'preamble-content']],
  ['-choice option a /choice b', ['b'], []],
  ['if a elif b else c /if', [{ if: [['a'], [{ elif: [['b'], ['c']] }]] }], []],
  ['if a else b else c /if', [{ if: [['a'], ['b']] }], ['arm-after-else']],
  ['if a -else b else c /if', [{ if: [['a'], ['c']] }], []],
  ['if a option b /if /if', [{ if: [['a', 'b']] }], ['orphan-arm', 'orphan-end']],
  ['if else /if a', ['a'], []],
])('%s', (text, nodes, issues) => {
  muteConsole('warn')
  expect(outline(convertBlocksToOPNodes(script(text)))).toEqual(nodes)
  expect(resolveControlFlowStructures(script(text)).issues.map(({ code }) => code)).toEqual(issues)
})

test.each([
  [{}, 'elseIf'],
  [{ mode: 'else' }, 'else'],
  [{ kind: 'else' }, 'else'],
  [{ kind: 'else', mode: 'elseIf' }, 'elseIf'],
])('a marker with a condition and %j opens an arm of the kind "%s"', (props, kind) => {
  expect(readConditionElseKind(block('conditionElse', { expression: 'a', ...props }))).toBe(kind)
})

test.each([
  ['choice option a option /choice', undefined, [0, 0, 0, 0, 0], [0, -1, -1, -1, -1]],
  ['x choice option a /choice', undefined, [0, 0, 1, 1, 1], [0, 1, -1, -1, -1]],
  ['choice p option a /choice', undefined, [0, 0, 1, 1, 1], [-1, 0, 1, -1, -1]],
  ['x choice p option a option b /choice', 1, [0, 0, 1, 1, 1, 1, 2, 2], [0, -1, 1, -1, -1, -1, 2, -1]],
])('block maps of %s, forcing arm %s', (text, forced, representatives, generated) => {
  const controlFlowForcedArms = new Map(forced === undefined ? [] : [['choice', forced]])
  const result = convertBlocksToOPNodesWithMap(script(text), { controlFlowForcedArms })
  expect(result.blockLastOpIdx).toEqual(representatives)
  expect(result.blockLastGeneratedOpIdx).toEqual(generated)
})

test.each([
  ['choice p option a option b /choice', ['', 'p', 'p'], ['p']],
  ['if a elif b else c /if', ['', '', ''], []],
])('in %s no arm sees or leaves behind the performance state of another', (text, expected, after) => {
  const seen: string[] = []
  const changingState: BlockCompiler = (blocks, context) => {
    const carry = context?.performanceCarry ?? createPerformanceCarry()
    seen.push(Object.keys(carry.props).join())
    applyPerformanceStatePatch(carry, { props: { [blocks[0]?.id ?? '']: true } })
    return convertBlocksToOPNodesWithMap(blocks, context)
  }
  const blocks = script(text)
  const context = { performanceCarry: createPerformanceCarry() }
  for (const structure of resolveControlFlowStructures(blocks).structures) {
    finishSteps(packControlFlowStructure({ blocks, structure, context, sourceFragmentId: undefined }), changingState)
  }
  expect(seen).toEqual(expected)
  expect(Object.keys(context.performanceCarry.props)).toEqual(after)
  expect(context.performanceCarry.nestedDiverged).toBe(true)
})

test('a choice without a usable option says so by its title', () => {
  const warn = muteConsole('warn')
  const blocks = [block('choiceStart', { title: ' 岔路 ' }, 'c1'), ...script('-option a /choice')]
  expect(convertBlocksToOPNodes(blocks)).toEqual([])
  expect(warn).toHaveBeenCalledWith('[blocks-to-ops] 分支选项「岔路」（c1）没有可用的选项，整个结构不执行')
})

test.each([
  [' door ', 'c1', 'door'],
  [' ', 'c1', 'c1'],
  ['', undefined, 'choice:main:0'],
])('the choice of branch id "%s" and block id %s is remembered as %s', (branchId, blockId, id) => {
  const blocks = [block('choiceStart', { branchId }, blockId), ...script('option /choice')]
  expect(convertBlocksToOPNodes(blocks, { currentFragmentId: 'main' })[0]?.data).toMatchObject({ id })
})

test.each([
  ['if start a /if end', true],
  ['if start a else end', true],
  ['x start a /if end', false],
])('a segment over %s crosses control flow: %s', (text, crosses) => {
  expect(performanceSegmentCrossesControlFlow(script(text), { startIndex: 1, endIndex: 4 })).toBe(crosses)
})
