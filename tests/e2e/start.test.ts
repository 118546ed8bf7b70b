/*
 * Checks how the player starts, how it recovers from a failed start, how an embedding window
 * drives it and how a quick save comes back. Most tests replace the game with the five blocks of
 * STORY and read the cursor and the variable `place` to see where the game is. For the embedded
 * cases, embed builds a page with two frames and returns the means to send messages from any of
 * its windows and to read what the outer one heard.
 */
import type { Frame, Page } from 'playwright'
import { expect, test } from 'vitest'
import { SLOW, setUpPlayer, systemInPage, waitForGameView } from './player'
import { ENTRY, say, tell } from './tell'

const openPlayer = setUpPlayer()

const setVariable = (key: string, aLit: string) => ({ id: `set-${aLit}`, type: 'setver', props: { key, aLit } })
/**
 * The cursor counts these blocks from 0: 'one' is 0, 'two' is 2 and 'three' is 4, with the
 * variable set at 1 and 3. So `place` is 'harbour' at 2 and 'tower' at 4.
 */
const STORY = [say('one'), setVariable('place', 'harbour'), say('two'), setVariable('place', 'tower'), say('three')]

const cursorOf = (view: Page | Frame) => view.evaluate(`${systemInPage('ScriptingSystem')}.getCurrentCursorIndex()`)
const placeOf = (view: Page | Frame) => view.evaluate(`${systemInPage('VariableSystem')}.getValue("place")`)

/** Opens a page that embeds the player and a stranger's frame. Every window keeps what it is sent in `heard`. */
async function embed(page: Page, url: string) {
  // An init script runs in each frame as well, which gives every window a list of its own.
  await page.addInitScript('globalThis.heard = []; addEventListener("message", ({ data }) => heard.push(data))')
  const body = `<iframe name="player" src="./?hostControl=1"></iframe><iframe name="stranger" srcdoc="."></iframe>`
  // The outer page is answered from here under the player's own address, so `./` in its first
  // frame leads to the player.
  await page.route('**/studio.html', (route) => route.fulfill({ contentType: 'text/html', body }))
  await page.goto(`${url}studio.html`)
  const [player, stranger] = [page.frame('player'), page.frame('stranger')]
  if (!player || !stranger) throw new Error('The frames did not load')
  // The code runs inside the sending window, which makes that window the source of the message.
  // This is how the tests can speak as the host or as the stranger.
  const send = (from: Page | Frame, message: object) =>
    from.evaluate(`top.frames.player.postMessage(${JSON.stringify({ channel: 'qev-host-control', ...message })}, "*")`)
  const heard = (type: string) => page.evaluate(`heard.filter(({ type }) => type === "${type}")`)
  return { player, stranger, send, heard }
}

test('a failing first node ends on the boot screen, and the retry leaves one engine and one bridge', async () => {
  const { page, url, errors } = await openPlayer()
  // Writing this variable is refused, so the game fails at its very first block.
  const takeBack = await tell(page, [setVariable('游玩时长', '1')])
  const { player, send, heard } = await embed(page, url)
  expect(await player.getByRole('alert').textContent()).toBe('系统变量 "游玩时长" 是只读的，不能修改或删除')
  // A failed start must leave no engine on the global object.
  expect(await player.evaluate('typeof qev')).toBe('undefined')

  await takeBack()
  await tell(page, STORY)
  await player.getByRole('button', { name: '重试' }).dispatchEvent('click')
  await expect.poll(() => cursorOf(player), SLOW).toBe(0)
  await send(page, { type: 'hello' })
  await send(page, { type: 'jump', target: 2 })
  // A second bridge left over from the failed start would answer too, and there would be two of
  // these messages or two of 'ready'.
  await expect.poll(() => heard('seek-end'), SLOW).toHaveLength(1)
  expect(await heard('ready')).toHaveLength(1)
  expect(errors).toEqual([])
})

