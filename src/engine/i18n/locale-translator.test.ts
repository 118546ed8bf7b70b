/*
 * Checks translation against a small German catalogue, then placeholder filling and the bounded
 * cache by themselves. The cases in the first table share one `LocaleTranslator`, so its cache and
 * compiled templates carry over from row to row.
 */
import { expect, test } from 'vitest'
import { formatStudioTemplate } from './format'
import { cacheInterpolatedTranslation, LocaleTranslator, MAX_INTERPOLATED_CACHE_ENTRIES } from './locale-translator'
import { translationKey } from './templates'

/**
 * Two keys begin with `选择`, so `选择素材 · a` fits both, and `{action} · {name}` as well. The longest
 * template has to win for the expected `Material a`.
 */
const dictionary = new Map([
  ['保存', 'Speichern'],
  [translationKey('保存', 'menu'), 'Sichern'],
  ['空', ''],
  ['{action} · {name}', '{name}: {action}'],
  ['选择{what}', 'Wähle {what}'],
  ['选择素材 · {name}', 'Material {name}'],
  ['共 {count} 个工程', '{count} Projekt(e)'],
  ['价格(含税) {price}', 'Preis {price}'],
  ['列表：{a}，{b}，{c}，{d}。', '{d} {c} {b} {a}'],
  ['从{a}{b}到{c}', '{a}|{b}|{c}'],
])
const forms = new Map([['共 {count} 个工程', { one: 'ein Projekt', other: '{count} Projekte' }]])
const german = new LocaleTranslator('de-DE', {
  dictionaries: new Map([['de-DE', dictionary]]),
  countMessages: new Map([['de-DE', forms]]),
})

// A count is given a plural form when it is a number or was read out of a filled text: `1` gives
// `ein Projekt`, while the string `'1'` keeps the plain entry. In `从甲乙丙到丁到戊` the captures are the
// shortest possible from the left: `甲`, `乙丙`, then the rest, `丁到戊`.
test.each([
  ['保存', {}, 'Speichern'],
  ['保存', { context: 'menu' }, 'Sichern'],
  ['保存', { context: 'toolbar' }, 'Speichern'],
  ['空', {}, ''],
  ['未知', {}, '未知'],
  ['共 {count} 个工程', {}, '{count} Projekt(e)'],
  ['共 {count} 个工程', { values: { count: 1 } }, 'ein Projekt'],
  ['共 {count} 个工程', { values: { count: '1' } }, '1 Projekt(e)'],
  ['共 1234 个工程', {}, '1.234 Projekte'],
  ['共 许多 个工程', {}, '许多 Projekt(e)'],
  ['共 12 个工程', { context: 'menu' }, '共 12 个工程'],
  ['选择素材 · a\nb', {}, 'Material a\nb'],
  ['删除 · a', {}, 'a: 删除'],
  ['删除 · {name}', {}, '删除 · {name}'],
  ['价格(含税) 3', {}, 'Preis 3'],
  ['列表：1，2，3，4，5。', {}, '4，5 3 2 1'],
  ['列表：1，，3，4。', {}, '列表：1，，3，4。'],
  ['从甲乙丙到丁到戊', {}, '甲|乙丙|丁到戊'],
])('%j with %j reads %j', (source, options, expected) => expect(german.translate(source, options)).toBe(expected))

// Inserted values are not scanned again, so `{b}` and `$&` survive as text. `arn-CL` shows that a
// language code merely starting with `ar` gets no isolating marks.
test.each([
  ['en-US', '{count} {constructor}', { count: 1234 }, '1234 {constructor}'],
  ['de-DE', '{total} {year}', { total: 1234, year: 2026 }, '1.234 2026'],
  ['zh-CN', '{a}{b}', { a: '{b}', b: '$&' }, '{b}$&'],
  ['ar-SA', '{a}|{b}', { a: 'x.png', b: '' }, '\u2068x.png\u2069|'],
  ['arn-CL', '{a}', { a: 'x' }, 'x'],
])('%s fills %j', (locale, template, values, expected) => {
  expect(formatStudioTemplate(template, values, locale)).toBe(expected)
})

// The loop runs once more than the limit, so exactly one entry, `0`, has to go.
test('a full cache forgets its oldest entry, be it a miss', () => {
  const cache = new Map<string, string | undefined>()
  for (let i = 0; i <= MAX_INTERPOLATED_CACHE_ENTRIES; i++) cacheInterpolatedTranslation(cache, `${i}`, undefined)
  expect([cache.size, cache.has('0'), cache.has('1')]).toEqual([MAX_INTERPOLATED_CACHE_ENTRIES, false, true])
})
