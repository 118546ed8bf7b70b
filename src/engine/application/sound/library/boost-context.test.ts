import { sleep } from '@engine/base/signals'
import { expect, onTestFinished, test, vi } from 'vitest'
import { BoostContext, HTML5_BOOST_IDLE_SUSPEND_MS } from './boost-context'

class SlowContext {
  state: AudioContextState = 'running'
  resume = () => this.become('running')
  suspend = () => this.become('suspended')

  private async become(state: AudioContextState): Promise<void> {
    await sleep(100)
    this.state = state
  }
}

test('the context sleeps only while nothing plays, and wakes for a start that came while it fell asleep', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const boost = new BoostContext(() => new SlowContext())
  const context = boost.get()
  const [first, second] = [{}, {}]
  boost.markPlaying(first)
  boost.markPlaying(second)
  boost.markIdle(first)
  await vi.advanceTimersByTimeAsync(2 * HTML5_BOOST_IDLE_SUSPEND_MS)
  expect(context.state).toBe('running')

  boost.markIdle(second)
  await vi.advanceTimersByTimeAsync(HTML5_BOOST_IDLE_SUSPEND_MS + 50)
  const stateWhenPrepared = boost.prepare().then(() => context.state)
  await vi.advanceTimersByTimeAsync(200)
  expect(await stateWhenPrepared).toBe('running')

  await vi.advanceTimersByTimeAsync(2 * HTML5_BOOST_IDLE_SUSPEND_MS)
  expect(context.state).toBe('suspended')
})
