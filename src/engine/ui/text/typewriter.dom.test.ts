/*
 * Tests the order of events in a typewriter run: glyphs, cues, waits, pauses, endings and the
 * mirror. Fake timers drive both the frames and the clock, so time passes only when a test
 * advances it. `setUp` writes the callbacks into one list, and the tests compare that list with
 * the glyphs marked as shown.
 */
import { PerformanceClock } from '@engine/base/performance-clock'
import { muteConsole } from '@engine/testing/probes/console'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { DialogueTypewriter } from './typewriter'
import type { DialogueTypewriterOptions } from './typewriter-options'

const FRAME_MS = 16
/**
 * A glyph counts as shown by its own class or through a completed segment, whose glyphs need not
 * be marked one by one.
 */
const SHOWN = '.typewriter-char-visible, .typewriter-segment-complete .typewriter-char'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/**
 * The async form also lets promise callbacks run between timers, which the awaited cues and runs
 * depend on.
 */
const frames = (count: number) => vi.advanceTimersByTimeAsync(count * FRAME_MS)
const shownIn = (element: Element) => Array.from(element.querySelectorAll(SHOWN), (glyph) => glyph.textContent).join('')

function setUp(options: DialogueTypewriterOptions = {}) {
  const host = document.createElement('div')
  const events: string[] = []
  // `Date.now` is faked as well, so the clock moves in step with the frames.
  const clock = new PerformanceClock(() => Date.now())
  // The options come last, so a test can replace the speed or a recording callback; a replaced
  // callback no longer adds to `events`.
  const typewriter = new DialogueTypewriter(host, {
    clock,
    speed: FRAME_MS,
    onGlyphReveal: (text) => events.push(text),
    onTypeWait: ({ waitTime, segment }) => events.push(`wait ${waitTime} after ${segment?.textContent}`),
    onTypeResume: () => events.push('resume'),
    onTypeFinished: () => events.push('finished'),
    ...options,
  })
  return { host, events, clock, typewriter, shown: () => shownIn(host) }
}

/** A cue that lasts until the test releases it. */
function heldCue() {
  // `release` does nothing until `play` has been called and has put its resolver there, so read it
  // from the object at the time of use.
  const held = { release: () => {}, play: vi.fn(() => new Promise<void>((resolve) => (held.release = resolve))) }
  return held
}

test('glyphs come at their interval whatever the frame rate, and the run ends after the last fade', async () => {
  const { typewriter, shown, events } = setUp({ fadeInDuration: 2 * FRAME_MS })
  const run = typewriter.start('abcdefghij', 5)
  await frames(2)
  // The first frame shows a glyph and starts the count. The second comes 16 ms later, when glyphs
  // are due at 0, 5, 10 and 15 ms: four in all.
  expect(shown()).toBe('abcd')
  await frames(3)
  // The tenth glyph is due at 45 ms and appears in the fourth frame, at 48 ms. Its fade of 32 ms
  // ends with the sixth, so the fifth must not report the finish yet.
  expect(events.at(-1)).toBe('j')
  await frames(1)
  await run
  expect(events.at(-1)).toBe('finished')
  // A finished run leaves no frame or timer pending.
  expect(vi.getTimerCount()).toBe(0)
})

test('each end and continue does one thing', async () => {
  const { typewriter, shown, events } = setUp()
  const run = typewriter.start('abc[wait]de')
  await frames(1)
  // While glyphs are still being typed, `continue` only hands back the current run.
  expect(typewriter.continue()).toBe(run)
  await typewriter.end()
  // A second `end` at the wait must not pass it; the ten frames that follow show that the wait
  // holds.
  await typewriter.end()
  await frames(10)
  expect(shown()).toBe('abc')
  void typewriter.continue()
  await frames(2)
  // The glyphs b and c are missing because `end` showed them together, and only glyphs revealed
  // one by one are reported.
  expect(events).toEqual(['a', 'wait -1 after abc', 'd', 'e', 'finished'])
})

