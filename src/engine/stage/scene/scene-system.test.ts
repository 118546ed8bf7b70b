/*
 * Checks which pictures stand on the Scene layer, and in what order, after scene operations in
 * play and during a seek. setUp joins the scene system, layer and director with fake assets and a
 * bare container, and returns probes for what is listed, drawn, warned about or still held. Tests
 * of a running transition start the change without awaiting it, wait for transitionRuns,
 * interfere, and then settle the tweens together with the change. Seek tests open a transaction,
 * queue deferred operations and flush them.
 */
import { QEVSceneLayer } from '@engine/application/render/scene-layer'
import { yieldToEventLoop } from '@engine/base/signals'
import { OPChangeScene } from '@engine/scripting/operations/stage/change-scene'
import { fake } from '@engine/testing/fakes/fake'
import { muteConsole } from '@engine/testing/probes/console'
import { createTestEngine } from '@engine/testing/test-engine'
import { QEVEngineSubSystem } from '@engine/types/engine'
import type { SceneData } from '@engine/types/scene'
import type { CustomSlotSystemApi } from '@engine/types/slots'
import { Container, Sprite } from 'pixi.js'
import { describe, expect, test, vi } from 'vitest'
import { StageRenderSubsystem } from '../direction/projection/stage-render-subsystem'
import { StageDirector } from '../direction/stage-director'
import { QEVSceneSystem } from './scene-system'

/**
 * In a seek, operations given this change the list of scenes while the sprites wait for
 * flushPendingSeekScenes.
 */
const DEFERRED = { deferMaterialization: true }

/** Each layer is named after its picture. */
function scene(sceneId: string, uris: string[], rest: Partial<SceneData> = {}): SceneData {
  // Scenes cut by default, and rest can override that. Since the id is the URI, a picture named in
  // two versions of one scene is a recurring layer.
  return { sceneId, layers: uris.map((uri) => ({ id: uri, uri })), animated: false, ...rest }
}

function texturesBelow(object: Container): (string | undefined)[] {
  return object instanceof Sprite ? [object.texture.label] : object.children.flatMap(texturesBelow)
}

async function setUp(slots: Partial<CustomSlotSystemApi> = {}) {
  const { engine, assets, scripting } = createTestEngine({
    parts: {
      Scene: (engine) => new QEVSceneLayer(engine),
      SceneSystem: (engine) => new QEVSceneSystem(engine),
      StageDirector: () => new StageDirector(),
      stageRender: (engine) => new StageRenderSubsystem(engine),
      // slots comes last, so a test can take over the answer about the built-in defaults.
      CustomSlotSystem: () => fake({ isSlotUsingBuiltInDefaults: () => true, ...slots }),
    },
  })
  await engine.initSubSystems()
  const layer = engine.getRenderLayer('Scene')
  const container = new Container()
  // SceneChange takes its container from this method, so the mock has to be in place before the
  // first scene operation.
  vi.spyOn(layer, 'getOffscreenContainer').mockReturnValue(container)
  const scenes = engine.getSubSystem(QEVEngineSubSystem.SceneSystem)
  // The lookup is typed by an interface; this check narrows it to the class whose methods the
  // tests call.
  if (!(scenes instanceof QEVSceneSystem)) throw new Error('Not the real scene system.')
  const warn = muteConsole('warn')
  return {
    engine,
    assets,
    scripting,
    layer,
    scenes,
    director: engine.getSubSystem(QEVEngineSubSystem.StageDirector),
    // Only the first argument of each warning is kept, so an error passed along with it is not
    // compared.
    warnings: () => warn.mock.calls.map(([message]) => message),
    /** Bottom first. Anything that is no sprite shows under its label. */
    pictures: () => container.children.map(({ label }) => layer.getSprite(label)?.texture.label ?? label),
    /** Also the pictures of sprites that the layer no longer lists. */
    drawn: () => texturesBelow(container),
    // A change loads its pictures before it starts a tween. Interfering without this wait would
    // hit the loading instead of the transition.
    transitionRuns: () => expect.poll(() => engine.sceneTweenGroup.isEmpty, { interval: 1 }).toBe(false),
  }
}

