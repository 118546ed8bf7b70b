import { assetId } from '../manifest.mjs'
import { block, line } from './blocks.mjs'

/**
 * @import { BlockProps, ChapterBlock } from '@engine/types/chapter'
 * @import { PortraitMotionPreset } from '@engine/types/portrait-motion'
 */

const BLIPS = { tang: 'bright', mio: 'soft', keeper: 'deep', grandmother: 'adult-woman' }

/**
 * Those who are heard but never drawn.
 * @type {import('@engine/types/character-record').CharacterRecord[]}
 */
export const unseenCharacters = [
  {
    id: 'traveller',
    name: '我',
    nameVariants: [{ id: 'given', source: 'variable', variableKey: 'name', fallback: '我' }],
    expressions: [],
  },
  { id: 'keeper', name: '顾爷爷', expressions: [] },
  { id: 'grandmother', name: '外婆', expressions: [] },
]

/**
 * A line that does not show its speaker would keep the previous speaker's portrait in the box.
 * @type {(characterId: string, text: string, props?: BlockProps) => ChapterBlock}
 */
export const speak = (characterId, text, props) =>
  line('dialogue', text, { characterId, showCharacter: true, ...props })

/** @type {(voiceBlipPreset: string) => BlockProps} */
const blips = (voiceBlipPreset) => ({ voiceBlip: true, voiceBlipPreset })

/** @type {(text: string, props?: BlockProps) => ChapterBlock} */
export const me = (text, props) => speak('traveller', text, { nameVariantId: 'given', ...props })

/** @type {(text: string, props?: BlockProps) => ChapterBlock} */
export const keeper = (text, props) => speak('keeper', text, { ...blips(BLIPS.keeper), ...props })

/** @type {(text: string) => ChapterBlock} */
export const grandmother = (text) => speak('grandmother', text, blips(BLIPS.grandmother))

/** @type {(file: string) => BlockProps} */
export const voiced = (file) => ({ voiceBlip: false, voiceHash: assetId(file) })

export const SHOUTED = { textMotion: 'shake' }

/** @typedef {'left-edge' | 'left' | 'center' | 'right' | 'right-edge'} Position */
/** @typedef {'far' | 'middle' | 'near'} Distance */

/**
 * A figure at one place on the stage. Every line names the place again, since a line without one goes to the centre.
 * @param {string} characterId
 * @param {string} blip
 * @param {Position} position
 * @param {Distance} distance
 */
export function figure(characterId, blip, position, distance = 'middle') {
  const place = { position, distance }
  /** @type {(expression: string, text: string, props?: BlockProps) => ChapterBlock} */
  const says = (expression, text, props) =>
    speak(characterId, text, { expression, ...place, entryMotionPreset: 'none', ...blips(blip), ...props })
  return Object.assign(says, {
    /** @type {(expression: string, motionPreset: PortraitMotionPreset) => ChapterBlock} */
    enters: (expression, motionPreset) => block('showCharacter', { characterId, expression, ...place, motionPreset }),
    /** @type {(expression: string) => ChapterBlock} */
    looks: (expression) => block('updateCharacter', { characterId, expression, ...place }),
    /** @type {(expression: string) => ChapterBlock} Glides here from wherever the figure stood. */
    stepsHere: (expression) =>
      block('updateCharacter', { characterId, expression, ...place, placementTransitionBlocking: 'true' }),
  })
}

/** @type {(characterId: 'tang' | 'mio', position: Position, distance?: Distance) => ReturnType<typeof figure>} */
export const standing = (characterId, position, distance) => figure(characterId, BLIPS[characterId], position, distance)
