import { expect, test } from 'vitest'
import { unusedExports } from './unused-exports.mjs'

const FILE = 'src/engine/base/a.ts'

test.each([
  ['export function a() {}', 'src/engine/base/b.ts', "import { a } from './a'"],
  ['export interface A {}', 'src/studio/b.ts', "import {\n  type A as B,\n} from '@engine/base/a'"],
  ['export async function a() {}', 'src/studio/b.ts', "const { a: b } = await import('../engine/base/a')"],
  ['export class A {}', 'src/studio/b.ts', "new (await import('../engine/base/a')).A()"],
  ['export const a = 1', 'src/studio/b.ts', "const fetched = () => import('../engine/base/a')"],
  ['export { b as a }', 'src/sdk/sdk.ts', "export { a } from '@engine/base/a'"],
  ['export const a = 1', 'scripts/b.mjs', "load(new URL('../src/engine/base/a.ts', import.meta.url))"],
  ['/**\n * One.\n * @public For an editor.\n */\nexport const a = 1', 'src/engine/base/b.ts', ''],
])('%s is used in %s by %s', (source, user, text) => {
  expect(unusedExports(new Map(Object.entries({ [FILE]: source, [user]: text })))).toEqual([])
})

test.each([
  ['export const a = 1', 'src/engine/base/a.test.ts', "import { a } from './a'", 'nothing uses it'],
  ['export const a = 1', 'src/engine/base/b.ts', "import { a } from '../types/a'", 'nothing uses it'],
  ['export const a = 1\nconst b = a', 'src/engine/base/b.ts', "import { b } from './a'", 'no other file'],
  ['/** @public */\nconst b = 1\nexport const a = 1', 'src/engine/base/b.ts', '', 'nothing uses it'],
])('%s is not used in %s by %s', (source, user, text, advice) => {
  const sources = new Map(Object.entries({ [FILE]: source, [user]: text }))
  expect(unusedExports(sources)).toEqual([expect.stringContaining(advice)])
})

test('what a file uses itself is dead when nothing imports the file', () => {
  const source = 'export const a = 1\nexport const b = a'
  const sources = new Map([
    [FILE, source],
    ['src/engine/base/a.test.ts', "import { a, b } from './a'"],
  ])
  expect(unusedExports(sources)).toHaveLength(2)
  expect(unusedExports(new Map([...sources, ['src/engine/base/b.ts', "import { b } from './a'"]]))).toEqual([])
})

test('what helps tests is used by them, and what a package exports by the player', () => {
  const sources = new Map([
    ['src/engine/testing/rigs/a.ts', 'export const a = 1'],
    ['src/engine/base/a.test.ts', "import { a } from '@engine/testing/rigs/a'"],
    ['extensions/town/src/index.ts', 'export class Town {}'],
  ])
  expect(unusedExports(sources)).toEqual([])
})
