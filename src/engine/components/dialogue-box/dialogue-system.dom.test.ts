/*
 * Runs the dialogue system with its controller and store against DOM elements, while the clock,
 * the sound, the settings and the variables are replaced. setUp builds a fresh box and hands back
 * helpers: begin starts a line, pass moves the time on, and statuses collects the reported
 * changes. The tests cover typing speed, inline waits, overtaken and failing lines, variable
 * refresh, lip sync and, in the last group, a style that moves the box itself.
 */
import { fake } from '@engine/testing/fakes/fake'
import { muteConsole } from '@engine/testing/probes/console'
import { createTestEngine } from '@engine/testing/test-engine'
import type { OPDialogue_NodeData, VariableLineContentResolver } from '@engine/types/dialogue'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { ContentUIStatus } from '@engine/types/kinds'
import { DEFAULT_PLAYER_SETTINGS } from '@engine/types/settings'
import { QEVSlotType } from '@engine/types/slots'
import type { SoundSystemApi } from '@engine/types/sound'
import { CURRENT_SPEAKER_VARIABLE } from '@engine/types/variables'
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { QEVCustomSlotSystem } from '../slots/custom-slot-system'
import { QEVDialogueSystem } from './dialogue-system'
import { patchDialogueBoxRuntimeOverride, setActiveDialogueBoxVisualUIStyle } from './style/binding'

const { Typing, Wait, WaitingForInput, Destroyed } = ContentUIStatus
const BEAT = { beatMs: 200, openRatio: 0.9 }

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function setUp(sound: Partial<SoundSystemApi> = {}) {
  const settings = { ...DEFAULT_PLAYER_SETTINGS }
  const variables = new Map<string, unknown>()
  const { engine, scripting } = createTestEngine({
    parts: {
      ConfigSystem: () => fake({ getAllSettings: () => settings }),
      SoundSystem: () => fake(sound),
      CustomSlotSystem: (engine) => new QEVCustomSlotSystem(engine),
      // Any name counts as a system variable here, so the name of a new speaker lands in the map,
      // where tests can read it.
      VariableSystem: () =>
        fake({ isSystemVariable: () => true, setSystemValue: (name, value) => void variables.set(name, value) }),
    },
  })
  const slots = engine.getSubSystem(QEVEngineSubSystem.CustomSlotSystem)
  void slots.initialize()
  const dialogue = new QEVDialogueSystem(engine)
  const { controller } = dialogue

  const add = () => document.body.appendChild(document.createElement('div'))
  const [root, frame, text] = [add(), add(), add()]
  controller.attachElements(add(), add(), add(), frame, text)
  controller.attachDialogueMotionElement('$root', root)
  // The key matches the id of the element in the moving style further down, which is how that
  // style's motion finds this element.
  controller.attachDialogueMotionElement('dialogue-frame', frame)
  onTestFinished(() => {
    dialogue.destroy()
    document.body.replaceChildren()
  })
  // With no fade, the time a line takes follows from its glyph intervals, its waits and the delay
  // given here.
  const styleWith = (delay: number) =>
    patchDialogueBoxRuntimeOverride(engine, {
      behavior: { text: { char_interval: 70, char_fade_in: 0 }, wait_cursor: { delay_after_text: delay } },
    })
  styleWith(0)

  const statuses: ContentUIStatus[] = []
  // The Typing of a new line is set in the store alone, so this list starts with the first wait or
  // the end of the text.
  controller.listen('status', (status) => statuses.push(status))
  const onContentStart = vi.fn()
  // Timers go first, then the tweens, which are updated by hand, then a step of zero length that
  // lets the work set off by them run on.
  const pass = async (ms: number) => {
    await vi.advanceTimersByTimeAsync(ms)
    engine.uiTweenGroup.update(performance.now())
    await vi.advanceTimersByTimeAsync(0)
  }
  const say = (
    line: OPDialogue_NodeData,
    extras: { resolve?: VariableLineContentResolver; signal?: AbortSignal } = {},
  ) => dialogue.dialogue('id', line, true, undefined, extras.resolve, extras.signal, onContentStart)
  // Does not await the line: its promise settles only when the text is revealed or reaches a wait,
  // and that needs the time that pass supplies.
  const begin = async (...line: Parameters<typeof say>) => {
    void say(...line)
    await pass(0)
  }
  const parts = { engine, scripting, settings, variables, slots, dialogue, controller }
  return { ...parts, root, frame, text, statuses, onContentStart, styleWith, pass, say, begin }
}

