/*
 * Compiles single command blocks and compares the resulting nodes with expected data. The first
 * table covers how loosely typed props are parsed, defaulted and brought into range, and the
 * second covers blocks that yield no node and how many warnings they cause. The last test follows
 * the default texts of a system message through a localization table whose fallbacks form a loop.
 */
import { block } from '@engine/testing/fixtures/blocks'
import { muteConsole } from '@engine/testing/probes/console'
import type { BlockProps } from '@engine/types/chapter'
import { expect, test } from 'vitest'
import { OPSystemMessage } from '../../operations/state/system-message'
import { convertBlocksToOPNodes } from '../compile'

// The expected objects are partial, so a row names just the fields it is about. In the playerInput
// row the bounds 10 and '1' come out ordered as 1 to 10, step 0 becomes 1 and minLength 2.6 rounds
// to 3, whereas a lookahead of '7.9' is cut to 7.
test.each<[string, BlockProps, object]>([
  ['setver', { key: ' n ', aLit: '-2.5' }, { key: 'n', op: '=', aKind: 'lit', a: -2.5, bKind: 'none' }],
  ['setver', { key: 'n', aLit: 'true' }, { a: true }],
  ['setver', { key: 'n', aLit: '"12"' }, { a: '12' }],
  ['setver', { key: 'n', aLit: '[1]' }, { a: [1] }],
  ['setver', { key: 'n', aKind: 'var', aVar: 'm', bKind: 'lit', bLit: ' san' }, { a: 'm', binOp: '+', b: ' san' }],
  ['enterAutoPlay', { allowInterrupt: 'false' }, { allowInterrupt: false }],
  ['enterAutoPlay', {}, { allowInterrupt: true }],
  [
    'playerInput',
    { variable: 'age', title: '', minValue: 10, maxValue: '1', step: 0, minLength: 2.6 },
    { id: 'player-input:age', title: '请输入', minValue: 1, maxValue: 10, step: 1, minLength: 3, required: true },
  ],
  ['systemMessage', { mode: 'confirm', resultVariable: ' ok ' }, { cancelText: '取消', resultVariable: 'ok' }],
  ['systemMessage', { title: {}, message: 3 }, { title: '提示', message: '3' }],
  [
    'showExtensionUI',
    { target: 'shop/menu', modal: 'false', interactable: 'true' },
    { extensionId: 'shop/menu', modal: false, interactable: true, layer: 'topmost' },
  ],
  ['hideExtensionUI', { target: 'toolbar' }, { extensionId: 'slot:internal.system.toolbar' }],
  ['callExtensionFunction', { target: 'shop/buy', paramsJson: '{"n":1}' }, { params: { n: 1 } }],
  ['steamAction', { value: 3 }, { action: 'presence.set', value: '3', maximum: '100' }],
  [
    'loadingStrategy',
    { mode: 'MANUAL', lookahead: '7.9', execution: 'wait', delayMs: -5 },
    { mode: 'auto', lookahead: 7, execution: 'wait', delayMs: 0, resources: [] },
  ],
  ['loadingStrategy', { lookahead: null, delayMs: 'abc' }, { lookahead: 20, delayMs: 2000 }],
])('%s %j', (type, props, data) => {
  // The one-element array also proves that the block makes exactly one node.
  expect(convertBlocksToOPNodes([block(type, props)])).toMatchObject([{ data }])
})

// A blank key or an absent extension target is dropped silently, while a target without a slash
// warns once.
test.each<[string, BlockProps, number]>([
  ['setver', { key: ' ' }, 0],
  ['playerInput', {}, 1],
  ['showExtensionUI', {}, 0],
  ['showExtensionUI', { target: 'menu' }, 1],
  ['callExtensionFunction', { target: 'buy' }, 1],
])('%s %j makes nothing, with %i warnings', (type, props, warnings) => {
  const warn = muteConsole('warn')
  expect(convertBlocksToOPNodes([block(type, props)])).toEqual([])
  expect(warn).toHaveBeenCalledTimes(warnings)
})

test('an alert has no cancel text, and its default texts are translated along the fallbacks', () => {
  // The languages en and en-GB name each other as fallback, so a lookup that does not remember
  // where it has been would not end.
  const localization = {
    sourceLocale: 'zh-CN',
    defaultLocale: 'zh-CN',
    languages: [{ code: 'zh-CN' }, { code: 'en', fallback: 'en-GB' }, { code: 'en-GB', fallback: 'en' }],
    catalogs: { en: { m1: { title: 'Notice' } }, 'zh-CN': { m1: { title: 'unused' } } },
  }
  const [node] = convertBlocksToOPNodes([block('systemMessage', { cancelText: 'no' }, 'm1')], {
    dataSource: { getLocalizationData: () => localization },
  })
  // The instanceof check narrows the type for the lines below, and expect.unreachable throws if
  // the node is of another kind.
  const { cancelText, localizations = {} } = node instanceof OPSystemMessage ? node.data : expect.unreachable()
  expect(cancelText).toBeUndefined()
  expect(Object.keys(localizations)).toEqual(['title', 'message', 'confirmText'])

  // The locale en_gb matches en-GB despite its spelling, finds no catalog there and falls back to
  // en for 'Notice'. The source locale zh-CN keeps the given text although its catalog has an
  // entry, and the unlisted fr gets that text too.
  const titles = ['en_gb', 'zh-CN', 'fr'].map((locale) => localizations.title?.resolve(locale, 'm1', 'title', '提示'))
  expect(titles).toEqual(['Notice', '提示', '提示'])
})
