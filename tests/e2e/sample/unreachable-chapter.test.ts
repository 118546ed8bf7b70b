/*
 * Covers a next chapter that cannot be had, either because its file is broken or because the
 * browser is offline. Both tests start from a save on the last line of chapter one, so one key
 * press asks for chapter two. A broken file ends the game on the boot screen, while a lost
 * connection merely holds the story.
 */
import { expect, test } from 'vitest'
import { changeFile } from '../player'
import { type Game, setUpSample } from './game'
import { expectSilence, expectSound } from './hearing'
import { FILES, LINES } from './story'

const startGame = setUpSample()

async function saveAtTheEndOfChapterOne(): Promise<Game> {
  const game = await startGame()
  await game.readTo(LINES.endOfChapterOne)
  await game.save()
  return game
}

/**
 * The game view has to be gone and the sound stopped, so a message laid over a running game would
 * fail here.
 */
async function expectBootScreen(game: Game, message: string): Promise<void> {
  await game.until(({ failure }) => failure?.includes(message), `the message "${message}"`)
  expect(await game.page.getByRole('heading').textContent()).toBe('游戏无法继续')
  expect(await game.page.locator('#game-view').count()).toBe(0)
  await expectSilence(game)
}

async function retryAndLoad(game: Game, savedLine: string): Promise<void> {
  await game.retry()
  await game.enter()
  await game.load(savedLine)
  await expectSound(game)
}

test('a broken chapter ends on the boot screen each time, and the save leads into it once it is mended', async () => {
  const game = await saveAtTheEndOfChapterOne()
  // The first text breaks off and does not parse; the second parses, but null is no chapter. They
  // must give different messages.
  for (const [change, message] of [
    ['{ "fragments": [', '章节 post-office 不是合法 JSON'],
    ['null', '章节 post-office 不是合法的章节文件'],
  ] as const) {
    const mend = await changeFile(game.page, FILES.chapterTwo, change)
    await game.page.keyboard.press('Space')
    await expectBootScreen(game, message)
    // The file is put back before the retry, and the load returns to the line before the chapter,
    // ready for the next round.
    await mend()
    await retryAndLoad(game, LINES.endOfChapterOne)
  }
  await game.readTo(LINES.postOffice)
  expect(game.uncaught).toEqual([])
})

test('offline, the story waits for its next chapter, and a load that needs one is refused', async () => {
  const evening = await saveAtTheEndOfChapterOne()
  await evening.page.context().setOffline(true)
  await evening.page.keyboard.press('Space')
  await evening.page.getByText('暂时无法获取后续剧情').waitFor()
  await evening.page.context().setOffline(false)
  await evening.restAt(LINES.chapterTwo)
  await evening.readTo(LINES.postOffice)
  await evening.save()

  // The save lies in chapter two, which the reopened game has yet to fetch when the connection
  // goes.
  const morning = await evening.reopen()
  await morning.page.context().setOffline(true)
  await morning.page.keyboard.press('F9')
  await morning.page.getByText('快速读档失败').waitFor()
  // A refused load must leave the running game on its first line.
  await morning.until(({ line }) => line?.includes(LINES.first), 'the line of the game that goes on')
  await morning.page.context().setOffline(false)
  await morning.load(LINES.postOffice)
  await morning.readTo(LINES.truthRemembered)
  expect(morning.uncaught).toEqual([])
})
