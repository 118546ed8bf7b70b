import { QEVEngineSubSystem } from '@engine/types/engine'
import { ContentUIStatus } from '@engine/types/kinds'
import type { BrowserContextOptions, CDPSession, Page } from 'playwright'
import { expect, vi } from 'vitest'
import { launchOptions } from '../../../scripts/chromium.mjs'
import { SAMPLE_PROJECT } from '../../../scripts/project-folder.mjs'
import { changeFile, type FileChange, isOptionalDocumentMissing, type PlayerPage, setUpPlayer } from '../player'
import { installSenses, type Senses, type Sight } from './senses'
import { BRAVE, LINES, PLAYER_NAME } from './story'

/** Only a limit for a test that is about to fail: a loaded machine may take seconds over one frame. */
export const PATIENCE = { timeout: 45_000, interval: 20 }

/** Clear of the dialogue box, the choices and the input card. */
export const SKY = { x: 440, y: 15 }
const INSTANT_TEXT = 100

/** Drawing in software costs by the pixel. The stage is laid out in shares of its size, so it looks the same. */
const SMALL_STAGE = { resolution: { width: 480, height: 270 }, graphicsRendering: { antialias: false, frameRate: 30 } }

export interface StartOptions {
  /** Files of the project, by path, that are served changed. */
  files?: Record<string, FileChange>
  device?: BrowserContextOptions
  /** Leaves the game at its title, where nothing has been pressed yet. */
  atTitle?: boolean
}

/** Every test starts the sample through the function that this answers. */
export function setUpSample({ autoplay = true } = {}): (options?: StartOptions) => Promise<Game> {
  const openPlayer = setUpPlayer(SAMPLE_PROJECT, undefined, launchOptions({ autoplay }))
  return async (options = {}) => Game.start(await openPlayer(options.device), options)
}

/** The sample in one browser tab, and the things that a person does with it. */
export class Game {
  /** What the player itself has written to the console as a warning or an error. */
  readonly logged: string[] = []
  private readonly consoleErrors: string[] = []

  private constructor(
    private readonly tab: PlayerPage,
    private readonly devTools: CDPSession,
  ) {
    tab.page.on('console', (message) => {
      const [type, text, { url }] = [message.type(), message.text(), message.location()]
      const isFromNetwork = text.startsWith('Failed to load resource')
      if (isOptionalDocumentMissing(message)) return
      if (type === 'error') this.consoleErrors.push(isFromNetwork ? `${text} ${url}` : text)
      if (!isFromNetwork && (type === 'error' || type === 'warning')) this.logged.push(text)
    })
  }

  static async start(tab: PlayerPage, { files, atTitle }: StartOptions = {}): Promise<Game> {
    const { page, url } = tab
    const game = new Game(tab, await page.context().newCDPSession(page))
    await page.addInitScript(installSenses, { systems: QEVEngineSubSystem, statuses: ContentUIStatus })
    for (const [path, change] of Object.entries({ 'config.json': SMALL_STAGE, ...files })) {
      await changeFile(page, path, change)
    }
    await page.goto(url)
    if (atTitle) await game.until(({ showsTitle }) => showsTitle, 'the title')
    else await game.enter()
    return game
  }

  get page(): Page {
    return this.tab.page
  }

  /** Exceptions and rejections that nobody handled. */
  get uncaught(): Error[] {
    return this.tab.errors
  }

  /** Everything that the console shows in red. */
  get errors(): (Error | string)[] {
    return [...this.uncaught, ...this.consoleErrors]
  }

  /** From a player that is starting, past the title, to the story's first line. */
  async enter(): Promise<void> {
    await this.page.getByRole('button', { name: '开始游戏' }).click({ timeout: PATIENCE.timeout })
    await this.restAt(LINES.first)
  }

  /** Closes the tab and starts the game in a new one of the same browser. */
  async reopen(options?: StartOptions): Promise<Game> {
    await this.page.close()
    return Game.start({ ...this.tab, page: await this.page.context().newPage() }, options)
  }

  retry(): Promise<void> {
    return this.page.getByRole('button', { name: '重试' }).click()
  }

