import { getRuntimeVoiceLanguages } from '@engine/i18n/runtime-languages'
import { createDevice, launchGame } from '@engine/testing/rigs/saving-game'
import type { LocalizationData } from '@engine/types/localization'
import { expect, test } from 'vitest'
import { configureLocalizationVariable } from './localization'
import {
  injectVariableDeclarations,
  readVariableDeclarations,
  type VariableDeclarations,
} from './variable-declarations'

const DECLARATIONS: VariableDeclarations = {
  variables: [
    { name: 'met', kind: 'project', type: 'bool', legacyNames: ['seen'] },
    { name: 'bag', kind: 'project', type: 'list' },
    { name: 'mood', kind: 'project', type: 'number', defaultValue: 3, persistence: 'session' },
    { name: 'clears', kind: 'project', type: 'number', persistence: 'shared' },
    { name: 'clock', kind: 'system', type: 'number', legacyNames: ['watch'], persistence: 'session' },
  ],
  characters: [{ id: 'mio', attributeValues: { trust: 5 } }, { id: 'ren' }],
  attributeTemplate: [{ name: 'trust', defaultValue: 1, legacyNames: ['faith'] }, { name: 'secret' }],
}

test('declared variables and attributes get their defaults, scopes and earlier names', async () => {
  const { engine, variables } = await launchGame(createDevice('browser'))
  await injectVariableDeclarations(engine, DECLARATIONS)
  const names = ['seen', 'bag', 'mood', 'clears', 'clock', 'mio.faith', 'ren.trust', 'ren.secret']
  expect(names.map((name) => variables.getValue(name))).toEqual([false, null, 3, 0, undefined, 5, 1, undefined])
  expect(['mood', 'clears', 'clock'].map((name) => variables.getPersistence(name))).toEqual([
    'slot',
    'shared',
    'session',
  ])
  expect([variables.isResetOnLaunch('mood'), variables.isResetOnLaunch('met')]).toEqual([true, false])
  expect(variables.resolveName('watch')).toBe('watch')
})

test('defaults give way to the stored profile and to a restored save', async () => {
  const device = createDevice('browser')
  const first = await launchGame(device)
  await injectVariableDeclarations(first.engine, DECLARATIONS)
  first.variables.setValue('clears', 2)
  await first.archive.flushSharedProfile()

  const { engine, variables } = await launchGame(device)
  variables.setValue('met', true)
  await injectVariableDeclarations(engine, DECLARATIONS)
  expect([variables.getValue('clears'), variables.getValue('met')]).toEqual([2, true])
})

test('names that are no texts cost only their own entry', () => {
  const damaged = JSON.parse(
    '[{"name":5},{"name":"met","legacyNames":"seen"},{"name":"bag","legacyNames":[null,"sack"]}]',
  )
  const source = { getVariableDeclarations: () => damaged, getCharacterAttributeTemplate: () => damaged }
  const usable = [
    { name: 'met', legacyNames: [] },
    { name: 'bag', legacyNames: ['sack'] },
  ]
  expect(readVariableDeclarations(source)).toMatchObject({ variables: usable, attributeTemplate: usable })
})

const LANGUAGES: LocalizationData = {
  sourceLocale: 'zh',
  defaultLocale: 'en',
  languages: [{ code: 'ja' }, { code: 'en' }, { code: 'zh' }],
  voiceTable: { hello: { ja: 'hello-ja' } },
}

test.each<[string, LocalizationData | null, string, (string | number | null)[], string[]]>([
  ['an offered choice stays', LANGUAGES, 'ja', ['ja', 'ja', 3, 2], ['ja', 'zh']],
  ['a dropped one gives way to the default', LANGUAGES, 'fr', ['en', '', 3, 2], ['ja', 'zh']],
  ['and that to the source', { ...LANGUAGES, defaultLocale: 'de' }, 'fr', ['zh', '', 3, 2], ['ja', 'zh']],
  ['without translations there is one', null, '', [null, '', 1, 1], []],
])('languages: %s', async (_, data, stored, expected, voices) => {
  const { engine, variables } = await launchGame(createDevice('browser'))
  for (const name of ['I18N', 'I18N_VOICE']) variables.setSystemValue(name, stored)
  const language = configureLocalizationVariable(engine, { getLocalizationData: () => data })
  const others = ['I18N_VOICE', '可选语言数', '可选配音语言数'].map((name) => variables.getValue(name))
  expect([language, ...others]).toEqual(expected)
  expect(variables.getValue('I18N')).toBe(language ?? stored)
  expect(getRuntimeVoiceLanguages(engine).map(({ code }) => code)).toEqual(voices)
})
