import { LensFilter } from '@engine/application/lens/lens-filter'
import { filtersOf } from '@engine/application/render/filter-list'
import { cameraTag } from '@engine/testing/fixtures/blocks'
import type { BlockProps, ChapterBlock } from '@engine/types/chapter'
import type { Container } from 'pixi.js'
import type { Dice } from './dice'
import { CAST, SCENES } from './stage-statements'
import type { Statement, Writer } from './writer'

const TARGETS = [undefined, 'scene,characters', 'scene,characters', 'scene', 'characters']
const MOVES: Record<string, string>[] = [
  { offsetX: '120', zoom: '1' },
  { offsetX: '-60', zoom: '1.5' },
  { offsetY: '40', zoom: '1.2', tweenFields: 'zoom' },
]
/** No file can be read in these stories, so the ".cube" one is the broken LUT. */
const LENSES: Record<string, string>[] = [
  { vignetteIntensity: '0.5' },
  { vignetteIntensity: '0', lutIntensity: '0' },
  { lutPreset: 'noir', lutIntensity: '1' },
  { lutPreset: 'warm', lutIntensity: '0.6', vignetteIntensity: '1', vignetteSize: '0.4' },
  { lutPreset: 'lost.cube', lutIntensity: '1' },
  { colorToneMode: 'sepia', colorToneIntensity: '0.8' },
  { vhsIntensity: '0.7', uiEffects: 'true' },
]
const SHAKE = { shakeAmplitude: '8', shakeFrequency: '12', shakeDuration: '200' }

const CLIP_LOOKS = ['scaleX', 'scaleY', 'alpha']

function layerOf(dice: Dice) {
  const [sceneId, layers] = dice.pick(Object.entries(SCENES))
  return { sceneId, layerId: dice.pick(layers) }
}

function objectOf(dice: Dice): object {
  if (dice.oneIn(3)) return { kind: 'sceneLayer', ...layerOf(dice) }
  return { kind: 'character', characterId: dice.pick(CAST) }
}

/** A move or a change of lenses, a shake or both, of the stage or of one object. All values are texts, as a tag needs them. */
function cameraProps(dice: Dice): Record<string, string> {
  const targets = dice.pick(TARGETS)
  const move = dice.pick([...MOVES, ...MOVES, ...MOVES, ...LENSES])
  return {
    ...dice.pick([move, move, move, SHAKE, { ...move, ...SHAKE }]),
    ...(targets && { targets }),
    ...(dice.oneIn(5) && { objectTargetsJson: JSON.stringify([objectOf(dice)]) }),
    duration: dice.pick(['0', '200']),
  }
}

/** A manual shot of the real camera, whose subject need not be on stage. */
function shotProps(dice: Dice): BlockProps {
  return {
    realShot: 'true',
    realShotSubject: dice.pick([...CAST, '']),
    realShotSize: dice.pick(['1.2', '2']),
    realShotHold: dice.pick(['line', '']),
  }
}

function spriteAnimationProps(dice: Dice): BlockProps {
  const { sceneId, layerId } = layerOf(dice)
  const properties = dice.pick([{ x: '30%' }, { y: '400', alpha: 0.5 }, { scaleX: 1.5, rotation: 0.2 }])
  const frames = JSON.stringify([{ x: '60%' }, properties].map((properties) => ({ duration: 100, properties })))
  return {
    ...(dice.oneIn(3) ? { targetType: 'sceneLayer', sceneId, targetId: layerId } : { targetId: dice.pick(CAST) }),
    ...(dice.oneIn(3) ? { frames } : { ...properties, duration: '200' }),
  }
}

function clipOf(dice: Dice): object {
  const track = (target: object, property: string, values: number[]) => ({
    target,
    property,
    keyframes: [{ time: dice.pick([100, 300]), value: dice.pick(values) }],
  })
  const tracks = dice.some(1, 2, (index) => {
    if (dice.oneIn(3)) return track({ kind: 'camera' }, index === 0 ? 'offsetX' : 'zoom', [1.25, 2])
    if (index === 0 && dice.oneIn(3)) return track(objectOf(dice), dice.pick(CLIP_LOOKS), [0.5, 1])
    const move = track(objectOf(dice), index === 0 ? 'x' : 'y', [-100, 300])
    return dice.oneIn(2) ? { ...move, valueMode: 'cameraRelative' } : move
  })
  const sceneId = dice.pick(Object.keys(SCENES))
  const cue = { type: 'sceneCue', time: 100, sceneId, transitionDuration: 100, resetCamera: dice.oneIn(3) }
  return { duration: 300, tracks, events: dice.oneIn(4) ? [cue] : [] }
}

/**
 * Two things differ by design from what a load shows: a motion that another cuts short, and a character that is
 * animated while it enters or glides. The player is asked a question to keep them apart, since a skip stops there too.
 */
function undisturbed(writer: Writer, motion: ChapterBlock): ChapterBlock[] {
  const movesCharacter = motion.type === 'animateSprite' || JSON.stringify(motion).includes('characterId')
  const before = movesCharacter ? [pauseFor(writer, motion)] : []
  if (!writer.dice.oneIn(5)) return [...before, motion]
  return [...before, { ...motion, props: { ...motion.props, waitForComplete: 'false' } }, pauseFor(writer, motion)]
}

function pauseFor({ block }: Writer, motion: ChapterBlock): ChapterBlock {
  return block('systemMessage', { guards: motion.id })
}

function statement(weight: number, write: (writer: Writer) => ChapterBlock): Statement {
  return { weight, write: (writer) => undisturbed(writer, write(writer)) }
}

export const CAMERA_STATEMENTS: Statement[] = [
  statement(7, ({ dice, block }) => block('camera', cameraProps(dice))),
  statement(2, ({ dice, block }) => block('resetCamera', { resetMode: dice.pick(['', 'animated']), duration: '200' })),
  statement(2, ({ dice, block }) => block('camera', shotProps(dice))),
  statement(3, ({ dice, block }) => block('animateSprite', spriteAnimationProps(dice))),
  statement(3, ({ dice, block }) => block('stageAnimation', { clipJson: JSON.stringify(clipOf(dice)) })),
  statement(3, ({ dice, line }) => {
    const told = line('narration')
    const tag = (key: string) => cameraTag(key, { ...cameraProps(dice), waitForComplete: 'true' })
    const text = `${dice.oneIn(2) ? tag('first') : ''}${told.id} ${tag('last')}moves`
    return { ...told, content: [{ type: 'text', text }] }
  }),
  {
    weight: 1,
    write(writer) {
      const { dice, block } = writer
      const move = block('camera', { ...dice.pick(MOVES), duration: '400', waitForComplete: 'false' })
      return [move, block('camera', { ...SHAKE, targets: dice.pick(TARGETS) }), pauseFor(writer, move)]
    },
  },
]

/** The lens filters on an object, in their order. Animated ones start afresh after a load, so time does not count. */
export function measureLenses(object: Container | undefined) {
  return (object ? filtersOf(object) : [])
    .filter((filter) => filter instanceof LensFilter)
    .map(({ uniforms: { uTime: _time, uSeed: _seed, ...values }, resources }) => ({
      lut: resources.uLUT?.label,
      values: Object.entries(values).map(
        ([name, value]) => `${name} ${typeof value === 'number' ? value.toFixed(3) : value}`,
      ),
    }))
}
