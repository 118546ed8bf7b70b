import { QEVVariableSystem } from '@engine/application/variable/variable-system'
import { muteConsole } from '@engine/testing/probes/console'
import { createTestRuntime } from '@engine/testing/rigs/test-runtime'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { expect, test, vi } from 'vitest'
import { OPSetver } from '../state/setver'
import { OPEnterAutoPlay, OPExitAutoPlay } from './auto-play'
import { OPEndChapter } from './end-chapter'
import { OPReturnToEntry } from './return-to-entry'
import { OPWait } from './wait'

test.each([
  ['plays', 0, ['ask pick', 'chapterEnd', 'run next', 'run last']],
  ['is replayed', 3, ['replay next', 'run last']],
])('a chapter that ends inside an arm goes on with the next when it %s', async (_, target, expected) => {
  const { runtime, step, choice, traceEvents, settle } = createTestRuntime()
  const pick = choice('pick', [new OPEndChapter({ targetNodeIndex: 2 }), step('rest of arm')])
  traceEvents('chapterEnd')
  runtime.addOPNode([pick, step('rest of chapter'), step('next'), step('last')])
  const done = runtime.run(target)
  const before = await settle()
  pick.choose(0)
  await done
  expect([...before, ...(await settle())]).toEqual(expected)
})

test.each([
  ['the end of the last chapter', new OPEndChapter()],
  ['a return to the entry, while the page is still loading,', new OPReturnToEntry()],
])('%s stops the story', async (_, node) => {
  muteConsole('warn')
  vi.stubGlobal('location', { href: 'http://game.test/', reload() {} })
  vi.stubGlobal('history', { pushState() {} })
  const { runtime, step, trace } = createTestRuntime()
  runtime.addOPNode([node, step('never')])
  expect([await runtime.run(), trace]).toEqual([false, []])
})

test('a stop ends a timed wait, and nothing after it runs', async () => {
  muteConsole('warn')
  const { runtime, step, settle, trace } = createTestRuntime()
  runtime.addOPNode([new OPWait({ time: 600_000 }), step('never')])
  const done = runtime.run()
  await settle()
  runtime.stop()
  expect([await done, trace]).toEqual([false, []])
})

test.each([
  ['played', 0],
  ['sought', 1],
])('auto play that the script has locked holds until the script lets go, when %s', async (_, target) => {
  muteConsole('warn')
  const { runtime, step } = createTestRuntime()
  const modes: boolean[] = []
  const note = () => void modes.push(runtime.isInAutoMode())
  runtime.addOPNode([
    new OPEnterAutoPlay({ allowInterrupt: false }),
    step('the player objects', () => runtime.setAutoMode(false)),
    step('locked', note),
    new OPExitAutoPlay(),
    step('free', note),
  ])
  await runtime.run(target)
  expect(modes).toEqual([true, false])
})

test.each([
  ['navigation', 12],
  ['archive-restore', 11],
] as const)('a replay for %s passes a wait at once and counts to %i', async (seekPurpose, expected) => {
  const { engine, runtime } = createTestRuntime({ VariableSystem: (owner) => new QEVVariableSystem(owner) })
  const variables = engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
  const count = () => new OPSetver({ key: 'x', op: '+=', aKind: 'lit', a: 1, bKind: 'none' })
  variables.setValue('x', 10)
  runtime.addOPNode([count(), new OPWait({ time: 0, waitForInput: true }), count()])
  await runtime.run(2, { seekPurpose })
  expect(variables.getValue('x')).toBe(expected)
})
