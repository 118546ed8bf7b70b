/*
 * Checks how graphs are validated, normalized and signed, both for chapters and for the fragments
 * of one chapter. Valid and faulty graphs are sketched with graphOf, which adds a start node
 * leading to the named one, and an end node. Small helpers vary a single node or add one edge, and
 * raw objects stand in where stored data must be tested as it comes.
 */
import {
  chapterNode,
  choiceNode,
  codeNode,
  equalsNode,
  extensionNode,
  graphOf,
  type NodeSketch,
  setNode,
} from '@engine/testing/fixtures/graphs'
import type { ChapterFlowGraph } from '@engine/types/schedule'
import { describe, expect, test } from 'vitest'
import { normalizeChapterFragmentFlow, validateChapterFragmentFlow } from './fragment-flow-record'
import { normalizeChapterFlowGraph } from './normalize-graph'
import { getChapterFlowExecutionSignature } from './signature'
import { validateChapterFlowGraph } from './validate-graph'

const CHAPTERS = [{ id: 'one' }, { id: 'off', disabled: true }]
const only = (node: NodeSketch) => graphOf('n', { n: node })
const testing = (operator: string, value: unknown) =>
  only({ ...equalsNode('x', 1, 'end', 'end'), conditions: [{ variable: 'x', operator, value }] })

/**
 * Adds edges that a node sketch cannot express, such as a second target on a port or a source that
 * does not exist.
 */
function withEdge(graph: ChapterFlowGraph, source: string, port: string, target: string, id = 'extra') {
  return { ...graph, edges: [...graph.edges, { id, source, port, target }] }
}

// Expected entries read code@node, with nothing after the sign when the issue names no node. A
// loop is a fault only if no chapter lies on it, as between "if" and "set"; two routes that merely
// meet at "set" are no loop, though the node is reached twice.
test.each<[string, ChapterFlowGraph, string[]]>([
  ['a sound graph', only(chapterNode('one', 'end')), []],
  ['an unknown chapter', only(chapterNode('two', 'end')), ['missing-chapter@n']],
  ['a kind of a later version', graphOf('end', { n: { kind: 'dice' } }), ['unsupported-node@n', 'unreachable-node@n']],
  [
    'faulty candidates',
    only({ ...extensionNode(['one', 'one', 'off'], 'end'), schedulerId: ' ' }),
    ['invalid-extension-scheduler-id@n', 'duplicate-extension-chapter@n', 'disabled-chapter@n'],
  ],
  ['an unknown operator', testing('like', 1), ['invalid-condition@n']],
  ['an order of texts', testing('gt', '1'), ['invalid-number-condition@n']],
  ['a search for a number', testing('contains', 1), ['invalid-text-condition@n']],
  ['an assigned list', only(setNode('x', [], 'end')), ['invalid-assignment@n']],
  ['an open port', only({ ...codeNode(' ', '', ''), to: { true: 'end' } }), ['empty-code@n', 'unconnected-port@n']],
  ['a port used twice', withEdge(testing('eq', 1), 'n', 'true', 'end'), ['multiple-port-targets@n']],
  [
    'a port that is no option',
    withEdge(only(choiceNode('end')), 'n', 'gone', 'start'),
    ['invalid-port@n', 'incoming-start@start'],
  ],
  [
    'an edge from nowhere',
    withEdge(graphOf('end'), 'gone', 'next', 'end', ''),
    ['invalid-edge-id@gone', 'dangling-edge@'],
  ],
  ['two starts', graphOf('end', { again: { kind: 'start', to: { next: 'end' } } }), ['start-count@']],
  [
    'a loop of routing nodes',
    graphOf('if', { if: equalsNode('x', 1, 'set', 'end'), set: setNode('x', 2, 'if') }),
    ['automatic-cycle@if'],
  ],
  ['a loop through a chapter', graphOf('if', { if: equalsNode('x', 1, 'c', 'end'), c: chapterNode('one', 'if') }), []],
  ['routes that meet', graphOf('if', { if: equalsNode('x', 1, 'set', 'set'), set: setNode('x', 2, 'end') }), []],
])('validating %s', (_, graph, expected) => {
  expect(validateChapterFlowGraph(graph, CHAPTERS).map(({ code, nodeId = '' }) => `${code}@${nodeId}`)).toEqual(
    expected,
  )
})

