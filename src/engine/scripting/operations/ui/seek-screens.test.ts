/*
 * Replays show and hide nodes as a seek would, commits the transaction they registered, and reads
 * from the recorded calls which screens were closed and opened.
 */
import { createRecordingEngine } from '@engine/testing/rigs/recording-engine'
import type { OPNode } from '@engine/types/operation'
import type { SeekDeferredTransaction } from '@engine/types/seek'
import { expect, test } from 'vitest'
import { OPHideUI } from './hide-ui'
import { OPShowUI } from './show-ui'

const show = (day: number, modal = false) =>
  new OPShowUI({ extensionId: 'ui:hud', props: { day }, seekBehavior: 'restore', modal })
const hide = () => new OPHideUI({ extensionId: 'ui:hud' })

function createSeek() {
  const registered: SeekDeferredTransaction[] = []
  // `push` returns the new length, so registering always answers true and the nodes believe that a
  // seek is under way.
  const { engine, calls } = createRecordingEngine({
    'script.registerSeekDeferredTransaction': (_: string, transaction: SeekDeferredTransaction) =>
      registered.push(transaction) > 0,
    'ui.isUIOpened': true,
  })
  return {
    replay: async (...nodes: OPNode[]) => {
      for (const node of nodes) await node.runImmediately(engine)
    },
    // Takes the transaction registered last. A modal screen registers none, so there is nothing to
    // commit.
    commit: (signal = new AbortController().signal) => registered.at(-1)?.commit(signal),
    changes: () =>
      calls.flatMap(([member, , props]) => {
        if (member === 'screens.close') return ['close']
        return member === 'screens.open' ? [props] : []
      }),
  }
}

// A second show in a row is ignored, so day 1 stays. After a hide, the show of day 2 is recorded
// with `closeFirst`, which gives a close and then an open.
test.each([
  ['the first of two shows', [show(1), show(2)], [{ day: 1 }]],
  ['a screen shown anew', [show(1), hide(), show(2)], ['close', { day: 2 }]],
  ['a screen that ends hidden', [show(1), hide()], ['close']],
  ['no modal screen', [show(1, true)], []],
])('a seek applies only at its commit: %s', async (_, nodes, expected) => {
  const seek = createSeek()
  await seek.replay(...nodes)
  expect(seek.changes()).toEqual([])
  await seek.commit()
  expect(seek.changes()).toEqual(expected)
})

// The commit clears its record even when it throws; otherwise day 1 would still be there and the
// show of day 2 would be ignored.
test('an aborted seek leaves nothing for the next', async () => {
  const seek = createSeek()
  await seek.replay(show(1))
  await expect(seek.commit(AbortSignal.abort())).rejects.toThrow()
  await seek.replay(show(2))
  await seek.commit()
  expect(seek.changes()).toEqual([{ day: 2 }])
})
