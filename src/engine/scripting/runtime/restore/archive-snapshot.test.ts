/*
 * Checks which saves the restore accepts and with what message it refuses the others. The
 * scripting record is tested both directly, for the frames that older forms are turned into, and
 * through the snapshot, to show that a bad record is caught there already. The rows vary a few
 * valid frames by one detail each.
 */
import { expect, test } from 'vitest'
import { snapshotArchiveForRestore } from './archive-snapshot'
import { normalizeScriptingArchiveData } from './saved-execution'

const stack = { kind: 'stack', id: 'b1', cursorIndex: 3 }
const fragment = { kind: 'fragment', id: 'x', fragmentId: 'f2', cursorIndex: 0 }
const schedule = { kind: 'schedule', id: 'root', linearCursor: 1, cycle: 1 }
const graphState = { version: 1, graphSignature: 's', nodeId: 'n', visit: 2, phase: 'ready' }
const options = [{ id: 'o', text: 'On' }]
/**
 * The pending choice names the same node and visit as the graph state around it. The row with
 * visit 3 breaks just that agreement.
 */
const atChoice = { ...graphState, phase: 'choice', pendingChoice: { nodeId: 'n', visit: 2, options } }
const current = (...frames: unknown[]) => ({ schemaVersion: 7, frames })

// The strict comparison also rejects extra keys that hold undefined, so fields that are dropped
// must be gone altogether.
test.each([
  ['the oldest form', { archivedStackChain: [{ id: 'b1', cursorIndex: 3, nodeKind: 'if' }] }, [stack]],
  ['frames without node kinds', { schemaVersion: 6, frames: [stack], pendingBranchDecisionId: '' }, [stack]],
  ['a fragment with a foreign id', current(fragment), [{ ...fragment, id: 'fragment:project:f2' }]],
  [
    'a schedule without a phase',
    current({ ...schedule, graphState: atChoice }),
    [{ ...schedule, phase: 'resolving', graphState: atChoice }],
  ],
])('reads %s', (_, stored, frames) => expect(normalizeScriptingArchiveData(stored)).toStrictEqual({ frames }))

// Each path doubles as the end of the expected message. In the row for frames[1].nodeKind the
// fragment before it passes, and the stack frame that schema version 6 may store without a kind is
// refused in version 7.
test.each([
  ['data', []],
  ['frames', { schemaVersion: 7 }],
  ['frames[0].kind', current({ ...stack, kind: 'loop' })],
  ['frames[1].nodeKind', current(fragment, stack)],
  ['frames[0].branchChoiceIndex', current({ ...stack, nodeKind: 'if', branchChoiceIndex: 0 })],
  ['frames[0].controlFlowResult', current({ ...stack, nodeKind: 'if', branchChoiceIndex: 0, ifConditionResult: true })],
  ['frames[0].cursorIndex', current({ ...fragment, cursorIndex: 1.5 })],
  ['frames.fragmentDepth', current(...Array(65).fill(fragment))],
  ['frames[0].graphState', current({ ...schedule, graphState: { ...atChoice, visit: 3 } })],
  ['frames[0].graphState.phase', current({ ...schedule, phase: 'chapter', activeChapterId: 'c', graphState })],
  ['mainCursorAnchor.origin', { ...current(), mainCursorAnchor: { cursorIndex: 0 } }],
  ['transferredFragment.fragmentId', { ...current(), transferredFragment: {} }],
])('refuses a record that is wrong at %s', (path, scriptingSystem) => {
  const save = { cursorIndex: 0, internalSystemDatas: { scriptingSystem } }
  expect(() => snapshotArchiveForRestore(save)).toThrow(new TypeError(`Invalid scripting archive ${path}`))
})

test.each([
  ['cursorIndex', { cursorIndex: '1' }],
  ['inputBoxDatas', { inputBoxDatas: [] }],
  ['choiceDatas.door', { choiceDatas: { door: -1 } }],
  ['ifStatmentDatas.key', { ifStatmentDatas: { key: 1 } }],
  ['variableSystemDatas', { variableSystemDatas: { n: Number.NaN } }],
])('refuses a save with an invalid %s', (field, wrong) => {
  // A string matches any part of the message, so further detail may follow the field name.
  expect(() => snapshotArchiveForRestore({ cursorIndex: 0, ...wrong })).toThrow(`Invalid archive ${field}`)
})

test('an old save passes, as a copy in its stored form', () => {
  const stored = {
    cursorIndex: 2,
    choiceDatas: null,
    internalSystemDatas: { scriptingSystem: { archivedStackChain: [] } },
  }
  const copy = snapshotArchiveForRestore(stored)
  expect(copy).toEqual(stored)
  // The nested record must be another object: a shallow copy would pass the comparison above but
  // share it with the save.
  expect(copy.internalSystemDatas).not.toBe(stored.internalSystemDatas)
})
