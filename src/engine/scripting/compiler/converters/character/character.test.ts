/*
 * Compiles single character blocks against a small in-memory project and checks the data of the
 * resulting operation. The cases go through `convert`, which supplies the name 'Ann' and a
 * performance carry; only the speaker portrait table calls its resolver directly. Cases that need
 * a different character build their own project and pass it as the third argument, while the
 * others share `project`.
 */
import { createPerformanceCarry } from '@engine/content/performance/carry'
import { block } from '@engine/testing/fixtures/blocks'
import { layeredCharacter } from '@engine/testing/fixtures/layered-character'
import { compileToData, projectOf, stillCharacter } from '@engine/testing/fixtures/project'
import { muteConsole } from '@engine/testing/probes/console'
import type { BlockProps } from '@engine/types/chapter'
import type { CharacterExpression } from '@engine/types/character-record'
import { expect, test } from 'vitest'
import { resolvePreloadableSpeakerPortrait } from './speaker-portrait'

/**
 * The character enters by 'rise' although the project says 'pop', so a result of 'rise' shows that
 * the character's motion wins. It has no exit of its own, so leaving falls back to the project's
 * 'none' and comes out as `animated: false`.
 */
const project = projectOf(
  stillCharacter({
    portraitMotion: { enter: { preset: 'rise' } },
    portraitSkinConfig: { skins: ['summer', 'winter'], attributeName: 'outfit' },
  }),
  { getCharacterGlobalSettings: () => ({ portraitMotion: { enter: { preset: 'pop' }, exit: { preset: 'none' } } }) },
)

/** Under the project's motions: without them the speaking pass makes a cut of whatever is inherited. */
function convert(type: string, props: BlockProps, context = project): unknown {
  const performanceCarry = createPerformanceCarry({ motion: 'project' })
  // The props are spread after 'Ann', so a case can blank the name. A converter that makes no
  // operation leaves the list empty, and index 0 then reads as undefined.
  return compileToData({ ...context, performanceCarry }, block(type, { characterName: 'Ann', ...props }))[0]
}

// Each row gives the block's props, the fields expected and one path that must be missing. In the
// first row `animated: false` changes nothing, because it counts only together with `cameraBound`,
// as in the second. Skin 'winter' is in the character's list and is fixed at compile time; 'gone'
// is not, so the choice stays open and a picture for each skin is sent along.
test.each([
  [{ animated: false }, { id: 'ann', uri: 'calm.png', animated: true, entryMotion: { preset: 'rise' } }, 'pose'],
  [{ cameraBound: 'true', animated: 'false' }, { animated: false, cameraBound: true }, 'entryMotion'],
  [{ motionPreset: 'none' }, { animated: false, entryMotion: { preset: 'none' } }, 'placementOrigin'],
  [{ skin: 'winter', expression: 'smile' }, { uri: 'winter-smile.png' }, 'runtimeSkin'],
  [{ skin: 'gone' }, { runtimeSkin: { uris: { winter: 'winter-calm.png' } } }, 'runtimeSkin.spines'],
  [{ distance: 'far', position: 'right' }, { position: '(75%,50%)', heightRatio: 0.72 }, 'size'],
])('showing with %j', (props, expected, absent) => {
  const data = convert('showCharacter', props)
  expect(data).toMatchObject(expected)
  // A partial match passes over extra fields, so a field that must be left out needs a check of
  // its own.
  expect(data).not.toHaveProperty(absent)
})

test('a height of nothing leaves the authored size', () => {
  // A ratio of 0 is not positive and is skipped. With a single expression there is no sibling to
  // lend a ratio either, so only the size remains.
  const graphicsOverride = { size: '(300px,400px)', heightRatio: 0 }
  const expressions = [{ name: 'calm', assetPath: 'calm.png', graphicsOverride }]
  const data = convert('showCharacter', {}, projectOf(stillCharacter({ expressions })))
  expect(data).toMatchObject({ size: '(300px,400px)' })
  expect(data).not.toHaveProperty('heightRatio')
})

test('nobody and nothing to draw make no operation; a missing Core says so', () => {
  const warnings = muteConsole('warn')
  // The id decides alone: 'gone' finds nobody, although the name 'Ann' beside it would match.
  expect(convert('showCharacter', { characterId: 'gone' })).toBeUndefined()
  // An unknown expression name does not fall back to the first expression.
  expect(convert('showCharacter', { expression: 'gone' })).toBeUndefined()
  // This has to come before the Live2D case, which writes to the same mock.
  expect(warnings).not.toHaveBeenCalled()
  // The cover would be enough to draw something, but a Live2D expression without its model is
  // refused before that is considered.
  const model: CharacterExpression = { name: 'idle', assetPath: 'cover.png', presentation: { type: 'live2d' } }
  expect(convert('showCharacter', {}, projectOf(stillCharacter({ expressions: [model] })))).toBeUndefined()
  expect(warnings.mock.calls.join()).toContain('“idle”')
})

