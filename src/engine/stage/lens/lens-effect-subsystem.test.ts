/*
 * These tests drive a LensEffectSubsystem through a real SnapshotBus and a hand-stepped ticker,
 * with small fake effects instead of the shipped ones. The setup function wires bus, ticker,
 * containers and subsystem together; a test then publishes camera values and reads which filters
 * hang on which container, and in what order. The fakes count their parameter writes, take over
 * the clock's time and note their destruction, which makes needless work and leftovers visible.
 * Tests that pass a promise for the code get their effects through the loader, the others have
 * them registered at once.
 */
import { attachFilter, filtersOf, hasContinuousFilter, replaceFilters } from '@engine/application/render/filter-list'
import { createDeferred } from '@engine/base/deferred'
import { DEFAULT_CAMERA } from '@engine/content/stage/camera'
import { ManualTicker } from '@engine/testing/fakes/manual-ticker'
import { muteConsole } from '@engine/testing/probes/console'
import type { CameraPatch, CameraTweenField } from '@engine/types/camera'
import type { LensEffectEntry } from '@engine/types/lens'
import { AlphaFilter, Container } from 'pixi.js'
import { expect, onTestFinished, test, vi } from 'vitest'
import { SnapshotBus } from '../direction/snapshot-bus'
import { type LensEffectOptions, LensEffectSubsystem } from './lens-effect-subsystem'

/**
 * Stands in for an effect's filter. The lens name identifies it in a container's filter list, and
 * the other fields record what the subsystem did to it.
 */
class NamedFilter extends AlphaFilter {
  strength = 0
  writes = 0
  /**
   * The -1 values cannot be mistaken for a running clock, so a filter that was never animated
   * stands out.
   */
  time = { seconds: -1, seed: -1 }
  isDestroyed = false

  constructor(readonly name: string) {
    super()
  }

  /**
   * Only notes the call, so that a test can search the made filters for one that was left behind.
   */
  override destroy(): void {
    this.isDestroyed = true
  }
}

/**
 * Filters of other classes in the list are passed over, so the expectations name only those made
 * by the tests.
 */
const named = (container: Container) => filtersOf(container).filter((filter) => filter instanceof NamedFilter)
const names = (container: Container) => named(container).map(({ name }) => name)

/**
 * With a promise in `late` the effects arrive through the loader after it settles. Without one
 * there is no loader and they are registered directly, so a published value shows its filters
 * synchronously.
 */
function setUp({ late, ...options }: Partial<LensEffectOptions> & { late?: Promise<void> } = {}) {
  const made: NamedFilter[] = []
  // The fields in `more` are spread last and can therefore add to or replace the defaults of a
  // fake effect.
  const effect = (id: string, field: CameraTweenField, more = {}): LensEffectEntry<NamedFilter> => ({
    id,
    isActive: (camera) => (camera[field] ?? 0) > 0,
    createFilter() {
      const filter = new NamedFilter(id)
      made.push(filter)
      return filter
    },
    applyParams(filter, camera) {
      filter.strength = camera[field] ?? 0
      filter.writes++
    },
    ...more,
  })
  const ripple: Partial<LensEffectEntry<NamedFilter>> = {
    // Copies the values into the filter's own object, so two filters have equal times only if both
    // were animated.
    animate: (filter, time) => void Object.assign(filter.time, time),
    speed: (camera) => camera.waterRippleSpeed,
  }
  // The order of this array is the chain order that the tests expect: vignette, blur, ripple, fog,
  // shatter.
  const entries = [
    effect('vignette', 'vignetteIntensity'),
    effect('blur', 'blurAmount'),
    effect('ripple', 'waterRippleIntensity', ripple),
    effect('fog', 'fogIntensity', { targets: ['scene'] }),
    effect('shatter', 'mirrorShatterIntensity', { coordinateSpace: 'object' }),
  ]
  const bus = new SnapshotBus()
  const ticker = new ManualTicker()
  const loadEffects = vi.fn(async () => {
    await late
    return entries
  })
  const lenses = new LensEffectSubsystem({
    bus,
    frames: (listener) => ticker.addBeforeRenderListener(listener),
    ...(late && { loadEffects }),
    ...options,
  })
  const [scene, front, back] = [new Container(), new Container(), new Container()]
  const sprites: Container[] = []
  // One resolver has no container and two return the same one. The scene must still get a single
  // filter per effect.
  lenses.registerTarget('scene', [() => scene, () => undefined, () => scene])
  lenses.registerTarget('characters', [() => back, () => front])
  // The resolver returns the live array, so a test changes the stage objects by editing it and
  // then refreshing.
  lenses.registerObjectTarget('scene', () => sprites)
  if (!late) for (const entry of entries) lenses.registerEffect(entry)
  lenses.initialize()
  // Each call publishes a new camera record with the earlier values kept, so a value stays set
  // until a test overwrites it.
  const set = (values: CameraPatch) => bus.publish({ camera: { ...bus.get().camera, ...values } })
  return { lenses, bus, ticker, scene, front, back, sprites, made, set, loadEffects }
}

