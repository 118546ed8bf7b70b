import { muteConsole } from '@engine/testing/probes/console'
import { expect, test } from 'vitest'
import { Listeners } from './listeners'

test('in a round, one that was removed is not called, one that was added waits, and a failure stops nobody', () => {
  const error = muteConsole('error')
  const listeners = new Listeners<number>('failed:')
  const heard: string[] = []
  const stopFirst = listeners.add((round) => {
    stopFirst()
    stopSecond()
    listeners.add((later) => heard.push(`added ${later}`))
    if (round === 1) listeners.notify(2)
  })
  const stopSecond = listeners.add((round) => heard.push(`removed ${round}`))
  listeners.add(() => JSON.parse('{'))
  listeners.add((round) => heard.push(`last ${round}`))
  listeners.notify(1)
  expect(heard).toEqual(['last 2', 'added 2', 'last 1'])
  expect(error.mock.calls).toEqual(Array(2).fill(['failed:', expect.any(SyntaxError)]))
})
