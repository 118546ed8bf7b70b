import { readRecord } from '@engine/content/read'
import { convertBlocksToOPNodes } from '@engine/scripting/compiler/compile'
import { block } from '@engine/scripting/compiler/test-blocks'
import { createStoryGame, line } from '@engine/testing/story-game'
import type { ChapterBlock } from '@engine/types/chapter'
import { expect, test } from 'vitest'

const OPERATIONS_PER_ROUND = 20

/** Rounds of one choice, one condition and variable writes. The arms' operations come on top of the count. */
function generateStory(operations: number): ChapterBlock[] {
  const add = (key: string) => block('setver', { key, op: '+=', aLit: '1' })
  const blocks = Array.from({ length: operations / OPERATIONS_PER_ROUND }, (_, round) => [
    block('choiceStart'),
    block('choiceOption', { text: 'left' }),
    add('left'),
    block('choiceOption', { text: 'right' }),
    add('right'),
    block('choiceEnd'),
    block('conditionStart', { expression: `left > ${round % 7}` }),
    add('ahead'),
    block('conditionElse'),
    add('behind'),
    block('conditionEnd'),
    ...Array.from({ length: OPERATIONS_PER_ROUND - 2 }, (_, step) => add(`counter${(round + step) % 200}`)),
  ])
  return blocks.flat().map((entry, index) => ({ ...entry, id: `block-${index}` }))
}

async function timed<Result>(work: () => Result): Promise<[ms: string, result: Awaited<Result>]> {
  const startMs = performance.now()
  const result = await work()
  return [`${(performance.now() - startMs).toFixed(0)} ms`, result]
}

/** Chromium rounds this figure and includes garbage, so it shows only the order of magnitude. */
function heapSize(): string {
  const bytes = Number(readRecord(Reflect.get(performance, 'memory')).usedJSHeapSize)
  return `${(bytes / 2 ** 20).toFixed(0)} MB`
}

test('compiling, seeking and restoring cost in proportion to the length of the story', async () => {
  const rows: string[] = []
  for (const operations of [5_000, 10_000, 20_000]) {
    const blocks = generateStory(operations)
    const [compile, compiled] = await timed(() => convertBlocksToOPNodes(blocks, { currentFragmentId: 'main' }))
    const nodes = [...compiled, line('end')]
    const game = createStoryGame()

    const [seek] = await timed(
      () => new Promise<void>((onTargetReached) => void game.engine.reload(nodes, operations, { onTargetReached })),
    )
    expect(await game.waitsAt()).toBe('end')
    const save = await game.save()
    const [restore, restored] = await timed(() => game.engine.reloadFromArchive(save))
    expect(restored).toBe(true)
    expect(await game.waitsAt()).toBe('end')
    expect(game.variables.getValue('left')).toBe(operations / OPERATIONS_PER_ROUND)
    rows.push(`${operations} operations: compile ${compile}, seek ${seek}, restore ${restore}, heap ${heapSize()}`)
  }
  console.info(rows.join('\n'))
})
