import type { ProjectVariableDeclaration } from '@engine/types/project-meta'
import type { Dice } from './dice'
import type { Statement } from './writer'

const SAVED_NUMBERS = ['a', 'b']
/** No save holds these. */
export const UNSAVED_NUMBERS = ['shared', 'session', 'fresh']
export const NUMBERS = [...SAVED_NUMBERS, ...SAVED_NUMBERS, ...UNSAVED_NUMBERS]

export const VARIABLES: ProjectVariableDeclaration[] = [
  ...SAVED_NUMBERS.map((name) => ({ name, type: 'number' as const })),
  { name: 'shared', type: 'number', persistence: 'shared' },
  { name: 'session', type: 'number', persistence: 'session' },
  { name: 'fresh', type: 'number', resetOnLaunch: true },
  { name: 'name', type: 'string' },
  { name: 'yes', type: 'bool' },
]

export function comparison(dice: Dice, names = NUMBERS): string {
  return `${dice.pick(names)} ${dice.pick(['<', '>=', '=='])} ${dice.roll(4)}`
}

export const STORY_STATEMENTS: Statement[] = [
  { weight: 8, write: ({ line }) => [line('narration')] },
  { weight: 3, write: ({ dice, line }) => dice.some(1, 3, () => line('storyParagraph')) },
  {
    weight: 5,
    write: ({ dice, block }) => [
      block('setver', { key: dice.pick(NUMBERS), op: dice.pick(['+=', '+=', '=']), aLit: `${dice.roll(3)}` }),
    ],
  },
  { weight: 1, write: ({ block }) => [block('playerInput', { variable: 'name' })] },
  { weight: 1, write: ({ block }) => [block('systemMessage', { mode: 'confirm', resultVariable: 'yes' })] },
  {
    weight: 3,
    write({ dice, block }) {
      const track = dice.pick([{ soundType: 'BGM', loop: true }, { soundType: 'SE', loop: true }, { soundType: 'SE' }])
      return [block('sound', { ...track, uri: `${track.soundType}-${dice.roll(3)}.ogg`, volume: dice.pick([40, 100]) })]
    },
  },
  { weight: 1, write: ({ dice, block }) => [block('stopSound', { soundType: dice.pick(['BGM', 'SE']) })] },
  {
    weight: 1,
    write: ({ dice, block }) => [dice.oneIn(2) ? block('wait', { duration: 200 }) : block('closeDialogue')],
  },
  { weight: 1, write: ({ dice, line, block }) => (dice.oneIn(2) ? [line('narration'), block('endChapter')] : []) },
  { weight: 5, write: ({ dice, block, callable }) => [block('callFragment', { fragmentId: dice.pick(callable) })] },
  {
    weight: 6,
    nests: true,
    write({ dice, block, body }) {
      const start = block('choiceStart')
      const options = dice.some(2, 3, (index) => {
        // A waiting choice is offered anew by a load, before the test can bring the unsaved variables back.
        const visibleIf = dice.oneIn(5) ? comparison(dice, SAVED_NUMBERS) : undefined
        return [block('choiceOption', { text: `${start.id} option ${index}`, visibleIf }), ...body()]
      })
      return [start, ...options.flat(), block('choiceEnd')]
    },
  },
  {
    weight: 4,
    nests: true,
    write({ dice, block, body }) {
      const first = [block('conditionStart', { expression: comparison(dice) }), ...body()]
      const others = dice.some(0, 2, (index) => [
        block('conditionElse', index === 0 ? { expression: comparison(dice) } : {}),
        ...body(),
      ])
      return [...first, ...others.flat(), block('conditionEnd')]
    },
  },
  {
    weight: 2,
    write: ({ dice, block, callable }) => [
      block('if', {
        expression: comparison(dice),
        thenFragmentId: dice.pick(callable),
        elseFragmentId: dice.pick(callable),
      }),
    ],
  },
  {
    weight: 2,
    write({ dice, block, callable }) {
      const varOps = [{ key: dice.pick(NUMBERS), op: '+=', aLit: '1' }]
      const choices = [
        { text: 'call', fragmentId: dice.pick(callable) },
        { text: 'count', mode: 'vars', varOps },
      ]
      return [block('branch', { choices })]
    },
  },
]
