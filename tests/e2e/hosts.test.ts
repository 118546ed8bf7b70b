/*
 * Plays the small game in a browser, in the desktop shell and in the Android host, and checks what
 * has to survive between pages and what the hosts add. A `Launch` hides how a host is attached and
 * opened, so one test can run for the three of them. `playAndSave` creates the saves, profile and
 * settings, and `stateOf` reads back what a later page has made of them. The other tests deal with
 * one host each: its files, capture, exit, background or keyboard.
 */
import { mkdtemp, readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { attachAndroidHost } from '../../scripts/hosts/android-host.mjs'
import { attachDesktopShell } from '../../scripts/hosts/desktop-shell.mjs'
import { setUpHostPlayer } from './host-player'
import { readOnTo, SLOW, systemsOf, waitForLine } from './player'
import { describePicture, LINES, SMALL_GAME, THE_STAGE } from './small-game'

/**
 * Called at the top of the file because it registers the hooks that build the player. The tests
 * put their user data into the same `folder`, which is removed with the build.
 */
const { openPlayer, folder } = setUpHostPlayer(SMALL_GAME)

/** Starts the player in a new page, on the data that `userDataDir` or the page's context holds. */
type Launch = (page: Page, url: string, userDataDir: string) => Promise<unknown>

const inBrowser: Launch = (page, url) => page.goto(url)
/**
 * The shell is attached to a page and not to its context, so a new page needs this again, with the
 * same folder if it is to find the old data.
 */
const onDesktop: Launch = async (page, url, userDataDir) => {
  await attachDesktopShell(page, { userDataDir })
  await page.goto(url)
}
/**
 * The page is opened at the host's address and not the server's. There is no folder to pass on, so
 * what is kept has to lie in the page's context.
 */
const onAndroid: Launch = async (page, serverUrl) => page.goto((await attachAndroidHost(page, { serverUrl })).url)

const HOSTS: [string, Launch][] = [
  ['a browser', inBrowser],
  ['the desktop shell', onDesktop],
  ['the Android host', onAndroid],
]

const stageBox = (page: Page) => page.locator('[data-qev-player-stage]').boundingBox()

/** The values are a slot's, a shared one, one that is reset at launch and one of the session. */
async function stateOf(page: Page) {
  // The function runs in the page and only plain data comes back. Comparing with `true` turns an
  // unset `isReadBefore` into false.
  return (await systemsOf(page)).evaluate(({ variables, history }) => ({
    values: ['place', 'badge', 'mood', 'weather'].map((name) => variables.getValue(name)),
    lines: history.getHistoryData().map(({ text }) => text),
    readBefore: history.getHistoryData().map(({ isReadBefore }) => isReadBefore === true),
  }))
}

/** Saves into slot 1 at the harbour and by the key on the tower, where the badge is won. */
async function playAndSave(page: Page): Promise<void> {
  // The harbour is saved before the badge is won and before the settings change, so a later load
  // of slot 1 can show which values belong to a slot and which don't.
  const systems = await systemsOf(page)
  await readOnTo(page, LINES.harbour)
  await systems.evaluate(({ archive }) => archive.save(1, { title: 'first' }))
  await systems.evaluate(({ settings }) => settings.updateOptions({ bgmVolume: 25, skipMode: 'all' }))
  await readOnTo(page, LINES.tower)
  await page.keyboard.press('F5')
  // The key press returns before the save is written, so the test waits for slot -1, the one that
  // F5 fills.
  await expect.poll(() => systems.evaluate(({ archive }) => archive.hasArchive(-1)), SLOW).toBe(true)
  // The shared profile is written out before the caller reloads or closes the page; otherwise the
  // badge might not have reached the storage.
  expect(await systems.evaluate(({ archive }) => archive.flushSharedProfile())).toBe(true)
}

test.each(HOSTS)('in %s, a new page finds the saves, the profile and the settings', async (_, launch) => {
  const { page: first, url, errors } = await openPlayer()
  const userDataDir = await mkdtemp(join(folder, 'user-'))
  await launch(first, url, userDataDir)
  await playAndSave(first)

  // A reload stays in the same session: `mood` and `weather` keep their values, while `place`
  // starts again at home.
  await first.reload()
  await waitForLine(first, LINES.home)
  expect((await stateOf(first)).values).toEqual(['home', 'climber', 'eager', 'rain'])
  await first.close()

  // A new page in the same context shares the stored data but not the session. So `mood` is back
  // at `calm` and `weather` is empty, while the badge and the memory of lines already read remain.
  const page = await first.context().newPage()
  await launch(page, url, userDataDir)
  await waitForLine(page, LINES.home)
  expect(await stateOf(page)).toEqual({
    values: ['home', 'climber', 'calm', ''],
    lines: [LINES.home],
    readBefore: [true],
  })
  const systems = await systemsOf(page)
  const settings = await systems.evaluate(({ settings }) => settings.getAllSettings())
  expect(settings).toMatchObject({ bgmVolume: 25, skipMode: 'all' })
  const music = await systems.evaluate(({ sound }) => sound.getInspectionSnapshot().tracks)
  // The stored volume of 25 is a percentage, which the running music has as 0.25.
  expect(music).toMatchObject([{ playerVolume: 0.25 }])

  const saves = await systems.evaluate(({ archive }) => Promise.all([archive.getArchive(-1), archive.getArchive(1)]))
  expect(saves).toMatchObject([
    { id: -1, currentDialogueContent: LINES.tower },
    { id: 1, currentDialogueContent: LINES.harbour, userParams: { title: 'first' } },
  ])
  for (const save of saves) expect(await describePicture(page, save?.snapshotBase64Image ?? '')).toEqual(THE_STAGE)

  await page.keyboard.press('F9')
  await waitForLine(page, LINES.tower)
  // Both values were changed when this save was made, yet loading it brings back neither `eager`
  // nor `rain`: they aren't part of a slot.
  expect(await stateOf(page)).toMatchObject({ values: ['tower', 'climber', 'calm', ''], lines: Object.values(LINES) })
  await systems.evaluate(({ archive }) => archive.load(1))
  await waitForLine(page, LINES.harbour)
  // Slot 1 dates from before the badge was won, and still the badge is `climber` after the load.
  // Loading a slot sets `place` and the history back, but not the shared value.
  expect(await stateOf(page)).toMatchObject({
    values: ['harbour', 'climber', 'calm', ''],
    lines: [LINES.home, LINES.harbour],
  })
  expect(errors).toEqual([])
})

test('the desktop shell keeps everything in its encrypted files, and nothing in the browser', async () => {
  const { page, url } = await openPlayer()
  const userDataDir = await mkdtemp(join(folder, 'user-'))
  await onDesktop(page, url, userDataDir)
  await playAndSave(page)
  // The shell is chosen over the browser's storage, so not even an empty database may have been
  // created.
  expect(await page.evaluate(() => indexedDB.databases())).toEqual([])
  await page.close()

  const entries = await readdir(userDataDir, { recursive: true, withFileTypes: true })
  const files = entries.filter((entry) => entry.isFile() && !entry.name.endsWith('.tmp'))
  // Sorted because the order of a directory listing isn't fixed. Capitals come before small
  // letters, hence `QUORSA` ahead of `quick`.
  expect(files.map(({ name }) => name).sort()).toEqual([
    '1.save',
    'QUORSA_ENGINE_COMMON_DB.json',
    'quick.save',
    'shared.save',
  ])
  for (const { parentPath, name } of files) {
    const text = await readFile(join(parentPath, name), 'utf8')
    // Each file is searched as it stands and decoded from Base64, so text that was merely encoded
    // would be found too.
    for (const form of [text, Buffer.from(text, 'base64').toString()])
      expect(form).not.toMatch(/harbour|climber|bgmVolume/)
  }
})

test('the desktop shell captures the stage in full screen without the marked overlays, and exits', async () => {
  const { page, url, errors } = await openPlayer()
  const shell = await attachDesktopShell(page, { userDataDir: await mkdtemp(join(folder, 'user-')) })
  await page.goto(url)
  await waitForLine(page, LINES.home)
  await page.evaluate(() => {
    // The red sheet covers the whole window, so a picture taken with it would not match the stage.
    const overlay =
      '<div id="overlay" data-hide-during-page-capture style="position: fixed; inset: 0; background: red"></div>'
    document.body.insertAdjacentHTML('beforeend', overlay)
  })
  await shell.setFullscreen(true)
  const { snapshotBase64Image } = await (await systemsOf(page)).evaluate(({ archive }) => archive.save(1))
  expect(await describePicture(page, snapshotBase64Image)).toEqual(THE_STAGE)
  // The overlay must be hidden only for the moment of the capture and be visible again afterwards.
  expect(await page.locator('#overlay').evaluate((e) => getComputedStyle(e).opacity)).toBe('1')

  await page.evaluate(() => void setTimeout(() => window.close()))
  await shell.closed
  expect(errors).toEqual([])
})

test("a screen's exit button reaches the Android host once the player confirms", async () => {
  const { page, url, errors } = await openPlayer()
  const android = await attachAndroidHost(page, { serverUrl: url })
  // This one button replaces the elements of the menu, so the test depends on the `system.exit`
  // action and not on the look of a real menu.
  const leave = {
    id: 'leave',
    type: 'button',
    rect: { x: 0, y: 0, w: 600, h: 200 },
    props: { text: 'Leave' },
    events: { onClick: { type: 'system.exit' } },
  }
  await page.route('**/ui/menu.json', (route) => route.fulfill({ json: { version: 2, elements: [leave] } }))
  await page.goto(android.url)
  await waitForLine(page, LINES.home)
  await page.evaluate(`qev.getExtension('ui-extension-host').open('ui:menu', {})`)
  await page.getByText('Leave').click()
  await page
    .getByRole('button', { name: '退出', exact: true })
    .evaluate((button: HTMLElement) => void setTimeout(() => button.click()))
  await android.exited
  expect(errors).toEqual([])
})

test.each([
  [true, false],
  [false, true],
])('with pauseInBackground %s, music in the Android background plays: %s', async (pauseInBackground, plays) => {
  const { page, url, errors } = await openPlayer()
  const android = await attachAndroidHost(page, { serverUrl: url, shellConfig: { pauseInBackground } })
  await page.goto(android.url)
  const systems = await systemsOf(page)
  const isPlaying = () => systems.evaluate(({ sound }) => sound.isTypeOfSoundPlaying('BGM'))
  // The music has to be heard first; otherwise silence in the background would prove nothing.
  await expect.poll(isPlaying, SLOW).toBe(true)
  await android.setInBackground(true)
  // Asked once, since the sound must already have followed when `setInBackground` resolves.
  expect(await isPlaying()).toBe(plays)
  await android.setInBackground(false)
  await expect.poll(isPlaying, SLOW).toBe(true)
  expect(errors).toEqual([])
})

test('on Android the stage stays whole when turned, and the field in view above the keyboard', async () => {
  const { page, url, errors } = await openPlayer()
  const device = await page.context().newCDPSession(page)
  // Sets size and orientation together, as a turned device would. A lower height at the same width
  // stands for an open keyboard.
  const show = (width: number, height: number, angle: 0 | 90) =>
    device.send('Emulation.setDeviceMetricsOverride', {
      width,
      height,
      deviceScaleFactor: 1,
      mobile: true,
      screenOrientation: { angle, type: angle ? 'landscapePrimary' : 'portraitPrimary' },
    })
  await show(320, 640, 0)
  await onAndroid(page, url, '')
  // 320 wide gives 180 high at 16:9, and (640 - 180) / 2 = 230 remain above.
  await expect.poll(() => stageBox(page), SLOW).toEqual({ x: 0, y: 230, width: 320, height: 180 })
  await systemsOf(page)
  await readOnTo(page, 'Your name')
  const [field, confirm] = [page.getByRole('textbox'), page.getByRole('button', { name: 'Done' })]
  await field.focus()

  // Waits until the stage has the given width and both the field and its button lie within the
  // visible height. An element without a box counts as out of view, so the poll goes on.
  async function expectTypingIn(visibleHeight: number, stageWidth: number) {
    const measure = async () => {
      const [stage, top, bottom] = await Promise.all([stageBox(page), field.boundingBox(), confirm.boundingBox()])
      const isInView = top && bottom && top.y >= 0 && bottom.y + bottom.height <= visibleHeight
      return [Math.round(stage?.width ?? 0), isInView]
    }
    await expect.poll(measure, SLOW).toEqual([stageWidth, true])
  }
  await show(320, 300, 0)
  await expectTypingIn(300, 320)
  await show(640, 120, 90)
  // The stage keeps the size it has on a screen 320 high: 320 × 16 / 9 = 568.9, rounded to 569.
  // Fitted into the 120 that are left, it would be only about 213 wide.
  await expectTypingIn(120, 569)

  await page.keyboard.type('Mio')
  await confirm.click()
  // Lower than the window was wide, as it is beside a browser's bars.
  await show(640, 270, 90)
  await waitForLine(page, 'Farewell.')
  // The keyboard is gone, so the height counts again: 270 high gives 480 wide, with (640 - 480) /
  // 2 = 80 on either side.
  await expect.poll(() => stageBox(page), SLOW).toEqual({ x: 80, y: 0, width: 480, height: 270 })
  expect(errors).toEqual([])
})
