import { fileURLToPath } from 'node:url'
import { expect, test } from 'vitest'
import { standInCoreScript } from '../../scripts/sample/models/live2d/stand-in-core.mjs'
import { block, fragment } from '../../scripts/sample/story/blocks.mjs'
import { changeFile, readOnTo, setUpPlayer, waitForLine } from './player'

const newPage = setUpPlayer(fileURLToPath(new URL('../../samples/showcase', import.meta.url)))

const show = (expression: string) =>
  block('showCharacter', { characterId: 'postmaster', expression, position: 'center', motionPreset: 'none' })

const STORY = fragment(
  'welcome',
  'Welcome',
  'Plain.',
  // Keeps the model beyond the reach of preloading.
  Array.from({ length: 40 }, () => block('camera', { zoom: 1 })),
  show('smile'),
  'Shown.',
  show('missing'),
  'Gone on.',
)

test.each([
  ['4', 'cubism-4-model'],
  ['r5', 'cubism-r5-model'],
] as const)('a Core of form %s fetches %s when needed, and a missing file only warns', async (form, display) => {
  const { page, url, errors } = await newPage({ viewport: { width: 320, height: 180 } })
  await changeFile(page, 'assets/chapters/welcome.json', { fragments: [STORY] })
  await changeFile(page, 'assets/live2d/stand-in-core.js', standInCoreScript(form))
  const scripts: string[] = []
  const warnings: string[] = []
  // The lookarounds cut off the folder and the eight-character hash, so
  // '/live2d-portrait-AbCd1234.js' is recorded as 'live2d-portrait'. An address that does not
  // match adds nothing.
  page.on('request', (request) =>
    scripts.push(...(/(?<=\/)(?:live2d|cubism)-.+(?=-.{8}\.js$)/.exec(request.url()) ?? [])),
  )
  page.on('console', (message) => /渲染层|Live2D/.test(message.text()) && warnings.push(message.text()))

  await page.goto(url)
  await waitForLine(page, 'Plain.')
  expect(scripts).toEqual([])
  await readOnTo(page, 'Shown.')
  // Both sides are sorted because the order of the requests does not matter. The exact comparison
  // also fails if the model script of the other form was fetched.
  expect(scripts.toSorted()).toEqual([display, 'cubism-library', 'live2d-portrait'].toSorted())
  await readOnTo(page, 'Gone on.')
  expect(warnings).toEqual([expect.stringContaining('Live2D 立绘加载失败')])
  expect(errors).toEqual([])
})
