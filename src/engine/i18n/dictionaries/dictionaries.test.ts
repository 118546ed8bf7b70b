/*
 * Checks the translation tables against each other and against the source code that uses them.
 * Some tests read the source tree from disk, parse or search it, and compare the texts found there
 * with the dictionary keys in both directions. The others run the translator, the merge and the
 * table helpers on small examples. Most checks collect the offending keys and expect an empty
 * list, so a failure names every one.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { parseSync } from 'vite'
import { expect, test } from 'vitest'
import { PLACEHOLDER_PATTERN } from '../format'
import { LocaleTranslator } from '../locale-translator'
import { STEAM_FEATURE_DICTIONARIES } from '../steam-text'
import { mergeTables, STUDIO_CATALOGUE } from './catalogue'
import { type DictionariesByLocale, fromRecord, fromTuples, fromValues } from './dictionary'
import { PLAYER_LABELS } from './labels'
import { RUNTIME_MESSAGES } from './runtime-messages'
import { SCREEN_TEXTS } from './screen-texts'

const SOURCE_FOLDER = fileURLToPath(new URL('../../..', import.meta.url))
/**
 * Relative to SOURCE_FOLDER and built with join, because the recursive directory listing uses the
 * platform's separators too.
 */
const DICTIONARIES = ['i18n/dictionaries', 'i18n/steam-text'].map((path) => join('engine', path))

const ALL_TABLES = [STUDIO_CATALOGUE.dictionaries, STEAM_FEATURE_DICTIONARIES]
/**
 * The tables from studio-texts are left out, so their keys are not looked for in the code.
 */
const PLAYER_TABLES: DictionariesByLocale[] = [
  PLAYER_LABELS,
  RUNTIME_MESSAGES,
  SCREEN_TEXTS,
  STEAM_FEATURE_DICTIONARIES,
]

/**
 * Sorted, because a translation may put its placeholders in another order than its key does.
 */
const placeholdersOf = (text: string) => (text.match(PLACEHOLDER_PATTERN) ?? []).sort()
/**
 * "[database] hp" gives "[database]". A text without a tag gives undefined, which equals only
 * another text without one.
 */
const tagOf = (text: string) => /^\[[^\]]+\]/.exec(text)?.[0]

/** The texts between the values of a message, as the code writes them. */
function piecesInCode(): Set<string> {
  const pieces = new Set<string>()
  // Walks the syntax tree and stops at the first node that yields a text. Identifiers count
  // because an object key may be written without quotes. A template such as `a${x}b` yields "a"
  // and "b", through the "cooked" value of its parts.
  const collect = (node: unknown): void => {
    if (typeof node !== 'object' || node === null) return
    if ('type' in node && node.type === 'JSXText' && 'value' in node) pieces.add(String(node.value).trim())
    else if ('type' in node && node.type === 'Identifier' && 'name' in node) pieces.add(String(node.name))
    else if ('cooked' in node) pieces.add(String(node.cooked))
    else if ('type' in node && node.type === 'Literal' && 'value' in node) pieces.add(String(node.value))
    else for (const child of Object.values(node)) collect(child)
  }
  for (const file of readdirSync(SOURCE_FOLDER, { recursive: true, encoding: 'utf8' })) {
    // Strings that occur only in tests would make an unused key look used.
    if (!/\.tsx?$/.test(file) || /\.(test|d)\.|testing/.test(file)) continue
    // The dictionaries contain every key themselves, so reading them would make the test pass for
    // any key.
    if (DICTIONARIES.some((folder) => file.startsWith(folder))) continue
    collect(parseSync(file, readFileSync(join(SOURCE_FOLDER, file), 'utf8')).program)
  }
  pieces.delete('')
  return pieces
}

