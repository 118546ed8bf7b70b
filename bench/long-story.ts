import { block } from '@engine/testing/fixtures/blocks'
import type { ChapterBlock } from '@engine/types/chapter'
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

/** Whole rounds that come nearest to this many operations. Those inside the arms come on top. */
export function generateStory(operations: number) {
  const operationsPerRound = compile([[...round(0), ...round(1)]]).length - compile([round(0)]).length
  const rounds = Math.round(operations / operationsPerRound)
  const blocks = [say(FIRST_LINE), ...Array.from({ length: rounds }, (_, index) => round(index)).flat(), say(LAST_LINE)]
  return { rounds, blocks: blocks.map((entry, index) => ({ ...entry, id: `block-${index}` })) }
}
