/*
 * Plays small scripts through the real scripting runtime and checks which pictures are loaded,
 * shown and kept in the window, and in what order. The assets server is a fake whose loads stay
 * pending until the test finishes them. Loads, shown pictures and the loading screen write to one
 * trace, which `after` empties once the fake clock has advanced, so an expectation lists only what
 * happened since the previous call. The windows sent to the assets server are recorded apart from
 * that trace.
 */
import { QEVVariableSystem } from '@engine/application/variable/variable-system'
import { fake } from '@engine/testing/fakes/fake'
import { muteConsole } from '@engine/testing/probes/console'
import { createTestEngine } from '@engine/testing/test-engine'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { type OPNode, OPType } from '@engine/types/operation'
import type { AuthoredLoadingStrategy } from '@engine/types/scripting'
import { RESOURCE_LOADING_PERCENTAGE_VARIABLE } from '@engine/types/variables'
import { Texture, TextureSource } from 'pixi.js'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { OPIf } from '../operations/control/if'
import { OPExecuteClosure } from '../operations/execute-closure'
import { OPLoadingStrategy } from '../operations/flow/loading-strategy'
import { OPNodeBase } from '../operations/node-base'
import { QEVScriptingSystem } from '../runtime/scripting-system'
import { normalizeLoadingStrategy } from './loading-strategy'
import { ResourcePreloader } from './resource-preloader'

beforeEach(() => void vi.useFakeTimers())
// Without the unstubbing, the Android user agent of one test would also decide the memory limits
// of the tests after it.
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const strategy = (authored: AuthoredLoadingStrategy) => new OPLoadingStrategy(normalizeLoadingStrategy(authored))

/** The real runtime over pictures that load when the test says so. */
function createPlayer() {
  const trace: string[] = []
  // Settles a pending load by its URI: an error rejects it, anything else resolves it.
  const loading = new Map<string, (error?: Error, texture?: Texture) => void>()
  const windows: (readonly string[])[] = []
  const toTexture = (uri: string) =>
    new Promise<Texture>((resolve, reject) => {
      trace.push(`load ${uri}`)
      // A plain finish yields `Texture.EMPTY`, which the preloader leaves out of its size
      // estimate. Only `finishAll` passes textures with a size, so only there does the measured
      // capacity change.
      loading.set(uri, (error, texture = Texture.EMPTY) => (error ? reject(error) : resolve(texture)))
    })
  const { engine } = createTestEngine({
    config: { autoShowSeekLoadingMask: false },
    parts: {
      ScriptingSystem: (engine) => new QEVScriptingSystem(engine, (state) => new ResourcePreloader(state)),
      VariableSystem: (engine) => new QEVVariableSystem(engine),
      AssetsServerSystem: () =>
        fake({
          toTexture,
          // Runs each fetch at once, so a limit on simultaneous loads seen in these tests is the
          // preloader's own.
          fetchAhead: (fetch) => fetch(),
          updateTexturePreloadWindow: (uris) => void windows.push(uris),
        }),
      systemSlotHost: () =>
        fake({ invoke: async () => void trace.push('screen up'), close: async () => void trace.push('screen down') }),
    },
  })

  class Picture extends OPNodeBase<{ uri: string }> {
    run(engine: QEVEngine) {
      trace.push(`show ${this.data.uri}`)
      // The script stays on the picture until the test calls `runtime.continue()`.
      return engine.pause()
    }

    override getPreloadURIs() {
      return [this.data.uri]
    }
  }

  // Even with 0 ms this lets pending promises run. `splice(0)` hands over the entries and empties
  // the trace in one step.
  const after = async (ms = 0) => {
    await vi.advanceTimersByTimeAsync(ms)
    return trace.splice(0)
  }
  return {
    runtime: engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem),
    windows,
    after,
    pictures: (...uris: string[]) => uris.map((uri) => new Picture(OPType.OP_ChangeScene, { uri })),
    percentage: () =>
      engine.getSubSystem(QEVEngineSubSystem.VariableSystem).getValue(RESOURCE_LOADING_PERCENTAGE_VARIABLE),
    finish(uri: string, error?: Error) {
      loading.get(uri)?.(error)
      return after()
    },
    /** Lets the pictures arrive, and those for which they make way. Returns how many there were. */
    async finishAll(sidePx: number) {
      const source = new TextureSource({ width: sidePx, height: sidePx })
      const started = new Set<string>()
      // A map's iterator also visits keys added during the loop, so loads that start because an
      // earlier one finished are settled in the same pass.
      for (const [uri, finish] of loading) {
        started.add(uri)
        finish(undefined, new Texture({ source }))
        await after()
      }
      // The next call must count only loads that begin after this one.
      loading.clear()
      return started.size
    },
  }
}

