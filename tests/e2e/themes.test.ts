/*
 * Checks that a theme named in the project's metadata also reaches a save page that the project
 * has edited itself. The edited page is built from the engine's base document and put in place
 * before the game loads, and the test then opens it from the title.
 */
import { baseDocument } from '@engine/themes/data/base-documents'
import { expect, test } from 'vitest'
import { changeFile, SLOW, setUpPlayer } from './player'

const newPage = setUpPlayer()

test('a project that names a theme gets its screens in it, and keeps the edits of its own save page', async () => {
  const { page, url, errors } = await newPage()
  const { elements } = baseDocument('save')
  // The page differs from its base in three ways: the title is green, its accent is gone and a
  // note is added. The elements are copied, so the base document stays as it is.
  const edited = elements.map((element) =>
    element.id === 'title' ? { ...element, style: { ...element.style, color: '#00c800' } } : element,
  )
  const note = { id: 'note', type: 'text', rect: { x: 700, y: 1000, w: 500, h: 50 }, props: { text: 'Save often' } }
  const kept = edited.filter(({ id }) => id !== 'title-accent')
  const ownPage = JSON.stringify({ ...baseDocument('save'), elements: [...kept, note] })
  await changeFile(page, 'ui/@qev.internal.default-shell/save-screen.json', ownPage)
  const personalization = { active: { shellTheme: { source: 'preset', id: 'literary' } } }
  await changeFile(page, 'assets/meta.json', { personalization })
  await page.goto(url)

  const colorOf = (text: string) =>
    page.getByText(text, { exact: true }).evaluate((element) => getComputedStyle(element).color)
  await page.getByText('读取存档', { exact: true }).click()
  await expect.poll(() => page.getByText('Save often').count(), SLOW).toBe(1)
  // The green of the title has this counterpart in the theme's palette.
  expect(await colorOf('存档 / 读档')).toBe('rgb(65, 87, 58)')
  // The theme must not bring back an element that the project has removed.
  expect(await page.locator('[data-visual-ui-id="title-accent"]').count()).toBe(0)
  expect(errors).toEqual([])
})