// A sequence lends its first frame as `uri`. Spine and Live2D leave `uri` empty and pass because a
// model alone counts as something to show.
test.each<[CharacterExpression['presentation'], object]>([
  [
    { type: 'sequence', frames: ['f1.png', 'f2.png'] },
    { uri: 'f1.png', sequence: { frames: ['f1.png', 'f2.png'] } },
  ],
  [
    {
      type: 'spine',
      runtimeVersion: '4.3',
      skeletonAssetPath: 'a.skel',
      atlasAssetPath: 'a.atlas',
      textureAssetPaths: { page: 'a.png' },
    },
    { uri: '', spine: { skeletonAssetPath: 'a.skel' } },
  ],
  [
    { type: 'live2d', coreAssetPath: 'core.js', modelAssetPath: 'a.json' },
    { uri: '', live2d: { coreAssetPath: 'core.js' } },
  ],
])('a moving portrait needs no still picture, in a show block or a line: %j', (presentation, expected) => {
  const context = projectOf(stillCharacter({ expressions: [{ name: 'idle', assetPath: '', presentation }] }))
  expect(convert('showCharacter', {}, context)).toMatchObject(expected)
  // A line that shows its speaker has to give the same sources as a show block.
  expect(convert('dialogue', { showCharacter: true }, context)).toMatchObject(expected)
})

test('a layered character wears the skin preset that the block names', () => {
  // For a layered character the skin name becomes a choice of parts in the patch, here 'coat' for
  // 'outfit', and `uri` is the cover of the assembled layers.
  expect(convert('showCharacter', { skin: 'winter' }, projectOf(layeredCharacter()))).toMatchObject({
    uri: 'stand/coat.png',
    differential: { assembly: { patch: { selections: { outfit: 'coat' } } } },
  })
})

test('a custom update keeps the placement and moves by its pose', () => {
  // An empty duration ends as 0 ms, while an absent one takes the default of 350 ms, so the two
  // must stay distinct.
  const data = convert('updateCharacter', { placementMode: 'custom', placementTransitionDuration: '' })
  // No pose values are given, yet `pose` is present as an empty object because the placement is
  // custom.
  expect(data).toMatchObject({ pose: {}, animated: false, placementTransition: { enabled: true, durationMs: 0 } })
  for (const field of ['position', 'heightRatio', 'anchor']) expect(data).not.toHaveProperty(field)
  expect(convert('updateCharacter', {})).toMatchObject({ placementTransition: { durationMs: 350 } })
})

test('removing names one character or a list, known to the project or not', () => {
  // An empty list falls back to the block's own character, here 'Ann'.
  expect(convert('removeCharacter', { characterTargetsJson: '' })).toMatchObject({ id: 'ann', animated: false })
  // 'Guard' is not in the project, so the name itself serves as the stage id.
  const characterTargetsJson = JSON.stringify([{ name: 'Ann' }, { name: 'Guard' }])
  expect(convert('removeCharacter', { characterTargetsJson, motionPreset: 'fade' })).toMatchObject({
    id: 'ann',
    targets: [{ id: 'ann' }, { id: 'Guard', animated: true }],
  })
  // The blank name replaces 'Ann' and leaves no target, hence no operation.
  expect(convert('removeCharacter', { characterName: '' })).toBeUndefined()
})

const crop = { x: 0.2, y: 0, w: 0.5, h: 0.5 }
/**
 * `sourceAssetPath` ties the prepared image to 'calm.png'. Once the expression draws 'new.png', as
 * in the last row below, the prepared image no longer applies.
 */
const prepared = { assetPath: 'small.png', sourceAssetPath: 'calm.png', crop }

test.each<[string, Partial<CharacterExpression>, object]>([
  ['the avatar crop of the figure', { avatarCrop: crop }, { uri: 'calm.png', crop }],
  ['an image of its own', { avatarCrop: crop, dialoguePortrait: { assetPath: 'face.png' } }, { uri: 'face.png' }],
  [
    'a prepared image, already cut',
    { avatarCrop: crop, dialoguePortraitOptimization: prepared },
    { uri: 'small.png', crop: { x: 0, y: 0, w: 1, h: 1 } },
  ],
  [
    'not an image prepared from another picture',
    { assetPath: 'new.png', avatarCrop: crop, dialoguePortraitOptimization: prepared },
    { uri: 'new.png', crop },
  ],
])('the speaker portrait is %s', (_, changes, expected) => {
  // Without this switch the resolver returns undefined for any expression.
  const character = stillCharacter({ dialoguePortraitEnabled: true })
  const expression = { name: 'calm', assetPath: 'calm.png', ...changes }
  const portrait = resolvePreloadableSpeakerPortrait(character, expression, '', undefined)
  // The whole portrait is compared here, so a stray model or crop would fail the case.
  expect(portrait).toEqual({ characterId: character.id, expression: 'calm', ...expected })
})

test('a loading strategy lists what the real blocks would show', () => {
  const context = projectOf(stillCharacter({ dialoguePortraitEnabled: true }), {
    getScenes: () => [{ id: 'gate', layers: [{ id: 'sky', assetPath: 'sky.png' }] }],
  })
  // Two entries become three resources: the scene's layer, the figure, and the portrait beside the
  // line, which the character has switched on.
  const resourcesJson = JSON.stringify([
    { kind: 'scene', sceneId: 'gate' },
    { kind: 'character', characterId: 'ann', expression: 'smile' },
  ])
  expect(convert('loadingStrategy', { mode: 'manual', resourcesJson }, context)).toMatchObject({
    resources: [{ uri: 'sky.png' }, { uri: 'smile.png' }, { portrait: { uri: 'smile.png' } }],
  })
})