const numbered = (count: number) => Array.from({ length: count }, (_, index) => `picture ${index}`)

test('without a strategy two pictures load at a time, up to the first strategy node', async () => {
  const { runtime, pictures, after, finish } = createPlayer()
  runtime.addOPNode([...pictures('a', 'a', 'b', 'c', 'd'), strategy({}), ...pictures('e')])
  void runtime.run()
  // The repeated `a` is asked for once, and the second place goes to `b`.
  expect(await after()).toEqual(['load a', 'load b', 'show a'])
  expect(await finish('b')).toEqual(['load c'])
  expect(await finish('a')).toEqual(['load d'])
  // `d` is still loading and `e` lies behind the strategy node, so the free place finds nothing to
  // do.
  expect(await finish('c')).toEqual([])
})

test('a story whose pictures all fit into memory is loaded whole, of a longer one only what comes next', async () => {
  const load = async (count: number, sidePx: number) => {
    const { runtime, pictures, after, finishAll } = createPlayer()
    runtime.addOPNode(pictures(...numbered(count)))
    void runtime.run()
    await after()
    const atStart = await finishAll(sidePx)
    // Moves on by one picture, so the second count shows what a single step adds to the window.
    await runtime.continue()
    await after()
    return [atStart, await finishAll(sidePx)]
  }
  // The small pictures measured so far leave room for all 200, so the rest follows the window and
  // the step finds nothing left to load.
  expect(await load(200, 400)).toEqual([200, 0])
  // The story no longer fits, so only the window of 16 is loaded. After one step it covers
  // pictures 1 to 16, of which only picture 16 is new.
  expect(await load(200, 1400)).toEqual([16, 1])
  // The first finished picture already raises the size estimate, and the reach drops to its
  // minimum of four: pictures 0 to 3, then picture 4 after the step.
  expect(await load(200, 4000)).toEqual([4, 1])
})

test('from a called fragment the view goes on to what follows the call', async () => {
  const { runtime, pictures, windows, after } = createPlayer()
  const fragment = pictures('b', 'c')
  const call = new OPExecuteClosure({ closure: () => runtime.callFragment('fragment', fragment) })
  runtime.addOPNode([...pictures('a'), call, ...pictures('d')])
  void runtime.run()
  await after()
  await runtime.continue()
  await after()
  // The fragment itself supplies `b` and `c`; `d` comes from the main list, behind the node that
  // made the call.
  expect(windows.at(-1)).toEqual(['b', 'c', 'd'])
})

test('from the arm of a condition the view goes on to what follows the condition', async () => {
  const { runtime, pictures, windows, after } = createPlayer()
  const inner = new OPIf({ id: 'inner', condition: () => true, trueStatment: pictures('c') })
  const outer = new OPIf({
    id: 'outer',
    condition: () => true,
    trueStatment: [...pictures('b'), inner, ...pictures('d')],
  })
  runtime.addOPNode([...pictures('a'), outer, ...pictures('e')])
  void runtime.run()
  await after()
  const atEachPicture: string[] = []
  for (let step = 0; step < 4; step++) {
    await runtime.continue()
    await after()
    atEachPicture.push(windows.at(-1)?.join('') ?? '')
  }
  // At `b` the inner arm is not entered, so `c` is absent while `d` and `e` are in view. Once play
  // is inside that arm, the view starts at `c` and goes on through both outer lists.
  expect(atEachPicture).toEqual(['bde', 'cde', 'de', 'e'])
})

test('on Android one picture loads at a time, in a window that follows the cursor', async () => {
  // Must be in place before the script runs, because the preloader asks about texture memory each
  // time it looks ahead.
  vi.stubGlobal('navigator', { userAgent: 'Linux; Android 14' })
  const warn = muteConsole('warn')
  const { runtime, pictures, windows, after, finish } = createPlayer()
  runtime.addOPNode(pictures('a', 'a', 'b', 'c'))
  void runtime.run()
  expect(await after()).toEqual(['load a', 'show a'])
  expect(await finish('a')).toEqual(['load b'])
  // A failed picture gives up its place like a loaded one, so `c` can start.
  expect(await finish('b', new Error('broken'))).toEqual(['load c'])
  expect(await finish('c')).toEqual([])
  expect(warn).toHaveBeenCalledOnce()

  // No load appears in either step: `a` is loaded, and the broken `b` counts as completed while it
  // stays in the window.
  for (const shown of ['show a', 'show b']) {
    await runtime.continue()
    expect(await after()).toEqual([shown])
  }
  runtime.stop()
  // The second `a` leaves the window as it was, so nothing is sent for it. The stop sends the
  // empty window.
  expect(windows.map((uris) => uris.join(''))).toEqual(['abc', 'bc', ''])
})

