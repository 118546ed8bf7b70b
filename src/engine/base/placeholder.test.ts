import { expect, test, vi } from 'vitest'
import { placeholder } from './placeholder'

test('a placeholder is silent through its life cycle and warns once, by name, for anything else', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const curtain = await Promise.resolve(placeholder<Record<'initialize' | 'destroy' | 'start', () => void>>('Curtain'))
  curtain.initialize()
  curtain.start()
  curtain.start()
  curtain.destroy()
  expect(warn.mock.calls).toEqual([[expect.stringMatching(/Curtain.*start/)]])
})
