/*
 * Serves some of the sample's pictures as missing or damaged and checks that the story still
 * plays. Each test names its bad pictures once: they become changed files at the start, and at the
 * end each must turn up in the log. In between, stills are compared to show that something is
 * drawn all the same, also after a save is loaded.
 */
import { expect, test } from 'vitest'
import { type Game, setUpSample } from './game'
import { expectOtherPicture, expectPicture, takeStillPicture } from './picture'
import { LINES } from './story'

const startGame = setUpSample()

const MISSING = 404
const DAMAGED = 'no picture in here'

function startWith(pictures: Record<string, number | string>): Promise<Game> {
  // For example, 'tang/calm.webp' with 404 becomes the pair 'assets/images/tang/calm.webp' and
  // 404.
  const changes = Object.entries(pictures).map(([picture, change]) => [`assets/images/${picture}`, change])
  return startGame({ files: Object.fromEntries(changes) })
}

function expectLogged(game: Game, pictures: object): void {
  // The game's log leaves out the browser's own messages about failed resources, so the name must
  // come from another message. Errors in the console are expected here, which is why only the
  // uncaught ones must be empty.
  for (const picture of Object.keys(pictures)) expect(game.logged).toContainEqual(expect.stringContaining(picture))
  expect(game.uncaught).toEqual([])
}

test('bad layers of scenes are logged, and the story goes on through the transition between them', async () => {
  const pictures = {
    'scenes/station-platform.webp': MISSING,
    'scenes/station-eaves.webp': DAMAGED,
    'scenes/post-office-counter.webp': MISSING,
  }
  const game = await startWith(pictures)
  const station = await takeStillPicture(game)
  await game.readTo(LINES.postOffice)
  await expectOtherPicture(game, station)
  const postOffice = await takeStillPicture(game)
  await game.save()
  await game.readTo(LINES.tangInPostOffice)
  await game.load(LINES.postOffice)
  await expectPicture(game, postOffice)
  expectLogged(game, pictures)
})

test("a character's bad pictures are logged, and she appears with the first that is good", async () => {
  const pictures = { 'tang/calm.webp': MISSING, 'tang/surprised.webp': DAMAGED, 'tang/laugh-face.webp': MISSING }
  const game = await startWith(pictures)
  const emptyStation = await takeStillPicture(game)
  await game.readTo(LINES.tangIntroduced)
  await game.save()
  await game.readTo(LINES.named)
  await expectOtherPicture(game, emptyStation)
  await game.load(LINES.tangIntroduced)
  await game.readTo(LINES.named)
  await expectOtherPicture(game, emptyStation)
  expectLogged(game, pictures)
})
