/*
 * Runs a fixture character through the steps that a block of a story takes: its properties become
 * a patch, the patch and an expression become a portrait, and that portrait is applied to the one
 * shown before. The helper compile does the first two steps, and play repeats all three over a
 * list of blocks, handing each result to the next. The tests then compare the selected option ids,
 * the rects or the identity of shared objects.
 */
import { layeredCharacter } from '@engine/testing/fixtures/layered-character'
import type { CharacterExpression, CharacterRecord, DifferentialPose } from '@engine/types/character-record'
import type { DifferentialPortraitConfig } from '@engine/types/portrait'
import { assert, expect, test } from 'vitest'
import { differentialCompilationPatch } from '../character/block-patch'
import { differentialPortraitCoverAsset, normalizeDifferentialPortrait } from './differential'
import { resolveDifferentialPortraitState, resolveRuntimeDifferentialPortrait } from './differential-state'
import { resolveExpressionDifferentialPortrait } from './expression-portrait'
import { MAX_PORTRAIT_FOLDER_DEPTH, normalizePortraitTree } from './pose-tree'

type Props = Record<string, unknown>

/**
 * An unknown or absent expression name falls back to the character's first expression. The empty
 * skin is passed on purpose: leaving it undefined would bring in the character's default skin.
 */
function compile(character: CharacterRecord, props: Props) {
  const expression = character.expressions.find(({ name }) => name === props.expression) ?? character.expressions[0]
  const portrait = resolveExpressionDifferentialPortrait(
    character,
    expression,
    '',
    differentialCompilationPatch(character, props),
  )
  assert(portrait)
  return portrait
}

/**
 * The first block starts from nothing; every later one receives the portrait before it, which is
 * how choices carry over. An empty list gives undefined.
 */
function play(character: CharacterRecord, blocks: Props[], variables: Props = {}) {
  let shown: DifferentialPortraitConfig | undefined
  for (const props of blocks) shown = resolveDifferentialPortraitState(compile(character, props), shown, variables)
  return shown
}

/**
 * An emptied layer has null as its selection, and join writes null as nothing. That explains the
 * trailing space in 'stand-uniform stand-calm '.
 */
const drawn = (portrait: DifferentialPortraitConfig | undefined) => Object.values(portrait?.selections ?? {}).join(' ')
/**
 * The block property holds JSON text, not an object.
 */
const wear = (selections: Props) => ({ differentialAppearance: JSON.stringify(selections) })
const sit = { differentialPoseId: 'sit' }

// Choices are remembered as variants per slot, not as option ids, so braid chosen while standing
// shows as sit-braid after the pose changes. A skin differs: it is tied to its pose, and moving to
// sit drops the whole carried look, smile included. In the last row sit has no coat and shows its
// uniform, but the state still holds coat, which reappears in stand.
test.each<[string, Props[], string]>([
  ['an expression shows in its pose', [{ expression: 'smile' }], 'stand-uniform stand-smile stand-loose'],
  [
    'choices follow into another pose',
    [{ expression: 'smile' }, wear({ hair: 'braid' }), sit],
    'sit-uniform sit-smile sit-braid',
  ],
  [
    'a slot can be emptied and given back',
    [wear({ hair: null, outfit: 'dress' }), wear({ outfit: '__default__' })],
    'stand-uniform stand-calm ',
  ],
  [
    'the default pose can be asked for',
    [sit, { differentialPoseId: '__default__' }],
    'stand-uniform stand-calm stand-loose',
  ],
  [
    'a skin leaves the face to the expression',
    [{ expression: 'smile', skin: 'winter' }],
    'stand-coat stand-smile stand-loose',
  ],
  ['a skin ends with its pose', [{ expression: 'smile', skin: 'winter' }, sit], 'sit-uniform sit-calm sit-loose'],
  [
    'a variant returns with the pose that has it',
    [wear({ outfit: 'coat' }), sit, { differentialPoseId: 'stand' }],
    'stand-coat stand-calm stand-loose',
  ],
])('%s', (_, blocks, expected) => expect(drawn(play(layeredCharacter(), blocks))).toBe(expected))