test('effects follow the targets of the camera and their own, and leave nothing behind', () => {
  const { lenses, scene, front, back, made, set } = setUp()
  set({ vignetteIntensity: 1, fogIntensity: 1, targets: ['scene'] })
  expect([scene, back, front].map(names)).toEqual([['vignette', 'fog'], [], []])
  // The vignette moves to both character containers. Fog accepts only the scene, so it has no
  // container left and goes.
  set({ targets: ['characters'] })
  expect([scene, back, front].map(names)).toEqual([[], ['vignette'], ['vignette']])
  set({ vignetteIntensity: 0, blurAmount: 2 })
  expect(names(front)).toEqual(['blur'])

  // The camera published after the end must reach nobody, and every filter made before it must
  // have been destroyed.
  lenses.destroy()
  set({ vignetteIntensity: 1 })
  expect([scene, back, front].flatMap(names)).toEqual([])
  expect(made.filter(({ isDestroyed }) => !isDestroyed)).toEqual([])
})

test('own filters, lenses in chain order, masks: whoever comes first, and whoever replaces his filters', () => {
  const { scene, set, bus } = setUp()
  const own = new NamedFilter('own')
  attachFilter(scene, Object.assign(new NamedFilter('mask'), { isStageMaskFilter: true }))
  // Fog comes before blur and the vignette last, with an own filter attached in between. The list
  // must still follow the chain, with own filters in front and the mask at the end.
  set({ fogIntensity: 1 })
  set({ blurAmount: 1 })
  attachFilter(scene, own)
  set({ vignetteIntensity: 1 })
  expect(names(scene)).toEqual(['own', 'vignette', 'blur', 'fog', 'mask'])
  replaceFilters(scene, [own], [new NamedFilter('alpha'), own])
  expect(names(scene)).toEqual(['alpha', 'own', 'vignette', 'blur', 'fog', 'mask'])

  // Overwrites the whole list, which drops the lenses and the mask. The next snapshot puts the
  // lenses back although its camera is unchanged; the mask is not the subsystem's and stays away.
  scene.filters = [own]
  // Fog was active in three published cameras, blur in two and the vignette in one, which gives 3,
  // 2 and 1 writes. The own filter gets none.
  const writes = () => named(scene).map((filter) => filter.writes)
  bus.publish({ characters: [] })
  expect(names(scene)).toEqual(['own', 'vignette', 'blur', 'fog'])
  // The camera record is the same, so no parameter was written again.
  expect(writes()).toEqual([0, 1, 2, 3])
})

test('nested batches make only the filters of the end state, scoped ones included', () => {
  const { lenses, scene, made, set } = setUp()
  const figure = new Container()
  // A completion without a beginning must not count below zero, or the two beginnings after it
  // would be undone by a single completion.
  lenses.completeSeekPresentationBatch()
  lenses.beginSeekPresentationBatch()
  lenses.beginSeekPresentationBatch()
  set({ vignetteIntensity: 1, targets: ['scene'] })
  set({ vignetteIntensity: 0, blurAmount: 3 })
  lenses.applyScopedPatch('ann', 'characters', () => figure, { vignetteIntensity: 0.5 })
  lenses.completeSeekPresentationBatch()
  // One batch is still open, so no filter exists yet, but the scope's state can already be read.
  expect([made.length, lenses.getScopedState('ann').vignetteIntensity]).toEqual([0, 0.5])
  lenses.completeSeekPresentationBatch()
  // The stage's vignette came and went within the batch and was never made. Only the blur and the
  // figure's vignette are.
  expect([made.length, names(scene), names(figure)]).toEqual([2, ['blur'], ['vignette']])
})

test('a scope adds up its patches, follows its object and goes when it is cleared', () => {
  const { lenses, scene } = setUp()
  const [first, second] = [new Container(), new Container()]
  let figure = first
  // The scope covers only the characters, so its fog, which is limited to the scene, is mounted
  // nowhere.
  lenses.applyScopedPatch('ann', 'characters', () => figure, { blurAmount: 4, fogIntensity: 1 })
  lenses.applyScopedPatch('ann', 'characters', () => figure, { vignetteIntensity: 1 })
  expect([names(first), names(scene)]).toEqual([['vignette', 'blur'], []])
  // The destroyed container is passed over from now on, and the refresh resolves the figure again
  // and finds the second one.
  first.destroy()
  figure = second
  lenses.refreshObjectTargets()
  expect(named(second).map(({ strength }) => strength)).toEqual([1, 4])

  lenses.clearScopedEffects('bob')
  expect(names(second)).toHaveLength(2)
  lenses.clearScopedEffects('ann')
  expect([names(second), lenses.getScopedState('ann')]).toEqual([[], DEFAULT_CAMERA])
})

test('an effect in object space follows the stage objects', () => {
  const { lenses, scene, sprites, set } = setUp()
  const [wall, desk] = [new Container(), new Container()]
  sprites.push(wall)
  set({ mirrorShatterIntensity: 0.5 })
  expect([scene, wall].map(names)).toEqual([[], ['shatter']])
  sprites.splice(0, 1, desk)
  lenses.refreshObjectTargets()
  expect([names(wall), named(desk)[0]?.strength]).toEqual([[], 0.5])
})

