import { listPerformancePreviewAnimations } from '@engine/application/render/preview-animations'
import { Mover } from '@engine/base/mover'
import { normalizeStageAnimationClip } from '@engine/content/stage/clip'
import { OPCamera } from '@engine/scripting/operations/camera/camera'
import { OPShakeCamera } from '@engine/scripting/operations/camera/shake-camera'
import { OPResetCamera } from '@engine/scripting/operations/stage/reset-camera'
import { CAMERA, character, clipOf, layer, track } from '@engine/testing/fixtures/clips'
import { muteConsole } from '@engine/testing/probes/console'
import { createClipStage } from '@engine/testing/rigs/clip-stage'
import { describe, expect, test, vi } from 'vitest'

const ANN = character('ann')
const ANN_X = track(ANN, 'x', { 1000: 1000 })
const PAN = track(CAMERA, 'offsetX', { 1000: 100 })
const VIGNETTE = track(CAMERA, 'vignetteIntensity', { 1000: 1 })
const ZOOM = track(CAMERA, 'zoom', { 1000: 3 })
const SHAKE = { type: 'cameraShake', time: 600, duration: 300, frequency: 1 }
const STREET = { type: 'sceneCue', time: 600, sceneId: 'street', transitionMode: 'cut', layers: [{ uri: 'sky.png' }] }
const RESET = { ...STREET, resetCamera: true }

async function stageWithAnn() {
  const stage = await createClipStage()
  await stage.show('ann', 0)
  return { ...stage, annX: () => stage.sprite('ann').x }
}

