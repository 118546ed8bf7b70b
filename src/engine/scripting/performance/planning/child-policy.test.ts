/*
 * Puts single operations through `preparePerformanceChildOp` and checks both the execution it
 * returns and the data that the node holds afterwards. The first table runs them as ordinary
 * children, where a refusal gives "skip" and an awaited child is told not to wait. The second sets
 * the loop flag and asks only whether the child is skipped.
 */
import { fake } from '@engine/testing/fakes/fake'
import type { OPNode, OPTypeId } from '@engine/types/operation'
import { expect, test } from 'vitest'
import { preparePerformanceChildOp } from './child-policy'

const child = (type: OPTypeId, data: object = {}) => fake<OPNode>({ type, data })
const motion = { preset: 'fade', waitForComplete: true }
const flowing = { preset: 'fade', waitForComplete: false }

// In the last row the target's own `animated: true` outweighs the false beside it, so a default
// exit plays and the child runs in the background.
test.each<[OPTypeId, object, string, object]>([
  ['OP_ShowCharacter', { entryMotion: motion }, 'await', { entryMotion: flowing }],
  ['OP_ShowCharacter', { id: 'a' }, 'await', { id: 'a' }],
  ['OP_UpdateCharacter', { placementTransition: motion }, 'await', { placementTransition: flowing }],
  ['OP_SetCharacterStyle', {}, 'await', { transition: { blocking: false } }],
  [
    'OP_SetCharacterFocus',
    { transition: { duration: 5 } },
    'await',
    { transition: { duration: 5, blocking: false }, blockUntilCharacterEntry: false },
  ],
  ['OP_ChangeScene', { wait_for_complete: true }, 'await', { wait_for_complete: false }],
  ['OP_AddVideo', { waitForFinished: true }, 'await', { waitForFinished: false }],
  ['OP_StageAnimation', {}, 'await', { waitForComplete: false }],
  ['OP_Dialogue', { text: 'Hi' }, 'dialogue', { text: 'Hi' }],
  ['OP_Custom', {}, 'background', {}],
  ['OP_ShowParagraph', { timed: true }, 'await', { timed: true }],
  ['OP_ShowParagraph', {}, 'skip', {}],
  ['OP_ShowUI', { modal: true }, 'skip', { modal: true }],
  ['OP_Wait', { time: 5 }, 'skip', { time: 5 }],
  ['OP_Branch', {}, 'skip', {}],
  // The default exit always waits; a motion of its own can be told not to.
  ['OP_DestroyCharacter', { id: 'a' }, 'background', { id: 'a' }],
  ['OP_DestroyCharacter', { animated: false }, 'await', { animated: false }],
  ['OP_DestroyCharacter', { exitMotion: motion }, 'await', { exitMotion: flowing }],
  [
    'OP_DestroyCharacter',
    { targets: [{ exitMotion: motion }, { animated: false }] },
    'await',
    { targets: [{ exitMotion: flowing }, { animated: false }] },
  ],
  ['OP_DestroyCharacter', { animated: false, targets: [{ animated: true }] }, 'background', {}],
])('%s with %j runs as "%s"', (type, data, execution, changed) => {
  const before = structuredClone(data)
  const node = child(type, data)
  expect(preparePerformanceChildOp(node).execution).toBe(execution)
  // Members that a row leaves out are not compared, so an expected `{}` says nothing about the
  // data.
  expect(node.data).toMatchObject(changed)
  // The preparation has to put a changed copy on the node, nested motions included. A write into
  // the row's own object would show here.
  expect(data).toEqual(before)
})

// None of these types has a `refusal`, so a skip can come only from its `loopRefusal`.
test.each<[OPTypeId, boolean]>([
  ['OP_Dialogue', false],
  ['OP_ShowCharacter', false],
  ['OP_SetValue', false],
  ['OP_Curtain', false],
  ['OP_StageAnimation', true],
  ['OP_StopSound', true],
  ['OP_RemoveVideo', true],
  ['OP_DestroyParticles', true],
  ['OP_HideStageMask', true],
])('%s may run behind the story: %s', (type, mayRun) => {
  expect(preparePerformanceChildOp(child(type), true).execution !== 'skip').toBe(mayRun)
})