// The rows fit a factor of (100 - setting) / 50 on the authored interval: 70 ms stays 70 at 50,
// doubles to 140 at 0 and vanishes at 100, while 20 ms at 75 gives 20 * 0.5 = 10. A speed of -1 is
// no valid interval, so the style's 70 is used.
test.each([
  ['the neutral setting', 50, undefined, 70],
  ['the slowest setting', 0, undefined, 140],
  ['the fastest setting', 100, undefined, 0],
  ["the line's own speed", 75, 20, 10],
  ['a line that shows at once', 0, 0, 0],
  ['a nonsensical speed', 50, -1, 70],
])('the interval for %s', async (_, textSpeed, speed, interval) => {
  const { dialogue, settings } = setUp()
  settings.textSpeed = textSpeed
  expect(await dialogue.properTextSpeedWithData({ text: 'a', speed })).toBeCloseTo(interval)
})

test('a line whose style has no readable place is still typed, where the line before stood', async () => {
  const { engine, controller, text, begin, pass } = setUp()
  await begin({ text: 'a' })
  const { pos, size } = controller.store.getState()
  // The geometry cannot read a position in em here, so applyStyle returns before it touches place
  // or size.
  patchDialogueBoxRuntimeOverride(engine, { layout: { box: { position: ['10em', '0'] } } })
  await begin({ text: 'b' })
  await pass(500)
  expect(text.textContent).toBe('b')
  expect(controller.store.getState()).toMatchObject({ pos, size })
})

test('auto mode types at its own speed', async () => {
  const { dialogue, settings, scripting } = setUp()
  settings.autoModeTextSpeed = 75
  scripting.autoMode = true
  expect(await dialogue.properTextSpeedWithData({ text: 'a' })).toBeCloseTo(35)
})

test('a line is typed with a blip for each glyph, and closing leaves nothing of it', async () => {
  const blips: string[] = []
  const { dialogue, text, frame, variables, begin, pass } = setUp({
    playDialogueVoiceBlip: (_, { glyph }) => void blips.push(glyph),
  })
  await begin({ text: '[b]你好[/b]呀', characterId: 'a', name: '阿青', voiceBlip: fake() })
  expect(dialogue.getDialogueStatus()).toBe(Typing)
  expect(variables.get(CURRENT_SPEAKER_VARIABLE)).toBe('阿青')
  await pass(300)
  expect(blips).toEqual(['你', '好', '呀'])
  expect(dialogue.store.state).toMatchObject({ status: WaitingForInput, hidden: false, size: { width: 1920 } })
  expect(dialogue.getCurrentLine()).toEqual({ speaker: '阿青', text: '你好呀' })
  expect(frame.style.opacity).toBe('1')

  // Not awaited: without animation everything is cleared before the call returns, and the next
  // expectations rely on that.
  void dialogue.destroyDialogue(false)
  expect([text.textContent, frame.style.opacity, variables.get(CURRENT_SPEAKER_VARIABLE)]).toEqual(['', '0', ''])
  expect([dialogue.getCurrentLine(), dialogue.controller.hasDialogueLine()]).toEqual([null, false])
})

test('an untimed wait offers its segment, and typing is reported again after a timed one', async () => {
  const { controller, statuses, begin, pass } = setUp()
  await begin({ text: '一[wait]二[wait=200]三四五' })
  await pass(100)
  expect(controller.getInlineWaitSegment()?.textContent).toBe('一')
  void controller.continueDialogue()
  await pass(100)
  expect([controller.getDialogueStatus(), controller.getInlineWaitSegment()]).toEqual([Wait, null])
  await pass(600)
  // 一 is followed by the untimed wait, continueDialogue brings Typing, 二 leads to the 200 ms wait,
  // Typing returns by itself, and 三四五 ends in WaitingForInput.
  expect(statuses).toEqual([Wait, Typing, Wait, Typing, WaitingForInput])
})

test('a press cuts the pause after the text short, and a late "continue" changes nothing', async () => {
  const { controller, statuses, styleWith, begin, pass } = setUp()
  styleWith(500)
  await begin({ text: '一' })
  await pass(400)
  // After 400 ms the glyph is out but the pause of 500 ms is not over, so no status has been
  // reported yet.
  expect(statuses).toEqual([])
  await controller.finishedDialogue()
  await controller.continueDialogue()
  await pass(1000)
  expect(statuses).toEqual([WaitingForInput])
})

