/*
 * Tests the operations that set variables or hold the story for the player, against a recording
 * engine whose variables and input history are plain objects. Live runs are driven by fake slot
 * and view answers, replays by prefilled records. The cases follow a value from operand or screen
 * into the variable and the history, and check when a replay may not write and what a stopped run
 * leaves behind.
 */
import { muteConsole } from '@engine/testing/probes/console'
import { type Answers, createRecordingEngine } from '@engine/testing/rigs/recording-engine'
import type { MessageInvocation } from '@engine/types/system-slots'
import type { InputBoxContext } from '@engine/types/ui'
import { expect, test } from 'vitest'
import { OPWait } from '../flow/wait'
import type { InputBoxData } from './built-in-input'
import { OPInputBox } from './input-box'
import { OPSetver, type SetverData } from './setver'
import { OPSystemMessage } from './system-message'

/**
 * The handlers change the very objects passed in, so a test can read results from its own
 * variables as well as from the returned ones.
 */
function createGame(
  variables: Record<string, unknown> = {},
  answers: Answers = {},
  inputs: Record<string, string> = {},
) {
  // The given answers are spread last, so a test can replace any of the default handlers.
  const game = createRecordingEngine({
    'variable.getValue': (name: string) => variables[name],
    'variable.setValue': (name: string, value: unknown) => Object.assign(variables, { [name]: value }),
    'history.getHistoryInputBoxData': (id: string) => inputs[id],
    'history.recordInputBoxData': (id: string, text: string) => Object.assign(inputs, { [id]: text }),
    ...answers,
  })
  return { ...game, variables, inputs }
}

/**
 * Without overrides this writes the literal 2 into x.
 */
const setver = (fields: Partial<SetverData>) =>
  new OPSetver({ key: 'x', op: '=', aKind: 'lit', a: 2, bKind: 'none', ...fields })
const confirmation = () => new OPSystemMessage({ id: 'q', mode: 'confirm', resultVariable: 'x' })
/**
 * Stands for a screen that never closes by itself.
 */
const never = () => new Promise(() => {})

// The first row has no second operand kind, so its 5 is ignored. The second computes 10 + 10 * 3 =
// 40. Since x holds a number, "+5" is read as 5 and gives 15, while " gold" stays text and is
// joined. "1e999" would be infinite and therefore stays text. Dividing by 0 is stored as 0.
test.each<[Partial<SetverData>, unknown]>([
  [{ b: 5, binOp: '*' }, 2],
  [{ op: '+=', aKind: 'var', a: 'x', bKind: 'lit', b: 3, binOp: '*' }, 40],
  [{ aKind: 'var', a: 'unset', bKind: 'lit', b: 1, binOp: '+' }, 1],
  [{ op: '+=', a: ' gold' }, '10 gold'],
  [{ op: '+=', a: '+5' }, 15],
  [{ op: '+=', a: '.5' }, 10.5],
  [{ a: '1e3' }, 1000],
  [{ a: '1e999' }, '1e999'],
  [{ op: '/=', a: 0 }, 0],
  [{ a: -1, bKind: 'lit', b: 0, binOp: '*' }, 0],
])('with x at 10, %j writes %j', (fields, expected) => {
  // The division by zero logs a warning.
  muteConsole('warn')
  const { engine, variables } = createGame({ x: 10 })
  setver(fields).run(engine)
  // `toBe` tells 0 from -0, so the row with -1 * 0 proves that the sign is dropped.
  expect(variables.x).toBe(expected)
})

// Ordinary navigation writes even a session variable. A loaded archive blocks the write, and a
// snapshot blocks it for a session variable or for one reset at launch.
test.each([
  ['navigation', 'session', false, true],
  ['archive-restore', 'slot', false, false],
  ['snapshot-restore', 'slot', false, true],
  ['snapshot-restore', 'session', false, false],
  ['snapshot-restore', 'slot', true, false],
])('a replay for %s, of a %s variable reset at launch: %s, writes: %s', async (purpose, scope, reset, writes) => {
  // One record, "true", serves both the input and the confirmation. Each node would store
  // something other than "kept", so a changed x shows that a write took place. The game is made
  // anew for each node.
  for (const node of [setver({}), new OPInputBox({ id: 'q', variable: 'x' }), confirmation()]) {
    const { engine, variables } = createGame(
      { x: 'kept' },
      { 'script.getActiveSeekPurpose': purpose, 'variable.getPersistence': scope, 'variable.isResetOnLaunch': reset },
      { q: 'true' },
    )
    await node.runImmediately(engine)
    expect(variables.x !== 'kept').toBe(writes)
  }
})

