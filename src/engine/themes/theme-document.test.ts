import { expect, test } from 'vitest'
import { baseDocument } from './data/base-documents'
import { themeDocument } from './theme-document'

test('only the built-in themes dress a page', async () => {
  const page = baseDocument('message')
  expect(await themeDocument(page, 'sharp')).toMatchObject({ themePreset: 'sharp' })
  for (const themeId of ['gone', 'constructor']) await expect(themeDocument(page, themeId)).rejects.toThrow(themeId)
})
