import { expect, test } from 'vitest'
import { farewell, menuSchedule } from './menu.mjs'

test('the menu ends the story only through the chapter that starts it again', () => {
  const { edges } = menuSchedule([]).graph
  expect(edges.filter(({ target }) => target === 'end').map(({ source }) => source)).toEqual([farewell.id])
  expect(farewell.fragments.at(-1)?.blocks.at(-1)?.type).toBe('returnToEntry')
})
