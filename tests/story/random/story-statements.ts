import type { BlockProps } from '@engine/types/chapter'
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
  // Statistics arrive late, so nothing else writes this one.
  { name: 'letters', type: 'number', defaultValue: 5 },
  { name: 'name', type: 'string' },
  { name: 'yes', type: 'bool' },
  { name: 'motto', type: 'string', defaultValue: 'Onwards' },
]

export function comparison(dice: Dice, names = NUMBERS): string {
  return `${dice.pick(names)} ${dice.pick(['<', '>=', '=='])} ${dice.roll(4)}`
}

const SOUNDS = [
  { soundType: 'BGM', loop: true },
  { soundType: 'SE', loop: true },
  { soundType: 'SE', loop: true, soundId: 'wind' },
  { soundType: 'VOCAL' },
  { soundType: 'SE' },
]

/** One that is playing or not. */
function soundOf(dice: Dice): BlockProps {
  const { soundType, soundId } = dice.pick(SOUNDS)
  return { soundType, soundId }
}

/** Only a multiplication by none or one: more would leave the numbers that can be told apart. */
const CHANGES = [
  { op: '-=', aLit: '1' },
  { op: '*=', aLit: '0' },
  { aKind: 'var', aVar: 'a' },
  { aKind: 'var', aVar: 'b', binOp: '-', bKind: 'lit', bLit: '1' },
]

/** A load tells old lines with the values of the save, so the one that is shown never changes. */
const TEXTS = ['{{motto}}', '[wait=300]then', '[wait]then', '[b]loud[/b][br]']

export const STORY_STATEMENTS: Statement[] = [
  { weight: 8, write: ({ line }) => [line('narration')] },
  {
    weight: 1,
    write({ dice, line }) {
      const told = line('narration', { keepDialogue: dice.pick([undefined, false]) })
      return [{ ...told, content: [{ type: 'text', text: `${told.id} ${dice.pick(TEXTS)}` }] }]
    },
  },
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
    weight: 1,
    write: ({ dice, block }) => [block('setver', { key: dice.pick(NUMBERS), ...dice.pick(CHANGES) })],
  },
  {
    weight: 3,
    write({ dice, block }) {
      const track = dice.pick(SOUNDS)
      return [
        block('sound', {
          ...track,
          uri: `${track.soundType}-${dice.roll(3)}.ogg`,
          volume: dice.pick([40, 100]),
          fadeDuration: dice.pick([undefined, 100]),
          skipIfSame: dice.oneIn(3),
        }),
      ]
    },
  },
  {
    weight: 2,
    write: ({ dice, block }) => [
      block('stopSound', {
        ...soundOf(dice),
        action: dice.pick([undefined, undefined, 'pause', 'resume']),
        fadeDuration: dice.pick([undefined, 100]),
      }),
    ],
  },
  {
    weight: 1,
    write: ({ dice, block }) => [
      block('adjustVolume', {
        ...soundOf(dice),
        scope: dice.pick(['track', 'type']),
        volume: dice.pick([20, 60]),
        fadeDuration: dice.pick([0, 100]),
      }),
    ],
  },
  {
    weight: 1,
    write: ({ dice, block }) => [
      dice.pick([
        block('loadingStrategy', { execution: dice.pick(['wait', 'background']), lookahead: dice.roll(30) }),
        block('openExternalUrl', { url: 'https://example.com' }),
        block('unlockSteamAchievement', { apiName: 'FIRST' }),
        block('steamAction', { action: 'stat.get', name: 'letters', resultVariable: 'a' }),
      ]),
    ],
  },
  {
    // A load inside would go on without turning the pages.
    weight: 1,
    write: ({ dice, block, line }) => [
      block('enterAutoPlay', { allowInterrupt: dice.pick(['true', 'false']) }),
      ...dice.some(0, 2, () => line(dice.pick(['narration', 'storyParagraph']))),
      block('exitAutoPlay'),
    ],
  },
  {
    weight: 1,
    write: ({ dice, block }) => [
      dice.pick([block('wait', { duration: 200 }), block('wait', { waitForInput: true }), block('closeDialogue')]),
    ],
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
