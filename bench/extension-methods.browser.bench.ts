/*
 * Times the engine's jump to the last node of a story when thousands of extension method calls lie
 * before it. Short and long seeks are compared to show how the cost grows with the number of
 * calls. Each call adds to a variable of the `Town` extension, so every seek can be checked for
 * calls that were skipped or made twice.
 */
import { collectExtensionExports } from '@engine/extension-host/loader/collect-exports'
import { block } from '@engine/testing/fixtures/blocks'
import { extensionRecord } from '@engine/testing/fixtures/extensions'
import { muteConsole } from '@engine/testing/probes/console'
import { wireExtensions } from '@engine/testing/rigs/extension-hosts'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { expect, test } from 'vitest'
import { defineSave, Extension } from '../src/sdk/sdk'
import { openGame } from '../tests/stage/game'
import { compile, say } from '../tests/stage/sample'
import { elapsedMs, median, report } from './figures'

const REPEATS = 3

class Town extends Extension.withSave(defineSave({ gold: { type: 'number', persistence: 'slot', default: 0 } })) {
  static earn = Town.method({
    title: 'Earn',
    schema: { amount: { type: 'number', default: 1 } },
    run(_context, { amount }) {
      this.save.set('gold', this.save.get('gold') + amount)
    },
  })
}

test('a seek over method calls', async () => {
  muteConsole('warn')
  const { engine, restAt } = await openGame()
  const variables = engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
  const { loadProgram } = wireExtensions(engine, [extensionRecord('town'), extensionRecord('broken')])
  // One extension loads and the other always fails. The calls of this mock are counted over all
  // seven seeks, failed loads included.
  loadProgram.mockImplementation(async (id) => {
    if (id === 'broken') throw new SyntaxError(id)
    return collectExtensionExports({ Town })
  })

  async function seekOver(calls: number): Promise<number> {
    const call = (index: number) => block('callExtensionFunction', { target: 'town/earn' }, `call-${index}`)
    const nodes = compile([[...Array.from({ length: calls }, (_, index) => call(index)), say('终')]])
    // Each call adds the default amount of 1, so from zero a seek over 5,000 calls must leave
    // exactly 5,000.
    variables.setValue('town.gold', 0)
    // The clock stops when the engine reports the target reached. The wait for the line to rest
    // comes after that and is not timed.
    const ms = await elapsedMs(
      () => new Promise<void>((onTargetReached) => void engine.reload(nodes, nodes.length - 1, { onTargetReached })),
    )
    await restAt('终')
    expect(variables.getValue('town.gold')).toBe(calls)
    return ms
  }

  // The first seek also pays for compiling the engine's own code.
  await seekOver(1_000)
  const [short, long]: [number[], number[]] = [[], []]
  // Short and long seeks take turns, so a machine that slows down affects both.
  for (let repeat = 0; repeat < REPEATS; repeat++) {
    short.push(await seekOver(5_000))
    long.push(await seekOver(20_000))
  }
  report('methods: seek over 5,000 calls', 'ms', ...short)
  // About 4 means that the cost grows in step with the calls, while 16 would mean that it grows
  // with their square.
  report('methods: growth over 4 times the calls', 'x', median(long) / median(short))
  report('methods: programs loaded', 'loads', loadProgram.mock.calls.length)
})