describe('in play', () => {
  test.each(['cut', 'cover', 'fade-to-black', 'fade-to-white', 'slide'] as const)(
    'a scene changed to its own id by %s leaves no old picture',
    async (transition_mode) => {
      const { engine, scenes, director, assets, pictures } = await setUp()
      await new OPChangeScene(scene('main', ['sky', 'town'])).run(engine)
      const change = new OPChangeScene(scene('main', ['sky', 'sea'], { animated: true, transition_mode })).run(engine)
      // The operation needs a moment to reach the queue. Settling earlier could find nothing to
      // finish and leave the transition to run its full time. A cut may be over by the first look,
      // hence the second condition.
      await expect
        .poll(() => scenes.hasPendingSceneOperations() || pictures().includes('sea'), { interval: 1 })
        .toBe(true)
      // The two are awaited together because settling is what lets the change finish early.
      await Promise.all([scenes.settleSceneTransitions(), change])
      expect(pictures()).toEqual(['sky', 'sea'])
      expect(director.getSnapshot().scene.leavingLayers).toEqual([])
      expect(assets.unreleased()).toEqual([])
    },
  )

  test.each(['cut', 'cover', 'fade-to-black', 'wipe'] as const)(
    'layers that recur in a %s to the same id stand in their new order, as after a load',
    async (transition_mode) => {
      const { scenes, pictures } = await setUp()
      await scenes.changeScene(scene('main', ['sky', 'town', 'tree']))
      // 'tree' and 'town' recur with their order reversed, between two newcomers. Sprites that
      // merely kept their old places would come out in the wrong order.
      const layers = ['sea', 'tree', 'town', 'rain']
      const change = scenes.changeScene(scene('main', layers, { animated: true, transition_mode }))
      await Promise.all([scenes.settleSceneTransitions(), change])
      expect(pictures()).toEqual(layers)
    },
  )

  test.each([
    ['is gone', undefined, undefined],
    ['leaves its successor of the same id alone', scene('main', ['sea']), 'main'],
  ])('a scene that was removed %s in the snapshot', async (_, next, expected) => {
    const { engine, scenes, director } = await setUp()
    await new OPChangeScene(scene('main', ['sky'])).run(engine)
    const removal = scenes.destroyScene({ sceneId: 'main' }, false)
    // Started before the removal is awaited, so both deal with 'main' at the same time. The end of
    // the removal must not clear the director's entry for the newer scene.
    if (next) void new OPChangeScene(next).run(engine)
    await removal
    expect(director.getSnapshot().scene.id).toBe(expected)
  })

  test('a layer that recurs stays beneath a reveal until that ends', async () => {
    const { scenes, pictures, drawn, transitionRuns } = await setUp()
    await scenes.changeScene({ sceneId: 'main', layers: [{ id: 'sky', uri: 'day' }], animated: false })
    const night = { sceneId: 'main', layers: [{ id: 'sky', uri: 'night' }], animated: true }
    const change = scenes.changeScene({ ...night, transition_mode: 'wipe' })
    await transitionRuns()
    // 'day' has lost its id to 'night' and is no longer listed by the layer, so it is looked for
    // with drawn.
    expect(drawn()).toEqual(expect.arrayContaining(['day', 'night']))
    await Promise.all([scenes.settleSceneTransitions(), change])
    expect(pictures()).toEqual(['night'])
  })

  test('a download that ends with the engine is no missing picture', async () => {
    const { engine, scenes, assets, warnings } = await setUp()
    const arrive = assets.delay('slow')
    const added = scenes.addScene(scene('a', ['slow']))
    // Gives the queued operation a turn before the engine goes.
    await Promise.resolve()
    engine.destroy()
    // The file is removed before the delayed download ends, so it ends as a failure. The
    // controller sees the destroyed engine first and returns without a warning.
    assets.remove('slow')
    arrive()
    await added
    expect(warnings()).toEqual([])
  })

  test('operations keep their order, however long a picture takes and whichever of them fails', async () => {
    const { scenes, assets, pictures } = await setUp()
    const arrive = assets.delay('slow')
    assets.remove('lost')
    // All three are queued before the slow picture arrives. allSettled keeps the failure of the
    // second from hiding the outcome of the third.
    const outcomes = Promise.allSettled([
      scenes.changeScene(scene('a', ['slow'])),
      scenes.addScene(scene('b', ['fine', 'lost'])),
      scenes.addScene(scene('c', ['fast'])),
    ])
    arrive()
    expect((await outcomes)[1]).toMatchObject({ reason: { message: '[QEVSceneController] 场景纹理加载失败: lost' } })
    // 'fine' could be loaded, yet does not show: an added scene needs all its pictures, and the
    // load fails before any sprite is made.
    expect(pictures()).toEqual(['slow', 'fast'])
    expect([...scenes.getSceneList().keys()]).toEqual(['a', 'c'])
    expect(scenes.hasPendingSceneOperations()).toBe(false)
    expect(assets.unreleased()).toEqual([])
  })

  test('a change goes on without the pictures that are missing', async () => {
    const { scenes, assets, pictures, warnings } = await setUp()
    await scenes.changeScene(scene('a', ['old']))
    assets.remove('lost')
    assets.remove('rule')
    const rule = { animated: true, transition_mode: 'rule', transition_duration: 0 } as const
    // The blanks around the rule's URI are trimmed, which is why the warning names 'rule' without
    // them.
    await scenes.changeScene(scene('b', ['sky', 'lost'], { ...rule, transition_options: { rule_uri: ' rule ' } }))
    expect(pictures()).toEqual(['sky'])
    // Layer pictures are requested before the rule picture, and the warnings follow that order.
    // Unlike addScene in play, changeScene only warns.
    expect(warnings()).toEqual(['lost', 'rule'].map((uri) => `[QEVSceneController] 场景纹理加载失败: ${uri}`))
  })

  test('a change none of whose pictures loads leaves the standing scene', async () => {
    const { scenes, assets, pictures } = await setUp()
    await scenes.changeScene(scene('a', ['old']))
    assets.remove('lost')
    await scenes.changeScene(scene('b', ['lost']))
    expect(pictures()).toEqual(['old'])
    // The refused scene must not enter the list either, or list and stage would disagree.
    expect([...scenes.getSceneList().keys()]).toEqual(['a'])
  })

  test('a record can be shown again after its scene was destroyed', async () => {
    const { scenes, pictures } = await setUp()
    const record = { layers: [{ uri: 'sky' }], animated: false }
    await scenes.addScene(record)
    // Neither the record nor this call names a scene, so both must fall back to the same id for
    // the sprite to go.
    await scenes.destroyScene({}, false)
    expect(pictures()).toEqual([])
    expect(() => scenes.getSpritesListForScene('qev_scene_main')).toThrow('Scene qev_scene_main not found')
    await scenes.addScene(record)
    expect(pictures()).toEqual(['sky'])
  })

  // Both calls reject, but the change fails with the first rejection. The old sprites are still
  // standing then, because they are removed only after their animations, and the rollback takes
  // 'sea' away.
  test('a restyled transition runs for each old sprite, and its failure takes the new scene back', async () => {
    const useSlot = vi.fn().mockRejectedValue(new Error('broken hook'))
    const { scenes, pictures } = await setUp({ isSlotUsingBuiltInDefaults: () => false, useSlot })
    await scenes.changeScene(scene('a', ['sky', 'town']))
    const change = scenes.changeScene(scene('b', ['sea'], { animated: true, transition_duration: 80 }))
    await expect(change).rejects.toThrow('broken hook')
    const leave = ['ChangeSceneTransition', expect.objectContaining({ type: 'leave', durationOverride: 80 })]
    // Two equal calls, one for each of 'sky' and 'town', each given the scene's duration of 80.
    expect(useSlot.mock.calls).toEqual([leave, leave])
    expect(pictures()).toEqual(['sky', 'town'])
    expect([...scenes.getSceneList().keys()]).toEqual(['a'])
  })

  test('a fade fails with a render fault and puts the old scene back', async () => {
    const { engine, scenes, layer, pictures, transitionRuns } = await setUp()
    const onRenderFault = vi.spyOn(layer, 'onRenderFault')
    await scenes.changeScene(scene('a', ['sky', 'town']))
    const change = scenes.changeScene(scene('b', ['sea'], { animated: true }))
    await transitionRuns()
    // The spy lets the subscription through and records its callback. That is registered only when
    // the fade begins, hence the wait above.
    onRenderFault.mock.lastCall?.[0](new Error('driver'))
    await expect(change).rejects.toThrow('driver')
    expect(pictures()).toEqual(['sky', 'town'])
    // The aborted fade must not leave its tween behind in the group.
    expect(engine.sceneTweenGroup.isEmpty).toBe(true)
  })

  test('a fade ends quietly with the engine', async () => {
    const { engine, scenes, assets, transitionRuns } = await setUp()
    await scenes.changeScene(scene('a', ['sky']))
    const change = scenes.changeScene(scene('b', ['sea'], { animated: true }))
    await transitionRuns()
    // Destroying the engine aborts the fade by the same signal as a render fault, but records no
    // fault, so the change resolves instead of rejecting.
    engine.destroy()
    await change
    expect(assets.unreleased()).toEqual([])
  })

  test.each(['cover', 'wipe'] as const)('sprites cleared during a %s stay away', async (transition_mode) => {
    const { scenes, layer, pictures, transitionRuns } = await setUp()
    await scenes.changeScene(scene('a', ['sky']))
    const change = scenes.changeScene(scene('b', ['sea'], { animated: true, transition_mode }))
    await transitionRuns()
    // In both modes the new sprite is already on the layer at this point, so it is cleared along
    // with the old one. The rest of the transition has to cope with sprites that are gone, and
    // must not put them back.
    layer.clearAllSprites()
    await Promise.all([scenes.settleSceneTransitions(), change])
    expect(pictures()).toEqual([])
  })
})

