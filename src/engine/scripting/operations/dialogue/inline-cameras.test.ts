/*
 * Drives DialogueInlineCameraRuntime against a recording engine and checks which stage calls it
 * makes and when its promises settle. Every test takes a fresh runtime from setUp, together with
 * the abort controller of its run and a function that drains the recorded calls, so each
 * expectation sees only what happened since the one before. Promises that should still be held
 * open are probed with isPending, because awaiting them would hang the test.
 */
import { createDeferred } from '@engine/base/deferred'
import { yieldToEventLoop } from '@engine/base/signals'
import { createEmptyStageAnimationClip } from '@engine/content/stage/clip'
import { muteConsole } from '@engine/testing/probes/console'
import { createRecordingEngine } from '@engine/testing/rigs/recording-engine'
import type { DialogueCameraCommand } from '@engine/types/camera'
import { expect, test, vi } from 'vitest'
import { OPShakeCamera } from '../camera/shake-camera'
import { DialogueInlineCameraRuntime } from './inline-cameras'

/**
 * The waitForComplete here is overridden with true when the node is created, so whether the text
 * waits depends on the cue's own wait flag alone.
 */
const move: DialogueCameraCommand = { kind: 'camera', data: { zoom: 2, duration: 500, waitForComplete: false } }
const shake: DialogueCameraCommand = { kind: 'shake', data: { amplitude: 5, frequency: 5, duration: 500 } }
const clip: DialogueCameraCommand = { kind: 'stageAnimation', data: { id: 'c', clip: createEmptyStageAnimationClip() } }

/** Motions and shakes never end by themselves here, and a clip only when it is finished. */
function setUp() {
  // A glide or shake can therefore be released only by finish or by an abort. The applyCamera stub
  // hands this promise out only when a motion is passed; a jump has none and settles at once,
  // otherwise finish would hang on it.
  const endless = new Promise(() => {})
  const clipEnd = createDeferred()
  const { engine, calls } = createRecordingEngine({
    'director.applyCamera': (_: unknown, motion: unknown) => motion && endless,
    'director.shakeCamera': endless,
    'animation.playStageAnimation': clipEnd.promise,
    'animation.finishStageAnimationFrame': clipEnd.resolve,
  })
  const run = new AbortController()
  const cues = {
    all: { wait: true, commands: [move, shake, clip] },
    move: { wait: true, commands: [move] },
    shake: { wait: false, commands: [shake] },
    clip: { wait: false, commands: [clip] },
  }
  /** What was done to the stage since the last look; a camera patch as "glide" or "jump". */
  const done = () =>
    calls
      .splice(0)
      .map(([member, , motion]) => (member === 'director.applyCamera' ? (motion ? 'glide' : 'jump') : member))
      .map((member) => member.replace(/^\w+\./, ''))
      .filter((member) => !/^(invalidate|bind)/.test(member))
  return { cameras: new DialogueInlineCameraRuntime(engine, cues, run.signal), run, done }
}

/**
 * Work that is already settled wins the race, since its callbacks run before the event loop turns.
 * True therefore means that the work still waits for something.
 */
const isPending = (work: Promise<void>) => Promise.race([work.then(() => false), yieldToEventLoop().then(() => true)])

test('a waiting cue starts its commands together and holds the text until they are brought to their end', async () => {
  const { cameras, done } = setUp()
  // Not awaited, so the next line also proves that all three commands start before the first wait.
  const reveal = cameras.trigger('all', false)
  expect(done()).toEqual(['glide', 'shakeCamera', 'playStageAnimation'])
  expect(await isPending(reveal)).toBe(true)
  await cameras.finish()
  expect(done()).toEqual(['jump', 'finishCameraShake', 'finishStageAnimationFrame'])
  await reveal
  // The first finish emptied the set of running commands, so a second one has nothing left to end.
  await cameras.finish()
  expect(done()).toEqual([])
})

test('the text goes on past a cue that does not wait, an unknown key, and a wait whose signal aborts', async () => {
  const { cameras, done } = setUp()
  await cameras.trigger('shake', false)
  // Every plain object inherits a property of this name. The lookup accepts own keys only, so no
  // cue is found and the call returns.
  await cameras.trigger('constructor', false)
  const typing = new AbortController()
  const reveal = cameras.trigger('move', false, typing.signal)
  expect(await isPending(reveal)).toBe(true)
  // Releases the wait but leaves the glide running, which is why no jump follows in the list
  // below.
  typing.abort()
  await reveal
  expect(done()).toEqual(['shakeCamera', 'glide'])
})

test('once the run is over nothing starts or jumps, but waits are released', async () => {
  const { cameras, run, done } = setUp()
  const reveal = cameras.trigger('move', false)
  run.abort()
  // With the run aborted, finish skips the jump but still resolves the gate, and that lets reveal
  // settle.
  await cameras.finish()
  await Promise.all([reveal, cameras.trigger('all', true), cameras.restore('[camera=move]')])
  expect(done()).toEqual(['glide'])
})

test('a replayed line applies its cues in the order of the text, and goes on past one that fails', async () => {
  const warnings = muteConsole('warn')
  // Patched on the prototype because the runtime creates the shake node itself.
  vi.spyOn(OPShakeCamera.prototype, 'runImmediately').mockRejectedValue(new Error('broken'))
  const { cameras, done } = setUp()
  // The tags name the cues in another order than setUp declares them, so the result shows that the
  // text decides. The clip is started and then finished, the shake fails with one warning, and the
  // move still jumps.
  await cameras.restore('a[camera=clip]b[camera=shake]c[camera=move]')
  expect(done()).toEqual(['playStageAnimation', 'finishStageAnimationFrame', 'jump'])
  expect(warnings).toHaveBeenCalledOnce()
})
