import { expect, test } from 'vitest'
import { curatedShellLayoutStyle, materialStyle } from './curated-layout-style'

test("a layout's unit and font follow the width of the design's content area", () => {
  expect(curatedShellLayoutStyle('weave')).toMatchObject({
    '--card': '#f1ede766',
    '--unit': expect.stringMatching(/^0\.08771\d*cqw$/),
    '--font': expect.stringMatching(/^1\.57894\d*cqw$/),
  })
})

test('only a design with a dialogue picture gets ticket art, whose address cannot end the string', () => {
  const resolve = (path: string) => `/a"b/${path}`
  expect(materialStyle('travel', resolve)).toEqual(curatedShellLayoutStyle('travel'))
  expect(materialStyle('weave', resolve)['--ticket-art']).toBe(
    'url("/a\\22 b/ui/presets/curated-shell/weave-dialogue.png")',
  )
})