describe('playing', () => {
  test('loops at its rate, and ends on the last frame', async () => {
    const { play, frameAfter, annX, requestedFrames } = await stageWithAnn()
    const playback = play(clipOf(ANN_X), { loop: 2, playbackRate: 2 })
    await frameAfter(400)
    expect(annX()).toBe(800)
    await frameAfter(1000 - 400 + 100)
    expect([annX(), playback.hasEnded]).toEqual([200, false])
    await frameAfter(400)
    expect([annX(), playback.hasEnded, requestedFrames()]).toEqual([1000, true, 0])
  })

  test('asks for no frames while the clock is paused, where a preview can still move and settle it', async () => {
    const { engine, play, frameAfter, annX, requestedFrames } = await stageWithAnn()
    const clock = engine.getPerformanceAnimationClock()
    const playback = play(clipOf(ANN_X))
    await frameAfter(500)
    clock.pause('test')
    await frameAfter(5000)
    expect([annX(), requestedFrames()]).toEqual([500, 0])
    const [preview] = listPerformancePreviewAnimations(clock)
    preview?.seek(200)
    clock.resume('test')
    await frameAfter(100)
    expect(annX()).toBe(300)
    preview?.settle()
    await frameAfter(0)
    expect([annX(), playback.hasEnded, listPerformancePreviewAnimations(clock)]).toEqual([1000, true, []])
  })

  test('finished while its portrait loads, it ends on the last frame without its later events', async () => {
    const { assets, clips, play, frameAfter, sprite, director } = await createClipStage()
    const load = assets.delay('ann.png')
    const playback = play(clipOf(track(character('ann', { assetPath: 'ann.png' }), 'x', { 1000: 70 }), STREET))
    clips.finishStageAnimationFrame('clip')
    await frameAfter(16)
    expect(playback.hasEnded).toBe(false)
    load()
    await frameAfter(0)
    expect(playback.hasEnded).toBe(true)
    expect([sprite('ann').x, sprite('ann').y, director.getSnapshot().scene.id]).toEqual([70, 540, 'room'])
  })

  test('settled, it passes the rest of its time at once and unheard, while an endless one plays on', async () => {
    const { clips, play, frameAfter, annX, layerSprite, camera, takeCues } = await stageWithAnn()
    const bell = { type: 'audioCue', time: 700, duration: 100, uri: 'bell.ogg', soundType: 'SE', soundId: 'bell' }
    const street = { ...STREET, layers: [{ id: 'sky', uri: 'sky.png' }] }
    const playback = play(clipOf(ANN_X, street, bell, track(layer('street', 'sky'), 'y', { 1000: 70 })), { loop: 1 })
    play(clipOf(ZOOM), { id: 'endless', loop: Infinity })
    await frameAfter(500)
    await clips.settleAnimations()
    expect([annX(), layerSprite('street', 'sky')?.y, playback.hasEnded]).toEqual([1000, 70, true])
    expect(new Set(takeCues())).toEqual(new Set(['stop SE bell 0']))
    expect(camera().zoom).toBe(2)
    await frameAfter(250)
    expect(camera().zoom).toBe(2.5)
  })

  test('cancelled while its portrait loads, it shows nobody', async () => {
    const { assets, clips, play, frameAfter, picture, requestedFrames } = await createClipStage()
    const load = assets.delay('ann.png')
    const playback = play(clipOf(track(character('ann', { assetPath: 'ann.png' }), 'x', { 1000: 70 })))
    clips.cancelAllRecorded()
    load()
    await frameAfter(0)
    expect([playback.hasEnded, picture(), requestedFrames()]).toEqual([true, {}, 0])
  })

  test('shows its portraits in its own order, whichever loads first', async () => {
    const { assets, play, frameAfter, picture } = await createClipStage()
    const load = assets.delay('ann.png')
    play(clipOf(...['ann', 'bob'].map((id) => track(character(id, { assetPath: `${id}.png` }), 'x', { 0: 0 }))))
    await frameAfter(0)
    load()
    await frameAfter(0)
    expect(Object.keys(picture())).toEqual(['ann', 'bob'])
  })

  test('goes on without a portrait that cannot be loaded', async () => {
    const { assets, play, frameAfter, camera } = await createClipStage()
    const warn = muteConsole('warn')
    assets.remove('ann.png')
    play(clipOf(track(character('ann', { assetPath: 'ann.png' }), 'x', { 1000: 70 }), PAN))
    await frameAfter(0)
    await frameAfter(1000)
    expect(camera().offsetX).toBe(100)
    expect(warn.mock.calls.join()).toContain('无法准备立绘 ann（ann.png）')
  })

  test('does not show again a portrait that a camera has bound as it stands', async () => {
    const { play, director, characters } = await stageWithAnn()
    director.ensureVisibleCharactersCameraBound()
    const showCharacter = vi.spyOn(characters, 'showCharacter')
    play(clipOf(track(character('ann', { assetPath: 'ann.png', flipX: false }), 'x', { 1000: 70 })))
    expect(showCharacter).not.toHaveBeenCalled()
  })

  test.each([
    ['a pan binds the characters', [PAN], ['ann']],
    ['a pan of the scene alone does not', [PAN, { type: 'cameraPatch', patch: { targets: ['scene'] } }], []],
    ['nor does a lens', [track(CAMERA, 'vignetteIntensity', { 0: 1 })], []],
  ])('%s', async (_, items, bound) => {
    const { play, director } = await stageWithAnn()
    play(clipOf(...items))
    expect(director.getSnapshot().characters.map(({ id }) => id)).toEqual(bound)
  })

  test('a frame that throws cleans up and releases whoever waits', async () => {
    const { play, frameAfter, director, takeCues } = await createClipStage()
    muteConsole('error')
    const playback = play(clipOf(PAN, { type: 'audioCue', uri: 'a.ogg' }))
    await frameAfter(16)
    vi.spyOn(director, 'applyCamera').mockImplementation(() => {
      throw new Error('broken')
    })
    await frameAfter(16)
    expect([playback.hasEnded, takeCues().at(-1)]).toEqual([true, 'stop BGM clip:e0 0'])
  })

  test('a camera reset in the last frame leaves the end values standing, as a sample does', async () => {
    const { play, frameAfter, camera } = await createClipStage()
    play(clipOf(PAN, { ...RESET, time: 1000 }))
    await frameAfter(1000)
    expect(camera().offsetX).toBe(100)
  })
})

