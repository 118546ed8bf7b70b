/*
 * Checks how a skin changes what an expression shows, for still images as well as Spine and Live2D
 * models. The shared fixtures are one waving expression, a binding that replaces its model, and a
 * character that ties the two together by skin and asset id. Early tests send whole expressions
 * through the skin, and later ones call the resolvers for a single kind of model. The end covers
 * the speaker's portrait in the dialogue box and the cleaning of target lists.
 */
import { hostileInputFaults, hostileResolvingFaults } from '@engine/testing/probes/hostile-input'
import type {
  CharacterExpression,
  CharacterRecord,
  Live2DVisualBinding,
  SpinePresentation,
  SpineVisualBinding,
} from '@engine/types/character-record'
import { expect, test } from 'vitest'
import { readRecord } from '../read'
import { resolveSkinnedExpressionForDialoguePortrait, shouldUseDynamicDialoguePortrait } from './dialogue-portrait'
import { resolveDynamicExpressionForSkin, resolveLive2DPresentation, resolveSpinePresentation } from './dynamic-skin'
import { resolveExpressionPortraitSequence } from './expression-sequence'
import { normalizeCharacterRecord } from './record'
import { resolveSkin } from './skin'
import { normalizeTargets } from './targets'

const spine: SpinePresentation = { type: 'spine', dynamicAssetId: 'body', animationName: 'wave', skinName: 'red' }
const waving: CharacterExpression = { name: 'wave', assetPath: 'wave.png', presentation: spine }
/**
 * Offers `idle` and `wave` but names no wanted animation, so the tests can add a wish of their
 * own.
 */
const coat: SpineVisualBinding = {
  type: 'spine',
  coverAssetPath: 'coat.png',
  availableAnimationNames: ['idle', 'wave'],
}
/**
 * Bindings are looked up by skin and then by the asset id `body`. The one under `stage` is of the
 * wrong kind on purpose.
 */
const ann: CharacterRecord = {
  id: 'ann',
  expressions: [waving],
  portraitSkinConfig: { dynamicVisualBindings: { winter: { body: coat }, stage: { body: { type: 'live2d' } } } },
}

test('an empty record gives the defaults: no skin, and the expression as it is', () => {
  expect(resolveSkin({})).toBe('')
  // Identity shows that an expression without a fitting binding is handed back and not copied.
  expect(resolveDynamicExpressionForSkin({ id: 'bo', expressions: [] }, waving, 'winter')).toBe(waving)
})

// An expression that already wears the skin may be resolved again, so the result must be a fixed
// point.
test('putting a skin on twice changes nothing', () => {
  const once = resolveDynamicExpressionForSkin(ann, waving, 'winter')
  expect(resolveDynamicExpressionForSkin(ann, once, 'winter')).toEqual(once)
})

test('wrong types and hostile keys do no harm, and every image is still a path', () => {
  const live2d = { type: 'live2d', motionName: 'idle', controls: { expressionNames: ['smile'] } }
  // One expression for each way of being drawn: a skeleton, a Live2D model, an image and a
  // sequence. The sequence refers to `open`, so damage to one expression can reach another.
  const authored = {
    id: 'ann',
    expressions: [
      {
        ...waving,
        presentation: { ...spine, additionalTracks: [{ animationName: 'idle' }], lipSync: { enabled: false } },
      },
      {
        name: 'model',
        presentation: live2d,
        dynamicSkinOverrides: { winter: { ...live2d, expressionName: 'smile', availableMotionNames: ['idle'] } },
      },
      { name: 'open', assetPath: 'open.png', skinAssetPaths: { winter: 'wave.png' }, dialoguePortrait: {} },
      { name: 'blink', presentation: { type: 'sequence', timeline: [{ type: 'frame', expressionName: 'open' }] } },
    ],
    portraitSkinConfig: { skins: ['winter'], defaultSkin: 'winter', dynamicVisualBindings: { winter: { body: coat } } },
  }
  // Follows the whole path, from the stored value through the chosen skin to the dialogue portrait
  // and the sequence.
  const dress = (value: unknown) => {
    const character = normalizeCharacterRecord(readRecord(value))
    const skin = resolveSkin(character.portraitSkinConfig)
    return character.expressions.map((expression) => {
      const skinned = resolveDynamicExpressionForSkin(character, expression, skin)
      // Checked inside the function, so it holds for each damaged copy that is tried and not just
      // for the sample.
      expect(skinned.assetPath).toBeTypeOf('string')
      return [
        resolveSkinnedExpressionForDialoguePortrait(skinned, skin, [character]),
        resolveExpressionPortraitSequence(character, skinned, skin) ?? null,
      ]
    })
  }
  expect(hostileResolvingFaults(dress, authored)).toEqual([])
})

test("a skin's model comes from the expression's override, else the character, and never from the other kind", () => {
  const overridden: CharacterExpression = {
    ...waving,
    dynamicSkinOverrides: { winter: { type: 'spine', dynamicAssetId: 'own' } },
  }
  expect(resolveDynamicExpressionForSkin(ann, waving, 'winter').assetPath).toBe('coat.png')
  // The override names neither a cover nor any animations. The old image therefore stays, while
  // `wave` is dropped because the new model does not offer it.
  expect(resolveDynamicExpressionForSkin(ann, overridden, 'winter')).toMatchObject({
    assetPath: 'wave.png',
    presentation: { dynamicAssetId: 'own', animationName: '' },
  })
  // A binding of the other kind, no skin at all, and a name that each plain object inherits: none
  // may be taken for a match.
  for (const skin of ['stage', '', 'constructor'])
    expect(resolveDynamicExpressionForSkin(ann, waving, skin)).toBe(waving)
})

