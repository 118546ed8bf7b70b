/*
 * Pins the order in which handlers hear an event and what a subscription change does to it.
 */
import { expect, test } from 'vitest'
import { QEVEventEmitter } from './event-emitter'

test('a key replaces its subscription in place, and a throwing handler stops nobody', () => {
  const emitter = new QEVEventEmitter<{ tick: number }>()
  const heard: string[] = []
  emitter.on('tick', { key: 'k', callback: () => heard.push('replaced') })
  emitter.on('tick', { callback: () => JSON.parse('broken') })
  emitter.on('tick', { callback: () => heard.push('last') })
  emitter.on('tick', { key: 'k', callback: () => heard.push('keyed') })
  emitter.emit('tick', 1)
  // Without key or callback `off` removes nothing; the second call removes `k`, so the last
  // emission adds one more `last`.
  emitter.off('tick').off('tick', 'k').emit('tick', 2)
  expect(heard).toEqual(['keyed', 'last', 'last'])
})

test('changes made during an emission count from the next one', () => {
  const emitter = new QEVEventEmitter<{ tick: number }>()
  const heard: string[] = []
  const stopFirst = emitter.listen('tick', () => {
    // Both removals replace the list, but the running emission walks the one it began with, so
    // `old 1` is still heard.
    stopFirst()
    stopOld()
    emitter.listen('tick', (tick) => heard.push(`new ${tick}`))
  })
  const stopOld = emitter.listen('tick', (tick) => heard.push(`old ${tick}`))
  emitter.emit('tick', 1)
  emitter.emit('tick', 2)
  expect(heard).toEqual(['old 1', 'new 2'])
})
