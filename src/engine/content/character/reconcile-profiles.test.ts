/*
 * Checks that profiles and expressions stay in step when a character is edited. The shared
 * character `ann` is reconciled once on loading, and the ids of its image profile and its two
 * skeleton profiles are picked out for the tests. Tests of a change go through `edit`, which
 * passes the state before the change as the earlier record. That comparison is what tells a newly
 * chosen profile from a newly authored presentation.
 */
import { hostileInputFaults, hostileResolvingFaults } from '@engine/testing/probes/hostile-input'
import type { CharacterExpression, CharacterRecord } from '@engine/types/character-record'
import { expect, test } from 'vitest'
import { readRecord } from '../read'
import { reconcileCharacterPortraitProfiles as reconcile } from './reconcile-profiles'
import { normalizeCharacterRecord } from './record'

/**
 * The animation bears the expression's name, so an expected presentation shows whose animation was
 * taken.
 */
function skeleton(name: string, atlasAssetPath: string): CharacterExpression {
  return { name, assetPath: '', presentation: { type: 'spine', atlasAssetPath, animationName: name } }
}

/**
 * `open` is an image in its own right and also a frame of `blink`. `idle` and `wave` share
 * a.atlas, so six expressions need only three profiles.
 */
const ann = reconcile({
  id: 'ann',
  expressions: [
    { name: 'plain', assetPath: 'plain.png' },
    { name: 'open', assetPath: 'open.png' },
    { name: 'blink', assetPath: '', presentation: { type: 'sequence', frameExpressionNames: ['open'] } },
    skeleton('idle', 'a.atlas'),
    skeleton('wave', 'a.atlas'),
    skeleton('run', 'b.atlas'),
  ],
})
/**
 * Taken by position: profiles stand in the order in which the expressions first need them, so
 * image, a.atlas, b.atlas.
 */
const [imageId, firstId, secondId] = ann.portraitProfiles?.map(({ id }) => id) ?? []

/**
 * Copies the changed expression and leaves `character` untouched, so that it can serve as the
 * earlier record and `ann` can be shared between tests.
 */
function edit(character: CharacterRecord, name: string, change: Partial<CharacterExpression>) {
  const expressions = character.expressions.map((each) => (each.name === name ? { ...each, ...change } : each))
  const edited = reconcile({ ...character, expressions }, character)
  return { edited, expression: edited.expressions.find((each) => each.name === name) }
}

test('an empty record gives the defaults: one image profile', () => {
  const { portraitProfiles, defaultPortraitProfileId } = reconcile(normalizeCharacterRecord({}))
  expect(portraitProfiles).toEqual([{ id: defaultPortraitProfileId, name: '图片', type: 'image' }])
})

test('wrong types and hostile keys do no harm, and reconciling twice changes nothing', () => {
  const read = (value: unknown) => reconcile(normalizeCharacterRecord(readRecord(value)), ann)
  const readAlone = (value: unknown) => reconcile(normalizeCharacterRecord(readRecord(value)))
  // The sample has already been through one switch of profile, so the damage also reaches what
  // such a switch leaves behind.
  const { edited } = edit(ann, 'wave', { portraitProfileId: imageId })
  expect(hostileInputFaults(readAlone, edited)).toEqual([])
  expect(hostileResolvingFaults(read, edited)).toEqual([])
})

test('expressions share the profile of their resource, and frames never follow the default', () => {
  expect(ann.portraitProfiles?.map(({ name }) => name)).toEqual(['图片', 'idle', 'run'])
  expect(ann.expressions.map((each) => each.portraitProfileId)).toEqual([
    imageId,
    imageId,
    imageId,
    firstId,
    firstId,
    secondId,
  ])
  // `open` shows the default image profile just as `plain` does, yet gets false because `blink`
  // uses it as a frame.
  expect(ann.expressions.map((each) => each.portraitProfileFollowsDefault)).toEqual([
    true,
    false,
    true,
    false,
    false,
    false,
  ])
  // Identity, not mere equality: a consistent record must come back as the same object.
  expect(reconcile(ann)).toBe(ann)
})

// Columns are the expression, the profile to visit, its home, and the presentation expected while
// away. `wave` keeps its own animation on the other skeleton, while `blink` and `plain`, which had
// none, take the profile's `idle` and `run`.
test.each([
  ['wave', imageId, firstId, undefined],
  ['wave', secondId, firstId, { type: 'spine', atlasAssetPath: 'b.atlas', animationName: 'wave' }],
  ['blink', firstId, imageId, { type: 'spine', atlasAssetPath: 'a.atlas', animationName: 'idle' }],
  ['plain', secondId, imageId, { type: 'spine', atlasAssetPath: 'b.atlas', animationName: 'run' }],
])('%s moves to another profile and finds itself again on coming back', (name, awayId, homeId, presentation) => {
  const away = edit(ann, name, { portraitProfileId: awayId })
  expect(away.expression?.presentation).toEqual(presentation)
  // The edited record is now the earlier one, so the old presentation can only come from what the
  // first move stored.
  const back = edit(away.edited, name, { portraitProfileId: homeId })
  expect(back.expression?.presentation).toEqual(ann.expressions.find((each) => each.name === name)?.presentation)
})

test('a changed presentation takes the profile with it and remembers the old one', () => {
  const { expression } = edit(ann, 'plain', { presentation: skeleton('jump', 'b.atlas').presentation })
  expect(expression).toMatchObject({ portraitProfileId: secondId, portraitProfileFollowsDefault: false })
  // `plain` had no presentation, and that is remembered as null under the image profile's id.
  expect(Object.entries(expression?.portraitProfileStates ?? {})).toEqual([[imageId, null]])
})

test('a profile without an id gets one, and a character without any gets an image profile', () => {
  const portraitProfiles = [{ id: '', name: 'model', type: 'live2d', presentation: { type: 'live2d' } } as const]
  const named = reconcile({ id: 'bo', expressions: [], portraitProfiles })
  expect(named.portraitProfiles).toMatchObject([{ id: named.defaultPortraitProfileId, name: 'model' }])
  expect(reconcile({ id: 'cy', expressions: [] }).portraitProfiles).toMatchObject([{ type: 'image' }])
})
