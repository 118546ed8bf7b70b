/*
 * Exercises manifest validation from outside: what is kept, what is refused with which message,
 * and which version ranges admit a version. The helpers build nested fragments that are spread
 * over a minimal manifest, so each case shows only what it changes.
 */
import { expect, test } from 'vitest'
import { validateExtensionManifest } from './validate-manifest'
import { isDatabaseContractVersionCompatible, isSdkCompatible } from './versions'

const LEAST = { id: 'my.game', name: '镇', version: '1', sdkVersion: '*' }
/**
 * Spread last, so a case can replace the version 1.2.0 with one outside the range.
 */
const withTemplate = (template: object) => ({
  dataDependencies: {
    items: { contract: 'my.game-items', version: '^1.0.0', autoCreate: { contractVersion: '1.2.0', ...template } },
  },
})
const withColumns = (columns: object[], more = {}) => withTemplate({ schema: { type: ['object'], columns, ...more } })
/**
 * Has type "asset", not "image", which is why an imageColumn pointing at "k" is refused below.
 */
const PICTURE = { key: 'k', label: '图', type: 'asset' }

test('a manifest keeps what is known and nothing else', () => {
  const contributes = { inputActions: [{ id: 'my.game.map', label: '地图', defaultKeys: ['F2'] }] }
  const manifest = validateExtensionManifest({
    ...LEAST,
    author: 1,
    icon: 1,
    other: 1,
    contributes,
    ...withColumns([{ ...PICTURE, accepts: ['image', 'any'] }]),
  })
  // The strict comparison also tells an undefined member from an absent one, so unused optional
  // members must be gone. The author 1 turns into an empty string, and the icon 1 disappears.
  expect(manifest).toStrictEqual({
    ...LEAST,
    author: '',
    entry: expect.any(String),
    hasProgram: false,
    contributes,
    ...withColumns([{ ...PICTURE, accepts: ['any'] }]),
  })
})

// Messages are matched as parts of the error text. The pair "dist/a.js" and "./dist/A.js" counts
// as the same path, despite the prefix and the capital.
test.each([
  [{ id: 'a/b' }, 'id "a/b" 不合法'],
  [{ sdkVersion: 2 }, 'sdkVersion'],
  [{ builtin: true }, '声明 builtin: true'],
  [{ network: null }, 'network 必须是对象'],
  [{ studioEntry: 'dist/s.js' }, '请同时声明 entry'],
  [{ entry: 'dist/a.js', studioEntry: 'dist/../s.js' }, '不是合法的相对路径'],
  [{ entry: 'dist/a.js', studioEntry: './dist/A.js' }, 'studioEntry 不能与 entry 相同'],
  [{ overrides: ['Choice', 'Choice'] }, 'overrides 出现重复项 "Choice"'],
  [{ propsSchema: { a: { type: 'enum' } } }, 'propsSchema."a".options 在 type=enum 时必须是非空数组'],
  [{ contributes: { inputActions: [{ id: 'internal.pause' }] } }, '必须以扩展自身命名空间 "my.game." 开头'],
  [{ contributes: { paragraphStyles: [{ id: 'a', visualUI: '@x/y' }] } }, '不是安全的 Visual UI 文件名'],
  [
    withTemplate({ contractVersion: '2.0.0' }),
    'dataDependencies.items.autoCreate.contractVersion 不满足依赖版本 ^1.0.0',
  ],
  [withTemplate({ schema: { type: 'array' } }), 'schema.type 必须是 object'],
  [withColumns([PICTURE, PICTURE]), 'schema.columns 出现重复列 k'],
  [withColumns([PICTURE], { imageColumn: 'k' }), 'imageColumn 必须指向图片列'],
])('%j is refused', (change, message) => {
  expect(() => validateExtensionManifest({ ...LEAST, ...change })).toThrow(message)
})

// A bare version means different things to the two functions: "2.1.0" admits 2.9.0 for the SDK,
// but "1.2.3" does not admit 1.2.9 for a database contract.
test.each([
  [
    isSdkCompatible,
    '2.9.0',
    ['>=2.9.0-beta.1', '^1.12.0', '~2.9', '~2', '2.1.0', '*', '≥ 2.0.0'],
    ['^3.0.0', '~2.8', '<3.0.0', '2.x', ''],
  ],
  [isSdkCompatible, '0.0.5', ['^0.0', '^0.0.5', '^0'], ['^0.0.3', '^0.1']],
  [
    isDatabaseContractVersionCompatible,
    '1.2.9',
    ['1.2.9', '>=0.1', '~1.2.3', '^1.0.0'],
    ['1.2.3', '~1.1', '^0.1', 'any'],
  ],
])('version ranges, case %#', (admits, version, fitting, others) => {
  // Filtering keeps the order, so the result equals the fitting ranges only if all of those are
  // admitted and none of the others.
  expect([...fitting, ...others].filter((range) => admits(range, version))).toEqual(fitting)
})
