/*
 * Runs the presentation controller on real elements with real browser animations that are far too
 * long to end by themselves. setUp registers a root and a frame layer with one controller, ask
 * sends requests that share one plan, and holdAt stops an element's animations at a chosen point
 * and reads what is on screen. The tests then end a motion through its animation, the controller,
 * an abort signal or disposal, and compare the promised result with the inline styles left on the
 * elements.
 */
import type { DialogueMotionPlan } from '@engine/ui/visual-ui/style-projection/motion-plan'
import { expect, onTestFinished, test } from 'vitest'
import { DialoguePresentationController, type PresentationRequest } from './presentation-controller'

/** Too long to end by itself: the tests move the animations by hand. */
const TIMING = { durationMs: 100_000, delayMs: 0, easing: 'linear' } as const

/**
 * The layers enter differently, so a reading shows whose motion it is. The frame leaves by a plain
 * fade, which changes its opacity and leaves its transform where the exit found it.
 */
const plan: DialogueMotionPlan = {
  enabled: true,
  nativeScale: 1,
  root: { enter: { preset: 'fade', motion: 'zoom-blur', ...TIMING }, exit: { preset: 'fade', ...TIMING } },
  targets: [
    {
      id: 'frame',
      role: 'dialogue-frame',
      zIndex: 1,
      animation: { enter: { preset: 'rise', distancePx: 50, ...TIMING }, exit: { preset: 'fade', ...TIMING } },
    },
  ],
  contentDelayMs: 0,
  revision: '',
  diagnostics: [],
}

function setUp() {
  const controller = new DialoguePresentationController()
  const register = (id: string, css = '') => {
    const element = document.body.appendChild(document.createElement('div'))
    element.style.cssText = css
    controller.registerTarget({ id, element, scale: 2 })
    onTestFinished(() => element.remove())
    return element
  }
  onTestFinished(() => controller.dispose())
  const ask = (intent: PresentationRequest['intent'], more?: Partial<PresentationRequest>) =>
    controller.request({ intent, plan, ...more })
  return { controller, register, ask, root: register('$root'), frame: register('frame', 'opacity: 0.8') }
}

/**
 * Values come from the computed style, because a running animation does not show in the inline
 * one. They are copied out as strings, since the computed style object is live and would change
 * with the next move.
 */
function holdAt(element: HTMLElement, progress: number) {
  for (const animation of element.getAnimations()) {
    animation.pause()
    animation.currentTime = TIMING.durationMs * progress
  }
  const { opacity, transform, filter } = getComputedStyle(element)
  return { opacity, transform, filter }
}

test("layers enter on top of their own style, take no input meanwhile, and end as the view's again", async () => {
  const { controller, root, frame, ask } = setUp()
  const shown = ask('show')
  expect(holdAt(root, 0)).toEqual({ opacity: '0', transform: 'matrix(0.9, 0, 0, 0.9, 0, 0)', filter: 'blur(60px)' })
  // Half of the fade on the frame's own 0.8 gives 0.4. The 50 px rise starts 100 px down at scale
  // 2, so 50 px are left halfway.
  expect(holdAt(frame, 0.5)).toMatchObject({ opacity: '0.4', transform: 'matrix(1, 0, 0, 1, 0, 50)' })
  expect([frame.inert, controller.getSnapshot().interactive]).toEqual([true, false])

  // Ending the root's animation alone opens the box for input, while the frame is still on its
  // way.
  root.getAnimations()[0]?.finish()
  await expect.poll(() => controller.getSnapshot()).toMatchObject({ phase: 'entering', interactive: true })
  // The view restyles the layer in mid-motion, and this value has to survive when the motion gives
  // the element back.
  frame.style.filter = 'sepia(1)'
  frame.getAnimations()[0]?.finish()
  expect(await shown).toEqual({ status: 'finished', intent: 'show', generation: 1 })
  expect([frame.style.cssText, frame.inert]).toEqual(['opacity: 0.8; filter: sepia(1);', false])
  expect(await ask('show')).toMatchObject({ status: 'skipped', generation: 1 })
})

test('an exit takes over from the frame on screen, and a destroy continues it', async () => {
  const { controller, root, frame, ask } = setUp()
  const shown = ask('show', { identity: 'a' })
  // A joined request gets the very same promise, not just an equal result.
  expect(ask('show', { identity: 'a' })).toBe(shown)
  const halfway = holdAt(frame, 0.5)
  const hidden = ask('hide')
  expect(await shown).toMatchObject({ status: 'cancelled', reason: 'superseded' })
  expect(holdAt(frame, 0)).toEqual(halfway)
  // The exit starts at the 0.4 it took over, so half of it leaves 0.2, and the transform stays at
  // the halfway point.
  expect(holdAt(frame, 0.5)).toEqual({ ...halfway, opacity: '0.2' })

  // The running hide becomes a destroy, so both callers get one result that names the destroy,
  // still as generation 2.
  expect(ask('destroy')).toBe(hidden)
  controller.finishCurrent()
  expect(await hidden).toEqual({ status: 'finished', intent: 'destroy', generation: 2 })
  expect([controller.getSnapshot().phase, root.style.opacity, frame.getAnimations()]).toEqual(['absent', '0', []])
})

test('an abort lands on the end of what was asked', async () => {
  const { controller, root, ask } = setUp()
  const run = new AbortController()
  const shown = ask('show', { signal: run.signal })
  run.abort()
  // Checked before anything is awaited: the abort puts the box in its end state within the same
  // call, although the result says cancelled.
  expect([controller.getSnapshot().phase, root.style.cssText]).toEqual(['visible', ''])
  expect(await shown).toMatchObject({ status: 'cancelled', reason: 'aborted' })
})

test('a late element stays unseen in a hidden box, and joins an entering one', () => {
  const { register, ask } = setUp()
  expect(register('frame').style.opacity).toBe('0')
  void ask('show')
  // This is a second element under the id 'frame'. Targets are kept by element, so it does not
  // replace the first.
  expect(register('frame').dataset.dialogueMotionState).toBe('enter')
})

test('disposal gives the elements back and refuses further requests', async () => {
  const { controller, frame, ask } = setUp()
  const shown = ask('show')
  controller.dispose()
  expect(await shown).toMatchObject({ status: 'cancelled', reason: 'disposed' })
  expect(frame.style.cssText).toBe('opacity: 0.8;')
  expect(await ask('show')).toMatchObject({ status: 'skipped', reason: 'disposed' })
})

test('one layer leaves and returns by itself, from where it stands, and cannot enter a box that is down', async () => {
  const { controller, frame, ask } = setUp()
  // The box is absent here, so the call resolves without starting a motion.
  await controller.enterTarget('frame', plan)
  expect(getComputedStyle(frame).opacity).toBe('0')

  await ask('show', { animated: false })
  const left = controller.exitTarget('frame')
  expect(holdAt(frame, 0.5).opacity).toBe('0.4')
  const returned = controller.enterTarget('frame')
  // The exit's promise resolves although the return cut it short, so a waiting caller is not left
  // hanging.
  await left
  expect(holdAt(frame, 0).opacity).toBe('0.4')
  frame.getAnimations()[0]?.finish()
  await returned
  expect([frame.style.cssText, frame.inert]).toEqual(['opacity: 0.8;', false])
  // A single layer's motion is no run, so the generation stays at that of the show.
  expect(controller.getSnapshot()).toMatchObject({ phase: 'visible', generation: 1 })
})
