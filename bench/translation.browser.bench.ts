import { STUDIO_CATALOGUE } from '@engine/i18n/dictionaries/catalogue'
import { LocaleTranslator } from '@engine/i18n/locale-translator'
import { expect, test } from 'vitest'
import { median, msPerCall, report } from './figures'

const CALLS = 200
const ROUNDS = 15

test('a text that nothing translates', () => {
  const translator = new LocaleTranslator('en-US', STUDIO_CATALOGUE)
  // It begins as one of the templates does. Each text is new, since results are remembered.
  const textOf = (length: number, id: number) => `[database] 文档校验失败：${id} 类型应为 ${'，'.repeat(length)}`
  expect(translator.translate(textOf(4, 0))).toBe(textOf(4, 0))
  let next = 1
  const timeLength = (length: number) => {
    const texts = Array.from({ length: CALLS }, () => textOf(length, next++))
    return msPerCall(CALLS, (index) => translator.translate(texts[index] ?? ''))
  }
  const rounds = Array.from({ length: ROUNDS }, () => [timeLength(1_000), timeLength(2_000)] as const)
  const [short, long] = [median(rounds.map(([ms]) => ms)), median(rounds.map(([, ms]) => ms))]
  report('services: failing look-up, 2,000 over 1,000', 'x', long / short)
})
