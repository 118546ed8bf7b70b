import { normalizeDifferentialPortrait } from '@engine/content/portrait/differential'
import { resolveExpressionDifferentialPortrait } from '@engine/content/portrait/expression-portrait'
import { portraitRuntimes } from '@engine/portraits/runtimes'
import { fakeDisplay } from '@engine/testing/fakes/fake-display'
import { layeredCharacter } from '@engine/testing/fixtures/layered-character'
import { muteConsole } from '@engine/testing/probes/console'
import { createCharacterStage } from '@engine/testing/rigs/character-stage'
import type { CharacterExpressionData, CharacterShowData, CharacterSystemApi } from '@engine/types/character'
import { afterEach, expect, test, vi } from 'vitest'

type Step = (characters: CharacterSystemApi, cameraBound?: boolean) => unknown

const DEFERRED = { deferMaterialization: true }
const LEFT = { position: '(400,300)', heightRatio: 0.5 }
const RIGHT = { position: '(1500,300)', heightRatio: 0.8 }
const HALF = { heightRatio: 0.5 }
const LAYERED = {
  differential: resolveExpressionDifferentialPortrait(layeredCharacter(), layeredCharacter().expressions[0]),
}
const TORN = {
  differential: normalizeDifferentialPortrait({
    id: 'torn',
    layers: [{ id: 'body', options: [{ id: 'a', assetPath: 'missing.png' }] }],
  }),
}
const SPINE: CharacterShowData = {
  spine: {
    runtimeVersion: '4.3',
    skeletonAssetPath: 'a.skel',
    atlasAssetPath: 'a.atlas',
    textureAssetPaths: {},
    animationName: 'idle',
    loop: true,
  },
}
const LIVE2D: CharacterShowData = {
  live2d: { coreAssetPath: 'core.js', modelAssetPath: 'a.model3.json', fileAssetPaths: {}, loop: true },
}

const show =
  (data: CharacterShowData): Step =>
  (characters, cameraBound) =>
    characters.showCharacter({ id: 'ann', uri: 'calm.png', cameraBound, ...data }, undefined, DEFERRED)
const update =
  (data: CharacterShowData): Step =>
  (characters) =>
    characters.updateCharacter({ id: 'ann', uri: 'calm.png', ...data }, DEFERRED)
const express =
  (data: Omit<CharacterExpressionData, 'id'>): Step =>
  (characters) =>
    characters.changeCharacterExpression({ id: 'ann', ...data })
const BOB = show({ ...RIGHT, id: 'bob' })
const remove: Step = (characters) => characters.destroyCharacter({ id: 'ann' })
const removeAll: Step = (characters) => characters.destroyCharacter({ id: 'all' })
const hide: Step = (characters) => characters.setCharacterVisibility({ id: 'ann', visible: false })
const dim: Step = (characters) =>
  characters.setCharacterStyle({ characterIds: ['ann'], style: { alpha: 0.5, scale: 2 } })

/** Like the script's operations, goes on after a failure. */
async function run(characters: CharacterSystemApi, steps: Step[], cameraBound?: boolean): Promise<void> {
  for (const step of steps) await Promise.resolve(step(characters, cameraBound)).catch(() => {})
}

afterEach(() => void vi.restoreAllMocks())

