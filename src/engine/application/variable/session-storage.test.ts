/*
 * Runs the storage against a fake page that holds a single text. Opening again under the same game
 * id finds the values still in page memory, while reloading under a new id has only the stored
 * text to go by. The tests compare the two to tell what the page keeps from what was really
 * written, also when the storage refuses.
 */
import { uuid } from '@engine/base/uuid'
import { expect, test, vi } from 'vitest'
import { SessionVariableStorage } from './session-storage'

function setUp(text: string | null = null) {
  const page = {
    text,
    // The key is ignored, so a storage under another game id reads the same text.
    getItem: () => page.text,
    setItem: vi.fn((_: string, value: string) => {
      page.text = value
    }),
    removeItem: vi.fn(() => {
      page.text = null
    }),
  }
  const gameId = uuid()
  return {
    page,
    /** A further engine in the same page. */
    open: () => new SessionVariableStorage(gameId, 'player', page),
    /** Under a new key there is no memory, as after a reload. */
    reload: () => new SessionVariableStorage(uuid(), 'player', page),
  }
}

const refuse = (name: string) => () => {
  throw new DOMException('refused', name)
}

test('values beyond JSON survive a reload, and a batch writes once', () => {
  const { page, open, reload } = setUp()
  // The member called type must come back as data and not be taken for a tag of the encoding.
  const value = { list: [Number.NaN, -0, Number.NEGATIVE_INFINITY], none: undefined, type: 'number' }
  const storage = open()
  storage.batch(() => {
    storage.set('odd', value)
    // The inner batch only brings the depth from 2 back to 1, so the single write waits for the
    // outer one.
    storage.batch(() => storage.set('__proto__', 1))
  })
  expect(page.setItem).toHaveBeenCalledTimes(1)
  expect(reload().entries()).toStrictEqual([
    ['odd', value],
    ['__proto__', 1],
  ])
})

const twice = {}
test.each([[[twice, twice]], [new Map()]])('%j stays in the page and leaves the stored record alone', (value) => {
  const warn = vi.spyOn(console, 'warn')
  const { open, reload } = setUp()
  const storage = open()
  storage.set('v', 1)
  storage.set('v', value)
  // This write fails as well, but a storage warns only once.
  storage.set('v', value)
  expect(warn).toHaveBeenCalledTimes(1)
  expect(open().get('v')).toEqual(value)
  expect(reload().get('v')).toBe(1)
})

// The same values are plain data in version 1, but in version 2 "x" is an unknown tag and makes
// decoding throw.
test.each([
  ['{"version":1,"values":{"v":{"type":"x"}}}', { type: 'x' }],
  ['{"version":2,"values":{"v":{"type":"x"}}}', undefined],
  ['{"version":3,"values":{"v":1}}', undefined],
  ['{', undefined],
])('the stored record %s is read or removed', (text, value) => {
  const { page, open } = setUp(text)
  expect(open().get('v')).toEqual(value)
  expect(page.text).toBe(value ? text : null)
})

test.each([
  ['QuotaExceededError', false],
  ['SecurityError', true],
])('after a %s the page keeps its values', (name, isPermanent) => {
  const { page, open } = setUp()
  // Only the first write fails. After the quota error the second one stores both values; after the
  // security error the page memory is marked disabled, so the later storage never writes.
  page.setItem.mockImplementationOnce(refuse(name))
  open().set('a', 1)
  const later = open()
  later.set('b', 2)
  expect(later.get('a')).toBe(1)
  expect(later.hasUnpersistedChanges()).toBe(isPermanent)
})

test('clearing fails only when the record can be neither removed nor emptied', () => {
  const { page, open, reload } = setUp()
  const storage = open()
  storage.set('a', 1)
  // With removal refused, clearing falls back to writing a record without values.
  page.removeItem.mockImplementation(refuse('UnknownError'))
  storage.clear()
  expect(reload().entries()).toEqual([])
  page.setItem.mockImplementation(refuse('UnknownError'))
  expect(() => storage.clear()).toThrow('无法清除本次启动变量的浏览器快照')
})

test('without a game id nothing is stored or shared', () => {
  const { page } = setUp()
  new SessionVariableStorage(' ', 'player', page).set('a', 1)
  expect(new SessionVariableStorage(undefined, 'player', page).has('a')).toBe(false)
  expect(page.text).toBeNull()
})