test('a timed wait reports its own resume and goes on in the mode that entered it', async () => {
  const { typewriter, events } = setUp()
  await typewriter.start('a[wait=0]b', 30, 'instant')
  await frames(1)
  // No b is reported: the text after the wait is still shown in the `instant` mode given to
  // `start`, although the speed is 30.
  expect(events).toEqual(['wait 0 after a', 'resume', 'finished'])
})

test('continuing early drops the timer of a timed wait', async () => {
  const { typewriter, events } = setUp({ speed: 0 })
  await typewriter.start('a[wait=100]b[wait]c')
  await typewriter.continue()
  // 320 ms, well past the 100 ms of the first wait. A timer left over would add a `resume` to the
  // events.
  await frames(20)
  expect(events).toEqual(['wait 100 after a', 'wait -1 after b'])
})

test('a paused clock holds the reveal and asks for no frames', async () => {
  const { typewriter, clock, shown } = setUp()
  void typewriter.start('abcdef')
  await frames(2)
  clock.pause('menu')
  // Pausing cancels the frame already asked for, so not even an idle one remains.
  expect(vi.getTimerCount()).toBe(0)
  await frames(50)
  clock.resume('menu')
  await frames(1)
  // The 50 frames spent paused count for nothing: two glyphs before, one after.
  expect(shown()).toBe('abc')
})

test('the time that a cue takes is not made up by a burst of glyphs', async () => {
  const cue = heldCue()
  const { typewriter, shown } = setUp({ onExpressionChange: cue.play })
  void typewriter.start('a[expression=sad]bcd')
  await frames(20)
  // The cue blocks what follows it for 320 ms, in which twenty glyphs would have fallen due.
  expect(shown()).toBe('a')
  cue.release()
  await frames(1)
  expect(shown()).toBe('ab')
})

test('an end lets the running cue finish, then plays the rest at once, also across a pause', async () => {
  const cue = heldCue()
  const camera = { trigger: vi.fn(async () => {}), finish: vi.fn() }
  const { typewriter, events, clock, shown } = setUp({ onExpressionChange: cue.play, camera })
  void typewriter.start('a[expression=sad]b[camera=near]c[wait]d')
  await frames(3)
  const run = typewriter.end()
  // The resume must not bring back the frame by frame reveal of a line that is being ended.
  clock.pause('menu')
  clock.resume('menu')
  await frames(3)
  expect(shown()).toBe('abc')
  expect(camera.finish).toHaveBeenCalledOnce()
  // The text is complete already, but the camera cue waits its turn behind the expression that is
  // still held.
  expect(camera.trigger).not.toHaveBeenCalled()

  cue.release()
  await run
  // The second argument is true here because the cue is played during an `end`.
  expect(camera.trigger).toHaveBeenCalledExactlyOnceWith('near', true, expect.any(AbortSignal))
  expect(events).toEqual(['a', 'wait -1 after abc'])
})

test('a newer line ends the run of the older one, whose cue then changes nothing', async () => {
  const cue = heldCue()
  const { typewriter, events } = setUp({ onExpressionChange: cue.play })
  const first = typewriter.start('[expression=sad]old')
  await frames(1)
  typewriter.destroy()
  void typewriter.start('new')
  // Awaited before the cue is released, so the older run has to settle without it.
  await first
  cue.release()
  await frames(5)
  // Neither a glyph nor a finish of the older line turns up, even after its cue has resolved.
  expect(events).toEqual(['n', 'e', 'w', 'finished'])
})

test('failing cues and callbacks are logged and never stop the line', async () => {
  const warn = muteConsole('warn')
  const fail = () => {
    throw new Error('broken')
  }
  const { typewriter, events } = setUp({ onGlyphReveal: fail, onExpressionChange: fail })
  void typewriter.start('a[expression=sad]')
  await frames(3)
  expect(events).toEqual(['finished'])
  // One warning for the glyph callback and one for the expression.
  expect(warn).toHaveBeenCalledTimes(2)
})