const STORIES: [string, Step[]][] = [
  ['leaving and coming back', [show({ ...LEFT, flipX: true }), dim, hide, remove, show(RIGHT)]],
  ['coming back in front of another', [show(LEFT), show({ ...LEFT, id: 'bob' }), remove, show(LEFT)]],
  ['entering after a request that came too early', [hide, show({ ...LEFT, id: 'bob' }), show(LEFT)]],
  ['a show without a position', [show({ ...LEFT, flipX: true }), show({ uri: 'sad.png' })]],
  [
    'expressions',
    [show(LEFT), dim, express({ uri: 'sad.png', size: '(50%,50%)' }), express({ uri: 'shy.png', size: '(50%,50%)' })],
  ],
  [
    'an expression that keeps the size and flip of the one before',
    [show(LEFT), express({ uri: 'sad.png', size: '(50%,50%)', flipX: true }), express({ uri: 'shy.png' })],
  ],
  ['a show that keeps the flip of an expression', [show(LEFT), express({ uri: 'sad.png', flipX: true }), show(RIGHT)]],
  ['an expression without a size', [show(LEFT), express({ uri: 'sad.png', flipX: true })]],
  ['requests for somebody who is gone', [show(LEFT), removeAll, express({ uri: 'sad.png' }), update(RIGHT), dim]],
  ['an update of a hidden character', [show(LEFT), hide, update(RIGHT)]],
  [
    'a pose that outlasts a default position',
    [show({ ...LEFT, pose: { x: 10, scale: 2, rotation: 90 } }), show({ ...RIGHT, placementOrigin: 'default' })],
  ],
  ['a chosen position that ends a pose', [show({ ...LEFT, pose: { x: 10, y: 20, alpha: 0.5 } }), show(RIGHT)]],
  ['a pose without a position', [show({ heightRatio: 0.5, pose: { x: 10, y: 20, depth: 2 } })]],
  [
    'a custom place after an expression with a size, and a missing picture with another',
    [
      show(LEFT),
      update({ uri: 'missing.png', heightRatio: 0.8 }),
      express({ uri: 'sad.png', heightRatio: 1 }),
      update({ pose: { x: 10 } }),
    ],
  ],
  ['a missing expression', [show(LEFT), express({ uri: 'sad.png' }), express({ uri: 'missing.png' }), dim]],
  [
    'a missing picture at a new place',
    [show(LEFT), express({ uri: 'sad.png' }), show({ ...RIGHT, uri: 'missing.png' })],
  ],
  [
    'a missing picture at a new place, and a later one that loads',
    [show(LEFT), show({ ...RIGHT, uri: 'missing.png', flipX: true }), dim, express({ uri: 'sad.png' })],
  ],
  [
    'two missing pictures at one place, and a show without a place',
    [
      show(LEFT),
      show({ ...RIGHT, uri: 'missing.png' }),
      update({ ...RIGHT, uri: 'lost.png' }),
      show({ uri: 'sad.png', heightRatio: 0.6 }),
    ],
  ],
  [
    'a missing expression with a size, and a later one without',
    [show(LEFT), express({ uri: 'missing.png', size: '(50%,50%)' }), express({ uri: 'sad.png' })],
  ],
  ['a missing picture for a hidden character', [show(LEFT), hide, show({ ...LEFT, uri: 'missing.png' }), update(LEFT)]],
  ['a missing picture with a pose', [show(LEFT), show({ uri: 'missing.png', pose: { x: 10, alpha: 0.5 } })]],
  [
    'a pose for somebody whose first picture is missing',
    [show({ ...LEFT, uri: 'missing.png' }), update({ ...RIGHT, pose: { rotation: 10 } }), show(LEFT)],
  ],
  [
    'a missing picture at a chosen position, which does not end a pose',
    [
      show({ ...LEFT, pose: { x: 10 } }),
      show({ ...RIGHT, uri: 'missing.png' }),
      show({ ...RIGHT, placementOrigin: 'default' }),
    ],
  ],
  [
    'a missing picture with a mirroring pose',
    [
      show(LEFT),
      show({ ...RIGHT, uri: 'missing.png', pose: { scale: 2, flipX: true } }),
      show({ uri: 'sad.png', pose: { y: 20 } }),
    ],
  ],
  ['changes after a missing first picture', [show({ ...LEFT, uri: 'missing.png' }), update(RIGHT), dim]],
  ['coming back with a missing picture', [show(LEFT), remove, show({ ...RIGHT, uri: 'missing.png' })]],
  ['a layered portrait', [show(LEFT), show({ ...RIGHT, ...LAYERED }), dim]],
  ['a still picture after a layered one', [show({ ...RIGHT, ...LAYERED }), express({ uri: 'sad.png', ...HALF })]],
  ['a layered portrait with a missing part', [show(LEFT), show({ ...RIGHT, ...TORN }), dim]],
  ['a still picture after a missing part', [show(LEFT), show({ ...RIGHT, ...TORN }), express({ uri: 'sad.png' })]],
  ['a Spine model without its files', [show(LEFT), show({ ...RIGHT, ...SPINE }), dim]],
  ['a still picture after a Live2D model', [show({ ...RIGHT, ...LIVE2D }), express({ uri: 'sad.png', ...HALF })]],
  ['a change that brings somebody to the front', [show(LEFT), BOB, express({ uri: 'sad.png' })]],
  ['a show that changes nothing', [show(LEFT), BOB, show(LEFT), dim]],
  ['a change that is taken back', [show(LEFT), BOB, show({ ...LEFT, uri: 'sad.png' }), show(LEFT)]],
  ['the same expression twice', [show(LEFT), express({ uri: 'sad.png' }), BOB, express({ uri: 'sad.png' })]],
  ['a missing picture behind another character', [show(LEFT), BOB, express({ uri: 'missing.png' })]],
  ['a missing first picture', [show({ ...LEFT, uri: 'missing.png' }), show({ ...RIGHT, id: 'bob' })]],
]