// Pose and outfit arrive in one patch. The sit pose has no coat, so the slot is listed as missing
// and the pose's own uniform stays selected.
test('a variant that the pose lacks is reported and changes nothing', () => {
  const shown = play(layeredCharacter(), [{ ...sit, ...wear({ outfit: 'coat' }) }])
  expect(shown?.assembly?.missingSlots).toEqual(['outfit'])
  expect(differentialPortraitCoverAsset(shown)).toBe('sit/uniform.png')
})

// With ann.love at 10 the calm face gives way to the blush, while the smile counts as chosen and
// stays.
test("a rule reads the character's own variable, and yields to a face the author chose", () => {
  const face = (expression: string) =>
    play(layeredCharacter(), [{ expression }], { 'ann.love': 10 })?.selections['stand-face']
  expect([face('calm'), face('smile')]).toEqual(['stand-blush', 'stand-smile'])
})

test('an engine without its sub-systems still shows the portrait', () => {
  const engine = {
    getSubSystem(): never {
      throw new Error('destroyed')
    },
  }
  // The characterId has to match that of the portrait, or the remembered pose would be ignored.
  const remembered = { characterId: 'ann', state: { poseId: 'sit', selections: {} } }
  const portrait = compile(layeredCharacter(), {})
  expect(resolveRuntimeDifferentialPortrait(engine, portrait)?.id).toBe('ann:stand')
  expect(resolveRuntimeDifferentialPortrait(engine, portrait, undefined, remembered)?.id).toBe('ann:sit')
})

// Both corrections apply to braid with dress. The one with two conditions stands first in the
// list, so a result of 2 shows that the number of conditions decides, not the place in the list.
// With no choice made neither applies, and the fixture's own x of 150 remains.
test('the more specific correction places a layer', () => {
  const correction = (x: number, selections: Props) => ({
    id: `at-${x}`,
    poseId: 'stand',
    selections,
    rectOverrides: { 'stand-face': { x, y: 0, width: 9, height: 9 } },
  })
  const corrections = [correction(2, { hair: 'braid', outfit: 'dress' }), correction(1, { hair: 'braid' })]
  const character = layeredCharacter({
    differentialPortraitAssembly: { version: 1, defaultPoseId: 'stand', corrections },
  })
  const faceX = (selections: Props) => play(character, [wear(selections)])?.layers[1]?.options[0]?.rect?.x
  expect([faceX({}), faceX({ hair: 'braid' }), faceX({ hair: 'braid', outfit: 'dress' })]).toEqual([150, 1, 2])
})

// Sharing is checked by identity, and the JSON round trip shows that normalising a finished
// portrait again changes nothing.
test('lines share their poses, equal their own copies, and leave the character alone', () => {
  const character = layeredCharacter()
  const first = compile(character, { expression: 'smile' })
  const second = compile(character, { expression: 'smile', ...wear({ hair: 'braid' }) })
  expect(second.assembly?.poses).toBe(first.assembly?.poses)
  expect(second.layers[0]).toBe(first.layers[0])
  expect(normalizeDifferentialPortrait(JSON.parse(JSON.stringify(second)))).toStrictEqual(second)
  expect(character).toStrictEqual(layeredCharacter())
  // Built portraits are frozen, so this makes sure that freezing did not reach the authored rect.
  // Object.isFrozen(undefined) is true, so a missing rect would fail here too.
  expect(Object.isFrozen(character.differentialPortraitGroups?.[0]?.layers[1]?.rect)).toBe(false)
})

/**
 * Assembly version 2 is not the supported 1, so the result is the bare pose without a packet.
 */
