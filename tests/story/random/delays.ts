import type { ChapterBlock } from '@engine/types/chapter'
import { expect } from 'vitest'
import type { Game } from '../game'
import { Dice } from './dice'
import type { RandomProject } from './project'

const SLOWED = 20
const MOST_STOPS = 30
/** A motion may end a frame sooner or later, and whatever is loaded meanwhile with it. */
const TOLERANCE_MS = 500

/** However long a motion takes that nobody waits for, the story goes on at the same time. */
export async function expectNoLineToWaitForMotions(
  project: RandomProject,
  play: <Result>(project: RandomProject, use: (game: Game) => Promise<Result>) => Promise<Result>,
): Promise<void> {
  const readIn = (slowedBy: number) =>
    play(withMotions(project, slowedBy), (game) => measureDelays(game, new Dice(project.seed)))
  const delays = await readIn(1)
  const slowed = await readIn(SLOWED)
  for (const [index, { text, ms }] of delays.entries()) {
    expect((slowed[index]?.ms ?? ms) - ms, `wait for "${text}" beside slow motions`).toBeLessThan(TOLERANCE_MS)
  }
}

/** Without the questions that keep a motion apart from what follows. Those of a performance take their place in its time. */
function withMotions(project: RandomProject, slowedBy: number): RandomProject {
  const chapters = project.chapters.map((chapter) => ({
    ...chapter,
    fragments: chapter.fragments.map((fragment) => {
      let isInPerformance = false
      const blocks = fragment.blocks.flatMap((block) => {
        if (block.type === 'performanceStart') isInPerformance = true
        if (block.type === 'performanceEnd') isInPerformance = false
        if (block.type === 'systemMessage' && block.props?.guards) return []
        return isInPerformance ? block : slowDown(block, slowedBy)
      })
      return { ...fragment, blocks }
    }),
  }))
  return { ...project, chapters }
}

function slowDown(block: ChapterBlock, slowedBy: number): ChapterBlock {
  const { props = {} } = block
  if (props.waitForComplete !== 'false') return block
  if (block.type === 'stageAnimation') return { ...block, props: { ...props, playbackRate: 1 / slowedBy } }
  if (!['camera', 'resetCamera', 'animateSprite'].includes(block.type)) return block
  return { ...block, props: { ...props, duration: Number(props.duration) * slowedBy } }
}

async function measureDelays(game: Game, dice: Dice): Promise<{ text?: string; ms: number }[]> {
  const delays: { text?: string; ms: number }[] = []
  while (!game.isOver && delays.length < MOST_STOPS) {
    const startMs = performance.now()
    await game.advance(game.isAsked ? dice.roll(6) : 0)
    delays.push({ text: game.text, ms: performance.now() - startMs })
  }
  return delays
}
