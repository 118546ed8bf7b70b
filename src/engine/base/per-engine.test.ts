import { createTestEngine } from '@engine/testing/test-engine'
import { expect, test } from 'vitest'
import { perEngine } from './per-engine'

test('each engine has its own state, which ends with it', () => {
  const disposed: string[][] = []
  const namesOf = perEngine(
    (): string[] => [],
    (names) => disposed.push([...names]),
  )
  const game = createTestEngine().engine
  const preview = createTestEngine().engine
  namesOf(game).push('game')
  namesOf(preview).push('preview')

  preview.destroy()
  expect(disposed).toEqual([['preview']])
  expect(namesOf(game)).toEqual(['game'])

  namesOf(preview).push('late')
  expect(namesOf(preview)).toEqual([])
})
