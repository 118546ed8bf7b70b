/*
 * Generates the stories that the benchmarks play: mixed rounds of scenes, lines, choices and
 * conditions, stories made of one nested kind, and a web of fragments that branch to each other.
 * The content follows from the index alone, so the same arguments give the same story. The mixed
 * and nested ones start with FIRST_LINE and end with LAST_LINE, which callers wait for to know
 * where the story stands.
 */
import { convertBlocksToOPNodes } from '@engine/scripting/compiler/compile'
import { block } from '@engine/testing/fixtures/blocks'
import type { ChapterBlock } from '@engine/types/chapter'
import type { OPNode } from '@engine/types/operation'
import { compile, say, scene, speak } from '../tests/stage/sample'

export const FIRST_LINE = '始发站到了。'
export const LAST_LINE = '终点站到了。'

const add = (key: string) => block('setver', { key, op: '+=', aLit: '1' })

/** Every text is new, as in a real story: nothing can be answered from a cache of lines. */
function round(index: number): ChapterBlock[] {
  const text = (step: number) =>
    `第${index}天的第${step}封信，[wait=200]还是[color=#9fb4dc]没有[/color]写上收信人的地址。`
  return [
    scene({ sceneId: index % 2 ? 'station' : 'post-office' }),
    ...[0, 1, 2].flatMap((step) => [
      say(text(step)),
      speak('tang', step % 2 ? 'laugh' : 'calm', 'left', text(step + 3)),
      speak('mio', step % 2 ? 'smile' : 'letter', 'right', text(step + 6)),
      add(`counter${(index + step) % 200}`),
    ]),
    block('choiceStart'),
    block('choiceOption', { text: '寄出' }),
    add('sent'),
    say(text(9)),
    block('choiceOption', { text: '留下' }),
    add('kept'),
    block('choiceEnd'),
    block('conditionStart', { expression: `sent > ${index % 7}` }),
    add('ahead'),
    block('conditionElse'),
    add('behind'),
    block('conditionEnd'),
  ]
}

/** Stories whose main list holds no line, so that every line stands in an arm or in a called fragment. */
export const NESTED_ROUNDS: Record<string, (text: string, index: number) => ChapterBlock[]> = {
  // The line stands in the first arm and the second stays empty.
  choices: (text) => [
    block('choiceStart'),
    block('choiceOption', { text: '寄出' }),
    say(text),
    block('choiceOption', { text: '留下' }),
    block('choiceEnd'),
  ],
  // The line stands in the else arm, and each round compares with a number of its own, so no two
  // expressions are alike.
  conditions: (text, index) => [
    block('conditionStart', { expression: `sent == ${index}` }),
    block('conditionElse'),
    say(text),
    block('conditionEnd'),
  ],
  // Wraps around the 100 letters that compileNestedStory supplies: round 250 calls letter50. The
  // text is left unused, as the line comes from the fragment.
  calls: (_, index) => [block('callFragment', { fragmentId: `letter${index % 100}` })],
}

export function compileNestedStory(kind: string, rounds: number): OPNode[] {
  const letters = Array.from({ length: 100 }, (_, index) => ({
    id: `letter${index}`,
    blocks: [say(`第${index}封信。`)],
  }))
  // An unknown kind adds no rounds, which leaves just the first and the last line.
  const round = NESTED_ROUNDS[kind] ?? (() => [])
  const middle = Array.from({ length: rounds }, (_, index) => round(`第${index}天的信。`, index)).flat()
  // Ids follow the position in the finished list, as blocks from the same builders need telling
  // apart.
  const blocks = [say(FIRST_LINE), ...middle, say(LAST_LINE)].map((entry, index) => ({
    ...entry,
    id: `block-${index}`,
  }))
  return convertBlocksToOPNodes(blocks, { fragments: letters })
}

/** Every fragment asks, and each answer leads on, ahead or back. */
export function compileRoads(count: number): OPNode[] {
  const fragments = Array.from({ length: count }, (_, index) => {
    // Adding count before the remainder keeps the step back from going negative: with 500
    // fragments, road0 leads to 1, 2, 3, 7 and 495. This holds from a count of 5 upwards.
    const choices = [1, 2, 3, 7, -5].map((step) => ({
      text: '走',
      fragmentId: `road${(index + step + count) % count}`,
    }))
    return { id: `road${index}`, blocks: [say(`第${index}个路口。`), block('branch', { choices })] }
  })
  return convertBlocksToOPNodes(fragments[0]?.blocks ?? [], { fragments })
}

/** Whole rounds that come nearest to this many operations. Those inside the arms come on top. */
export function generateStory(operations: number) {
  // The length of two rounds minus that of one cancels whatever compile adds once per story. If
  // two rounds gave 90 nodes and one gave 50, a round would count as 40, and 1,000 operations
  // would make 25 rounds.
  const operationsPerRound = compile([[...round(0), ...round(1)]]).length - compile([round(0)]).length
  const rounds = Math.round(operations / operationsPerRound)
  const blocks = [say(FIRST_LINE), ...Array.from({ length: rounds }, (_, index) => round(index)).flat(), say(LAST_LINE)]
  return { rounds, blocks: blocks.map((entry, index) => ({ ...entry, id: `block-${index}` })) }
}
