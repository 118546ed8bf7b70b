/*
 * Runs layered portraits on fake assets and checks which pictures are drawn, where, and with what
 * alpha. Plain layer objects pass through the normaliser into a display, which the tests move on
 * by seconds or set to a time. `drawn` then walks the display's visible tree, so the checks see
 * the result on stage and not the runtime's own records. Other checks compare what is still leased
 * after a failure or after `destroy`.
 */
import { normalizeDifferentialPortrait } from '@engine/content/portrait/differential'
import { resolveDifferentialPortraitState } from '@engine/content/portrait/differential-state'
import { resolveExpressionDifferentialPortrait } from '@engine/content/portrait/expression-portrait'
import { FakeAssets } from '@engine/testing/fakes/fake-assets'
import { layeredCharacter } from '@engine/testing/fixtures/layered-character'
import type { DifferentialPortraitConfig } from '@engine/types/portrait'
import type { DifferentialPortraitHooks, LipSyncSample, PortraitDisplay } from '@engine/types/portrait-display'
import { type Container, Mesh, Sprite } from 'pixi.js'
import { expect, test } from 'vitest'
import { createDifferentialPortraitDisplay } from './differential-portrait-runtime'

/**
 * Each option's id doubles as its asset path, so the texture labels that `pictures` returns can be
 * compared with option ids. The first id is the default.
 */
const layer = (id: string, optionIds: string[], more = {}) => ({
  id,
  options: optionIds.map((optionId) => ({ id: optionId, assetPath: optionId })),
  defaultOptionId: optionIds[0],
  ...more,
})
const EYES = layer('eyes', ['open', 'shut'], { blink: { optionId: 'shut' } })
/**
 * The shape `i` names an option that does not exist, which lets a test see the fallback to `talk`.
 */
const MOUTH = layer('mouth', ['rest', 'talk', 'round'], {
  mouth: { optionId: 'talk', shapes: { o: 'round', i: 'gone' } },
})

/** Moves the whole picture right by half its width, in one second. */
const keyframe = (timeMs: number, x: number) => ({ timeMs, easing: 'linear', points: Array(4).fill({ x, y: 0 }) })
const DRIFT = {
  ...{ version: 1, width: 100, height: 100, columns: 2, rows: 2, rect: { x: 0, y: 0, width: 1, height: 1 } },
  ...{ durationMs: 1000, loop: false, keyframes: [keyframe(0, 0), keyframe(1000, 0.5)] },
}

/**
 * Goes through the normaliser so that left-out settings, such as the blink's interval, get their
 * defaults. A refused portrait throws here, before a test can fail for a less clear reason.
 */
function portraitOf(layers: object[], more = {}): DifferentialPortraitConfig {
  const portrait = normalizeDifferentialPortrait({ id: 'ann', width: 100, height: 100, layers, ...more })
  if (!portrait) throw new Error('Not a portrait')
  return portrait
}

const create = (portrait: DifferentialPortraitConfig, hooks?: DifferentialPortraitHooks, assets = new FakeAssets()) =>
  createDifferentialPortraitDisplay(portrait, assets.api, hooks)

/**
 * Lists the visible sprites and meshes in child order, bottom first. A hidden container cuts off
 * its whole branch, and of a part's sprite and mesh just the visible one is found.
 */
function drawn(object: Container): (Sprite | Mesh)[] {
  if (!object.visible) return []
  return object instanceof Sprite || object instanceof Mesh ? [object] : object.children.flatMap(drawn)
}
const pictures = ({ displayObject }: PortraitDisplay) => drawn(displayObject).map(({ texture }) => texture.label)

test('a portrait that only blinks changes twice a blink, at the end of each interval', async () => {
  const display = await create(portraitOf([EYES]))
  const changes: string[] = []
  // Steps of 10 ms. `update` takes seconds and returns whether the picture changed, so the list
  // holds the moments of change alone. The eyes shut at 4000 - 120 = 3880 ms and open at 4000; a
  // third blink would start at 11880, after the loop ends.
  for (let ms = 10; ms <= 10_000; ms += 10) if (display.update(0.01)) changes.push(`${ms} ${pictures(display)}`)
  expect(changes).toEqual(['3880 shut', '4000 open', '7880 shut', '8000 open'])
})