/** The texts that the elements of screens hand to their translator word for word. */
function textsOfElements(): string[] {
  const folder = join(SOURCE_FOLDER, 'engine/ui/visual-ui')
  const files = readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter((file) => /\.tsx?$/.test(file))
  return files.flatMap((file) => {
    // Takes what follows "translate(" up to the next parenthesis, then each single-quoted string
    // in it that has a Chinese character. Both branches of a conditional are found this way.
    const calls = readFileSync(join(folder, file), 'utf8').matchAll(/\btranslate\(([^()]*)/g)
    return [...calls].flatMap(([, given = '']) =>
      [...given.matchAll(/'([^']*\p{Script=Han}[^']*)'/gu)].map(([, text = '']) => text),
    )
  })
}

/** A message may be put together from several pieces, as the reason in an error is. */
function isMadeOf(text: string, pieces: ReadonlySet<string>): boolean {
  // Holds the offsets that can be reached by joining pieces. Iterating a Set also visits members
  // added on the way, so the search continues from each new offset. With pieces "甲" and "乙丙", the
  // text "甲乙丙" reaches 0, 1 and 3, its length. An empty text is reached at once.
  const reached = new Set([0])
  for (const start of reached) {
    for (let end = start + 1; end <= text.length; end++) if (pieces.has(text.slice(start, end))) reached.add(end)
  }
  return reached.has(text.length)
}

test('a translation keeps the placeholders and the leading tag of its key', () => {
  const broken = ALL_TABLES.flatMap((table) =>
    [...table].flatMap(([locale, dictionary]) =>
      [...dictionary]
        .filter(
          ([key, text]) => String(placeholdersOf(key)) !== String(placeholdersOf(text)) || tagOf(key) !== tagOf(text),
        )
        .map(([key]) => `${locale}: ${key}`),
    ),
  )
  expect(broken).toEqual([])
})

test("the player's keys are the texts that its code writes", () => {
  const pieces = piecesInCode()
  // The pattern has a capture group, so splitting "共 {count} 个工程" gives "共 ", "count" and " 个工程".
  // Odd positions are placeholder names and need no match in the code.
  const keys = new Set(PLAYER_TABLES.flatMap((table) => [...table.values()].flatMap((texts) => [...texts.keys()])))
  const isWritten = (key: string) =>
    key.split(PLACEHOLDER_PATTERN).every((piece, index) => index % 2 === 1 || isMadeOf(piece, pieces)) ||
    pieces.has(key)
  expect([...keys].filter((key) => !isWritten(key))).toEqual([])
})

test.each(['en-US', 'ja-JP', 'zh-TW'])('what the elements of screens say themselves has a text in %s', (locale) => {
  const texts = textsOfElements()
  // Guards the next line, which would pass on an empty list if the search found nothing.
  expect(texts).toContain('没有页签')
  expect(texts.filter((text) => !STUDIO_CATALOGUE.dictionaries.get(locale)?.has(text))).toEqual([])
})

// The count of 1 must give "1 project" although the merged English dictionary says "{count}
// projects", so the plural forms go first. 1234 is grouped the German way. "{{item.index}}" has a
// dot, so it is no placeholder and stays as written.
test.each([
  ['ja-JP', '[database] hp 不是数字，不能使用 $inc', {}, '[database] hp は数値ではないため、$inc は使えません'],
  [
    'en-US',
    '[visual-ui] 加载项目界面 "a"失败: HTTP 502',
    {},
    '[visual-ui] Screen "a" of the project could not be loaded: HTTP 502',
  ],
  ['en-US', '代码文件 a.js 加载超时', {}, 'The code file a.js took too long to load'],
  ['en-US', '统计', { context: 'creator-statistics' }, 'Statistics'],
  ['en-US', '统计', {}, 'Statistics'],
  ['en-US', '共 {count} 个工程', { values: { count: 1 } }, '1 project'],
  ['ar-SA', '共 {count} 个工程', { values: { count: 2 } }, 'مشروعان'],
  ['de-DE', '共 {count} 个工程', { values: { count: 1234 } }, '1.234 Projekte'],
  ['en-US', '{{item.index}}', {}, '{{item.index}}'],
])('%s of "%s" with %o', (locale, source, options, expected) => {
  expect(new LocaleTranslator(locale, STUDIO_CATALOGUE).translate(source, options)).toBe(expected)
})

test('the last table with a text wins, and the text keeps its first place', () => {
  const table = (texts: Record<string, string>) => fromTuples(['ar-SA'], mapValues(texts))
  const merged = mergeTables({
    'variable-groups': table({ 组: 'variable groups' }),
    'comment-notes': table({ 组: 'notes', 注: 'notes' }),
    'position-preset': table({ 组: 'presets', 位: 'presets' }),
    'additional-locale': table({ 位: 'locale', 组: 'locale' }),
  })
  // "additional-locale" comes first in the order for ar-SA and enters 位 before 组, which fixes
  // their places. "variable-groups" stands in that order twice, and its second turn comes after
  // "comment-notes", so it has the last word on 组.
  expect([...(merged.get('ar-SA') ?? [])]).toEqual([
    ['位', 'presets'],
    ['组', 'variable groups'],
    ['注', 'notes'],
  ])
})

test('a list of texts that lacks one is refused', () => {
  // Two keys and one value: the lengths differ, so pairing by position is refused.
  const model = fromRecord({ 甲: 'a', 乙: 'b' })
  expect(() => fromValues(model, ['a'], 'Visual UI Japanese')).toThrow(
    'Studio Visual UI Japanese dictionary is out of sync',
  )
})

/**
 * Wraps each text in a row of one column, as fromTuples expects for a single locale.
 */
function mapValues(texts: Record<string, string>): Record<string, [string]> {
  return Object.fromEntries(Object.entries(texts).map(([source, text]) => [source, [text]]))
}