describe('a newer clip', () => {
  test('takes over what it names from where that stands, and the older one goes on with the rest', async () => {
    const { play, frameAfter, annX, sprite, camera } = await stageWithAnn()
    const older = play(clipOf(ANN_X, track(ANN, 'y', { 1000: 300 }), VIGNETTE, ZOOM), { id: 'older' })
    await frameAfter(500)
    play(clipOf(track(ANN, 'x', { 1000: 0 }), track(CAMERA, 'zoom', { 500: 2 })), { id: 'newer' })
    await frameAfter(500)
    const { vignetteIntensity, zoom } = camera()
    expect([annX(), sprite('ann').y, vignetteIntensity, zoom]).toEqual([250, 300, 1, 2])
    expect(older.hasEnded).toBe(true)
    await frameAfter(500)
    expect(annX()).toBe(0)
  })

  test('measures a shift from where the older one has come to', async () => {
    const { play, frameAfter, annX } = await stageWithAnn()
    play(clipOf(ANN_X), { id: 'older' })
    await frameAfter(500)
    play(clipOf(track(ANN, 'x', { 0: 100 }, { valueMode: 'cameraRelative' })), { id: 'newer' })
    await frameAfter(1000)
    expect(annX()).toBe(400)
  })

  test('an endless clip ends when others have taken all that it moved', async () => {
    const { engine, director, play, frameAfter, sprite, requestedFrames } = await stageWithAnn()
    play(clipOf(ZOOM), { loop: Infinity })
    const endless = play(clipOf(ANN_X, PAN), { id: 'other', loop: Infinity })
    await frameAfter(500)
    await new OPCamera({ zoom: 1 }).run(engine)
    void director.applyCamera({ offsetX: 0 })
    await frameAfter(600)
    expect([endless.hasEnded, requestedFrames()]).toEqual([false, 1])
    new Mover().take(sprite('ann'), ['x'])
    await frameAfter(1000)
    expect([endless.hasEnded, requestedFrames()]).toEqual([true, 0])
  })

  test.each([
    ['ends an endless one that moves the same', track(ANN, 'x', { 1000: 0 }), true],
    ['leaves any other endless one alone', track(ANN, 'alpha', { 1000: 0 }), false],
  ])('%s', async (_, newer, isOver) => {
    const { play, frameAfter } = await stageWithAnn()
    const endless = play(clipOf(ANN_X, track(ANN, 'y', { 1000: 300 })), { id: 'endless', loop: Infinity })
    await frameAfter(1500)
    play(clipOf(newer), { id: 'newer' })
    await frameAfter(400)
    expect(endless.hasEnded).toBe(isOver)
  })
})

describe('other camera authors', () => {
  test.each([
    ['at once', 0],
    ['with a motion, which is not cut short', 1000],
  ])('a camera block takes over only its own fields, %s', async (_, duration) => {
    const { engine, play, frameAfter, camera } = await createClipStage()
    play(clipOf(PAN, ZOOM))
    await frameAfter(500)
    void new OPCamera({ zoom: 4, duration }).run(engine)
    for (const ms of [250, 250, 500]) await frameAfter(ms)
    expect(camera()).toMatchObject({ offsetX: 100, zoom: 4 })
  })

  test.each([
    ['a camera reset', new OPResetCamera(), { offsetX: 0, zoom: 1 }],
    ['a camera block', new OPCamera({ zoom: 4 }), { offsetX: 100, zoom: 4 }],
  ])('%s keeps what it has set, although the clip ends later', async (_, operation, expected) => {
    const { engine, play, frameAfter, camera } = await createClipStage()
    play(clipOf(PAN, ZOOM))
    await frameAfter(500)
    await operation.run(engine)
    await frameAfter(500)
    expect(camera()).toMatchObject(expected)
  })

  test('a scene of the clip resets only what nobody has set since the clip began, and no later shake gives way to it', async () => {
    const { engine, director, play, frameAfter, camera } = await createClipStage()
    void director.applyCamera({ offsetY: 50 })
    play(clipOf(RESET, SHAKE))
    await new OPCamera({ zoom: 4 }).run(engine)
    const shake = { amplitude: 8, frequency: 1, duration: 2000, waitForComplete: false }
    await new OPShakeCamera(shake).run(engine)
    await frameAfter(600)
    expect(camera()).toMatchObject({ offsetY: 0, zoom: 4 })
    await frameAfter(350)
    expect(camera().shakeOffsetX).not.toBe(0)
    expect(director.getSnapshot().scene.id).toBe('street')
  })

  test('a layer of the scene that an endless clip shows in each round goes on moving', async () => {
    const { play, frameAfter, layerSprite } = await createClipStage()
    const street = { ...STREET, time: 0, layers: [{ id: 'sky', uri: 'sky.png' }] }
    play(clipOf(street, track(layer('street', 'sky'), 'x', { 0: 0, 1000: 100 })), { loop: Infinity })
    for (const ms of [10, 490, 510, 490]) await frameAfter(ms)
    expect(layerSprite('street', 'sky')?.x).toBe(50)
  })
})

