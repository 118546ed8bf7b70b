/*
 * Lets two fake models share a 32-byte buffer, forgets one, detaches the buffer, and then makes
 * the other move by adding a third model on a 64-byte buffer. The list of residents is page-wide,
 * so each fake is also forgotten when its test ends.
 */
import { expect, onTestFinished, test } from 'vitest'
import { shareCubismCoreMemory } from './core-memory'

function modelOn(heap: ArrayBuffer, offset: number) {
  const values = new Float32Array(heap, offset, 2)
  const drawables = { positions: [new Uint16Array(heap, offset + 8, 3)], own: new Int32Array(1), owner: {} }
  const core = { parameters: { values }, drawables }
  drawables.owner = core
  const model = { core, _parameterValues: values, getModel: () => core }
  const forget = shareCubismCoreMemory(model)
  onTestFinished(() => void forget())
  return Object.assign(model, { forget })
}

test('older models follow the heap when a new one makes it grow, even if the old buffer is detached', () => {
  const small = new ArrayBuffer(32)
  const [older, released] = [modelOn(small, 16), modelOn(small, 0)]
  const { positions, own } = older.core.drawables
  released.forget()
  // Transferring detaches the buffer, so the offsets 16 and 24 expected below can only come from
  // what was noted at registration.
  structuredClone(small, { transfer: [small] })

  const large = new ArrayBuffer(64)
  modelOn(large, 32)
  older._parameterValues.set([1, 2])
  new Uint16Array(large, 24).set([7, 8, 9])

  expect([...new Float32Array(large, 16, 2)]).toEqual([1, 2])
  expect(older.core.parameters.values).toBe(older._parameterValues)
  expect(positions).toEqual([Uint16Array.of(7, 8, 9)])
  expect(older.core.drawables.own).toBe(own)
  expect(released._parameterValues.buffer).toBe(small)
})