// Every case reports that the character speaks, so the sample alone decides. `null` keeps the
// mouth at rest, `speaking` flaps it by its interval, and a shaped sample holds one option through
// both intervals unless its openness is 0.
test.each<[LipSyncSample, string[]]>([
  [null, ['rest', 'rest']],
  ['speaking', ['rest', 'talk']],
  [{ openness: 1, shape: 'o' }, ['round', 'round']],
  [{ openness: 1, shape: 'i' }, ['talk', 'talk']],
  [{ openness: 0, shape: 'o' }, ['rest', 'rest']],
])('with the lip sync %j the mouth shows %j in two intervals', async (sample, expected) => {
  const display = await create(portraitOf([MOUTH]), { isSpeaking: () => true, lipSync: () => sample })
  const first = pictures(display)
  // 130 ms lands in the second interval, an odd one, in which a flapping mouth is open.
  display.update(0.13)
  expect([...first, ...pictures(display)]).toEqual(expected)
})

test('layers follow their rules, frames and motion; a hidden one neither blinks nor loads', async () => {
  const assets = new FakeAssets()
  const variables = { cold: false }
  const layers = [
    layer('outfit', ['dress', 'coat'], {
      variableRules: [{ variable: 'cold', operator: 'eq', value: true, optionId: 'coat' }],
      motion: { type: 'breathe', amplitude: 4, durationMs: 15_600 },
    }),
    { id: 'spark', defaultOptionId: 'a', options: [{ id: 'a', assetPath: 's0', frames: ['s0', 's1'], loop: false }] },
    { ...EYES, defaultOptionId: null },
    layer('hat', ['hat'], { visible: false }),
  ]
  const display = await create(portraitOf(layers), { getVariables: () => variables }, assets)
  expect(pictures(display)).toEqual(['dress', 's0'])
  variables.cold = true
  // 3900 ms serves three checks. It is a quarter of the 15600 ms breath, where the sine is 1 and
  // the offset the full 4 pixels. It lies in the blink from 3880 to 4000, which the eyes without a
  // selection must ignore. It is also past the end of the spark, which stays on its last frame.
  display.update(3.9)
  expect(pictures(display)).toEqual(['coat', 's1'])
  expect(drawn(display.displayObject)[0]?.y).toBeCloseTo(4)
  expect(display.getDifferentialState().selections.outfit).toBe('coat')
  // A layer that is not visible must not have its picture leased at all, while `destroy` has to
  // give back those that were.
  expect(assets.unreleased()).not.toContain('hat')
  display.destroy()
  expect(assets.unreleased()).toEqual([])
})

test('a persistent layer without a slot keeps the choice that it carried over', async () => {
  const base = layeredCharacter()
  const poses = base.differentialPortraitGroups?.map((pose) => ({
    ...pose,
    layers: [...pose.layers, layer('wound', ['none', 'plaster'], { persistent: true })],
  }))
  const character = { ...base, differentialPortraitGroups: poses }
  const calm = character.expressions[0] && resolveExpressionDifferentialPortrait(character, character.expressions[0])
  const first = calm && resolveDifferentialPortraitState(calm)
  // The layer's default is `none`, so `plaster` can come from nowhere but this earlier state.
  const hurt = first && { ...first, baseSelections: { ...first.baseSelections, wound: 'plaster' } }
  const next = calm && resolveDifferentialPortraitState(calm, hurt)
  expect(next && pictures(await create(next))).toContain('plaster')
})

// In the first case the faulty option is not the default one, since a portrait loads all options
// of its layers before it appears. In the second the rectangle ends at 60 + 50 = 110, beyond the
// sheet's edge.
test.each([
  [layer('body', ['fine', 'missing']), 'Differential portrait texture failed: missing'],
  [
    { id: 'body', options: [{ id: 'a', assetPath: 'sheet', sourceRect: { x: 60, y: 0, width: 50, height: 50 } }] },
    'source rectangle is out of bounds: sheet',
  ],
])('a portrait with a faulty picture fails and leaves nothing leased, case %#', async (faulty, message) => {
  const assets = new FakeAssets()
  assets.remove('missing')
  await expect(create(portraitOf([faulty]), {}, assets)).rejects.toThrow(message)
  // The good pictures were leased before the fault was found, so they have to be given back too.
  expect(assets.unreleased()).toEqual([])
})

