import type { BlockProps, ChapterBlock } from '@engine/types/chapter'
import { CAMERA_STATEMENTS } from './camera-statements'
import { COVER_STATEMENTS } from './cover-statements'
import { EFFECT_STATEMENTS } from './effect-statements'
import { SCENES, STAGE_STATEMENTS, TRANSITIONS } from './stage-statements'
import type { Statement, Writer } from './writer'

/** As the story writes them, without a time of their own. */
const UNTIMED = [...STAGE_STATEMENTS, ...CAMERA_STATEMENTS, ...EFFECT_STATEMENTS, ...COVER_STATEMENTS].filter(
  ({ nests }) => !nests,
)

const ACTORS = ['ann', 'bob']

/** What may stand on a segment's timeline. Members overlap where the dice give one a start or a lifetime. */
const MEMBERS: ((writer: Writer, timing: BlockProps) => ReturnType<Statement['write']>)[] = [
  ({ dice, line }, timing) => [line('narration', { segmentHold: dice.pick([undefined, 900]), ...timing })],
  ({ dice, line }, timing) => [line('dialogue', { characterId: dice.pick(ACTORS), ...timing })],
  ({ dice, block }, timing) => [
    block('showCharacter', {
      characterId: dice.pick(ACTORS),
      expression: 'calm',
      position: dice.pick(['left', 'right']),
      ...timing,
    }),
  ],
  ({ dice, block }, timing) => [
    block('removeCharacter', { characterId: dice.pick([...ACTORS, 'all']), motionPreset: 'fade', ...timing }),
  ],
  ({ dice, block }, timing) => [
    block('camera', { zoom: `${1 + dice.roll(3) / 10}`, duration: `${dice.roll(3) * 400}`, ...timing }),
  ],
  ({ dice, block }, timing) => [block('setver', { key: dice.pick(['a', 'b']), op: '+=', aLit: '1', ...timing })],
  ({ dice, block }, timing) => [
    block('sound', {
      soundType: 'BGM',
      loop: true,
      uri: `BGM-${dice.roll(3)}.ogg`,
      volume: 40,
      ...timing,
      segmentLifetime: dice.pick([undefined, 600]),
    }),
  ],
  ({ dice, block }, timing) => [
    block('stageMask', { maskId: 'spot', shape: 'ellipse', ...timing, segmentLifetime: dice.pick([undefined, 600]) }),
  ],
  ({ dice, block }, timing) => [
    block('callExtensionFunction', { target: dice.pick(['town/earn', 'town/note']), ...timing }),
  ],
  ({ dice, block }, timing) => [
    block('scene', {
      sceneId: dice.pick(['room', 'street']),
      transitionMode: dice.pick(TRANSITIONS),
      transitionDuration: '400',
      resetCamera: dice.oneIn(2),
      ...timing,
    }),
  ],
  ({ dice, block }, timing) => [
    block('animateSprite', {
      targetType: 'sceneLayer',
      sceneId: 'room',
      targetId: dice.pick(SCENES.room),
      x: '30%',
      duration: '200',
      ...timing,
    }),
  ],
  ({ dice, line }, timing) => [
    line('floatingText', { recordHistory: 'true', duration: dice.pick(['100', '900']), ...timing }),
  ],
  ({ block }, timing) => [
    block('steamAction', { action: 'stat.get', name: 'letters', resultVariable: 'letters', ...timing }),
  ],
  ({ block }, timing) => [block('closeDialogue', timing)],
  ({ dice, line }, timing) => dice.some(1, 3, (index) => line('storyParagraph', index === 0 ? timing : {})),
]

/** None starts before the one above it, so these start together with that one. */
function atOnce(blocks: ChapterBlock[]): ChapterBlock[] {
  return blocks.map((each) => ({ ...each, props: { ...each.props, segmentStart: 0 } }))
}

export const SEGMENT_STATEMENTS: Statement[] = [
  {
    weight: 5,
    write(writer) {
      const { dice, block, line } = writer
      const isCrowded = dice.oneIn(2)
      const members = dice.some(1, isCrowded ? 9 : 6, () => {
        if (dice.oneIn(3)) {
          const blocks = dice.pick(UNTIMED).write(writer)
          return !isCrowded || dice.oneIn(3) ? blocks : atOnce(blocks)
        }
        const timing = dice.oneIn(2) ? { segmentStart: isCrowded ? 0 : dice.roll(5) * 700 } : {}
        return dice.pick(MEMBERS)(writer, timing)
      })
      const end = block('performanceEnd')
      if (dice.oneIn(3)) {
        // The line is there to be pressed on.
        return [
          block('performanceStart', { segmentEndBehavior: 'waitForClick' }),
          ...members.flat(),
          line('narration'),
          end,
        ]
      }
      const segmentDisabledTracks = dice.oneIn(4) ? [dice.pick(['character', 'camera', 'text'])] : undefined
      return [block('performanceStart', { segmentDisabledTracks }), ...members.flat(), end]
    },
  },
  {
    // Questions, conditions and other segments have no place on a timeline, but authors put them there.
    weight: 1,
    nests: true,
    write: ({ block, body }) => [block('performanceStart'), ...body(), block('performanceEnd')],
  },
  {
    // Every round leaves the same picture, so that it does not matter when a loop is looked at.
    weight: 2,
    write({ dice, block, line }) {
      const zoom = `${1 + dice.roll(3) / 10}`
      const start = block('performanceStart', { segmentBackgroundLoop: true })
      return [
        start,
        block('camera', { zoom, duration: '0' }),
        block('camera', { zoom, duration: '0', segmentStart: 1500 }),
        block('performanceEnd'),
        ...dice.pick([[], [line('narration')]]),
        block('stopBackgroundPerformance', { guards: start.id }),
      ]
    },
  },
]