test('an input asks through its slot and records what the screen wrote', async () => {
  const variables = { age: 20 }
  // Plays the screen's part: it writes the variable itself, as the input slot is expected to.
  const { engine, calls, inputs } = createGame(variables, {
    'slots.invoke': () => Object.assign(variables, { age: 31 }),
  })
  const title = { blockId: 'b', field: 'title', resolverKind: 'catalog', resolve: () => 'Age?' } as const
  const node = new OPInputBox({ id: 'q', variable: 'age', required: false, step: -1, localizations: { title } })
  expect(await node.run(engine)).toBe(31)
  // The type and the default 20 come from the variable's present value. `required: false` gives
  // way because the input is numeric, and the step of -1 is replaced by 1.
  expect(calls[0]?.[2]).toMatchObject({ valueType: 'number', title: 'Age?', defaultValue: 20, required: true, step: 1 })
  // The number 31 is kept as text.
  expect(inputs).toEqual({ q: '31' })
  expect(calls.at(-1)).toEqual(['history.addHistoryData', { text: '[→] 31', isChoice: false }])
})

// Each row removes the source that won in the row before: first the record, then the present
// value, then the authored default, which leaves false as the empty bool.
test.each<[string, Partial<InputBoxData>, unknown, Record<string, string>, unknown]>([
  ['the recorded text in its type', { valueType: 'number' }, undefined, { q: '4' }, 4],
  ['the present value', { defaultValue: 'Mia' }, 'Ren', {}, 'Ren'],
  ['the default', { defaultValue: 'Mia' }, undefined, {}, 'Mia'],
  ['the empty value', { valueType: 'bool' }, undefined, {}, false],
])('a replayed input takes %s', async (_, data, current, recorded, expected) => {
  const { engine, variables, inputs } = createGame({ x: current }, {}, recorded)
  await new OPInputBox({ id: 'q', variable: 'x', ...data }).runImmediately(engine)
  // The record is checked too, because a replay that had to fall back must store its choice as
  // text.
  expect([variables.x, inputs.q]).toEqual([expected, String(expected)])
})

test('the built-in input stays open until its answer is accepted, and a replay gives that answer', async () => {
  const contexts: InputBoxContext[] = []
  let close = () => {}
  // `push` returns the new length, here 1, so the `&&` goes on to yield the fake view. That view
  // looks up `close` when called, by which time `openModal` has replaced it.
  const { engine } = createGame(
    {},
    {
      'ui.createInputView': (context: InputBoxContext) => contexts.push(context) && { close: () => close() },
      'ui.isUIOpened': true,
      'ui.openModal': () =>
        new Promise<void>((resolve) => {
          close = resolve
        }),
    },
  )
  const node = new OPInputBox({ id: 'q', onInputSubmitted: (name) => ({ status: name !== '', message: 'empty' }) })
  const answer = node.run(engine)
  // The run reaches `openModal` before its first pause, so the context is already there without
  // waiting.
  const [context] = contexts
  // The text is still empty, so the callback refuses it and the view stays open with the message.
  await context?.onInputSubmitted()
  expect(context?.errorMessage).toBe('empty')
  context?.setValue('Mia')
  await context?.onInputSubmitted()
  // The replay has no default to use; had the record been lost, it would give "Determined" instead
  // of "Mia".
  expect([await answer, await node.runImmediately(engine)]).toEqual(['Mia', 'Mia'])
})

// In the first row the later false comes too late. In the second, "yes" already counts as a no,
// and the true after it changes nothing.
test.each([
  ['keeps its first answer', [true, false], true],
  ['takes only true for a yes', ['yes', true], false],
  ['counts no answer as a no', [], false],
])('a confirmation %s', async (_, answers, expected) => {
  const { engine, variables, inputs } = createGame(
    {},
    {
      'slots.invoke': (_: string, message: MessageInvocation) => {
        // All answers arrive before the slot returns, as if the screen reported several times
        // before closing.
        for (const answer of answers) message.onResolve?.(answer)
      },
    },
  )
  expect(await confirmation().run(engine)).toBe(expected)
  expect([variables.x, inputs.q]).toEqual([expected, String(expected)])
})

test('a message box that cannot be shown counts as cancelled', async () => {
  const warnings = muteConsole('warn')
  // The rejection must not escape from `run`: it becomes a false answer and one warning.
  const { engine } = createGame({}, { 'slots.invoke': () => Promise.reject(new Error('no screen')) })
  expect(await confirmation().run(engine)).toBe(false)
  expect(warnings).toHaveBeenCalledOnce()
})

// The timed wait lasts ten minutes, far beyond a test's patience, so only the stop can end it in
// time.
test.each([
  ['an input', new OPInputBox({ id: 'q', variable: 'x' })],
  ['a built-in input', new OPInputBox({ id: 'q' })],
  ['a confirmation', confirmation()],
  ['a timed wait', new OPWait({ time: 600_000 })],
  ['a wait for the player', new OPWait({ time: 0, waitForInput: true })],
])('a stop ends %s and nothing is stored', async (_, node) => {
  const { engine, stopRun, variables, inputs } = createGame(
    { x: 'kept' },
    { 'slots.invoke': never, 'ui.createInputView': {}, 'ui.openModal': never, 'input.waitForAction': never },
  )
  const done = node.run(engine)
  // Comes while the step is pending. No fake screen ever settles, so `done` can resolve only
  // through the stop.
  stopRun()
  await done
  expect([variables, inputs]).toEqual([{ x: 'kept' }, {}])
})
