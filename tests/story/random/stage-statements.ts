import { ownValue } from '@engine/base/records'
import { readText } from '@engine/content/read'
import type { BlockType } from '@engine/scripting/compiler/block-type'
import { MOMENTARY_PART } from '@engine/scripting/compiler/performance/part'
import { OPSetCharacterStyle } from '@engine/scripting/operations/character/character-presentation'
import { layeredCharacter } from '@engine/testing/fixtures/layered-character'
import type { BlockProps } from '@engine/types/chapter'
import type { CharacterGraphics } from '@engine/types/character-record'
import type { ProjectMeta } from '@engine/types/project-meta'
import type { Dice } from './dice'
import { LOST_PARTICLE_PICTURE } from './effect-statements'
import { PERFORMANCE_SETTINGS, ruleStatements } from './rule-statements'
import { SPEAKER_STYLE } from './style-statements'
import type { Statement } from './writer'

/** The last is drawn in layers. */
export const CAST = ['ann', 'bob', 'cat', 'dot']
/** No other statement names her. */
export const GUEST = 'eve'
export const FACES = ['calm', 'smile']
const MOTIONS = [undefined, undefined, 'none', 'classic', 'fade', 'slide', 'rise', 'zoom']
export const TRANSITIONS = ['cut', 'cover', 'fade-to-black', 'fade-to-white', 'iris']

/** The night has lost one of its pictures, the void all. */
export const SCENES = {
  room: ['wall', 'desk'],
  street: ['sky', 'flurry'],
  night: ['stars', 'lost-moon'],
  void: ['lost-void'],
}
export const MISSING_PICTURES = ['lost-moon.png', 'lost-void.png', LOST_PARTICLE_PICTURE]

/** Most faces are as tall as the layout says. */
const FACE_SIZES: Record<string, CharacterGraphics> = {
  'bob-calm': { heightRatio: 0.8 },
  'bob-smile': { heightRatio: 0.6 },
  'cat-smile': { size: '(300,500)' },
}

function paintedCharacter(id: string) {
  return {
    portraitSkinConfig: { skins: ['summer', 'winter'], defaultSkin: 'summer', attributeName: 'outfit' },
    attributeValues: { outfit: 'summer' },
    expressions: FACES.map((name) => ({
      name,
      assetPath: `${id}-${name}.png`,
      skinAssetPaths: { winter: `${id}-${name}-winter.png` },
      graphicsOverride: ownValue(FACE_SIZES, `${id}-${name}`),
    })),
  }
}

export const STAGE_META: ProjectMeta = {
  characters: {
    globalSettings: PERFORMANCE_SETTINGS,
    characters: [...CAST, GUEST].map((id) => ({
      ...(id === 'dot' ? layeredCharacter() : paintedCharacter(id)),
      id,
      name: id,
      dialogueStyle: ownValue(SPEAKER_STYLE, id),
      // A line waits for the picture of a face, and no picture of the page loads here. Layers need none.
      dialoguePortraitEnabled: id === 'dot',
    })),
  },
  scenes: {
    scenes: Object.entries(SCENES).map(([id, layers]) => ({
      id,
      name: id,
      layers: layers.map((name, index) => ({
        id: name,
        name,
        assetPath: `${name}.png`,
        distance: layers.length - index,
        ...(name === 'flurry' && { kind: 'particle', particle: { optionsJson: '{ "count": 2 }' } }),
      })),
    })),
  },
}

/** Of faces and layers. */
export const PICTURES = [...new Set(JSON.stringify(STAGE_META).match(/[\w/-]+\.png/g))]

export function figure(dice: Dice, characterId = dice.pick(CAST)): BlockProps {
  return {
    characterId,
    position: dice.pick([undefined, 'left', 'center', 'right']),
    distance: dice.pick([undefined, undefined, 'far', 'near']),
    ...(characterId === 'dot' ? layers(dice) : { expression: dice.pick(FACES) }),
  }
}

/** What a block leaves out of these stays as it was. */
function layers(dice: Dice): BlockProps {
  const expression = dice.pick([undefined, ...FACES])
  return dice.pick([
    { expression },
    { expression, differentialPoseId: dice.pick(['stand', 'sit']) },
    { expression, differentialAppearance: JSON.stringify({ outfit: dice.pick(['dress', 'coat', null]) }) },
    { expression, skin: dice.pick(['winter', 'auto']) },
  ])
}

function pose(dice: Dice): BlockProps {
  if (dice.oneIn(2)) return {}
  const sometimes = <Value>(...values: Value[]) => (dice.oneIn(3) ? dice.pick(values) : undefined)
  return {
    ...(dice.oneIn(2) && { placementMode: 'custom', poseX: sometimes(20, 70), poseY: sometimes(40, 60) }),
    poseScale: sometimes(80, 120),
    poseAlpha: sometimes(50, 100),
    poseRotation: sometimes(0, 10),
    poseDepth: sometimes(1, 2),
    poseLayer: sometimes(0, 1),
    poseFlip: sometimes('normal', 'flipped'),
  }
}