test.each([
  [2, 2],
  [0, 1],
  [Number.NaN, 1],
])('a resolution of %s gives filters of %s', (resolution, expected) => {
  // Zero and NaN are no usable resolutions and fall back to 1.
  const { scene, set } = setUp({ resolveFilterResolution: () => resolution })
  set({ blurAmount: 1 })
  expect(named(scene)[0]?.resolution).toBe(expected)
})

test('all copies of an animated effect share time and seed, and the clock stops with the last', () => {
  const { scene, front, ticker, set } = setUp()
  set({ waterRippleIntensity: 1, waterRippleSpeed: 2, targets: ['scene'] })
  // At speed 2 the full 5066 ms would make about 10 seconds. The expected 0.3 shows that a long
  // frame counts only in part.
  for (const ms of [16, 50, 5000]) ticker.step(ms)
  set({ targets: ['scene', 'characters'], waterRippleSpeed: -1 })
  // This filter was made after the three steps, yet it starts at the time that the effect has
  // already reached.
  expect(named(front)[0]?.time.seconds).toBeCloseTo(0.3)
  const seed = named(scene)[0]?.time.seed
  // At speed -1 these 50 ms take 0.05 from 0.3, which leaves 0.25.
  ticker.step(50)
  expect(named(front)[0]?.time).toEqual(named(scene)[0]?.time)
  expect(named(front)[0]?.time).toEqual({ seconds: expect.closeTo(0.25), seed: expect.not.closeTo(seed ?? 0, 12) })
  expect([hasContinuousFilter(scene), ticker.getTicker().count]).toEqual([true, 1])

  set({ waterRippleIntensity: 0 })
  expect([hasContinuousFilter(scene), ticker.getTicker().count]).toEqual([false, 0])
})

test('the code is fetched for the first lens value only, and shows the state in which it arrives', async () => {
  const code = createDeferred()
  const { lenses, scene, made, set, loadEffects } = setUp({ late: code.promise })
  const figure = new Container()
  // None of these values may start the fetch: the camera's own movement and focus need no lens,
  // and a vignette of 0 shows nothing.
  set({ zoom: 2, offsetX: 10, focalDistance: 2, blurStrength: 3, vignetteIntensity: 0 })
  lenses.prepare({ zoom: 1 })
  expect([loadEffects.mock.calls.length, lenses.whenLoaded()]).toEqual([0, undefined])

  set({ vignetteIntensity: 1, targets: ['scene'] })
  // The vignette started the fetch but is gone before the code arrives, so no filter is made for
  // it on the stage.
  set({ vignetteIntensity: 0, blurAmount: 2 })
  lenses.applyScopedPatch('ann', 'characters', () => figure, { vignetteIntensity: 1 })
  code.resolve()
  await lenses.whenLoaded()
  expect([names(scene), names(figure), made.length]).toEqual([['blur'], ['vignette'], 2])
  expect(loadEffects).toHaveBeenCalledOnce()
})

test('code that arrives after the end mounts nothing', async () => {
  const ended = setUp({ late: Promise.resolve() })
  ended.set({ blurAmount: 1 })
  // The fetch is still running here, and its result must be dropped when it comes.
  ended.lenses.destroy()
  await ended.lenses.whenLoaded()
  expect(ended.made).toEqual([])
})

test('code that could not be fetched is fetched again for a later lens, but not with every frame of a move', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const errors = muteConsole('error')
  const { lenses, scene, set, loadEffects } = setUp({ late: Promise.resolve() })
  loadEffects.mockRejectedValueOnce(new Error('offline'))
  // Time stands still in this loop, so the second and third values fall within the retry delay and
  // cause neither a fetch nor a log entry.
  for (const blurAmount of [1, 2, 3]) {
    set({ blurAmount })
    await lenses.whenLoaded()
  }
  expect([loadEffects, errors].map(({ mock }) => mock.calls.length)).toEqual([1, 1])

  // 5000 ms is more than the delay of 3000, so the next lens value fetches again, this time with
  // success.
  vi.advanceTimersByTime(5000)
  set({ blurAmount: 4, targets: ['scene'] })
  await lenses.whenLoaded()
  expect(names(scene)).toEqual(['blur'])
})

test('a coming effect is drawn once where nobody sees it', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const drawn: string[] = []
  const { lenses, scene, made } = setUp({
    late: Promise.resolve(),
    drawUnseen: (root) => void drawn.push(...root.children.flatMap(names)),
  })
  lenses.prepare({ blurAmount: 2, fogIntensity: 1 })
  // Blur is queued a second time because nothing has been drawn yet. When its second turn comes it
  // is already known, so it is set up with the new value but not drawn again.
  lenses.prepare({ blurAmount: 5 })
  await vi.runAllTimersAsync()
  expect([drawn, names(scene)]).toEqual([['blur', 'fog'], []])
  expect(made.every(({ isDestroyed }) => isDestroyed)).toBe(true)
})