test.each([
  ['a[wait]b', false],
  ['[bg=red]a[/bg]', false],
  ['[bgcolor=red]a[/bgcolor]', true],
])('compacting %s answers %s', async (text, compacts) => {
  // At speed 0 the text is complete at once, except in the first case, which stops at its wait and
  // so is not finished.
  const { typewriter, host } = setUp({ speed: 0 })
  await typewriter.start(text)
  expect(typewriter.compactFinished()).toBe(compacts)
  expect(host.querySelector('.typewriter-char') === null).toBe(compacts)
})

describe('the mirror', () => {
  // Host and mirror both carry their marks before the typewriter starts, which makes each glyph
  // hold a face and an effect layer.
  function setUpPaired() {
    const mirror = document.createElement('div')
    mirror.dataset.typewriterPaintEffectHost = ''
    const rig = setUp({ mirrorElement: mirror, fadeInDuration: 100 })
    Object.assign(rig.host.dataset, {
      typewriterPaintFaceHost: '',
      typewriterPaintPair: 'solid',
      typewriterPaintHasEffect: '',
    })
    return { ...rig, mirror }
  }

  test('keeps in step when host and mirror are exchanged in mid-line', async () => {
    const { typewriter, host } = setUp()
    const [newHost, mirror] = [document.createElement('div'), document.createElement('div')]
    void typewriter.start('abcd')
    await frames(1)
    typewriter.setElement(newHost)
    typewriter.setMirrorElement(mirror)
    await frames(1)
    // The new host takes over the glyph already shown, and the old one is left empty, with its
    // data attributes removed.
    expect([shownIn(newHost), shownIn(mirror), host.innerHTML]).toEqual(['ab', 'ab', ''])
    expect(mirror.dataset.typewriterEffect).toBe('smooth-rise')
    expect({ ...host.dataset }).toEqual({})
  })

  test('copies a completed text without its decorations', () => {
    const { typewriter, host } = setUp()
    const mirror = document.createElement('div')
    typewriter.renderCompleted('好[wait]的')
    // Added from outside after rendering; the copy must leave it out.
    host.insertAdjacentHTML('beforeend', '<span data-typewriter-decoration>▼</span>')
    typewriter.updateConfig({ mirrorElement: mirror })
    expect(mirror.textContent).toBe('好的')
  })

  test('stays empty while glyphs carry both layers, which rest for one frame', async () => {
    const { typewriter, host, mirror, events } = setUpPaired()
    void typewriter.start('ab')
    await frames(1)
    // Each letter is in the text twice, once per layer, and no glyph is reported in the first
    // frame.
    expect([mirror.innerHTML, host.textContent, events]).toEqual(['', 'aabb', []])
    await frames(1)
    expect(events).toEqual(['a'])
    // `getGlyphTexts` gives each letter once in spite of the two layers.
    expect(typewriter.getGlyphTexts()).toEqual(['a', 'b'])

    delete host.dataset.typewriterPaintHasEffect
    // The mark is read again when the host is set, which then drops the effect layers.
    typewriter.setElement(host)
    expect(host.querySelector('.typewriter-char-effect')).toBeNull()
  })

  test('keeps paired glyphs where the completed form would lose its gradient', async () => {
    const { typewriter, host } = setUpPaired()
    host.dataset.typewriterPaintPair = 'gradient'
    await typewriter.start('[i]a[/i]', 0)
    expect(typewriter.compactFinished()).toBe(false)
  })

  test('unpairs the glyphs when it is taken away', async () => {
    const { typewriter, host, shown } = setUpPaired()
    void typewriter.start('ab')
    typewriter.setMirrorElement(null)
    await frames(3)
    // Without the pairing each letter counts once, not as `aabb`.
    expect(shown()).toBe('ab')
    expect(host.querySelector('.typewriter-char-face, [data-typewriter-paint-group]')).toBeNull()
    expect(host.dataset.typewriterPaintPaired).toBeUndefined()
  })
})
