/*
 * Takes the WebGL contexts away from the running sample and checks that the picture comes back. A
 * still taken before the loss is the measure for the one after it. One helper loses the contexts
 * and hands back the function that restores them, so that a test decides what happens in between;
 * the other leaves the restoring to the browser. As a loss is reported as an error, the tests end
 * by accepting that report and no other.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { SAMPLE_PROJECT } from '../../../scripts/project-folder.mjs'
import { type Game, setUpSample } from './game'
import { expectOtherPicture, expectPicture, takeStillPicture } from './picture'
import { FILES, LINES } from './story'

const startGame = setUpSample()

/** Takes every layer's context away. Returns the way to give them back. */
async function loseContexts({ page }: Game): Promise<() => Promise<void>> {
  // A handle keeps the extension objects in the page: they cannot be copied out, and the contexts
  // must be restored through the same ones.
  const switches = await page.evaluateHandle(() => {
    const canvases = [...document.querySelectorAll<HTMLCanvasElement>('.canvas-container canvas')]
    const lose = async (canvas: HTMLCanvasElement) => {
      const extension = canvas.getContext('webgl2')?.getExtension('WEBGL_lose_context')
      if (!extension) throw new Error('A layer has no context to lose')
      extension.loseContext()
      // The event is sent in a later task, so a listener added after the call still catches it.
      await new Promise((resolve) => canvas.addEventListener('webglcontextlost', resolve, { once: true }))
      return extension
    }
    return Promise.all(canvases.map(lose))
  })
  return () =>
    switches.evaluate((extensions) => {
      for (const extension of extensions) extension.restoreContext()
    })
}

/** The browser then loses every context, and restores those whose loss the page has claimed. */
async function crashGraphicsProcess({ page }: Game): Promise<void> {
  // The promise is wrapped in an object because a bare one would be awaited at once, before the
  // crash that settles it. Listening in the capture phase lets the window see an event that is
  // sent to a canvas.
  const loss = await page.evaluateHandle(() => ({
    seen: new Promise<void>((resolve) => addEventListener('webglcontextlost', () => resolve(), true)),
  }))
  const browser = await page.context().browser()?.newBrowserCDPSession()
  await browser?.send('Browser.crashGpuProcess')
  await loss.evaluate(({ seen }) => seen)
}

function expectOnlyTheLossReported({ errors }: Game): void {
  // An empty list would pass the next check, which builds one matcher for each error. An uncaught
  // Error fails that check, since it is not a string.
  expect(errors.length).toBeGreaterThan(0)
  expect(errors).toEqual(errors.map(() => expect.stringContaining('WebGL 上下文丢失')))
}

test('a still stage is drawn again without a press, also after a crash of the graphics process', async () => {
  const game = await startGame()
  await game.readTo(LINES.tangIntroduced)
  const station = await takeStillPicture(game)
  const restore = await loseContexts(game)
  await expectOtherPicture(game, station)
  await restore()
  await expectPicture(game, station)

  await crashGraphicsProcess(game)
  await expectPicture(game, station)
  await game.readTo(LINES.named)
  expectOnlyTheLossReported(game)
})

test('a transition and an entrance that a loss interrupts end on the picture they would have ended on', async () => {
  const chapter = readFileSync(join(SAMPLE_PROJECT, FILES.chapterTwo), 'utf8')
  // Only the first duration in the file changes, as the pattern has no g flag; $1 puts the key
  // back before the new value.
  const slowTransition = chapter.replace(/("transitionDuration": )"\d+"/, '$1"4000"')
  const game = await startGame({ files: { [FILES.chapterTwo]: slowTransition } })
  const emptyStation = await takeStillPicture(game)
  await game.readTo(LINES.endOfChapterOne)
  await game.save()
  await game.readTo(LINES.tangInPostOffice)
  const postOffice = await takeStillPicture(game)

  await game.load(LINES.endOfChapterOne)
  await game.page.keyboard.press('Space')
  await game.until(({ line }) => !line.includes(LINES.endOfChapterOne))
  await expectOtherPicture(game, emptyStation)
  const restoreTransition = await loseContexts(game)
  await game.passFrames()
  await restoreTransition()
  await game.restAt(LINES.chapterTwo)

  // This time the contexts are gone before the entrance begins, and come back some frames after
  // the press that starts it.
  const restoreEntrance = await loseContexts(game)
  await game.readTo(LINES.postOffice)
  await game.page.keyboard.press('Space')
  await game.passFrames()
  await restoreEntrance()
  await game.restAt(LINES.tangInPostOffice)
  await expectPicture(game, postOffice)
  expectOnlyTheLossReported(game)
})
