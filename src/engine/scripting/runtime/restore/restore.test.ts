import { createTestRuntime } from '@engine/testing/rigs/test-runtime'
import type { OPNode } from '@engine/types/operation'
import type { ScriptRuntimeFrame, StackFrame } from '@engine/types/scripting'
import { expect, test } from 'vitest'
import { OPExecuteClosure } from '../../operations/execute-closure'
import type { QEVScriptingSystem } from '../scripting-system'
import { resolveArchivedCursor } from './archived-cursor'
import { resolveMainCursor } from './main-cursor'

const arm = (id: string, branchChoiceIndex: number, cursorIndex: number): StackFrame => ({
  kind: 'stack',
  id,
  branchChoiceIndex,
  cursorIndex,
})
const schedule: ScriptRuntimeFrame = { kind: 'schedule', id: 'root', phase: 'chapter', linearCursor: 0, cycle: 0 }

function restore(runtime: QEVScriptingSystem, cursor: number, frames: ScriptRuntimeFrame[], pendingChoice?: string) {
  runtime.state.restore.arm(
    pendingChoice === undefined ? { frames } : { frames, pendingBranchDecisionId: pendingChoice },
  )
  return runtime.run(cursor, { seekPurpose: 'archive-restore' })
}

test('a restore descends through the saved arms inside one seek', async () => {
  const { runtime, step, line, choice, settle, traceEvents } = createTestRuntime()
  traceEvents('seek-start', 'seek-end')
  const inner = choice('inner', [step('c'), line('saved')])
  runtime.addOPNode([step('a'), choice('outer', [step('other')], [step('b'), inner])])
  void restore(runtime, 1, [arm('outer', 1, 1), arm('inner', 0, 1)])
  expect(runtime.isRestoringSavedExecution()).toBe(true)
  expect(await settle()).toEqual(['seek-start=1', 'replay a', 'replay b', 'replay c', 'seek-end=1', 'run saved'])
  expect(runtime.isRestoringSavedExecution()).toBe(false)
})

test('a save made at a choice asks again', async () => {
  const { runtime, step, choice, settle, traceEvents } = createTestRuntime()
  traceEvents('seek-end')
  runtime.addOPNode([step('a'), choice('door', [step('b')])])
  void restore(runtime, 1, [], 'door')
  expect(await settle()).toEqual(['replay a', 'seek-end=1', 'ask door'])
})

test('what the main list deferred survives the node that takes the saved frame', async () => {
  const { runtime, step, line, trace, settle } = createTestRuntime()
  const style = { commit: async () => void trace.push('style applied'), discard: () => trace.push('style lost') }
  runtime.addOPNode([
    step('style', () => void runtime.registerSeekDeferredTransaction('style', style)),
    new OPExecuteClosure({ closure: () => runtime.state.restore.takeFrame() }),
    line('next'),
  ])
  void restore(runtime, 1, [schedule])
  expect(await settle()).toEqual(['replay style', 'style applied', 'run next'])
})

test.each<[string, number, ScriptRuntimeFrame[], string | undefined]>([
  ['Archived frame other does not match', 1, [arm('other', 0, 0)], undefined],
  ['Archived frame root does not match', 1, [schedule], undefined],
  [
    'Archived stack door expects if, but the script has branch',
    1,
    [{ ...arm('door', 0, 0), nodeKind: 'if' }],
    undefined,
  ],
  ['Archived stack door has no executable nodes', 1, [arm('door', 1, 0)], undefined],
  ['Archived frame root does not match', 2, [schedule], undefined],
  ['Archived frame root was not restored', 3, [schedule], undefined],
  ['Pending archived branch door is unavailable', 2, [], 'door'],
])('a changed script fails the restore: %s', async (message, cursor, frames, pendingChoice) => {
  const { runtime, step, choice } = createTestRuntime()
  const call = new OPExecuteClosure({ closure() {} })
  runtime.addOPNode([step('a'), choice('door', [step('b')], []), step('c'), call])
  await expect(restore(runtime, cursor, frames, pendingChoice)).rejects.toThrow(message)
  expect(runtime.state).toMatchObject({ run: { hasFailed: true }, boundary: { isOpen: false } })
})

test('a jump over the saved cursor fails the restore', async () => {
  const { runtime, step } = createTestRuntime()
  const jump = step('jump', () => runtime.unsafe_jumpByCursorIndex(2))
  runtime.addOPNode([jump, step('saved'), step('beyond')])
  await expect(restore(runtime, 1, [])).rejects.toThrow('was not reached before leaving its execution path')
})

test.each([
  ['stays', ['a/1', 'new/1', 'b/1', 'b/2', 'b/3'], 'b/2'],
  ['goes', ['a/1', 'b/1', 'b/3'], 'b/3'],
  ['goes, with others put before it', ['a/1', 'a/2', 'new/1', 'new/2', 'b/1', 'b/3'], 'b/1'],
  ['goes, as the last of a shorter story', ['b/1'], 'b/1'],
  ['goes with its whole fragment', ['a/1', 'a/3', 'new/1'], undefined],
  ['stays in a fragment of another id', ['a/1', 'new/1', 'new/2', 'new/3'], 'new/2'],
  ['is one of two in fragments of other ids', ['a/2', 'new/2'], undefined],
])('a save in the main list goes on in its own fragment or not at all when its block %s', (_, blocks, expected) => {
  const { line } = createTestRuntime()
  const nodes = blocks.map((block) => {
    const [fragmentId, blockId] = block.split('/')
    return Object.assign(line(block), { blockSource: { fragmentId, blockId } })
  })
  const resolve = () =>
    blocks[resolveMainCursor(nodes, { cursorIndex: 2, origin: 'OP_Dialogue/b/2', occurrence: 0 }, 2)]
  if (expected) expect(resolve()).toBe(expected)
  else expect(resolve).toThrow('no longer in the story')
})

test('a saved cursor is found by its block, else by its line, else by its index, and never guessed', () => {
  const { line } = createTestRuntime()
  const texts = ['new', 'twice', 'once', 'twice']
  const nodes: OPNode[] = texts.map((text) =>
    Object.assign(line(text), { blockSource: { fragmentId: 'f', blockId: text } }),
  )
  const byBlock = (count: number) =>
    resolveArchivedCursor(nodes, {
      cursorIndex: 0,
      cursorAnchor: { fragmentId: 'f', blockId: 'twice', opType: 'OP_Dialogue', occurrence: 1, count },
    })
  const lineOf = (node: OPNode) => ({ speaker: '', text: texts[nodes.indexOf(node)] ?? '' })
  const byLine = (text: string) =>
    resolveArchivedCursor(nodes, { cursorIndex: 40 }, { saved: { speaker: '', text }, lineOf })

  expect(byBlock(2)).toEqual({ index: 3, via: 'block' })
  expect(() => byBlock(3)).toThrow('OP shape changed')
  expect(byLine('once')).toEqual({ index: 2, via: 'legacy-dialogue' })
  expect(() => byLine('twice')).toThrow('cursor was not guessed')
  expect(byLine(' ')).toEqual({ index: 3, via: 'index' })
})
