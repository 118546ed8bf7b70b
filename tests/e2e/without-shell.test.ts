/*
 * Plays a small story with the list of extensions emptied, so that the system slots have no
 * screens except the one bound to a UI file of the project. The variables left at the end tell how
 * the input, the confirmation and the choice were passed. The console and two function keys are
 * checked as well.
 */
import { INTERNAL_SYSTEM_SLOT } from '@engine/types/system-slots'
import { expect, test } from 'vitest'
import { block, fragment } from '../../scripts/sample/story/blocks.mjs'
import { changeFile, SLOW, setUpPlayer, systemsOf, waitForLine } from './player'
import { SMALL_GAME } from './small-game'

const openPlayer = setUpPlayer(SMALL_GAME)

const { Title, Input, Message, Settings } = INTERNAL_SYSTEM_SLOT
const open = (slot: string) => block('showExtensionUI', { target: `slot:${slot}`, modal: true })
/**
 * Taking an option writes its own text to `place`, so a click on south leaves `place` at 'south'.
 */
const option = (text: string) => ({ text, mode: 'vars', varOps: [{ key: 'place', aLit: text }] })

const STORY = fragment(
  'main',
  'Main',
  open(Title),
  block('playerInput', { variable: 'mood' }),
  block('systemMessage', { mode: 'confirm', resultVariable: 'agreed' }),
  { id: 'way', type: 'branch', props: { choices: ['north', 'south'].map(option) } },
  open(Settings),
  'The end.',
)

const CLOSE_BUTTON = {
  id: 'close',
  type: 'button',
  rect: { x: 0, y: 0, w: 600, h: 200 },
  props: { text: 'Our own page' },
  events: { onClick: { type: 'ui.close' } },
}

test('without the shell the story passes every system screen but a choice and those it binds itself', async () => {
  const { page, url, errors } = await openPlayer()
  const logged: string[] = []
  page.on('console', (message) => logged.push(message.text()))
  await changeFile(page, 'extensions/manifest.json', { extensions: [] })
  // Settings alone gets a binding, so its page really opens and holds the story until the button
  // closes it.
  await changeFile(page, 'assets/manifest.json', { systemBindings: { [Settings]: 'ui:own' } })
  await changeFile(page, 'ui/own.json', JSON.stringify({ version: 2, elements: [CLOSE_BUTTON] }))
  await changeFile(page, 'assets/story.json', { fragments: [STORY] })
  await page.goto(url)

  await page.locator('.choice-item').getByText('south').click()
  await page.getByRole('button', { name: 'Our own page' }).click()
  await waitForLine(page, 'The end.')
  await expect.poll(() => page.getByRole('button').count(), SLOW).toBe(0)
  const values = await (await systemsOf(page)).evaluate(({ variables }) =>
    ['mood', 'agreed', 'place'].map((name) => variables.getValue(name)),
  )
  // The test answers nothing but the choice. A confirmation that nobody can answer counts as
  // refused.
  expect(values).toEqual(['calm', false, 'south'])
  for (const slot of [Title, Input, Message]) expect(logged).toContainEqual(expect.stringContaining(`slot "${slot}"`))

  // `dispatchEvent` returns false once a listener has prevented the default of a cancelable event,
  // so true means that the key is left to the browser.
  const reachesBrowser = (key: string) =>
    page
      .locator('#game-view')
      .evaluate(
        (view, code) =>
          view.dispatchEvent(new KeyboardEvent('keydown', { key: code, code, bubbles: true, cancelable: true })),
        key,
      )
  expect([await reachesBrowser('F5'), await reachesBrowser('F9')]).toEqual([true, true])
  expect(errors).toEqual([])
})