test('a failing style fails only the line that is still wanted', async () => {
  const { slots, text, say } = setUp()
  slots.setSlotHook(QEVSlotType.DialogueBox, (line) => {
    if (line.text === 'bad') throw new Error('no style')
    return null
  })
  // Both start in the same tick, so the second request overtakes the first, whose error is
  // swallowed. Having no speed, the first already asks for its style while its interval is worked
  // out.
  await Promise.all([say({ text: 'bad' }), say({ text: 'good', speed: 0 })])
  expect(text.textContent).toBe('good')
  // Speed 0 skips that early lookup, so here the error comes from the controller's own style step.
  // As nothing newer was asked for, it reaches the caller.
  await expect(say({ text: 'bad', speed: 0 })).rejects.toThrow('no style')
})

test('a style that fails under a line leaves it as it stands', async () => {
  const { dialogue, slots, text, say, pass } = setUp()
  await say({ text: 'here', speed: 0 })
  slots.setSlotHook(QEVSlotType.DialogueBox, () => {
    throw new Error('no style')
  })
  const warn = muteConsole('warn')
  dialogue.applyStyleSwitch({ kind: 'patch', override: {} })
  await pass(0)
  // applyStyleSwitch returns nothing to await, so the failed restyling shows only as a single
  // warning.
  expect([text.textContent, warn.mock.calls.length]).toEqual(['here', 1])
})

test('a line that starts while the box is closing is not wiped', async () => {
  const { dialogue, text, frame, say, pass } = setUp()
  await say({ text: 'old', speed: 0 })
  await pass(300)
  const closing = dialogue.destroyDialogue()
  await pass(100)
  expect([text.textContent, dialogue.getDialogueStatus()]).toEqual(['old', Destroyed])
  await say({ text: 'new', speed: 0 })
  await pass(300)
  // The close resolves too, but it finds a newer generation and leaves the content alone.
  await closing
  expect([text.textContent, frame.style.opacity, dialogue.isDialogueHidden()]).toEqual(['new', '1', false])
})

test('a changed variable reaches the line once it is complete', async () => {
  const { controller, text, begin, pass } = setUp()
  await begin({ text: 'Hello' }, { resolve: (names) => (names.includes('I18N') ? { text: '你好' } : null) })
  expect(controller.refreshVisibleVariableProjection(['I18N'])).toBe('queued')
  expect(text.textContent).toBe('Hello')
  await pass(500)
  expect([text.textContent, controller.getDialogueLine()?.text]).toEqual(['你好', '你好'])
  expect(controller.refreshVisibleVariableProjection(['I18N'])).toBe('unchanged')
  void controller.destroyDialogue()
  // Closing moved the controller's generation on, so the line's request no longer counts as
  // current, even while the box fades.
  expect(controller.refreshVisibleVariableProjection(['I18N'])).toBe('unavailable')
})

test('each shaking line restarts the shake, and a calm one ends it', async () => {
  const { text, say } = setUp()
  const shake = { kind: 'shake', target: 'line', strength: 'normal', playback: 'once', iterations: 2 } as const
  const markers = []
  for (const textMotion of [shake, shake, shake, undefined]) {
    await say({ text: 'a', speed: 0, textMotion })
    markers.push(text.dataset.dialogueTextMotionRun)
  }
  // The mark has to change from one shaking line to the next for the shake to start over, so two
  // values take turns; without motion it is removed.
  expect(markers).toEqual(['a', 'b', 'a', undefined])
})

test('the speaker speaks while the text is typed or its own voice plays, unless the box is hidden', async () => {
  const { dialogue, begin, pass } = setUp({ isSoundPlaying: (_, id) => id === 'voice' })
  await begin({ text: 'aaaa', characterId: 'a', voice: 'voice.ogg' })
  await pass(50)
  expect([dialogue.isCharacterSpeaking('a'), dialogue.isCharacterSpeaking('b')]).toEqual([true, false])
  expect(dialogue.sampleCharacterLipSync('a', BEAT)).toMatchObject({ openness: 1 })
  await pass(500)
  expect(dialogue.sampleCharacterLipSync('a', BEAT)).toBeNull()
  dialogue.setPlayingVoiceId('voice')
  // The fake sound offers no envelope to follow, so the answer is the plain "speaking" and not a
  // measured opening.
  expect(dialogue.sampleCharacterLipSync('a', BEAT)).toBe('speaking')
  await dialogue.hideDialogueIfNeeded()
  expect(dialogue.isCharacterSpeaking('a')).toBe(false)

  await begin({ text: 'bbbb', characterId: 'b' })
  await pass(50)
  // The old voice still plays, but this line has none of its own, so the mouth follows the typing
  // and stops with it.
  expect(dialogue.sampleCharacterLipSync('b', BEAT)).toMatchObject({ openness: 1 })
  await pass(500)
  expect([dialogue.isCharacterSpeaking('b'), dialogue.sampleCharacterLipSync('b', BEAT)]).toEqual([false, null])
})