// A wish is trimmed and wins if offered. `jump` is not offered, so `wave` stays; `bow` is not
// offered either and the wish is blank, so the first offered one, `idle`, steps in. An empty
// animation with no wish stays empty.
test.each([
  ['wave', ' idle ', 'idle'],
  ['wave', 'jump', 'wave'],
  ['bow', ' ', 'idle'],
  ['', undefined, ''],
])('animation %j under a binding that wants %j', (own, wanted, expected) => {
  const result = resolveSpinePresentation({ ...spine, animationName: own }, { ...coat, animationName: wanted })
  expect(result.animationName).toBe(expected)
})

test('of the old skeleton only offered tracks and a silenced mouth remain', () => {
  // The binding lists `idle` but not `tail`, so just the first track can play on the new skeleton.
  const additionalTracks = [{ animationName: 'idle' }, { animationName: 'tail' }]
  const silent = resolveSpinePresentation({ ...spine, additionalTracks, lipSync: { enabled: false } }, coat)
  expect(silent).toMatchObject({ additionalTracks: [{ animationName: 'idle' }], lipSync: { enabled: false } })
  expect(silent.skinName).toBeUndefined()
  // This mouth is tied to a slot by name, which need not exist on the new skeleton. Switching lip
  // sync off needs no such name and so survives.
  const lipSync = { mode: 'slot', slotName: 'mouth', attachments: {} } as const
  expect(resolveSpinePresentation({ ...spine, lipSync }, coat).lipSync).toBeUndefined()
})

test('a Live2D model keeps the listed expression and the Core script', () => {
  // `wink` is wanted but not listed, so the model's own `smile` stays.
  const binding: Live2DVisualBinding = {
    type: 'live2d',
    expressionName: 'wink',
    availableExpressionNames: ['smile'],
    availableMotionNames: ['idle'],
  }
  // Spread into both the input and the expected result. The `controls` that follow it below
  // replace these, as the controls' expression list must come out empty.
  const own = { coreAssetPath: 'core.js', expressionName: 'smile', controls: { expressionNames: ['smile'] } }
  expect(resolveLive2DPresentation({ type: 'live2d', motionName: 'gone', ...own }, binding)).toMatchObject({
    ...own,
    motionName: 'idle',
    controls: { expressionNames: [] },
  })
})

/**
 * The x value is a label that shows which crop was taken: 1 is the expression's avatar, 2 the
 * owner's avatar, 3 the owner's dialogue crop and 9 the expression's own dialogue crop.
 */
const crop = (x: number) => ({ x, y: 0, w: 1, h: 1 })
const prepared = { assetPath: 'small.png', sourceAssetPath: 'coat.png' }

// The owner is the expression whose own image is the one the skin swaps in. Its dialogue crop and
// prepared image are borrowed in the first row only. With a dialogue image of its own, crop 3 goes
// with `face.png`, so the avatar crop 2 is used.
test.each([
  ["the owner's crop", {}, {}, crop(3), prepared],
  ['its own crop wins', { dialoguePortrait: { crop: crop(9) } }, {}, crop(1), undefined],
  ['the owner has a dialogue image', {}, { assetPath: 'face.png' }, crop(2), undefined],
])('a swapped speaker portrait: %s', (_, own, ownerPortrait, avatarCrop, optimization) => {
  const expression = {
    name: 'a',
    assetPath: 'a.png',
    skinAssetPaths: { winter: 'coat.png' },
    avatarCrop: crop(1),
    ...own,
  }
  const owner = {
    name: 'b',
    assetPath: 'coat.png',
    avatarCrop: crop(2),
    dialoguePortrait: { crop: crop(3), ...ownerPortrait },
    dialoguePortraitOptimization: prepared,
  }
  // The owner belongs to another character and is found through the shared path `coat.png`.
  const result = resolveSkinnedExpressionForDialoguePortrait(expression, 'winter', [{ id: 'bo', expressions: [owner] }])
  expect([result.assetPath, result.avatarCrop, result.dialoguePortraitOptimization]).toEqual([
    'coat.png',
    avatarCrop,
    optimization,
  ])
})

test('a model is live in the dialogue box unless it was given a still portrait', () => {
  // Even an empty `dialoguePortrait` counts as a still portrait, so the second one is not live.
  const expressions = [waving, { ...waving, dialoguePortrait: {} }, { name: 'plain', assetPath: 'a.png' }]
  expect(expressions.map(shouldUseDynamicDialoguePortrait)).toEqual([true, false, false])
})

test('targets name each character once', () => {
  // `Ann` without an id merges with the later entry that has one, and the bare `c1` adds nothing
  // new. An empty object and plain text are no targets.
  const targets = [{ name: 'Ann' }, { id: 'c1', name: 'Ann' }, { name: 'Bo' }, { name: 'Bo' }, { id: 'c1' }, {}, 'Cy']
  expect(normalizeTargets(targets)).toEqual([
    { id: 'c1', name: 'Ann' },
    { id: '', name: 'Bo' },
  ])
  expect(hostileInputFaults(normalizeTargets, targets)).toEqual([])
})
