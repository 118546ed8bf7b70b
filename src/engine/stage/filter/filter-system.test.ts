/*
 * Exercises the filter system against a test engine that holds one scene layer and one character.
 * The tests cover which sprites a record reaches, how repeated adds replace a filter, when a
 * lightmap lets go of its picture, and how options are interpolated. Each test calls setUp for its
 * own engine, so no filters carry over from one case to the next.
 */
import { filtersOf } from '@engine/application/render/filter-list'
import { QEVCharacterLayer } from '@engine/application/render/plain-layers'
import { QEVSceneLayer } from '@engine/application/render/scene-layer'
import { countedTexture } from '@engine/testing/fakes/fake-display'
import { muteConsole } from '@engine/testing/probes/console'
import { createTestEngine } from '@engine/testing/test-engine'
import { QEVObjectType, QEVSpriteFilterType } from '@engine/types/kinds'
import { QEV_SPRITE_ID_WITH_SCENE } from '@engine/types/render'
import { QEV_DEFAULT_SCENE_ID } from '@engine/types/scene'
import { expect, test } from 'vitest'
import { QEVSprite } from '../sprite/qev-sprite'
import { QEVFilterSystem } from './filter-system'

const { Adjustment, Bloom, Outline, RGBSpliter, SimpleLightmap } = QEVSpriteFilterType

/**
 * Both sprites answer to the authored id 'a': the layer is registered under an id that includes
 * the default scene, the character under the bare id.
 */
async function setUp() {
  const { engine } = createTestEngine({
    parts: { Scene: (it) => new QEVSceneLayer(it), NormalCharacter: (it) => new QEVCharacterLayer(it) },
  })
  const layer = new QEVSprite(QEV_SPRITE_ID_WITH_SCENE(QEV_DEFAULT_SCENE_ID, 'a'), QEVObjectType.SceneLayer)
  const character = new QEVSprite('a', QEVObjectType.Character)
  void engine.getRenderLayer('Scene').addSprite(layer, false)
  void engine.getRenderLayer('NormalCharacter').addSprite(character, false)
  // The order is scene layer first, then character, and the expected pairs below follow it.
  const counts = () => [layer, character].map((sprite) => filtersOf(sprite.rawSprite).length)
  const filters = new QEVFilterSystem(engine)
  // Outline, Bloom, RGBSpliter and SimpleLightmap make createFilterInstance throw until this has
  // finished.
  await filters.loadSpecialFilters()
  return { filters, character, counts }
}

// Each pair counts filters on the scene layer and the character. Normal names neither layer:
// adding then falls back to both, while removing touches none, so its filters stay at [1, 1].
test.each([
  ['all', [1, 1], [0, 0]],
  [QEVObjectType.SceneLayer, [1, 0], [0, 0]],
  [QEVObjectType.Character, [0, 1], [0, 0]],
  [QEVObjectType.Normal, [1, 1], [1, 1]],
] as const)('the targets of sprite type %s', async (sprite_type, added, left) => {
  const { filters, counts } = await setUp()
  filters.addFilter('a', { sprite_type, filter_type: Outline })
  // The repeat proves replacement: the count must stay at 1 instead of growing to 2.
  filters.addFilter('a', { sprite_type, filter_type: Outline })
  expect(counts()).toEqual(added)
  filters.removeFilter('a', { sprite_type })
  expect(counts()).toEqual(left)
})

test('a missing sprite is a warning, and the other target is served', async () => {
  const warn = muteConsole('warn')
  const { filters, counts } = await setUp()
  // The scene id takes part only in the lookup of the scene layer, so the character is still found
  // by 'a'.
  filters.addFilter('a', { sprite_type: 'all', filter_type: Outline }, 'elsewhere')
  expect(warn).toHaveBeenCalledExactlyOnceWith('[AddFilter] Sprite QEV_ENGINE_SPRITE_a_IN_elsewhere not found')
  expect(counts()).toEqual([0, 1])
})

test('a lightmap made during a seek holds the real picture until it is removed', async () => {
  const { filters, character } = await setUp()
  const texture = countedTexture()
  character.texture = texture
  character.setSeekMode(true)
  filters.addFilter('a', { sprite_type: QEVObjectType.Character, filter_type: SimpleLightmap })
  character.texture = countedTexture()
  expect(texture.holders).toBe(1)
  character.dispose()
  expect(texture.holders).toBe(0)
})

test('the lightmaps that an animation uses up let go of the picture', async () => {
  const { filters, character } = await setUp()
  character.texture = countedTexture()
  const { source } = character.texture
  // A filter that stays bound to the picture shows up here as extra listeners on the source or its
  // style.
  const listeners = () => [source.listenerCount('change'), source.style.listenerCount('change')]
  const before = listeners()
  for (const alpha of [0, 0.5, 1]) {
    filters.addFilter('a', { sprite_type: QEVObjectType.Character, filter_type: SimpleLightmap, config: { alpha } })
  }
  character.clearFilters()
  expect(listeners()).toEqual(before)
})

// Brightness goes from 1 to 2, so a quarter of the way is 1.25; gamma has no starting value and
// takes the target 3 at once. Lists move per component: -10 to 30 gives 0, and 0 to 4 gives 1. A
// string as the expected value is an error message.
test.each([
  [Adjustment, { brightness: 1 }, { brightness: 2, gamma: 3 }, { brightness: 1.25, gamma: 3 }],
  [Adjustment, { brightness: 1 }, { brightness: '2' }, 'Target option for key [brightness] does not match'],
  [RGBSpliter, { red: [-10, 0] }, { red: [30, 4] }, { red: [0, 1] }],
  [RGBSpliter, { red: [-10, 0] }, { red: 1 }, 'Target option for key [red] does not match'],
  [Bloom, { kernelSize: 5, blur: 0 }, { kernelSize: 5, blur: 8 }, { kernelSize: 5, blur: 2 }],
  [Bloom, { kernelSize: 5 }, { kernelSize: 7 }, 'kernelSize is not supported in linearInterpolate.'],
])('a quarter of the way with filter %i from %j to %j', async (type, from, to, expected) => {
  const { filters, character } = await setUp()
  const interpolate = () => filters.createFilterInstance(type, character, from)?.onTweenUpdateFilterOptions(0.25, to)
  if (typeof expected === 'string') expect(interpolate).toThrow(expected)
  else expect(interpolate()).toEqual(expected)
})
