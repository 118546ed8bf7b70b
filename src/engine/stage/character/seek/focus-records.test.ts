/*
 * Plays short stories of character and camera steps in several ways and checks that they end in
 * the same look. Each step is a function of a stage and a timing, so one list can run tweened,
 * followed or inside a seek. A seek is given no timing, which leaves the steps without
 * transitions. The second test watches `addCharacter` to see which portraits a seek hands to the
 * controller.
 */
import { createMovingCharacterStage } from '@engine/testing/rigs/character-stage'
import type { CharacterFocusData, CharacterShowData } from '@engine/types/character'
import { expect, test, vi } from 'vitest'

type Stage = Awaited<ReturnType<typeof createMovingCharacterStage>>
type Step = (stage: Stage, timing: Partial<CharacterFocusData>) => unknown

/**
 * Used only when the timing has a transition, so the same `glide` step is a plain show inside a
 * seek.
 */
const GLIDE = { enabled: true, durationMs: 300, easing: 'linear', waitForComplete: false } as const
const TWEEN = { transition: { duration: 300, blocking: false } }

/**
 * `data` is spread last, so a story can override the defaults, as the one with eve does with
 * `cameraBound: false`.
 */
const show =
  (id: string, data: CharacterShowData): Step =>
  ({ characters }) =>
    characters.showCharacter({ id, uri: `${id}.png`, cameraBound: true, animated: false, ...data }, undefined, {
      deferMaterialization: true,
    })
const glide =
  (id: string, data: CharacterShowData): Step =>
  (stage, timing) =>
    show(id, { ...data, placementTransition: timing.transition && GLIDE })(stage, timing)
const remove =
  (id: string): Step =>
  ({ characters }) =>
    characters.destroyCharacter({ id, animated: false })
/**
 * The timing is spread after `data`, so the way of playing outranks what a story says about
 * transitions.
 */
const focus =
  (characterIds: string[], data: Partial<CharacterFocusData> = {}): Step =>
  ({ characters }, timing) =>
    characters.setCharacterFocus({ characterIds, ...data, ...timing })
const speak = (id: string, data?: Partial<CharacterFocusData>) =>
  focus([id], {
    cameraMotion: 'focus',
    centerStrength: 0.8,
    focusDistance: 0.8,
    cameraZoom: 1.5,
    depthBlur: 2,
    ...data,
  })
const pan =
  (offsetX: number): Step =>
  ({ director }) =>
    director.applyCamera({ offsetX })
/** A press of the player, after which a tween has ended and a follow has not. */
const advance: Step = ({ characters }) => characters.completePortraitFocusAnimations({ keepFollow: true })

/**
 * Runs before every story, so the steps may count on ann and bob being on stage.
 */
const CAST = [show('ann', { position: '(400,300)' }), show('bob', { position: '(75%,300)' })]

const STORIES: [string, Step[]][] = [
  ['speakers take turns', [speak('ann'), speak('bob'), focus(['ann'], { focusDistance: 1.4 })]],
  ['the speaker leaves and the camera stays', [speak('bob', { cameraTargets: 'sceneAndCharacters' }), remove('bob')]],
  ['the speaker moves on', [speak('ann'), show('ann', { position: '(900,300)' })]],
  ['the speaker is still on the way', [glide('ann', { position: '(900,300)' }), speak('ann')]],
  ['the speaker is on the way to a pose', [glide('ann', { pose: { x: 60 } }), speak('ann')]],
  ['the speaker is not camera-bound', [pan(50), show('eve', { position: '(99,0)', cameraBound: false }), speak('eve')]],
  ['the speaker comes back', [speak('ann'), remove('ann'), show('ann', { position: '(600,300)' })]],
  ['the main camera moves before and after', [pan(100), speak('ann'), pan(-200)]],
  ['only one was ever focused', [speak('ann'), advance, focus(['ann', 'bob'])]],
  ['narration only zooms', [speak('ann'), advance, focus([], { cameraZoom: 1.2 })]],
  ['narration clears at once', [speak('ann'), advance, focus(['ann'], { cameraMotion: 'clear' })]],
  [
    'a focus comes before its character',
    [speak('ann'), focus(['eve'], { focusScale: 2 }), show('eve', { position: '(9,9)' })],
  ],
  ['the camera is reset', [speak('ann'), ({ characters }) => characters.releasePortraitFocusCameraOwnership()]],
]

async function play(stage: Stage, steps: Step[], timing: Partial<CharacterFocusData> = {}) {
  for (const step of steps) await step(stage, timing)
}

/**
 * Blurs are listed in drawing order, so a wrong order can show up in them as well as in `drawn`.
 */
function describeStage({ picture, director, characters, sprite }: Stage) {
  const { drawn } = characters.controller.stage.getOrder()
  const blurs = drawn.map((id) => sprite(id).getDepthBlur())
  return { picture: picture(), drawn, blurs, camera: director.getSnapshot().portraitCamera }
}

test.each(STORIES)('played, followed and loaded look the same when %s', async (_, steps) => {
  const outcomes = []
  for (const timing of [TWEEN, { ...TWEEN, followMode: 'follow' }]) {
    const stage = await createMovingCharacterStage()
    await play(stage, [...CAST, ...steps], timing)
    // Ten times the 300 of the tween, so that what is compared is the end state and not a moment
    // on the way.
    await stage.pass(3000)
    outcomes.push(describeStage(stage))
  }
  // The seek takes over at three points: at 0 it replays the cast too, at 2 ann and bob already
  // stand, and at 3 the story's first step has been played as well. For "the speaker comes back",
  // 3 means that ann is focused before the seek, then leaves and returns within it.
  for (const before of [0, CAST.length, CAST.length + 1]) {
    const stage = await createMovingCharacterStage()
    const story = [...CAST, ...steps]
    await play(stage, story.slice(0, before))
    await stage.seek(() => play(stage, story.slice(before)))
    outcomes.push(describeStage(stage))
  }
  for (const outcome of outcomes) expect(outcome).toEqual(outcomes[0])
})

test('a replayed focus loads no portrait on the way', async () => {
  const stage = await createMovingCharacterStage()
  const addCharacter = vi.spyOn(stage.characters.controller, 'addCharacter')
  // Ann and bob are each gone again by the end of their turn, so only eve belongs to the end state
  // and only she may reach `addCharacter`.
  const turn = (id: string) => [show(id, { position: '(400,300)' }), speak(id), remove(id)]
  await stage.seek(() => play(stage, [...turn('ann'), ...turn('bob'), show('eve', {})]))
  expect(addCharacter.mock.calls.map(([{ id }]) => id)).toEqual(['eve'])
})
