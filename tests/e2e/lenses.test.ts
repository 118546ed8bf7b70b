/*
 * Plays a short story in the built player and records which lens scripts the browser asks for as
 * the story nears, enters and leaves a lens. The changed chapter and both listeners are in place
 * before the page loads, so no early request is missed. Real clicks then lead from line to line,
 * and the CSS filter on the interface tells whether the lens is on.
 */
import { fileURLToPath } from 'node:url'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { ContentUIStatus } from '@engine/types/kinds'
import { expect, test } from 'vitest'
import { block, fragment } from '../../scripts/sample/story/blocks.mjs'
import { changeFile, SLOW, setUpPlayer, waitForLine } from './player'

const DIALOGUE_STATUS = `qev.getSubSystem(${QEVEngineSubSystem.DialogueSystem}).getDialogueStatus()`

const newPage = setUpPlayer(fileURLToPath(new URL('../../samples/showcase', import.meta.url)))

test('lens code is fetched only when a lens is coming; the UI takes clicks under one, and rests after it', async () => {
  const { page, url, errors } = await newPage()
  // These twenty camera steps keep the lens out of reach of what is prepared at 'Plain.', where
  // `fetched` must still be empty.
  const farAhead = Array.from({ length: 20 }, () => block('camera', { zoom: 1 }))
  const story = fragment(
    'welcome',
    'Welcome',
    'Plain.',
    farAhead,
    'Soon.',
    block('camera', { targets: 'characters', vhsIntensity: 1, uiEffects: 'true' }),
    'On tape.',
    block('resetCamera'),
    'Over.',
  )
  await changeFile(page, 'assets/chapters/welcome.json', { fragments: [story] })
  const fetched: string[] = []
  page.on('request', (request) =>
    fetched.push(...(/\/(lens-catalogue|ui-lens-filter)-/.exec(request.url())?.slice(1) ?? [])),
  )
  const scripts: Promise<string>[] = []
  page.on('response', (response) => response.url().endsWith('.js') && scripts.push(response.text()))
  const uiFilter = () => page.locator('.ui-lens-effect-group').evaluate((group) => group.style.filter)
  async function clickOnTo(line: string): Promise<void> {
    // The click must fall on a line at rest. Being a real click, it also has to get through the
    // filtered interface on the way to 'Over.'.
    await expect.poll(() => page.evaluate(DIALOGUE_STATUS), SLOW).toBe(ContentUIStatus.WaitingForInput)
    await page.mouse.click(240, 220)
    await waitForLine(page, line)
  }

  await page.goto(url)
  await waitForLine(page, 'Plain.')
  expect(fetched).toEqual([])
  // The library names its programs, so the ready-made filters are found in whichever script holds them.
  const programs = (await Promise.all(scripts))
    .join()
    .match(/(kawase-blur|god-ray|old-film|glitch|radial-blur)-filter/g)
  // Without a match `programs` is null, which gives an empty set and fails here; repeated names
  // count once.
  expect(new Set(programs)).toEqual(new Set(['kawase-blur-filter']))
  await clickOnTo('Soon.')
  await expect.poll(() => fetched, SLOW).toEqual(['lens-catalogue'])
  await clickOnTo('On tape.')
  await expect.poll(uiFilter, SLOW).toContain('qev-ui-lens-filter')
  await clickOnTo('Over.')
  // Read once, without polling: the filter has to be gone by the time 'Over.' shows.
  expect(await uiFilter()).toBe('')
  await expect.poll(() => page.evaluate('qev.getRenderTicker().count'), SLOW).toBe(0)
  expect(errors).toEqual([])
})