test('the window moves into a called fragment and back out of it', async () => {
  vi.stubGlobal('navigator', { userAgent: 'Android' })
  const { runtime, pictures, windows, after } = createPlayer()
  const call = (id: string, nodes: OPNode[]) => new OPExecuteClosure({ closure: () => runtime.callFragment(id, nodes) })
  runtime.addOPNode([call('outer', [call('inner', pictures('a', 'b')), ...pictures('c')]), ...pictures('d')])
  void runtime.run()
  await after()
  // Entering each list may send a window of its own; only the latest one belongs to the picture
  // now on screen.
  const atEachPicture = [windows.at(-1)]
  for (let step = 0; step < 3; step++) {
    await runtime.continue()
    await after()
    atEachPicture.push(windows.at(-1))
  }
  // With little memory the window ends with the list being played, so `c` and `d` come into view
  // only when play returns to their lists.
  expect(atEachPicture).toEqual([['a', 'b'], ['b'], ['c'], ['d']])
})

test('a waiting strategy shows its screen only for a long wait, and goes on past a broken file', async () => {
  const warn = muteConsole('warn')
  const { runtime, pictures, after, finish, percentage } = createPlayer()
  runtime.addOPNode([strategy({ execution: 'wait', lookahead: 2, delayMs: 100 }), ...pictures('a', 'b', 'c')])
  void runtime.run()
  // One millisecond short of `delayMs`, the files are loading but the screen is not up.
  expect(await after(99)).toEqual(['load a', 'load b'])
  expect(await after(1)).toEqual(['screen up'])
  expect(await finish('b', new Error('broken'))).toEqual([])
  // The broken file counts as done, which makes one of two. `a` still holds the script.
  expect(percentage()).toBe(50)
  expect(await finish('a')).toEqual(['screen down', 'show a'])
  expect(warn).toHaveBeenCalledExactlyOnceWith('[Loading] 后台预加载失败', new Error('broken'))

  await runtime.continue()
  // The view is now `b` and `c`, but `b` is not requested again. This wait stays below 100 ms, so
  // no screen appears.
  expect(await after(50)).toEqual(['load c'])
  expect(await finish('c')).toEqual(['show b'])
  // Had the timer of the finished wait survived, the screen would come up here.
  expect(await after(1000)).toEqual([])
})

test('a stopped story loads no further picture', async () => {
  const { runtime, pictures, after, finish } = createPlayer()
  runtime.addOPNode(pictures('a', 'b', 'c'))
  const running = runtime.run()
  await after()
  // All three loads are finished and gone from the trace before the stop. The stop forgets what
  // was completed, so looking ahead once more would request them again.
  for (const uri of ['a', 'b', 'c']) await finish(uri)
  runtime.stop()
  await running
  expect(await after()).toEqual([])
})

test('a background strategy never holds the script', async () => {
  const { runtime, pictures, after } = createPlayer()
  runtime.addOPNode([strategy({ mode: 'manual', resources: [{ kind: 'texture', uri: 'z' }] }), ...pictures('a')])
  void runtime.run()
  // `z` never finishes, yet `a` is shown. In manual mode only the listed resources are loaded, so
  // there is no load of `a`.
  expect(await after()).toEqual(['load z', 'show a'])
})

test('a stop ends the wait without an error', async () => {
  const error = muteConsole('error')
  const { runtime, pictures, after } = createPlayer()
  runtime.addOPNode([strategy({ execution: 'wait' }), ...pictures('a')])
  const running = runtime.run()
  await after()
  runtime.stop()
  // Resolves only if the aborted wait does not surface as a rejection of the run.
  await running
  // Well past the default delay of 2000 ms, neither the loading screen nor the picture may appear.
  expect(await after(5000)).toEqual([])
  expect(error).not.toHaveBeenCalled()
})
