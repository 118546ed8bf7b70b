import { type MockInstance, onTestFinished, vi } from 'vitest'

/** Keeps one level of the console quiet until the test ends, and tells what was written. */
export function muteConsole(level: 'warn' | 'error'): MockInstance {
  const spy = vi.spyOn(console, level).mockImplementation(() => {})
  onTestFinished(() => spy.mockRestore())
  return spy
}
