/*
 * Checks the order in which the gate serves its requests and that no ending of one request blocks
 * the rest. busyGate occupies the gate with a task that ends when finish is called, so requests
 * queued in between have to wait and their order can be seen in served.
 */
import type { TextureUsage } from '@engine/types/assets'
import { expect, test } from 'vitest'
import { OversizedTextureDecodeGate } from './decode-gate'

function busyGate() {
  const gate = new OversizedTextureDecodeGate()
  const served: string[] = []
  const raised = new Set<string>()
  let finish = () => {}
  const work = new Promise<void>((resolve) => {
    finish = resolve
  })
  const running = gate.run(
    () => work,
    () => 'preload',
  )
  // The usage is a function of raised, so adding a name there changes the priority of a request
  // that already waits.
  const queue = (name: string, usage: TextureUsage, signal?: AbortSignal) =>
    gate.run(
      async () => void served.push(name),
      () => (raised.has(name) ? 'display' : usage),
      signal,
    )
  return { gate, served, raised, finish, running, queue }
}

test.each([
  ['displays go before preloads', [], ['D1', 'D2', 'P1', 'P2']],
  ['a preload raised while it waits goes before older preloads', ['P2'], ['D1', 'D2', 'P2', 'P1']],
])('%s', async (_, raise, order) => {
  const { served, raised, finish, queue } = busyGate()
  const all = [queue('P1', 'preload'), queue('D1', 'display'), queue('P2', 'preload'), queue('D2', 'display')]
  // Raised after queueing, so the order of arrival cannot explain the result: P2 stands behind P1
  // and is still served first.
  for (const name of raise) raised.add(name)
  finish()
  await Promise.all(all)
  expect(served).toEqual(order)
})

test('neither an aborted nor a failing request holds up the others', async () => {
  const { gate, served, finish, queue } = busyGate()
  const controller = new AbortController()
  const aborted = queue('aborted', 'display', controller.signal)
  const failing = gate.run(
    () => Promise.reject(new Error('broken')),
    () => 'display',
  )
  const last = queue('last', 'preload')
  // Aborted while waiting, so it rejects before finish is called and its task does not run.
  controller.abort()
  await expect(aborted).rejects.toThrow('大图解码任务已取消')
  finish()
  await expect(failing).rejects.toThrow('broken')
  await last
  // The last one ran, so the failing task did pass the gate on.
  expect(served).toEqual(['last'])
})

test('closing refuses waiting and later requests and lets the running one end', async () => {
  const { gate, finish, running, queue } = busyGate()
  const waiting = queue('waiting', 'display')
  gate.close()
  // Rejects while the first task is still running; closing does not wait for it.
  await expect(waiting).rejects.toThrow('大图解码队列已关闭')
  finish()
  await running
  await expect(queue('later', 'display')).rejects.toThrow('大图解码队列已关闭')
})
