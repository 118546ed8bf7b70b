/*
 * Checks the console given to an extension and the log behind it: what reaches the page's console,
 * what is kept, and which lines remain once the log is full.
 */
import { muteConsole } from '@engine/testing/probes/console'
import { expect, test, vi } from 'vitest'
import { createExtensionConsole } from './extension-console'
import { EXTENSION_LOG_LIMIT, ExtensionLog, extensionLog } from './extension-log'

test("the page's console gets texts, and the line is kept even when that call fails", () => {
  const warn = muteConsole('warn').mockImplementationOnce(() => {
    throw new Error('closed')
  })
  const table = vi.spyOn(console, 'table').mockImplementation(() => {})
  const own = createExtensionConsole('test.console')
  expect(() => own.warn('a', { x: 1 })).toThrow('closed')
  own.table([1])

  expect(warn).toHaveBeenCalledWith('a', '{"x":1}')
  expect(table).toHaveBeenCalledWith([1])
  // Members that are not captured are bound to the page's console, so it is `this` even when
  // called through the extension's own.
  expect(table.mock.contexts[0]).toBe(console)
  expect(extensionLog.entries('test.console')).toMatchObject([{ level: 'warn', message: 'a {"x":1}' }])
  expect(createExtensionConsole('test.console')).toBe(own)
})

test('a log keeps the newest lines in order, and a list that was read never changes', () => {
  const log = new ExtensionLog()
  const lengths: number[] = []
  const unsubscribe = log.subscribe('a', () => lengths.push(log.entries('a').length))
  log.add('a', 'log', '0')
  log.add('b', 'log', 'other')
  unsubscribe()
  const early = log.entries('a')
  expect(log.entries('a')).toBe(early)
  for (let line = 1; line <= EXTENSION_LOG_LIMIT + 1; line++) log.add('a', 'log', String(line))

  // With '0' there are 1002 lines for a limit of 1000, so '0' and '1' are gone and the list runs
  // from 2 to 1001.
  expect(log.entries('a').map(({ message }) => Number(message))).toEqual(
    Array.from({ length: EXTENSION_LOG_LIMIT }, (_, index) => index + 2),
  )
  // Both extensions draw ids from one counter, and the early list still holds its single line.
  expect([...early, ...log.entries('b')].map(({ id }) => id)).toEqual([1, 2])
  expect(lengths).toEqual([1])
})
