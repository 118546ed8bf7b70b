import { setVerboseLogging } from '@engine/base/log'
import { createTestEngine } from '@engine/testing/test-engine'
import { OPType } from '@engine/types/operation'
import { expect, onTestFinished, test, vi } from 'vitest'
import { OPNodeBase } from './node-base'

class OPNap extends OPNodeBase {
  run = vi.fn()

  constructor(data: object) {
    super(OPType.OP_Wait, data)
  }
}

test('the signature follows the data record and leaves functions out', () => {
  const node = new OPNap({ onDone() {} })
  expect(node.signature).toBe('-af29jp')
  node.data = { ms: 1 }
  expect(node.signature).toBe(new OPNap({ ms: 1 }).signature)
  expect(node.signature).not.toBe('-af29jp')
})

test('a node with only a live form is skipped by running it, and says so', async () => {
  const { engine } = createTestEngine()
  const written = vi.spyOn(console, 'log')
  setVerboseLogging(true)
  onTestFinished(() => setVerboseLogging(false))
  const node = new OPNap({})
  await node.skip(engine)
  expect(node.run).toHaveBeenCalledExactlyOnceWith(engine)
  expect(written.mock.calls.map(([line]) => String(line).split(' method')[0])).toEqual([
    '[OP_Wait] skip',
    '[OP_Wait] runImmediately',
  ])
})