test.each(STORIES)('a seek from any point lands on the picture of playing: %s', async (_, steps) => {
  muteConsole('warn')
  for (const cameraBound of [false, true]) {
    const pictures: unknown[] = []
    // Loaded, the story goes on by playing.
    const ways = steps.flatMap((_step, loaded) => [
      [loaded, steps.length],
      [0, loaded + 1],
    ])
    for (const [from = 0, to] of [[0, 0], ...ways]) {
      const { characters, director, assets, seek, picture } = await createCharacterStage()
      assets.remove('missing.png')
      assets.remove('lost.png')
      await director.applyCamera({ offsetX: 100, zoom: 2 })
      await run(characters, steps.slice(0, from), cameraBound)
      await seek(() => run(characters, steps.slice(from, to), cameraBound))
      await run(characters, steps.slice(to), cameraBound)
      // As entries, so that who stands in front of whom counts.
      const bound = director.getSnapshot().characters.map(({ id, screenTransform }) => [id, screenTransform?.position])
      pictures.push([Object.entries(picture()), bound])
      // A layered portrait holds its parts for as long as it stands; the seek itself must hold nothing.
      await run(characters, [removeAll])
      expect(assets.unreleased()).toEqual([])
    }
    expect(pictures).toEqual(pictures.map(() => pictures[0]))
  }
})

test('a replay loads only the pictures it ends with or takes a place from, and names one that is missing', async () => {
  const warn = muteConsole('warn')
  const { characters, assets, seek, layer } = await createCharacterStage()
  const acquire = vi.spyOn(assets.api, 'acquireTexture')
  const upload = vi.spyOn(layer, 'prepareTextures')
  assets.remove('missing.png')
  const ann = [
    show({ ...RIGHT, uri: 'glad.png' }),
    show(LEFT),
    express({ uri: 'shy.png' }),
    express({ uri: 'sad.png' }),
  ]
  await seek(() => run(characters, [...ann, show({ id: 'bob', uri: 'missing.png' })]))
  expect(new Set(acquire.mock.calls.map(([uri]) => uri))).toEqual(new Set(['calm.png', 'sad.png', 'missing.png']))
  expect(upload).toHaveBeenCalledExactlyOnceWith([assets.texture('sad.png')])
  expect(warn).toHaveBeenCalledWith('[QEVCharacterSystem] 角色纹理加载失败: missing.png')
})

test('a commit that is discarded while it loads touches nothing and holds nothing', async () => {
  const { characters, assets, picture } = await createCharacterStage()
  const finishLoading = assets.delay('calm.png')
  characters.beginSeekCharacterTransaction()
  await show(LEFT)(characters)
  const commit = characters.flushPendingSeekCharacters()
  characters.discardPendingSeekCharacters()
  characters.beginSeekCharacterTransaction()
  finishLoading()
  await commit
  expect([picture(), assets.unreleased()]).toEqual([{}, []])
})

test.each([
  [
    undefined,
    [
      ['ann', 1],
      ['bob', 1],
    ],
  ],
  [{ bob: 3 }, [['bob', 3]]],
])('recorded shows are bound to the camera with the depths %o', async (depths, expected) => {
  const { characters, director, seek } = await createCharacterStage()
  await seek(async () => {
    await run(characters, [show(LEFT), show({ ...RIGHT, id: 'bob' })])
    characters.bindCharactersToCamera(depths)
  })
  expect(director.getSnapshot().characters.map(({ id, cameraDistance }) => [id, cameraDistance])).toEqual(expected)
})

test('a discarded seek returns the assembly memory to its last commit', async () => {
  vi.spyOn(portraitRuntimes, 'differential').mockResolvedValue({
    createDifferentialPortraitDisplay: async (portrait) => fakeDisplay({ getDifferentialState: () => portrait }),
  })
  const { characters } = await createCharacterStage()
  const ann = layeredCharacter()
  const wear = (selections: Record<string, string>) => {
    const portrait = resolveExpressionDifferentialPortrait(ann, ann.expressions[0])
    if (!portrait?.assembly) throw new Error('The fixture has no assembly.')
    const assembly = { ...portrait.assembly, patch: { selections } }
    return show({ differential: { ...portrait, assembly } })(characters)
  }
  await wear({ outfit: 'coat' })
  characters.beginSeekCharacterTransaction()
  await wear({ hair: 'braid' })
  await characters.flushPendingSeekCharacters()
  await wear({ outfit: 'dress' })
  expect(characters.getDifferentialPortraitState('ann')?.selections['stand-outfit']).toBe('stand-dress')
  characters.discardPendingSeekCharacters()
  expect(characters.getDifferentialPortraitAssemblyState('ann')?.state.selections).toMatchObject({
    outfit: 'coat',
    hair: 'braid',
  })
})
