/*
 * Runs the effect system on a test engine with a real Scene layer, and checks which particle
 * effects end up on it. Pictures come from fake assets that can be delayed or removed, which lets
 * a test act while a load is under way. Most cases also check that no texture hold is left over,
 * because each path, whether finished, failed or called off, must give back what it took.
 */
import { registerTextureResidency } from '@engine/application/assets/textures/texture-residency'
import { QEVSceneLayer } from '@engine/application/render/scene-layer'
import { resolveParticleEffectOptions } from '@engine/content/stage/particle-options'
import { OPShowParticles } from '@engine/scripting/operations/effect/particles'
import { muteConsole } from '@engine/testing/probes/console'
import { createTestEngine } from '@engine/testing/test-engine'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { expect, test, vi } from 'vitest'
import { QEVEffectSystem } from './effect-system'
import * as particleCode from './particles/particle-displays'

/**
 * The count shows up again in the results: a default snow with the id 'a' reads 'a:3'.
 */
const snow = (count = 3) => resolveParticleEffectOptions('LIGHT_SNOW', JSON.stringify({ count }))

function setUp() {
  // A spy around the real module, so a test can tell whether the particle code was asked for.
  const importCode = vi.fn(async () => particleCode)
  const { engine, assets, ticker } = createTestEngine({
    parts: {
      Scene: (owner) => new QEVSceneLayer(owner),
      EffectSystem: (owner) => new QEVEffectSystem(owner, importCode),
    },
  })
  const effects = engine.getSubSystem(QEVEngineSubSystem.EffectSystem)
  const running = () => engine.getRenderLayer('Scene').getAllEffects().filter(particleCode.isParticleEffect)
  return {
    engine,
    effects,
    assets,
    importCode,
    /** Each effect as its id and the number of its particles. */
    shown: () =>
      running().map((effect) => `${effect.getId().replace('QEV_EFFECT_SPRITE_', '')}:${effect.particleObjects.length}`),
    frame(ms: number) {
      // Time moves first, then each effect still on the layer gets one update.
      ticker.step(ms)
      for (const effect of running()) effect.onUpdate(1)
    },
  }
}

test('a game without particles never fetches their code', async () => {
  const { effects, importCode } = setUp()
  effects.beginSeekParticleTransaction()
  effects.recordSeekParticleDestroy()
  // Even a completed seek with a recorded destroy must not fetch the code, since nothing is shown
  // in it.
  await effects.completeSeekParticleTransaction({ deferPopulation: false })
  await effects.destroyEffect('film')
  expect(importCode).not.toHaveBeenCalled()
})

test('an effect keeps its picture resident until its fade-out is over', async () => {
  const { effects, assets, shown, frame } = setUp()
  // Counts retains minus releases of the picture; 0 means that nobody keeps it resident.
  let holds = 0
  registerTextureResidency(assets.texture('flake.png'), { retain: () => holds++, release: () => holds-- })
  await effects.createParticleEffect('snow', 'flake.png', snow(2))
  // Same id and same picture: the second effect replaces the first, whose hold must go with it.
  // That is why one hold is expected below, not two.
  await effects.createParticleEffect('snow', 'flake.png', snow(5))
  await effects.destroyEffect('snow', 100)
  // After exactly 100 ms of a 100 ms fade the effect is still on the layer and holds its picture.
  // One more millisecond ends both.
  frame(100)
  expect([shown(), holds]).toEqual([['snow:5'], 1])
  frame(1)
  expect([shown(), holds, assets.unreleased()]).toEqual([[], 0, []])
})

type Effects = ReturnType<typeof setUp>['effects']

// Each way of calling off leaves the waiting show no longer the pending one for its id, or the
// system destroyed. The last column is what is on the layer afterwards.
test.each<[string, (effects: Effects) => unknown, string[]]>([
  ['a newer one of its id', (effects) => effects.createParticleEffect('snow', 'fast.png', snow(7)), ['snow:7']],
  ['its removal', (effects) => effects.destroyEffect('snow'), []],
  ['the removal of all', (effects) => effects.destroyAllParticleEffects(), []],
  ['a seek', (effects) => effects.beginSeekParticleTransaction(), []],
  ["the engine's end", (effects) => effects.destroy(), []],
])('an effect whose picture is still loading is called off by %s', async (_, callOff, expected) => {
  const { effects, assets, shown } = setUp()
  // The slow picture is held back until finish is called, so callOff runs in the middle of the
  // load.
  const finish = assets.delay('slow.png')
  const creation = effects.createParticleEffect('snow', 'slow.png', snow())
  await callOff(effects)
  finish()
  // A creation that was called off resolves with undefined and does not reject.
  expect([await creation, shown(), assets.unreleased()]).toEqual([undefined, expected, []])
})