test('a graph as stored is validated without failing, whatever it lacks', () => {
  // Validation has to cope with a null node and a number as edge, because it may get data that was
  // not normalized; normalizing, in contrast, throws for version 2.
  const issues = validateChapterFlowGraph({ version: 1, nodes: [null, { id: 'c', kind: 'choice' }], edges: [7] }, [])
  expect(issues.map(({ code }) => code)).toEqual(
    expect.arrayContaining(['empty-node-id', 'empty-choice', 'start-count']),
  )
  expect(() => normalizeChapterFlowGraph({ version: 2 })).toThrow('当前版本不支持此章节流程图格式。')
})

test('groups and presets keep only what is usable', () => {
  const { groups, layoutPresets } = normalizeChapterFlowGraph({
    nodes: [
      { id: 's', kind: 'start' },
      { id: 'a', kind: 'set', x: 30, y: 5 },
      { id: 'b', kind: 'set', x: 10 },
    ],
    groups: [
      { id: 'a', name: 'named like a node', nodeIds: ['a'] },
      { id: 'g', name: 'no member', nodeIds: ['s', 'gone'] },
      { id: ' g ', name: 'kept', nodeIds: ['a', 'b', 'a'], y: 7, collapsed: 'true' },
      { id: 'h', name: 'too late', nodeIds: ['b'] },
    ],
    layoutPresets: [
      {
        id: 'p',
        name: ' wide ',
        positions: [
          { nodeId: 'a', x: '1', y: 1 },
          { nodeId: 'a', x: 2, y: 2 },
          { nodeId: 'a', x: 3, y: 3 },
        ],
      },
      { id: 'p', name: 'again' },
    ],
  })
  // The first group clashes with a node's id, and the second has no member left, as a start node
  // and an unknown id do not count. That leaves the id "g" free for " g ". "h" comes too late for
  // "b". The missing x becomes 10, the smaller of the members' 30 and 10, while the stored y of 7
  // stays.
  expect(groups).toEqual([{ id: 'g', name: 'kept', nodeIds: ['a', 'b'], collapsed: false, x: 10, y: 7 }])
  // The position with x as a text is dropped, then the first usable one for "a" wins over the
  // third. The second preset repeats the id "p" and is lost.
  expect(layoutPresets).toEqual([{ id: 'p', name: 'wide', positions: [{ nodeId: 'a', x: 2, y: 2 }] }])
})

test('the signature, which saves hold, survives rearranging but not rerouting', () => {
  const graph = only(chapterNode('one', 'end'))
  const rearranged = {
    ...graph,
    nodes: graph.nodes.map((node) => ({ ...node, x: 9, note: 'moved' })).reverse(),
    edges: graph.edges.map((edge) => ({ ...edge, id: `new ${edge.id}` })).reverse(),
  }
  // The whole string is compared because saves keep it: another order of keys or nodes would no
  // longer match theirs. Positions, notes and edge ids are absent from it.
  expect(getChapterFlowExecutionSignature(rearranged)).toBe(
    '{"version":1,"nodes":[{"id":"end","kind":"end"},{"id":"n","kind":"chapter","chapterId":"one"},{"id":"start","kind":"start"}],' +
      '"edges":[{"source":"n","port":"next","target":"end"},{"source":"start","port":"next","target":"n"}]}',
  )
})

describe('a fragment flow', () => {
  test.each([
    [{ enabled: 'true', graph: {} }, '片段蓝图配置无效。'],
    [{ enabled: false }, '片段蓝图尚未配置。'],
  ])('%j is refused', (stored, message) => expect(() => normalizeChapterFragmentFlow(stored)).toThrow(message))

  test('speaks of fragments and takes no extension node', () => {
    // No fragments are passed, so the candidate "gone" is missing; the refusal of the extension
    // node itself follows as a second issue.
    const issues = validateChapterFragmentFlow({ enabled: true, graph: only(extensionNode(['gone'], 'end')) }, [])
    expect(issues.map(({ message }) => message)).toEqual(['节点引用的片段不存在。', '片段蓝图不支持章节扩展策略。'])
  })
})
