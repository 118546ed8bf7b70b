import { filtersOf } from '@engine/application/render/filter-list'
import { LensFilter } from '@engine/stage/lens/lens-filter'
import { cameraTag } from '@engine/testing/fixtures/blocks'
import type { BlockProps, ChapterBlock } from '@engine/types/chapter'
import type { Container } from 'pixi.js'
import type { Dice } from './dice'
import { CAST, FACES, figure, GUEST, listed, SCENES } from './stage-statements'
import { comparison } from './story-statements'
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

type ClipTarget = { kind: 'camera' | 'scene' | 'sceneLayer' | 'character' } & Record<string, string>

function layerOf(dice: Dice) {
  const [sceneId, layers] = dice.pick(Object.entries(SCENES))
  return { sceneId, layerId: dice.pick(layers) }
}

function objectOf(dice: Dice): ClipTarget {
  if (dice.oneIn(3)) return { kind: 'sceneLayer', ...layerOf(dice) }
  return { kind: 'character', characterId: dice.pick(CAST) }
}

function sceneOf(dice: Dice): ClipTarget {
  return { kind: 'scene', sceneId: dice.pick(Object.keys(SCENES)) }
}

function anyTargetOf(dice: Dice): ClipTarget {
  return dice.oneIn(3) ? sceneOf(dice) : objectOf(dice)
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

/** An object of the same kind, so that a track may move both. */
function companionOf(dice: Dice, { kind }: ClipTarget): ClipTarget {
  if (kind === 'scene') return sceneOf(dice)
  return kind === 'character' ? { kind, characterId: dice.pick(CAST) } : { kind, ...layerOf(dice) }
}

function clipTrack(dice: Dice, target: ClipTarget, property: string, values: number[]): object {
  const isShared = target.kind !== 'camera' && dice.oneIn(4)
  return {
    target,
    property,
    ...(isShared && { targets: [target, companionOf(dice, target)] }),
    ...(dice.oneIn(8) && { muted: true }),
    keyframes: dice.some(1, 2, (index) => ({
      time: index * 150 + dice.pick([0, 100]),
      value: dice.pick(values),
      easing: dice.pick([undefined, 'easeInOutSine', 'easeOutBack']),
    })),
  }
}

const CLIP_TRACKS: ((dice: Dice) => object)[] = [
  (dice) => clipTrack(dice, { kind: 'camera' }, dice.pick(['offsetX', 'offsetY', 'zoom']), [1.25, 2]),
  (dice) => clipTrack(dice, { kind: 'camera' }, dice.pick(['blurAmount', 'vignetteIntensity']), [0, 0.5]),
  (dice) => clipTrack(dice, sceneOf(dice), dice.pick(['x', 'y', 'scaleX', 'blurAmount']), [1.5, 2]),
  (dice) => clipTrack(dice, objectOf(dice), dice.pick(['rotation', 'alpha', 'width', 'vignetteIntensity']), [0.5, 1]),
  (dice) => clipTrack(dice, objectOf(dice), dice.pick(['x', 'y']), [-100, 300]),
  (dice) => ({
    ...clipTrack(dice, objectOf(dice), dice.pick(['x', 'y', 'scaleX', 'scaleY']), [1.5, 30]),
    valueMode: 'cameraRelative',
  }),
]

const CAMERA_PATCHES = [
  { offsetX: 40 },
  { zoom: 1.3, targets: ['scene'] },
  { colorToneMode: 'sepia' },
  { targets: ['characters'] },
  { focalDistance: 2, blurStrength: 1 },
]

function clipShake(dice: Dice): object {
  const axis = dice.pick(['x', 'y', 'both'])
  return { duration: dice.pick([100, 500]), amplitude: 10, frequency: 12, axis, falloff: dice.pick(['linear', 'expo']) }
}

const CLIP_EVENTS: ((dice: Dice) => object)[] = [
  (dice) => ({ type: 'cameraPatch', patch: dice.pick(CAMERA_PATCHES) }),
  (dice) => ({ type: 'objectCameraPatch', target: anyTargetOf(dice), patch: { vignetteIntensity: 0.4 } }),
  (dice) => ({ type: 'objectShake', target: anyTargetOf(dice), ...clipShake(dice) }),
  (dice) => ({ type: 'cameraShake', ...clipShake(dice) }),
  (dice) => ({
    type: 'sceneCue',
    sceneId: dice.pick(Object.keys(SCENES)),
    transitionDuration: 100,
    resetCamera: dice.oneIn(3),
  }),
]

function clipOf(dice: Dice): object {
  return {
    duration: 300,
    tracks: dice.some(0, 3, () => dice.pick(CLIP_TRACKS)(dice)),
    events: dice.some(0, 2, () => ({ time: dice.pick([0, 100, 300]), ...dice.pick(CLIP_EVENTS)(dice) })),
  }
}

type WriteMotion = (writer: Writer) => ChapterBlock

/** Some motions go on while the story does. */
function overlapping(write: WriteMotion): Statement['write'] {
  return (writer) => {
    const motion = write(writer)
    return writer.dice.oneIn(3) ? unawaited(writer, motion) : [motion]
  }
}

/**
 * What moves figures or layers is over before the next statement: it takes whatever comes on stage meanwhile along, and
 * a load does not. Skipping stops at the question too.
 */
function unawaited({ block }: Writer, motion: ChapterBlock, ...meanwhile: ChapterBlock[]): ChapterBlock[] {
  const going = { ...motion, props: { ...motion.props, waitForComplete: 'false' } }
  const movesObjects = motion.type !== 'camera' || motion.props?.objectTargetsJson !== undefined
  return [going, ...meanwhile, ...(movesObjects ? [block('systemMessage', { guards: motion.id })] : [])]
}

/** The speaker changes her face, and the camera moves. */
function turnOf({ dice, line }: Writer, characterId: string): ChapterBlock {
  const told = line('dialogue', { ...figure(dice, characterId), showCharacter: !dice.oneIn(4) })
  const props: Record<string, string> = { ...cameraProps(dice), waitForComplete: dice.pick(['true', 'false']) }
  const face = `[expression=${dice.pick(FACES)}]`
  // A load moves the cameras first. A new face takes the zoom of a single figure away, so that comes first here too.
  const text =
    props.objectTargetsJson || dice.oneIn(2)
      ? `${cameraTag('move', props)}turns${face}`
      : `${face}turns${cameraTag('move', props)}`
  return { ...told, content: [{ type: 'text', text: `${told.id} ${text} away` }] }
}

const QUESTIONS: ((writer: Writer) => ChapterBlock[])[] = [
  ({ block }) => [block('systemMessage')],
  ({ block, body }) => [
    block('choiceStart'),
    block('choiceOption', { text: 'stay' }),
    ...body(),
    block('choiceOption', { text: 'go' }),
    block('choiceEnd'),
  ],
  ({ dice, block, body }) => [
    block('conditionStart', { expression: comparison(dice) }),
    ...body(),
    block('conditionEnd'),
  ],
]

export const CAMERA_STATEMENTS: Statement[] = [
  { weight: 7, write: overlapping(({ dice, block }) => block('camera', cameraProps(dice))) },
  {
    weight: 2,
    write: overlapping(({ dice, block }) =>
      block('resetCamera', { resetMode: dice.pick(['', 'animated']), duration: '200' }),
    ),
  },
  { weight: 2, write: overlapping(({ dice, block }) => block('camera', shotProps(dice))) },
  { weight: 3, write: overlapping(({ dice, block }) => block('animateSprite', spriteAnimationProps(dice))) },
  {
    weight: 3,
    write: overlapping(({ dice, block }) => block('stageAnimation', { clipJson: JSON.stringify(clipOf(dice)) })),
  },
  {
    weight: 3,
    write({ dice, line }) {
      const told = line('narration')
      const tag = (key: string) => cameraTag(key, { ...cameraProps(dice), waitForComplete: 'true' })
      const text = `${dice.oneIn(2) ? tag('first') : ''}${told.id} ${tag('last')}moves`
      return [{ ...told, content: [{ type: 'text', text }] }]
    },
  },
  { weight: 1, write: (writer) => [turnOf(writer, writer.dice.pick(CAST))] },
  {
    // A load at the question shows the line behind it. Her new place leaves the speaker the size of her face there.
    weight: 3,
    nests: true,
    write(writer) {
      const { dice, block } = writer
      const characterId = dice.pick(CAST)
      const place = { placementMode: 'custom', poseX: 20, placementTransitionEnabled: false }
      const placed = block('updateCharacter', { characterId, expression: dice.pick(FACES), ...place })
      return [turnOf(writer, characterId), ...dice.pick(QUESTIONS)(writer), ...dice.pick([[], [placed]])]
    },
  },
  {
    // The clip would have brought a guest on stage. Nothing else may look for her: only a load sees her come and go.
    weight: 1,
    write(writer) {
      const { dice, block } = writer
      const target = { kind: 'character', characterId: GUEST }
      const tracks = [{ target, property: 'x', keyframes: [{ time: 100, value: 300 }] }]
      const clip = block('stageAnimation', { clipJson: JSON.stringify({ duration: 300, tracks }) })
      const gone = dice.pick([{ characterId: 'all' }, { characterId: GUEST }, listed(dice, GUEST)])
      return unawaited(writer, clip, block('removeCharacter', gone))
    },
  },
  {
    // Whatever comes next may move the layers of its scene, or take that away.
    weight: 1,
    write(writer) {
      const { dice, block } = writer
      const sceneId = dice.pick(['room', 'street'])
      const cue = { type: 'sceneCue', time: dice.pick([0, 200]), sceneId, transitionDuration: 100 }
      const clip = block('stageAnimation', { clipJson: JSON.stringify({ duration: 300, events: [cue] }) })
      const target = { kind: 'sceneLayer', sceneId, layerId: SCENES[sceneId][0] }
      const next = dice.pick([
        () => block('destroyScene', { sceneId }),
        () => block('camera', { ...SHAKE, objectTargetsJson: JSON.stringify([target]) }),
        () => block('animateSprite', { targetType: 'sceneLayer', sceneId, targetId: target.layerId, x: '30%' }),
      ])
      return [...unawaited(writer, clip), next()]
    },
  },
  {
    weight: 1,
    write(writer) {
      const { dice, block } = writer
      const move = block('camera', { ...dice.pick(MOVES), duration: '400', waitForComplete: 'false' })
      return [move, block('camera', { ...SHAKE, targets: dice.pick(TARGETS) })]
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
