/*
 * Plays four lines as far as the third, saves there, and loads the save into a second game that
 * has already begun the same story. What is shown and remembered after the load is then compared
 * with the first game.
 */
import { fake } from '@engine/testing/fakes/fake'
import { createStoryGame } from '@engine/testing/rigs/story-game'
import { expect, test } from 'vitest'
import { OPDialogue } from './dialogue'

function createGame() {
  const shown: string[] = []
  const game = createStoryGame({
    DialogueSystem: () => fake({ controller: fake(), dialogue: async (_, { text }) => void shown.push(text) }),
  })
  return { ...game, shown }
}

const story = () => ['One', 'Two', 'Three', 'Four'].map((text) => new OPDialogue({ text, name: 'Ann' }))

test('a loaded game shows only the saved line, remembers those before under their ids, and goes on', async () => {
  const played = createGame()
  await played.play(story())
  await played.advance()
  await played.advance()
  const save = await played.save()

  const loaded = createGame()
  await loaded.play(story())
  // Starting the story has shown a line here too, so the list is emptied to hold just what the
  // load shows.
  loaded.shown.length = 0
  await loaded.engine.reloadFromArchive(save)
  await loaded.waitsAt()
  expect(loaded.shown).toEqual(['Three'])
  expect(loaded.history.getHistoryData()).toEqual(played.history.getHistoryData())

  await loaded.advance()
  expect(loaded.shown).toEqual(['Three', 'Four'])
})
