import { sleep } from '@engine/base/signals'
import { OPBranch } from '@engine/scripting/operations/control/branch'
import { OPWait } from '@engine/scripting/operations/flow/wait'
import { TestScreen } from '@engine/testing/fakes/test-screen'
import { type DialogueGame, playDialogue, quickLine, slowLine } from '@engine/testing/rigs/dialogue-game'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { BuiltinInputAction, KEEPS_INPUT_ATTRIBUTE } from '@engine/types/input'
import { describe, expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'

/** Long enough for a doubled press, or a timer of 20 ms, to show. */
const QUIET_MS = 250

const stage = (game: DialogueGame) => game.find('#dialogue-box-layer-container')
const enter = () => userEvent.keyboard('{Enter}')
const pressNow = (game: DialogueGame) => stage(game).dispatchEvent(new MouseEvent('mousedown', { bubbles: true }))
const historyOf = ({ engine }: DialogueGame) =>
  engine
    .getSubSystem(QEVEngineSubSystem.HistorySystem)
    .getHistoryData()
    .map(({ text }) => text)

async function staysAt(game: DialogueGame, state: string) {
  await game.reaches(state)
  await sleep(QUIET_MS)
  expect(game.state()).toBe(state)
}

const SLOWLY_ENTERING = {
  version: 2,
  name: 'slow',
  canvas: { width: 1920, height: 1080 },
  dialogueMotion: { version: 1, enabled: true },
  elements: ['dialogue-frame', 'dialogue-text'].map((type) => ({
    id: type,
    type,
    rect: { x: 0, y: 800, w: 1920, h: 280 },
    style: {},
    props: { runtimeOverride: true },
    animation: { enter: { preset: 'fade', durationMs: 5000, delayMs: 5000 } },
  })),
}

describe('one press does one thing', () => {
  test.each<[string, (game: DialogueGame) => Promise<void>]>([
    ['Enter', enter],
    ['Space', () => userEvent.keyboard(' ')],
    ['a click', (game) => userEvent.click(stage(game))],
    ['the wheel', (game) => userEvent.wheel(stage(game), { delta: { y: 100 } })],
  ])('%s shows the box, completes, resumes and advances', async (_, press) => {
    const game = await playDialogue([slowLine('on[wait]e'), slowLine('two')])
    await game.reaches('one typing')
    await userEvent.click(stage(game), { button: 'right' })
    await game.reaches('one typing hidden')
    await press(game)
    await staysAt(game, 'one typing')
    await press(game)
    await staysAt(game, 'one paused')
    await press(game)
    await staysAt(game, 'one complete')
    await press(game)
    await staysAt(game, 'two typing')
  })

  test('Enter shows a text again that was hidden while a button beside it had the focus', async () => {
    const game = await playDialogue([slowLine('one')])
    await game.reaches('one typing')
    const button = document.createElement('button')
    button.setAttribute(KEEPS_INPUT_ATTRIBUTE, 'press')
    stage(game).append(button)
    button.focus()
    await userEvent.keyboard('{Delete}')
    await game.reaches('one typing hidden')
    await enter()
    await staysAt(game, 'one typing')
  })

  test('a key leaves the focus on a screen that stays, whether a text shows or not', async () => {
    const game = await playDialogue([slowLine('one')])
    await game.reaches('one typing')
    const field = document.createElement('input')
    game.find('.top-ui').append(field)
    field.focus()
    await userEvent.keyboard('a{Delete}')
    await game.reaches('one typing hidden')
    await userEvent.keyboard('b')
    expect([document.activeElement, field.value]).toEqual([field, 'ab'])
  })

  test('the first press on an entering box only ends its motion', async () => {
    const game = await playDialogue([slowLine('one'), slowLine('two')], SLOWLY_ENTERING)
    const phase = () => game.find('[data-dialogue-motion-root]').dataset.dialogueMotionPhase
    await expect.poll(phase).toBe('entering')
    await enter()
    await staysAt(game, 'one typing')
    expect(phase()).toBe('visible')
    await enter()
    await staysAt(game, 'one complete')
  })

  test('two presses within one frame complete the line and advance', async () => {
    const game = await playDialogue([slowLine('one'), slowLine('two')])
    await staysAt(game, 'one typing')
    pressNow(game)
    pressNow(game)
    await staysAt(game, 'two typing')
  })

  test.each<[string, (game: DialogueGame) => unknown]>([
    [
      'a modal screen',
      ({ engine }) => engine.getSubSystem(QEVEngineSubSystem.DeviceInputSystem).switchToModalChannel(),
    ],
    ['a performance', ({ scripting }) => scripting.acquirePerformanceInputLock()],
  ])('a press kept for a hurried line is dropped when %s takes the input first', async (_, takeInput) => {
    const game = await playDialogue([slowLine('one'), slowLine('two')])
    await staysAt(game, 'one typing')
    pressNow(game)
    pressNow(game)
    takeInput(game)
    await staysAt(game, 'one complete')
  })

  test('a press on every frame counts every time', async () => {
    const game = await playDialogue(['one', 'two', 'three', 'four', 'five'].map((text) => slowLine(text)))
    await staysAt(game, 'one typing')
    for (let presses = 0; presses < 7; presses++) {
      pressNow(game)
      await new Promise(requestAnimationFrame)
      await sleep(0)
    }
    await staysAt(game, 'four complete')
  })

  test('the press that ends a line does not end the wait after it', async () => {
    const game = await playDialogue([quickLine('one'), new OPWait({ time: 0, waitForInput: true }), quickLine('two')])
    await game.reaches('one complete')
    await userEvent.click(stage(game))
    await staysAt(game, 'one complete')
    await userEvent.click(stage(game))
    await game.reaches('two complete')
  })

  test('the Enter that ends a line does not answer the choice after it', async () => {
    const choices = ['left', 'right'].map((text) => ({ text, nodes: [slowLine(text)] }))
    const game = await playDialogue([quickLine('one'), new OPBranch({ id: 'q', choices })])
    await game.reaches('one complete')
    await enter()
    await expect.poll(() => document.activeElement?.textContent).toBe('left')
    await staysAt(game, 'one complete')
    await enter()
    await staysAt(game, 'left typing')
    await enter()
    await game.reaches('left complete')
  })

  test('presses during a seek do not move its target', async () => {
    const game = await playDialogue(Array.from({ length: 40 }, (_, index) => slowLine(`line${index}`)))
    await game.reaches('line0 typing')
    game.engine.seekTo(30)
    pressNow(game)
    pressNow(game)
    await expect.poll(game.state).toMatch(/^line30/)
    await staysAt(game, game.state())
  })

  test('a key bound to two actions advances, and "r" replays the voice', async () => {
    const game = await playDialogue([quickLine('one'), quickLine('two')])
    const replay = vi.spyOn(game.engine.getSubSystem(QEVEngineSubSystem.SoundSystem), 'replayRecentVoice')
    game.engine.getSubSystem(QEVEngineSubSystem.DeviceInputSystem).rebindAction(BuiltinInputAction.HideDialogue, [' '])
    await game.reaches('one complete')
    await userEvent.keyboard('rx ')
    await staysAt(game, 'two complete')
    expect(replay).toHaveBeenCalledOnce()
  })

  test('a performance takes the input away and brings a hidden box back', async () => {
    const game = await playDialogue([quickLine('one'), quickLine('two')])
    await game.reaches('one complete')
    await userEvent.keyboard('{Delete}')
    await game.reaches('one complete hidden')
    const release = game.scripting.acquirePerformanceInputLock()
    await enter()
    await staysAt(game, 'one complete')
    release()
    await enter()
    await game.reaches('two complete')
  })
})

describe('auto mode', () => {
  test('waits for the voice, then goes through inline waits and lines that show at once', async () => {
    const game = await playDialogue([quickLine('one'), quickLine('t[wait]wo'), quickLine('three'), slowLine('four')])
    await game.reaches('one complete')
    game.dialogue.setPlayingVoiceId('voice')
    game.scripting.setAutoMode(true, 20)
    await staysAt(game, 'one complete')
    game.dialogue.setPlayingVoiceId('')
    await staysAt(game, 'four typing')
  })

  test('ends with a press, which advances once', async () => {
    const game = await playDialogue([quickLine('one'), quickLine('two'), quickLine('three')])
    await game.reaches('one complete')
    game.scripting.setAutoMode(true, 600_000)
    await enter()
    await staysAt(game, 'two complete')
    expect(game.scripting.isInAutoMode()).toBe(false)
  })

  test('ignores the player while the script has locked it', async () => {
    const game = await playDialogue([quickLine('one'), quickLine('two')])
    await game.reaches('one complete')
    game.scripting.unsafe_setScriptLockedAutoMode(true, false)
    game.scripting.directlySetAutoMode(true, 600_000)
    await enter()
    await staysAt(game, 'one complete')
  })

  test('rests under a modal screen', async () => {
    const game = await playDialogue([quickLine('one'), slowLine('two')])
    await game.reaches('one complete')
    const screen = new TestScreen('menu')
    void game.engine.getSubSystem(QEVEngineSubSystem.UISystem).openModal(screen)
    game.scripting.setAutoMode(true, 20)
    await staysAt(game, 'one complete')
    screen.close()
    await game.reaches('two typing')
  })
})

describe('skip mode', () => {
  const letSkip = ({ engine }: DialogueGame, lines: 'all' | 'read') =>
    engine.getSubSystem(QEVEngineSubSystem.ConfigSystem).updateOption('skipMode', lines)

  test('runs while its key is held, and leaves out no line', async () => {
    const texts = ['one', 't[wait]wo', 'three', 'four']
    const game = await playDialogue([
      ...texts.map((text) => slowLine(text)),
      new OPWait({ time: 0, waitForInput: true }),
    ])
    await letSkip(game, 'all')
    await game.reaches('one typing')
    await userEvent.keyboard('{Control>}')
    await staysAt(game, 'four complete')
    await userEvent.keyboard('{/Control}')
    expect(historyOf(game)).toEqual(['one', 'two', 'three', 'four'])
    expect(game.scripting.isInSkipMode()).toBe(false)
  })

  test('rests under a modal screen', async () => {
    const game = await playDialogue([quickLine('one'), quickLine('two')])
    await letSkip(game, 'all')
    await game.reaches('one complete')
    const screen = new TestScreen('menu')
    void game.engine.getSubSystem(QEVEngineSubSystem.UISystem).openModal(screen)
    await expect.poll(() => stage(game).classList.contains('disable-pointer-events')).toBe(true)
    game.scripting.setSkipMode(true)
    await staysAt(game, 'one complete')
    screen.close()
    await game.reaches('two complete')
  })

  test('on unread text its key is one ordinary press', async () => {
    const game = await playDialogue([slowLine('one'), slowLine('two')])
    await letSkip(game, 'read')
    await game.reaches('one typing')
    await userEvent.keyboard('{Control}')
    await staysAt(game, 'one complete')
    await userEvent.keyboard('{Control}')
    await staysAt(game, 'two typing')
  })
})
