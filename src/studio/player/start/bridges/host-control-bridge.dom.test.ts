/*
 * Plays the embedding window against a stub debug bridge that records the moves asked of it.
 * Messages are dispatched on the page by hand with a chosen source and origin, and replies are
 * caught by a spy on the parent's postMessage.
 */
import { NanoEvent } from '@engine/base/nano-event'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { DebugBridgeEvents } from './debug-bridge'
import { createHostControlBridge } from './host-control-bridge'

/** The player stands at operation 4 of 10, and the script refuses to seek beyond 7. */
function open({ embedded = true } = {}) {
  const frame = document.body.appendChild(document.createElement('iframe'))
  // An iframe's window has the test window as its parent; the test window itself is its own
  // parent, which is the case without embedding.
  const page = (embedded && frame.contentWindow) || window
  const events = new NanoEvent<DebugBridgeEvents>()
  const moves: string[] = []
  const sent = vi.spyOn(page.parent, 'postMessage').mockImplementation(() => {})
  const { dispose } = createHostControlBridge({
    page,
    totalOps: 10,
    chapters: [{ id: 'two', name: 'Two', startOpIndex: 6 }],
    bridge: {
      on: (event, listener) => events.on(event, listener),
      getCurrentOpIndex: () => 4,
      // Push returns the new length, so an accepted seek is recorded and yields true; beyond 7
      // nothing is recorded.
      seek: (index) => index <= 7 && moves.push(`seek ${index}`) > 0,
      reload: async (index) => void moves.push(`reload ${index}`),
    },
  })
  onTestFinished(() => {
    dispose()
    frame.remove()
    vi.useRealTimers()
  })
  function say(message: object): void {
    const data = { channel: 'qev-host-control', ...message }
    page.dispatchEvent(new MessageEvent('message', { data, source: page.parent, origin: 'https://studio.test' }))
  }
  return { say, moves, sent, events, dispose }
}

// Each message is sent before and after the hello, so a single expected move shows that the first
// was ignored. Target 9 is ahead but refused, hence the reload; 0 is behind and reloads without
// trying a seek.
test.each<[object, string[]]>([
  [{ type: 'jump', target: 7 }, ['seek 7']],
  [{ type: 'jump', target: 9 }, ['reload 9']],
  [{ type: 'jump', target: 0 }, ['reload 0']],
  [{ type: 'jump-to-chapter', chapterId: 'two' }, ['seek 6']],
  [{ type: 'jump-to-chapter', chapterId: 'three' }, []],
  [{ type: 'jump', target: 7, channel: 'other' }, []],
  ...[4, 2.5, -1, 10, '7'].map((target): [object, string[]] => [{ type: 'jump', target }, []]),
])('%j, obeyed only after a hello', (message, expected) => {
  const { say, moves } = open()
  say(message)
  say({ type: 'hello' })
  say(message)
  expect(moves).toEqual(expected)
})

test('a page that is not embedded has no host', () => {
  const { say, sent } = open({ embedded: false })
  say({ type: 'hello' })
  expect(sent).not.toHaveBeenCalled()
})

test('the host hears the first move at once, then the last of each interval, until the bridge is disposed', () => {
  vi.useFakeTimers()
  const { say, sent, events, dispose } = open()
  // The first message sent is the ready reply, which carries an index too and is left out.
  const cursors = () => sent.mock.calls.slice(1).map(([message]) => message.opIndex)
  say({ type: 'hello' })
  // Index 0 goes out at once; 1 to 8 are each overwritten, leaving 9 for the end of the interval.
  for (let opIndex = 0; opIndex < 10; opIndex++) events.emit('cursorChange', { opIndex })
  expect(cursors()).toEqual([0])
  vi.advanceTimersByTime(150)
  // Falls into the interval that began when 9 was sent, so it is still waiting when disposal
  // cancels the timer.
  events.emit('cursorChange', { opIndex: 3 })
  dispose()
  vi.runAllTimers()
  expect(cursors()).toEqual([0, 9])
  expect(sent).toHaveBeenLastCalledWith(expect.anything(), 'https://studio.test')
})
