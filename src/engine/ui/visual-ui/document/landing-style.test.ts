import { expect, test } from 'vitest'
import { loadLandingDialogueStyle } from './landing-style'

test.each([
  ['a box at the bottom', { anchor: 'tl', rect: { y: 880, h: 200 } }, 'b'],
  ['a picture as large as the page', { anchor: 'tl', rect: { y: 0, h: 1080 } }, 'b'],
  ['what an author has put at the top', { anchor: 'tl', rect: { y: 40, h: 60 } }, 'tl'],
  ['a layer in the centre', { anchor: 'c', rect: { y: 0, h: 1080 } }, 'c'],
])("%s of the shell's page keeps to its edge in a picture of any shape", async (_, layer, anchor) => {
  const page = { canvas: { width: 1920, height: 1080 }, elements: [layer] }
  const style = await loadLandingDialogueStyle({ loadVisualUIDocument: async () => page })
  expect(style?.dialogueBoxVisualUI).toEqual({ ...page, elements: [{ ...layer, anchor }] })
})