  /** Not through the page's `evaluate`, which the browser takes for a gesture that allows sound. */
  async sense<Name extends keyof Senses>(name: Name): Promise<ReturnType<Senses[Name]>> {
    const expression = `senses.${name}()`
    const answer = await this.devTools.send('Runtime.evaluate', { expression, returnByValue: true })
    if (answer.exceptionDetails) throw new Error(answer.exceptionDetails.exception?.description)
    return answer.result.value
  }

  /** Returns the first sight that satisfies the condition. */
  async until(condition: (sight: Sight) => unknown, wanted = String(condition)): Promise<Sight> {
    return vi.waitFor(async () => {
      const sight = await this.sense('look')
      if (await condition(sight)) return sight
      const seen = JSON.stringify({ ...sight, transcript: sight.transcript.slice(-3), logged: this.logged.slice(-3) })
      throw new Error(`Waited for ${wanted}, but saw ${seen}`)
    }, PATIENCE)
  }

  restAt(text: string): Promise<Sight> {
    return this.until(({ line, state }) => state === 'whole' && line.includes(text), `the whole line "${text}"`)
  }

  /** Lets the page act on the input it has been sent, for tests of what must not happen. */
  async passFrames(count = 5): Promise<void> {
    await this.page.evaluate(async (frames) => {
      for (let frame = 0; frame < frames; frame++) await new Promise(requestAnimationFrame)
    }, count)
  }

  async setTextSpeed(speed: number): Promise<void> {
    await this.page.evaluate(`qev.getSubSystem(${QEVEngineSubSystem.ConfigSystem}).updateOption('textSpeed', ${speed})`)
  }

  /** Presses F5, and waits until the save is stored. */
  async save(): Promise<void> {
    const archive = `qev.getSubSystem(${QEVEngineSubSystem.ArchiveSystem})`
    await this.page.evaluate(`isSaved = false; void ${archive}.on('saved', { callback: () => { isSaved = true } })`)
    await this.page.keyboard.press('F5')
    await expect.poll(() => this.page.evaluate('isSaved'), PATIENCE).toBe(true)
  }

  /** Presses F9, and waits until the saved line can be read and left. */
  async load(savedLine: string): Promise<void> {
    await this.page.keyboard.press('F9')
    await this.restAt(savedLine)
  }

  /**
   * Reads on as a fast and exact reader: one press on each whole line, so a press that the player loses fails the
   * test. Of a choice it takes the option that is among the answers.
   */
  async readTo(text: string, answers = BRAVE): Promise<void> {
    await this.setTextSpeed(INSTANT_TEXT)
    let linesLeft = -1
    for (;;) {
      const sight = await this.until(
        (next) => isQuestion(next) || (next.state === 'whole' && next.transcript.length > linesLeft),
        `a new line on the way to "${text}"`,
      )
      if (isQuestion(sight)) await this.answer(sight, answers)
      else if (sight.line.includes(text)) return
      else await this.page.keyboard.press('Space')
      linesLeft = sight.transcript.length
    }
  }

  /** Clicks without a pause, through typing, motions and transitions, until the condition holds. */
  async rushUntil(condition: (sight: Sight) => unknown, answers = BRAVE): Promise<Sight> {
    let sight = await this.sense('look')
    while (!condition(sight)) {
      const linesSeen = sight.transcript.length
      sight = await this.until(async (next) => {
        if (condition(next) || isQuestion(next) || next.transcript.length > linesSeen) return true
        await this.page.mouse.click(SKY.x, SKY.y, { delay: 20 })
        return false
      }, 'clicks to bring a new line')
      if (isQuestion(sight)) await this.answer(sight, answers)
    }
    return sight
  }

  private async answer({ options, asksForText }: Sight, answers: string[]): Promise<void> {
    if (asksForText) {
      await this.page.getByRole('textbox').click()
      await this.page.keyboard.type(`${PLAYER_NAME}\n`)
    } else {
      const name = answers.findLast((answer) => options.some((option) => option.includes(answer)))
      if (!name) throw new Error(`No answer to the choice ${options.join(' / ')}`)
      await this.page.getByRole('menuitem', { name }).click()
    }
    await this.until((sight) => !isQuestion(sight), 'the question to close')
  }
}

const isQuestion = ({ options, asksForText }: Sight) => asksForText || options.length > 0