test('parts in one place share a warped grid, a part mesh adds to it, and a finished warp draws nothing', async () => {
  const layers = [layer('body', ['body']), layer('coat', ['coat']), layer('hair', ['hair'])]
  const display = await create(portraitOf(layers, { meshAnimation: DRIFT, partMeshAnimations: { hair: DRIFT } }))
  // The second step runs past the 1000 ms of the drift, which does not loop, so it still moves the
  // parts to the end. The third finds nothing left to change.
  expect([display.update(0.4), display.update(9), display.update(1)]).toEqual([true, true, false])
  display.setPortraitAnimationTime(400)
  const grids = drawn(display.displayObject).map((part) => (part instanceof Mesh ? part.geometry : undefined))
  // The first position is the x of the grid's first corner. At 400 ms the drift is 0.4 * 0.5 * 100
  // = 20 pixels, and the hair adds its own 20 to the portrait's.
  expect(grids.map((grid) => Math.round(grid?.positions[0] ?? Number.NaN))).toEqual([20, 20, 40])
  // The same object, not just equal numbers: parts with one rectangle and no mesh of their own
  // borrow a single grid.
  expect(grids[0]).toBe(grids[1])

  // Puts the hair's own mesh at its end, 50 pixels, while the portrait's stays at 20, which makes
  // 70. The geometries collected above are changed in place, so they need not be collected again.
  display.setPortraitAnimationTime(400, false, 1000, 'hair')
  expect(grids.map((grid) => Math.round(grid?.positions[0] ?? Number.NaN))).toEqual([20, 20, 70])
  // Without the portrait's warp, the body and the coat go back to sprites. The hair still has a
  // mesh animation of its own.
  display.setPortraitMeshAnimation(undefined)
  expect(drawn(display.displayObject).map((part) => part instanceof Mesh)).toEqual([false, false, true])
})

type Display = Awaited<ReturnType<typeof create>>

// Each expected string gives texture label, x and global alpha for each drawn part, bottom first.
// A part that is isolated away is missing from it, whereas a dimmed one stays with a low alpha.
// The offset that is not a number leaves the valid one in force, and a place without width changes
// nothing.
test.each<[string, (display: Display) => void, string]>([
  ['focus', (display) => display.setDifferentialPartFocus('mouth'), 'open 0 0.2,rest 0 1'],
  [
    'highlight',
    (display) => display.setDifferentialPartView({ mode: 'highlight', layerIds: ['eyes'] }),
    'open 0 1,rest 0 0.18',
  ],
  ['isolate', (display) => display.setDifferentialPartView({ mode: 'isolate', layerIds: ['mouth'] }), 'rest 0 1'],
  ['offset', (display) => display.setDifferentialPartOffset('eyes', 7, Number.NaN), 'open 7 1,rest 0 1'],
  [
    'place',
    (display) => display.setDifferentialPartRect('mouth', { x: 9, y: 0, width: 5, height: 5 }),
    'open 0 1,rest 9 1',
  ],
  [
    'empty place',
    (display) => display.setDifferentialPartRect('mouth', { x: 9, y: 0, width: 0, height: 5 }),
    'open 0 1,rest 0 1',
  ],
  ['speech', (display) => [display.setPortraitAnimationTime(3970), display.setSpeaking(true)], 'shut 0 1,talk 0 1'],
  ['reset', (display) => [display.update(3.9), display.resetDifferentialPose()], 'open 0 1,rest 0 1'],
])('the preview operation "%s" redraws at once', async (_, operate, expected) => {
  const display = await create(portraitOf([EYES, MOUTH]))
  // No `update` follows, so the operation itself has to redraw the parts.
  operate(display)
  const parts = drawn(display.displayObject).map((part) => `${part.texture.label} ${part.x} ${part.getGlobalAlpha()}`)
  expect(parts.join()).toBe(expected)
})