function onlyPose(pose: Partial<DifferentialPose>): CharacterRecord {
  return layeredCharacter({
    differentialPortraitGroups: [{ id: 'stand', layers: [], ...pose }],
    differentialPortraitAssembly: { version: 2 },
  })
}
const part = (id: string, x = 0, width = 10) => ({
  id,
  options: [{ id, assetPath: 'p.png', rect: { x, y: 0, width, height: 5 } }],
})

// The twin has no layers, so the sitting pose would come out empty if the later entry replaced the
// earlier one, as it would in a plain Object.fromEntries.
test('of two poses with one id the first is drawn, whichever expression shows', () => {
  const twin: DifferentialPose = { id: 'sit', layers: [] }
  const poses = layeredCharacter().differentialPortraitGroups ?? []
  const character = layeredCharacter({ differentialPortraitGroups: [...poses, twin] })
  expect(compile(character, sit)).toStrictEqual(compile(layeredCharacter(), sit))
})

// The part reaches from -10.5 to 99.2. Rounded outwards to whole pixels that is -11 to 100, hence
// a width of 111 and a part that starts at 0.5.
test('a dynamic canvas fits the parts, up to a limit', () => {
  const fitted = (width: number) =>
    compile(onlyPose({ canvas: { mode: 'dynamic' }, layers: [part('a', -10.5, width)] }), {})
  expect(fitted(109.7)).toMatchObject({ width: 111, height: 5, layers: [{ options: [{ rect: { x: 0.5 } }] }] })
  expect(fitted(109.7)).not.toHaveProperty('assembly')
  expect(() => fitted(20000)).toThrow('PORTRAIT_CANVAS_TOO_LARGE')
})

// Here f2 holds f1, which holds a, so hiding f2 gives a opacity 0 through two levels. With one
// folder more than the limit, a comes out at the top level, after b, which the tree never names.
test('a hidden folder hides all below it; one too deep is dropped, but not its layers', () => {
  const nested = (depth: number): object =>
    depth === 0
      ? { type: 'layer', id: 'a' }
      : { type: 'folder', id: `f${depth}`, name: 'f', children: [nested(depth - 1)] }
  const layers = [part('a'), part('b')]
  const portrait = compile(onlyPose({ layers, layerTree: [nested(2)], folderVisibility: { f2: false } }), {})
  expect(portrait.layers.map((layer) => layer.opacity)).toEqual([0, 1])
  const tree = normalizePortraitTree({ layers, layerTree: [nested(MAX_PORTRAIT_FOLDER_DEPTH + 1)] })
  expect(tree.slice(1).map((node) => node.id)).toEqual(['b', 'a'])
})

// An undefined third column means that no portrait is expected. A lost pose does not fall back to
// the meshed image.
test.each<[string, Partial<CharacterExpression>, object | undefined]>([
  ['an image', {}, { assetPath: 'wave-red.png' }],
  [
    'a sequence',
    { presentation: { type: 'sequence', frames: ['1.png', '2.png'], fps: 6 } },
    { frames: ['1.png', '2.png'], fps: 6 },
  ],
  ['a skeleton', { presentation: { type: 'spine' } }, undefined],
  ['an image whose mesh is off', { meshAnimation: { version: 1, enabled: false } }, undefined],
  ['a pose that is gone', { presentation: { type: 'differential', groupId: 'gone' } }, undefined],
])('the portrait of a mesh over %s', (_, fields, option) => {
  // The fields come last so that a row can replace the enabled mesh with its own.
  const expression = {
    name: 'wave',
    assetPath: 'wave.png',
    skinAssetPaths: { red: 'wave-red.png' },
    meshAnimation: { version: 1 },
    ...fields,
  }
  const portrait = resolveExpressionDifferentialPortrait(layeredCharacter(), expression, 'red')
  if (option)
    expect(portrait).toMatchObject({
      id: 'ann:mesh:wave',
      selections: { image: 'image' },
      layers: [{ options: [option] }],
    })
  else expect(portrait).toBeUndefined()
})
