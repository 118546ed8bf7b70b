/*
 * Runs stage animation clips on a clock and a frame queue that the test controls. The stubs for
 * `performance.now` and the animation frame functions are installed before the stage is built, so
 * the systems never see real frames. A test calls `play`, which starts a clip without waiting, and
 * then `frameAfter`, which moves the clock and runs the queued callbacks. What the clip did is
 * then read from the stage, from `lenses` or from `takeCues`.
 */
import { QEVSceneLayer } from '@engine/application/render/scene-layer'
import { DEFAULT_CAMERA } from '@engine/content/stage/camera'
import { normalizeStageAnimationClip } from '@engine/content/stage/clip'
import { OPChangeScene } from '@engine/scripting/operations/stage/change-scene'
import { QEVAnimationSystem } from '@engine/stage/animation/animation-system'
import { QEVSceneSystem } from '@engine/stage/scene/scene-system'
import type { StageAnimationPlayOptions } from '@engine/types/animation'
import type { CameraState } from '@engine/types/camera'
import type { CharacterShowData } from '@engine/types/character'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { QEV_SPRITE_ID_WITH_SCENE } from '@engine/types/render'
import type { StageAnimationPlayData } from '@engine/types/stage-clip'
import { onTestFinished, vi } from 'vitest'
import { fake } from '../fakes/fake'
import { createCharacterStage } from './character-stage'

type PlayOptions = Partial<Omit<StageAnimationPlayData, 'clip'>> & StageAnimationPlayOptions & { startMs?: number }

/**
 * The real clips over real characters, scenes and projection, showing the scene "room" with the layers "wall" and
 * "desk". Sounds and particles are noted in `cues`, lens values kept in `lenses`. Frames come only when the test asks.
 */
export async function createClipStage() {
  // The clock stands at 0 and moves only in `frameAfter`, so a clip's progress depends on the test
  // and not on the speed of the machine.
  let nowMs = 0
  const requested = new Map<number, () => void>()
  let lastRequest = 0
  const now = vi.spyOn(performance, 'now').mockImplementation(() => nowMs)
  // `Map.set` returns the map, which is truthy, so the expression gives the request number.
  // Numbers start at 1, as a browser's do, so code may treat 0 as "no request".
  vi.stubGlobal(
    'requestAnimationFrame',
    (callback: () => void) => requested.set(++lastRequest, callback) && lastRequest,
  )
  vi.stubGlobal('cancelAnimationFrame', (request: number) => requested.delete(request))
  onTestFinished(() => {
    now.mockRestore()
    vi.unstubAllGlobals()
  })

  const cues: string[] = []
  const lenses = new Map<string, CameraState>()
  const stage = await createCharacterStage({
    parts: {
      Scene: (engine) => new QEVSceneLayer(engine),
      SceneSystem: (engine) => new QEVSceneSystem(engine),
      AnimationSystem: (engine) => new QEVAnimationSystem(engine),
      CustomSlotSystem: () => fake({ isSlotUsingBuiltInDefaults: () => true }),
      SoundSystem: () =>
        fake({
          async play(type, id, fadeMs, _callback, options) {
            // With a start offset the note reads like "play voice hello 200 from 1500"; without
            // options the last part is left out.
            cues.push(`play ${type} ${id} ${fadeMs}${options ? ` from ${options.startOffset}` : ''}`)
          },
          stop: (type, id, fadeMs) => void cues.push(`stop ${type} ${id} ${fadeMs}`),
        }),
      EffectSystem: () =>
        fake({
          createParticleEffect: async (id, _uri, _options, fadeMs) => void cues.push(`create ${id} ${fadeMs}`),
          destroyEffect: async (id, fadeMs) => void cues.push(`destroy ${id} ${fadeMs}`),
        }),
      lensEffects: () =>
        fake({
          getScopedState: (scopeId) => lenses.get(scopeId) ?? DEFAULT_CAMERA,
          applyScopedPatch(scopeId, domain, _container, patch) {
            // Later spreads win: the defaults, then what the scope already had, then the patch.
            // Values of earlier patches therefore remain, but `targets` names just the domain of
            // the latest one.
            lenses.set(scopeId, { ...DEFAULT_CAMERA, ...lenses.get(scopeId), ...patch, targets: [domain] })
          },
        }),
    },
  })
  const { engine, characters, director } = stage
  const clips = engine.getSubSystem(QEVEngineSubSystem.AnimationSystem)
  const layers = ['wall', 'desk'].map((id) => ({ id, uri: `${id}.png` }))
  await new OPChangeScene({ sceneId: 'room', layers, animated: false }).run(engine)

  /** Lets that much time pass, gives one animation frame, and then lets the promises settle. */
  async function frameAfter(ms: number): Promise<void> {
    nowMs += ms
    // The copy keeps requests made by these callbacks for the next frame. The `delete` in the loop
    // both takes a request off the queue and skips one that an earlier callback of the same frame
    // has cancelled.
    const due = [...requested]
    for (const [request, callback] of due) if (requested.delete(request)) callback()
    await new Promise((resolve) => setTimeout(resolve))
  }

  function play(clip: object, { id = 'clip', loop, playbackRate, startMs, ...options }: PlayOptions = {}) {
    const playback = { hasEnded: false }
    const data = { id, clip: normalizeStageAnimationClip(clip), loop, playbackRate }
    // Not awaited, because the clip needs frames that the test can give only after `play` has
    // returned. The returned object is changed in place, so `hasEnded` has to be read from it
    // again after each frame.
    void clips.playStageAnimation(data, startMs, options).then(() => {
      playback.hasEnded = true
    })
    return playback
  }

  return {
    ...stage,
    clips,
    lenses,
    frameAfter,
    play,
    sample: (clip: object, timeMs: number) =>
      clips.sampleStageAnimation('clip', normalizeStageAnimationClip(clip), timeMs),
    /** At the given x and at its picture's own size of 100 by 100. */
    show: (id: string, x: number, rest: CharacterShowData = {}) =>
      characters.showCharacter({
        id,
        uri: `${id}.png`,
        position: `(${x},0)`,
        size: '(100,100)',
        animated: false,
        ...rest,
      }),
    layerSprite: (sceneId: string, layerId: string) =>
      engine.getRenderLayer('Scene').getSprite(QEV_SPRITE_ID_WITH_SCENE(sceneId, layerId)),
    camera: () => director.getSnapshot().camera,
    /** The cues since the last call. */
    takeCues: () => cues.splice(0),
    requestedFrames: () => requested.size,
  }
}
