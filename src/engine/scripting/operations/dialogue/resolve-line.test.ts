import { createLineStage } from '@engine/testing/rigs/line-stage'
import type { OPDialogue_NodeData } from '@engine/types/dialogue'
import type { LocalizationRef } from '@engine/types/localization'
import { expect, test, vi } from 'vitest'
import { lineResources } from './line-resources'
import { createResolvedDialogueData, createVariableLineContentResolver } from './resolve-line'

type Line = Partial<OPDialogue_NodeData>

function createGame() {
  const game = createLineStage()
  for (const entry of Object.entries({ gold: 5, zero: 0, blank: '  ', dress: ' night ', I18N: 'en' })) {
    game.variables.set(...entry)
  }
  vi.spyOn(game.engine, 'getSystemVariableValue').mockImplementation((name) => game.variables.get(name))
  return game
}

const translated = (texts: Record<string, string>): LocalizationRef => ({
  blockId: 'b',
  field: 'text',
  resolverKind: 'catalog',
  resolve: (locale, _block, _field, fallback) => texts[locale] ?? fallback,
})
const dubbed = { resolverKind: 'catalog', resolve: (locale: string) => `${locale}.ogg` } as const
const selection = { skins: ['day', 'night'], defaultSkin: 'day', variableKey: 'dress' }
const day = { uri: 'day.png', expression: '' }

test.each<[string, Line, Line]>([
  [
    'a voice tag ends at its own bracket',
    { text: '[voice=a.ogg]Hi [b]you[/b]' },
    { text: 'Hi [b]you[/b]', voice: 'a.ogg' },
  ],
  [
    'a voice file with brackets in its name',
    { text: '[voice=[Ann] 1.ogg]Hi [b]you[/b]' },
    { text: 'Hi [b]you[/b]', voice: '[Ann] 1.ogg' },
  ],
  ['an empty voice tag keeps the voice', { text: 'Hi[voice=]', voice: 'a.ogg' }, { text: 'Hi', voice: 'a.ogg' }],
  ['blips silence a voice', { text: '[voice=a.ogg]', voiceBlip: { preset: 'soft' } }, { voice: '' }],
  ['the voice follows the language', { voice: 'a.ogg', voiceLocalization: dubbed }, { voice: 'en.ogg' }],
  ['a translation has its variables filled in', { localization: translated({ en: '{{gold}} g' }) }, { text: '5 g' }],
  ["the line's own variables come first", { text: '{{gold}}', variables: { gold: () => 9 } }, { text: '9' }],
  ['a blank name variable', { name: 'Ann', nameVariable: 'blank' }, { name: 'Ann' }],
  ['a name variable of 0', { name: 'Ann', nameVariable: 'zero' }, { name: '0' }],
  [
    'a skin without a portrait shows none',
    { speakerPortrait: day, runtimeSkin: { selection, speakerPortraits: { day, night: null } } },
    { speakerPortrait: undefined },
  ],
])('%s', (_, data, expected) => {
  expect(createResolvedDialogueData(createGame().engine, { text: '', ...data })).toMatchObject(expected)
})

test('a shown line follows the variables of whichever language it is in', () => {
  const { engine, variables } = createGame()
  const localization = translated({ fr: '{{zero}} or[voice=a.ogg]' })
  const resolve = createVariableLineContentResolver(engine, { text: '{{gold}} g', localization, nameVariable: 'hero' })
  variables.set('gold', 6).set('hero', 'Kim')
  expect(resolve?.(['zero'])).toBeNull()
  expect(resolve?.(['gold'])).toEqual({ text: '6 g' })
  expect(resolve?.(['hero'])).toEqual({ speakerName: 'Kim' })
  variables.set('I18N', 'fr')
  expect(resolve?.(['I18N'])).toEqual({ text: '0 or' })
  expect(resolve?.(['gold'])).toBeNull()
})

test('a line that calls a function for its text is never filled in again', () => {
  const data = { text: '{{gold}} {{roll}}', variables: { roll: Math.random } }
  expect(createVariableLineContentResolver(createGame().engine, data)).toBeUndefined()
})

test.each([
  ['[voice=a.ogg]', ['texture', 'dialogue-portrait', 'audio']],
  ['[voice={{gold}}.ogg]', ['texture', 'dialogue-portrait']],
])('preloading %s', (text, kinds) => {
  const data = {
    text,
    voice: 'unused.ogg',
    inlineExpressionChanges: { sad: { id: 'ann', uri: 'sad.png' } },
    inlineSpeakerPortraits: { sad: day, gone: null },
  }
  expect(lineResources(createGame().engine, data).map(({ kind }) => kind)).toEqual(kinds)
})
