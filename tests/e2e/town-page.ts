import { fileURLToPath } from 'node:url'
import type { Page } from 'playwright'
import opening from '../../samples/town/assets/chapters/opening.json'
import { changeFile, waitForGameView } from './player'

export const TOWN = fileURLToPath(new URL('../../samples/town', import.meta.url))

/** A modal screen of the town game. */
export const townScreen = (page: Page, name: string) => page.locator(`[data-game-ui-modal-id$="varnel-${name}"]`)

/** Begins the eight days without the opening scene, and puts the guide away. */
export async function startOnMap(page: Page, url: string): Promise<void> {
  const fragments = opening.fragments.map((fragment) => ({ ...fragment, blocks: fragment.blocks.slice(-1) }))
  await changeFile(page, 'assets/chapters/opening.json', { fragments })
  await page.goto(url)
  await waitForGameView(page)
  await townScreen(page, 'guide').getByRole('button', { name: '知道了' }).click()
  // The game remembers the guide once it has gone.
  await townScreen(page, 'guide').waitFor({ state: 'detached' })
}