describe('under a style with its own motion', () => {
  // The entrance lasts 300 ms after a delay of 200, and the exit 200 ms; the times passed in the
  // tests below are to be read against these.
  const styleDocument = (enabled: boolean) => ({
    version: 1,
    canvas: { width: 1920, height: 1080 },
    dialogueMotion: { version: 1, enabled },
    transition: { enter: { preset: 'fade', durationMs: 300, delayMs: 200 }, exit: { preset: 'fade', durationMs: 200 } },
    elements: [{ id: 'dialogue-frame', type: 'dialogue-frame', rect: { x: 0, y: 800, w: 1920, h: 280 } }],
  })

  function setUpMoving() {
    const box = setUp()
    const switchMotion = (enabled: boolean) =>
      setActiveDialogueBoxVisualUIStyle(
        box.engine,
        { source: 'user', id: String(enabled) },
        JSON.stringify(styleDocument(enabled)),
      )
    switchMotion(true)
    return { ...box, switchMotion, phase: () => box.controller.getDialoguePresentationSnapshot()?.phase }
  }

  test('text and voice wait for the entrance, which the next line does not repeat', async () => {
    const { controller, onContentStart, phase, begin, pass } = setUpMoving()
    await begin({ text: 'one' })
    // 190 ms is short of even the delay of 200, so the content must not have started.
    await pass(190)
    expect([phase(), onContentStart.mock.calls.length]).toEqual(['entering', 0])
    expect(controller.isDialogueMotionInteractive()).toBe(false)
    await pass(400)
    expect(controller.isDialogueMotionInteractive()).toBe(true)
    await begin({ text: 'two' })
    // The box was already showing, so the second line starts its content without a delay and the
    // phase stays visible.
    expect([phase(), onContentStart.mock.calls.length]).toEqual(['visible', 2])
  })

  test('a press during the entrance is spent on it, and only that one', async () => {
    const { controller, text, phase, begin, pass } = setUpMoving()
    await begin({ text: 'one' })
    await controller.finishedDialogue()
    expect(controller.finishDialogueMotion()).toBe(true)
    await pass(0)
    // Still Typing: the press ended the entrance and did not also complete the text.
    expect([phase(), text.textContent, controller.getDialogueStatus()]).toEqual(['visible', 'one', Typing])
    expect(controller.finishDialogueMotion()).toBe(false)
  })

  test('the leaving box keeps presenting its line', async () => {
    const { dialogue, controller, root, phase, begin, pass } = setUpMoving()
    await begin({ text: 'one', speed: 0 })
    await pass(600)
    void dialogue.destroyDialogue()
    // The box counts as hidden and closed at once; the presented getters keep the older values for
    // the 200 ms of the exit.
    expect(controller.getDialogueLine()).toBeNull()
    expect(controller.getPresentedDialogueLine()?.text).toBe('one')
    expect(controller.getPresentedDialogueStatus()).toBe(WaitingForInput)
    await pass(250)
    expect([phase(), root.style.opacity, controller.hasDialogueLine()]).toEqual(['absent', '0', false])
  })

  test('an aborted run closes the box at once, without starting the voice', async () => {
    const { controller, onContentStart, phase, say, pass } = setUpMoving()
    const run = new AbortController()
    const spoken = say({ text: 'one' }, { signal: run.signal })
    await pass(50)
    // 50 ms is before the content may start, so the waiting line gives up, and its promise
    // resolves instead of rejecting.
    run.abort()
    await spoken
    expect([phase(), controller.hasDialogueLine(), onContentStart.mock.calls]).toEqual(['absent', false, []])
  })

  test('a box closed while the motion was off enters again when it is back on', async () => {
    const { dialogue, root, text, switchMotion, phase, begin, pass } = setUpMoving()
    await begin({ text: 'one' })
    switchMotion(false)
    await pass(0)
    expect([phase(), root.style.opacity, text.textContent]).toEqual([undefined, '', 'one'])
    await dialogue.destroyDialogue(false)
    switchMotion(true)
    await begin({ text: 'two' })
    // The box was closed while the motion was off, so the motion must not take it for one that is
    // still visible.
    expect(phase()).toBe('entering')
  })
})