/** As the removal of several characters names them. */
export function listed(dice: Dice, ...others: string[]): BlockProps {
  const ids = [...others, ...dice.some(1, 3, () => dice.pick(CAST))]
  return { characterTargetsJson: JSON.stringify(ids.map((id) => ({ id }))) }
}

function removal(dice: Dice): BlockProps {
  const one = { characterId: dice.pick(CAST) }
  return { ...dice.pick([one, one, one, { characterId: 'all' }, listed(dice)]), ...motion(dice) }
}

/** How a line is said. */
const MANNERS: BlockProps[] = [
  {},
  { keepCharacter: false },
  { keepDialogue: false },
  { dialoguePortraitOnly: true },
  { entryMotionPreset: 'slide', exitMotionPreset: 'fade', keepCharacter: false },
  { skin: 'winter' },
]

function motion(dice: Dice): BlockProps {
  return { motionPreset: dice.pick(MOTIONS), motionWait: dice.pick([undefined, 'true', 'false']) }
}

export const STAGE_STATEMENTS: Statement[] = [
  {
    weight: 5,
    write({ dice, block }) {
      const scene = block('scene', {
        sceneId: dice.pick(Object.keys(SCENES)),
        transitionMode: dice.pick(TRANSITIONS),
        transitionDuration: '200',
        waitForComplete: dice.pick(['true', 'false']),
        resetCamera: dice.oneIn(4),
        displayType: dice.pick([undefined, undefined, 'contain', 'stretch']),
      })
      // Only a load has the layers at once for whatever moves them next.
      return scene.props?.waitForComplete === 'true' ? [scene] : [scene, block('systemMessage', { guards: scene.id })]
    },
  },
  {
    weight: 1,
    write: ({ dice, block }) => [
      block('destroyScene', {
        sceneId: dice.pick([undefined, ...Object.keys(SCENES)]),
        animated: dice.pick([undefined, false]),
        waitForComplete: dice.oneIn(2),
      }),
    ],
  },
  {
    weight: 16,
    write({ dice, block }) {
      const camera = { cameraBound: dice.oneIn(3), cameraDistance: dice.pick([undefined, 1, 2]) }
      return [block('showCharacter', { ...figure(dice), ...pose(dice), ...motion(dice), ...camera })]
    },
  },
  {
    weight: 10,
    write({ dice, block }) {
      const glide = { placementTransitionEnabled: !dice.oneIn(3), placementTransitionBlocking: dice.oneIn(2) }
      return [block('updateCharacter', { ...figure(dice), ...pose(dice), ...glide })]
    },
  },
  {
    weight: 5,
    write: ({ dice, block }) => [block('removeCharacter', removal(dice))],
  },
  {
    weight: 1,
    write: ({ dice, block }) => [
      block('showCharacter', { ...figure(dice), ...pose(dice), ...motion(dice), motionWait: 'false' }),
      block('removeCharacter', removal(dice)),
    ],
  },
  { weight: 11, write: ({ dice, line }) => [line('dialogue', { ...figure(dice), showCharacter: !dice.oneIn(3) })] },
  {
    weight: 3,
    write({ dice, line }) {
      const told = line('dialogue', { ...figure(dice), showCharacter: !dice.oneIn(3), ...dice.pick(MANNERS) })
      const face = `[expression=${dice.pick(FACES)}]`
      return [dice.oneIn(2) ? told : { ...told, content: [{ type: 'text', text: `${told.id} ${face}turns` }] }]
    },
  },
  {
    // Only the first of these lines brings the speaker on, and only the last sends her off.
    weight: 3,
    write({ dice, line }) {
      const manner = dice.pick([{}, { keepCharacter: false }, { dialoguePortraitOnly: true }])
      const said = { ...figure(dice), ...manner, showCharacter: true }
      const next = { position: dice.pick([undefined, 'left']), expression: dice.pick([undefined, ...FACES]) }
      return [
        line('dialogue', { ...said, isLast: false }),
        line('dialogue', { ...said, ...next, isFirst: false, isLast: false }),
        line('dialogue', { ...said, isFirst: false }),
      ]
    },
  },
  { weight: 1, write: ({ dice, block }) => [block('directTint', { characterId: dice.pick(CAST) })] },
  ...ruleStatements(CAST),
]

/** Blocks that only these stories know, for what no block of a game maker's can do yet. */
export const DIRECTING_BLOCKS: Record<string, BlockType> = {
  directTint: {
    convert: ({ props }) =>
      new OPSetCharacterStyle({
        characterIds: [readText(props?.characterId)],
        style: { tint: '#8080ff' },
        transition: { duration: 200, blocking: false },
      }),
    performance: MOMENTARY_PART,
  },
}