// Live, the older snow stays because it goes only once its successor is built. In a seek, the
// missing picture brings back the earlier recorded show of that id. Both ways end with snow:1 and
// a single logged error.
test.each(['played', 'replayed'])('a %s effect without a picture is left out, and nothing else', async (way) => {
  const { engine, effects, assets, shown } = setUp()
  const errors = muteConsole('error')
  assets.remove('lost.png')
  const nodes = [
    new OPShowParticles({ id: 'snow', texture_uri: 'flake.png', options: snow(1) }),
    new OPShowParticles({ id: 'snow', texture_uri: 'lost.png', options: snow(2) }),
    new OPShowParticles({ id: 'rain', texture_uri: 'drop.png', options: snow(3) }),
  ]
  if (way === 'replayed') effects.beginSeekParticleTransaction()
  for (const node of nodes) await (way === 'played' ? node.run(engine) : node.runImmediately(engine))
  // When the nodes were played no seek is open, so this call and the next return without doing
  // anything.
  await effects.preflightPendingSeekParticleTextures()
  await effects.completeSeekParticleTransaction({ deferPopulation: false })
  expect([shown(), errors.mock.calls.length, assets.unreleased()]).toEqual([['snow:1', 'rain:3'], 1, []])
})

// An effect takes its place from its last show, so a comes after b in the first case. A destroy
// without an id also clears what was on the layer before the seek.
test.each([
  ['show a, show b, show a', ['old:3', 'b:3', 'a:3']],
  ['show old, destroy old', []],
  ['show a, destroy', []],
  ['destroy, show a', ['a:3']],
])('a seek that records "%s" ends in %j', async (script, expected) => {
  const { effects, shown } = setUp()
  await effects.createParticleEffect('old', 'flake.png', snow())
  effects.beginSeekParticleTransaction()
  // The step 'destroy' has no second word, so its id is undefined and it is recorded as a removal
  // of all.
  for (const [verb, id] of script.split(', ').map((step) => step.split(' '))) {
    if (verb === 'show' && id) effects.recordSeekParticleShow(id, 'flake.png', snow())
    else effects.recordSeekParticleDestroy(id)
  }
  // Recording alone leaves the layer as it was before the seek.
  expect(shown()).toEqual(['old:3'])
  await effects.completeSeekParticleTransaction({ deferPopulation: false })
  expect(shown()).toEqual(expected)
})

test('a seek that is given up while its pictures load shows nothing and holds nothing', async () => {
  const { effects, assets, shown } = setUp()
  const finish = assets.delay('slow.png')
  effects.beginSeekParticleTransaction()
  effects.recordSeekParticleShow('snow', 'slow.png', snow())
  const commit = effects.completeSeekParticleTransaction({ deferPopulation: false })
  // Opening a second transaction releases the pictures of the first. The waiting commit then finds
  // that its transaction is no longer the open one and stops.
  effects.beginSeekParticleTransaction()
  finish()
  await commit
  // The final true shows that the second transaction is still open: the stale commit must not
  // close it.
  expect([shown(), assets.unreleased(), effects.recordSeekParticleDestroy()]).toEqual([[], [], true])
})

test('after a seek that yields, the particles come in batches', async () => {
  const { effects, shown, frame } = setUp()
  effects.beginSeekParticleTransaction()
  effects.recordSeekParticleShow('snow', 'flake.png', snow(40))
  await effects.completeSeekParticleTransaction({ deferPopulation: true })
  frame(16)
  // The first frame brings 32 of the 40 particles, and the next one the remaining 8.
  expect(shown()).toEqual(['snow:32'])
  frame(16)
  expect(shown()).toEqual(['snow:40'])
})