describe('in a seek', () => {
  test('only the end result is loaded and built, and an untouched scene keeps its sprites', async () => {
    const { scenes, assets, director, pictures } = await setUp()
    for (const id of ['kept', 'gone']) await scenes.addScene(scene(id, [id]))
    const kept = scenes.getSpritesListForScene('kept')
    expect(scenes.getStorySceneId()).toBe('gone')

    // 'a' is added twice, so its 'passing' picture is never needed. Adding it again also moves it
    // behind 'b', which is why 'town' comes before 'sea' below.
    scenes.beginSeekSceneTransaction()
    await scenes.addScene(scene('a', ['passing']), DEFERRED)
    await scenes.addScene(scene('b', ['town']), DEFERRED)
    await scenes.addScene(scene('a', ['sea']), DEFERRED)
    await scenes.destroyScene({ sceneId: 'gone' }, false, DEFERRED)
    expect(scenes.getStorySceneId()).toBe('a')
    await scenes.preflightPendingSeekSceneTextures()
    // The preflight holds just the two pictures of the end result and leaves the stage as it was;
    // the flush then uses them and lets go.
    expect(assets.unreleased()).toEqual(['town', 'sea'])
    expect(pictures()).toEqual(['kept', 'gone'])

    await scenes.flushPendingSeekScenes()
    scenes.completeSeekSceneTransaction()
    expect(pictures()).toEqual(['kept', 'town', 'sea'])
    // Compares the sprite object itself: an equal but rebuilt sprite would fail.
    expect(scenes.getSpritesListForScene('kept')[0]).toBe(kept[0])
    expect(director.getSnapshot().scene).toMatchObject({ id: 'a', layers: [{ assetPath: 'sea' }], leavingLayers: [] })
    expect(assets.unreleased()).toEqual([])
  })

  test('destroying everything leaves the director without a scene', async () => {
    const { engine, scenes, director, pictures } = await setUp()
    await new OPChangeScene(scene('a', ['sky'])).run(engine)
    scenes.beginSeekSceneTransaction()
    await scenes.destroyAllScenes(DEFERRED)
    // The list answers at once, while the sprites and the director's snapshot follow with the
    // flush.
    expect(scenes.getStorySceneId()).toBeUndefined()
    await scenes.flushPendingSeekScenes()
    expect(pictures()).toEqual([])
    expect(director.getSnapshot().scene).toEqual({ layers: [], leavingLayers: [] })
  })

  test('once sprites were needed, additions are drawn at once until the next change of scene', async () => {
    const { scenes, layer, director, pictures } = await setUp()
    scenes.beginSeekSceneTransaction()
    await scenes.changeScene(scene('a', ['sky']), DEFERRED)
    // Builds the sprites in the middle of the seek. From here addScene draws at once in spite of
    // DEFERRED, until a changeScene starts deferring again.
    await scenes.flushPendingSeekScenes({ continueWithMaterializedScenes: true })
    await scenes.addScene(scene('a', ['town']), DEFERRED)
    expect(director.getSnapshot().scene.layers).toMatchObject([{ id: 'town' }])
    await scenes.changeScene(scene('b', ['sea']), DEFERRED)
    // 'sea' is only queued at this point, so the picture drawn before it still stands.
    expect(pictures()).toEqual(['town'])

    await scenes.flushPendingSeekScenes()
    const upload = vi.spyOn(layer, 'prepareTextures')
    await scenes.prepareFinalSeekSceneTextures()
    await scenes.prepareFinalSeekSceneTextures()
    // The brackets are calls, arguments and textures: one call, one argument, one texture. The
    // second prepareFinalSeekSceneTextures must therefore upload nothing.
    expect(upload.mock.calls).toMatchObject([[[{ label: 'sea' }]]])
    expect(pictures()).toEqual(['sea'])
  })

  test('running and queued transitions are finished before the replay begins', async () => {
    const { scenes, pictures, transitionRuns } = await setUp()
    // At a minute for each transition, the test would time out if the seek waited for them to
    // play.
    const slow = { animated: true, transition_duration: 60_000 }
    void scenes.changeScene(scene('a', ['sky'], { ...slow, transition_mode: 'fade-to-black' }))
    void scenes.changeScene(scene('b', ['town'], slow))
    await transitionRuns()
    scenes.beginSeekSceneTransaction()
    await scenes.addScene(scene('c', ['sea']), DEFERRED)
    // A plain undefined instead of a promise: by now the earlier transitions are finished and
    // nothing is left to wait for.
    expect(scenes.waitForSeekSceneReady()).toBeUndefined()
    await scenes.flushPendingSeekScenes()
    // The queued change to 'b' still took effect and replaced 'sky'; 'sea' was added beside it.
    expect(pictures()).toEqual(['town', 'sea'])
  })

  test.each(['changeScene', 'addScene'] as const)(
    'a load does not wait for the download of a %s in the game that it replaces',
    async (change) => {
      const { scripting, scenes, assets, pictures, warnings } = await setUp()
      await scenes.changeScene(scene('a', ['sky']))
      const arrive = assets.delay('slow')
      const changing = scenes[change](scene('b', ['fast', 'slow']))
      // Something being held shows that the loading has begun, so the abort below interrupts a
      // download and not just a waiting operation.
      await expect.poll(() => assets.unreleased(), { interval: 1 }).not.toEqual([])
      scripting.abortRun()
      scenes.beginSeekSceneTransaction()
      // Both have to finish before arrive is called; a load that waited for the download would
      // hang here.
      await Promise.all([changing, scenes.waitForSeekSceneReady()])
      arrive()
      // Gives the late download a turn to do whatever it still does, so a hold or warning that
      // came of it would be seen.
      await yieldToEventLoop()
      expect([pictures(), assets.unreleased(), warnings()]).toEqual([['sky'], [], []])
    },
  )

  test('a seek given up while its pictures load changes nothing and holds nothing', async () => {
    const { scenes, assets, pictures } = await setUp()
    await scenes.changeScene(scene('a', ['sky']))
    const arrive = assets.delay('slow')
    scenes.beginSeekSceneTransaction()
    await scenes.changeScene(scene('b', ['fast', 'slow']), DEFERRED)
    const flush = scenes.flushPendingSeekScenes()
    await expect.poll(() => assets.unreleased(), { interval: 1 }).not.toEqual([])
    // The flush is still waiting for 'slow' here. When the picture arrives afterwards, the flush
    // must resolve without building 'b', and give back 'fast' as well.
    scenes.discardPendingSeekScenes()
    arrive()
    await flush
    expect(pictures()).toEqual(['sky'])
    expect(assets.unreleased()).toEqual([])
  })

  test('a missing picture leaves a hole, and the seek arrives', async () => {
    const { scenes, assets, pictures, warnings } = await setUp()
    assets.remove('lost')
    scenes.beginSeekSceneTransaction()
    await scenes.changeScene(scene('a', ['lost', 'town']), DEFERRED)
    // Each of the three steps meets the missing picture, and none may reject: in a seek it costs
    // its own layer, not the scene.
    await scenes.preflightPendingSeekSceneTextures()
    await scenes.flushPendingSeekScenes()
    await scenes.prepareFinalSeekSceneTextures()
    expect(pictures()).toEqual(['town'])
    expect(warnings()).toContain('[QEVSceneSystem] 场景纹理加载失败: lost')
  })
})