test('a blocked database ends on the boot screen, and the retry starts the game once it opens', async () => {
  const { page, url, errors } = await openPlayer()
  await tell(page, STORY)
  // The assignment puts an own property over the method of the prototype. Deleting it later
  // uncovers the real method, and as the retry does not load the page anew, this script does not
  // run again.
  await page.addInitScript(`indexedDB.open = () => { throw new DOMException('Site data is blocked', 'SecurityError') }`)
  await page.goto(url)
  expect(await page.getByRole('alert').textContent()).toContain('Site data is blocked')

  await page.evaluate('delete indexedDB.open')
  await page.getByRole('button', { name: '重试' }).click()
  await waitForGameView(page)
  await expect.poll(() => cursorOf(page), SLOW).toBe(0)
  expect(errors).toEqual([])
})

test('an embedded player is driven by the embedding window and by no other', async () => {
  const { page, url, errors } = await openPlayer()
  await tell(page, STORY)
  const { player, stranger, send, heard } = await embed(page, url)
  await expect.poll(() => cursorOf(player), SLOW).toBe(0)

  // Of these five messages only the last two of the host count. The stranger's are ignored, and
  // the host's first jump comes before its hello. Had any jump to 2 been carried out, 'seek-start'
  // would list it beside the 4.
  await send(stranger, { type: 'hello' })
  await send(page, { type: 'jump', target: 2 })
  await send(page, { type: 'hello' })
  await send(stranger, { type: 'jump', target: 2 })
  await send(page, { type: 'jump', target: 4 })
  await expect.poll(() => heard('seek-end'), SLOW).toMatchObject([{ opIndex: 4 }])
  expect(await heard('ready')).toMatchObject([{ totalOps: 5, opIndex: 0, chapters: [{ id: ENTRY, startOpIndex: 0 }] }])
  expect(await heard('seek-start')).toMatchObject([{ target: 4 }])
  expect(await placeOf(player)).toBe('tower')

  await send(page, { type: 'jump-to-chapter', chapterId: ENTRY })
  await expect.poll(() => cursorOf(player), SLOW).toBe(0)
  expect(await stranger.evaluate('heard')).toEqual([])
  expect(errors).toEqual([])
})

test('F5 saves, once however long it is held; F9 and the page address both bring that place back', async () => {
  const { page, url, errors } = await openPlayer()
  await tell(page, STORY)
  await page.goto(url)
  await expect.poll(() => cursorOf(page), SLOW).toBe(0)
  await page.evaluate('qev.seekTo(2)')
  await expect.poll(() => cursorOf(page), SLOW).toBe(2)
  // `void` drops the result of `on`, so that evaluate has nothing to wait for or to send back.
  await page.evaluate(
    `globalThis.saves = 0; void ${systemInPage('ArchiveSystem')}.on("saved", { callback: () => saves++ })`,
  )
  // Playwright marks a second `down` without an `up` as a repeat, so this is one press and two
  // repeats, as from a held key.
  for (let repeat = 0; repeat < 3; repeat++) await page.keyboard.down('F5')
  await page.keyboard.up('F5')
  await expect.poll(() => page.evaluate('saves'), SLOW).toBeGreaterThan(0)

  // The game moves on to 'tower' first, so that the return to 2 and 'harbour' can only come from
  // the save.
  await page.evaluate('qev.seekTo(4)')
  await expect.poll(() => placeOf(page), SLOW).toBe('tower')
  await page.keyboard.press('F9')
  await expect.poll(async () => [await cursorOf(page), await placeOf(page)], SLOW).toEqual([2, 'harbour'])
  // Counted only after the seek and the load, which gives a second save time to show up.
  expect(await page.evaluate('saves')).toBe(1)

  await page.goto(`${url}?archiveID=-1`)
  await expect.poll(() => cursorOf(page), SLOW).toBe(2)
  expect(await placeOf(page)).toBe('harbour')
  expect(errors).toEqual([])
})