describe('sampling', () => {
  test('scrubs back and forth from the same start, and cancels what plays', async () => {
    const { play, sample, annX, camera, takeCues } = await stageWithAnn()
    const playback = play(clipOf(PAN), { id: 'other' })
    const rest = [
      { type: 'cameraPatch', time: 300, patch: { lutPreset: 'warm' } },
      { type: 'audioCue', uri: 'a.ogg' },
    ]
    await sample(clipOf(ANN_X, ...rest), 500)
    expect([annX(), camera().lutPreset, playback.hasEnded]).toEqual([500, 'warm', true])
    await sample(clipOf(track(ANN, 'x', { 1000: 2000 }), ...rest), 200)
    expect([annX(), camera().lutPreset, takeCues()]).toEqual([400, undefined, []])
  })

  test('shows a clip again after another has moved the same', async () => {
    const { sample, clips, annX } = await stageWithAnn()
    await sample(clipOf(ANN_X), 500)
    await clips.sampleStageAnimation('other', normalizeStageAnimationClip(clipOf(track(ANN, 'x', { 0: 70 }))), 0)
    expect(annX()).toBe(70)
    await sample(clipOf(ANN_X), 300)
    expect(annX()).toBe(300)
  })

  test('puts the stage back before it samples a clip of another structure', async () => {
    const { sample, sprite, camera, lenses } = await stageWithAnn()
    await sample(clipOf(ANN_X, ZOOM, track(ANN, 'vignetteIntensity', { 0: 1 })), 500)
    await sample(clipOf(track(ANN, 'y', { 1000: 100 })), 500)
    expect([sprite('ann').x, sprite('ann').y, camera().zoom]).toEqual([0, 50, 1])
    expect(lenses.get('stage-animation:character:ann')?.vignetteIntensity).toBe(0)
  })

  test('changes the scene and creates particles once for all times at which they are due', async () => {
    const { sample, director, takeCues, clips } = await createClipStage()
    const applyScene = vi.spyOn(director, 'applyScene')
    const clip = clipOf(STREET, { type: 'particleCue', time: 600, duration: 300, textureUri: 's.png' })
    for (const timeMs of [600, 700, 900, 800]) await sample(clip, timeMs)
    clips.resetStageAnimationPreview()
    const [create, destroy] = ['create clip:particle:e1 0', 'destroy clip:particle:e1 0']
    expect(takeCues()).toEqual([create, destroy, create, destroy])
    expect(applyScene).toHaveBeenCalledOnce()
  })

  test('resets the camera for any scene cue that it has passed', async () => {
    const { sample, director, camera } = await createClipStage()
    void director.applyCamera({ offsetX: 50 })
    await sample(clipOf({ ...RESET, time: 300 }, { ...STREET, sceneId: 'room' }), 1000)
    expect([camera().offsetX, director.getSnapshot().scene.id]).toEqual([0, 'room'])
  })

  test.each([
    [999, 50],
    [1000, 0],
  ])('moves a layer that comes at %i ms to %i, as playing does', async (time, x) => {
    const { sample, director } = await createClipStage()
    const sky = { id: 'sky', uri: 'sky.png' }
    const cue = { ...STREET, time, layers: [sky], position: '(0, 0)' }
    await sample(clipOf(cue, track(layer('street', 'sky'), 'x', { 1000: 50 })), 1000)
    expect(director.getLayerBase('street', 'sky')?.baseX).toBe(x)
  })

  test('a sample that waits for a portrait gives way to a newer one', async () => {
    const { assets, sample, sprite } = await createClipStage()
    const load = assets.delay('ann.png')
    const clip = clipOf(track(character('ann', { assetPath: 'ann.png' }), 'x', { 0: 0, 1000: 1000 }))
    const results = Promise.all([sample(clip, 900), sample(clip, 100)])
    load()
    expect(await results).toMatchObject([{ applied: false }, { applied: true }])
    expect(sprite('ann').x).toBe(100)
  })

  test('a host plays on from its sample, unless the stage has changed since', async () => {
    const { sample, play, frameAfter, annX } = await stageWithAnn()
    const { revision } = await sample(clipOf(ANN_X), 500)
    const stale = play(clipOf(ANN_X), { preparedPreviewRevision: revision - 1 })
    play(clipOf(ANN_X), { startMs: 200, preparedPreviewRevision: revision, reusePreviewInitials: true })
    expect(annX()).toBe(200)
    await frameAfter(100)
    expect([annX(), stale.hasEnded]).toEqual([300, true])
  })
})
