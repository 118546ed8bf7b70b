import type { BlockProps, ChapterBlock } from '@engine/types/chapter'
import type { ProjectFiles } from '../launch'
import { CAMERA_STATEMENTS } from './camera-statements'
import { COVER_STATEMENTS } from './cover-statements'
import { Dice } from './dice'
import { EFFECT_STATEMENTS } from './effect-statements'
import { EXTENSION_META, EXTENSION_STATEMENTS } from './extension-statements'
import { SEGMENT_STATEMENTS } from './segment-statements'
import { STAGE_META, STAGE_STATEMENTS } from './stage-statements'
import { comparison, NUMBERS, STORY_STATEMENTS, VARIABLES } from './story-statements'
import { STYLE_META, STYLE_STATEMENTS } from './style-statements'
import type { Statement, Writer } from './writer'

const DEEPEST_NESTING = 2

interface RandomChapter {
  id: string
  fragments: { id: string; blocks: ChapterBlock[] }[]
  fragmentFlow?: object
}

export interface RandomProject {
  seed: number
  chapters: RandomChapter[]
  schedule?: object
  preprocessingChapterId?: string
}

/** Every other seed is staged. Those mostly do without schedules and flows, behind which a load forgets the stage. */
export function randomProject(seed: number): RandomProject {
  const dice = new Dice(seed)
  const isStaged = seed % 2 === 0
  const isRouted = !isStaged || dice.oneIn(5)
  const script = new Script(dice, isStaged)
  const storyIds = dice.some(2, isStaged ? 2 : 4, (index) => `c${index}`)
  const preprocessingChapterId = dice.oneIn(4) ? 'pre' : undefined
  const chapters = [preprocessingChapterId ?? [], storyIds].flat().map((id): RandomChapter => {
    const names = dice.some(1, 3, (index) => `${id}f${index}`)
    const leadsBack = dice.oneIn(3)
    const fragments = names.map((name, index) => {
      const ahead = names.slice(index + 1)
      return { id: name, blocks: leadsBack ? script.blocks(names, []) : script.blocks(ahead, ahead) }
    })
    const hasFlow = isRouted && dice.oneIn(4)
    return { id, fragments, fragmentFlow: hasFlow ? { enabled: true, graph: randomGraph(dice, names) } : undefined }
  })
  const type = isRouted ? dice.pick([undefined, 'linear', 'graph']) : undefined
  const entryChapterIds = storyIds.slice(0, dice.roll(storyIds.length))
  const scheduledChapterIds = storyIds.slice(entryChapterIds.length)
  const graph = type === 'graph' ? randomGraph(dice, scheduledChapterIds) : undefined
  const schedule = type && { id: 'days', entryChapterIds, scheduledChapterIds, strategy: { type }, graph }
  return { seed, chapters, schedule, preprocessingChapterId }
}

/** One chapter with this story, and with a fragment that the story may call by the id "called". */
export function oneChapter(story: ChapterBlock[], called: ChapterBlock[] = []): RandomProject {
  const fragments = Object.entries({ main: story, called }).map(([id, blocks]) => ({
    id,
    blocks: blocks.map((each, index) => ({ ...each, id: `${id}${index}` })),
  }))
  return { seed: 1, chapters: [{ id: 'c0', fragments }] }
}

export function filesOf({ chapters, schedule, preprocessingChapterId }: RandomProject, gameId: string): ProjectFiles {
  const variables = VARIABLES.map((variable) => ({ ...variable, kind: 'project' }))
  return {
    'config.json': {
      version: 1,
      title: 'Random',
      gameId,
      assetsUrl: './assets/',
      resolution: { width: 1920, height: 1080 },
    },
    'assets/meta.json': { ...STAGE_META, ...EXTENSION_META, personalization: STYLE_META, narrative: { variables } },
    'assets/manifest.json': {
      version: 1,
      gameId,
      entryChapter: 'c0',
      chapters: chapters.map(({ id }) => ({ id, name: id, file: `${id}.json` })),
      assets: {},
      meta: { file: 'meta.json' },
      schedule,
      preprocessingChapterId,
    },
    ...Object.fromEntries(chapters.map((chapter) => [`assets/${chapter.id}.json`, chapter])),
  }
}

class Script {
  private readonly statements: Statement[]
  private blockCount = 0

  constructor(
    private readonly dice: Dice,
    private readonly isStaged: boolean,
  ) {
    const kinds = isStaged
      ? [
          ...STORY_STATEMENTS,
          ...STAGE_STATEMENTS,
          ...CAMERA_STATEMENTS,
          ...EFFECT_STATEMENTS,
          ...COVER_STATEMENTS,
          ...SEGMENT_STATEMENTS,
        ]
      : STORY_STATEMENTS
    this.statements = [...kinds, ...EXTENSION_STATEMENTS, ...STYLE_STATEMENTS].flatMap((statement) =>
      Array<Statement>(statement.weight).fill(statement),
    )
  }

  blocks(callable: string[], visitable: string[], depth = 0): ChapterBlock[] {
    const { dice } = this
    const block = (type: string, props: BlockProps = {}) => ({ id: `b${++this.blockCount}`, type, props })
    const writer: Writer = {
      dice,
      callable,
      visitable,
      block,
      line: (type, props) => ({ ...block(type, props), content: [{ type: 'text', text: `L${this.blockCount}` }] }),
      body: () => this.blocks(callable, visitable, depth + 1),
    }
    const allowed = this.statements.filter(({ nests }) => !nests || depth <= DEEPEST_NESTING)
    const [least, most] = depth > 0 ? [0, 2] : this.isStaged ? [8, 14] : [2, 4]
    const blocks = dice.some(least, most, () => dice.pick(allowed).write(writer)).flat()
    // Skipping is compared where it has to stop.
    return depth === 0 && this.isStaged ? [...blocks, block('systemMessage')] : blocks
  }
}

/** The chapters in a row, with routing nodes between them. Only a choice leads back, so every loop asks the player. */
function randomGraph(dice: Dice, chapterIds: string[]) {
  const routing = () => dice.some(0, 2, () => dice.pick(['set', 'condition', 'code', 'choice']))
  const steps = chapterIds.flatMap((chapterId) => [...routing(), chapterId])
  const nodes: object[] = [
    { id: 'start', kind: 'start' },
    { id: `n${steps.length}`, kind: 'end' },
  ]
  const edges = [{ id: 'start', source: 'start', port: 'next', target: 'n0' }]
  for (const [index, step] of steps.entries()) {
    const id = `n${index}`
    const ahead = Math.min(steps.length, index + 1 + dice.roll(2))
    const add = (node: object, targets: Record<string, number>) => {
      nodes.push({ id, kind: step, ...node })
      for (const [port, to] of Object.entries(targets))
        edges.push({ id: `${id}.${port}`, source: id, port, target: `n${to}` })
    }
    if (step === 'choice') {
      const targets = { on: index + 1, back: dice.roll(index + 1), ahead }
      add({ options: Object.keys(targets).map((port) => ({ id: port, text: `${id} ${port}` })) }, targets)
    } else if (step === 'condition' || step === 'code') {
      const conditions = [{ variable: dice.pick(NUMBERS), operator: 'gte', value: dice.roll(3) }]
      add({ expression: comparison(dice), conditions }, { true: index + 1, false: ahead })
    } else if (step === 'set') add({ variable: dice.pick(NUMBERS), value: dice.roll(3) }, { next: index + 1 })
    else add({ kind: 'chapter', chapterId: step }, { next: index + 1 })
  }
  return { version: 1, nodes, edges }
}
