/*
 * Turns blocks that show, update or remove characters into stage operations, and describes each
 * block type to the performance compiler. Showing and updating both start from
 * `resolveCharacterPresentation` and make no operation when it returns nothing; one then adds an
 * entry motion, the other a placement transition. Removing skips that step, so it also works for a
 * character the project does not know. The `animated` flag of an entry or exit is derived from the
 * resolved motion instead of being copied from the block.
 */
import { resolveInheritedPortraitMotion } from '@engine/content/character/inherited-motion'
import { presentMembers } from '@engine/content/members'
import { optionalNumber } from '@engine/content/optional-fields'
import { EVERY } from '@engine/content/performance/object-keys'
import { resolvePortraitMotionFromBlock } from '@engine/content/portrait/motion'
import { normalizeCameraDistance } from '@engine/content/stage/character-camera'
import { normalizeCharacterPlacementTransition } from '@engine/content/stage/placement'
import type { BlockConverter, BlockProps } from '@engine/types/chapter'
import type { CharacterDestroyTarget, CharacterPosePatch, CharacterShowData } from '@engine/types/character'
import type { PortraitMotion } from '@engine/types/portrait-motion'
import { OPChangeCharacter, OPUpdateCharacter } from '../../../operations/character/change-character'
import { OPDestroyCharacter } from '../../../operations/character/destroy-character'
import type { BlockType } from '../../block-type'
import { MOMENTARY_PART } from '../../performance/part'
import { isPortraitPoseCustom, readPortraitPose } from '../../props'
import { readDefaultOnFlag, readFlag } from '../read-props'
import { findCharacter, getCharacterGlobalSettings, parseRemoveCharacterTargets, resolveStageId } from './lookup'
import { resolveCharacterPresentation } from './presentation'
import {
  characterIdOf,
  characterKeys,
  performanceBlockCharacterId,
  removeCharacterTiming,
  showCharacterTiming,
  updateCharacterTiming,
} from './timing'

const convertShowCharacter: BlockConverter = (block, context) => {
  const presentation = resolveCharacterPresentation(block, context)
  if (!presentation) return undefined
  const { props = {} } = block
  const { data, character, globalSettings } = presentation
  const cameraBound = readFlag(props.cameraBound)
  const ownMotion = resolvePortraitMotionFromBlock(props, 'enter')
  // All three conditions are needed. For a figure that is not camera-bound, `animated: false` has
  // no effect; a motion set in the block also overrides it.
  const appearsAtOnce = cameraBound && !ownMotion && !readDefaultOnFlag(props.animated)
  // The block's own motion comes first, then the inherited one. Appearing at once must also
  // suppress the inherited motion, or a character with 'rise' would still rise.
  const entryMotion = appearsAtOnce
    ? undefined
    : (ownMotion ?? resolveInheritedPortraitMotion(globalSettings, character, 'enter'))
  return new OPChangeCharacter(
    presentMembers<CharacterShowData>({
      ...data,
      animated: !appearsAtOnce && isAnimated(entryMotion),
      entryMotion,
      cameraBound,
      cameraDistance: normalizeCameraDistance(props.cameraDistance),
      pose: readPose(props),
      placementOrigin: isPortraitPoseCustom(props) ? 'default' : undefined,
    }),
  )
}

const convertUpdateCharacter: BlockConverter = (block, context) => {
  const data = resolveCharacterPresentation(block, context)?.data
  if (!data) return undefined
  const { props = {} } = block
  // These four fields are taken out so that a custom update sends no placement that would compete
  // with its pose. Any other update keeps them, with the layout's defaults for whatever the block
  // leaves open.
  const { position: _position, size: _size, heightRatio: _heightRatio, anchor: _anchor, ...unplaced } = data
  // An update never plays an entry motion, so `animated` is fixed at false and the movement is
  // described by `placementTransition` alone.
  return new OPUpdateCharacter(
    presentMembers<CharacterShowData>({
      ...(isPortraitPoseCustom(props) ? unplaced : data),
      pose: readPose(props),
      animated: false,
      placementTransition: normalizeCharacterPlacementTransition({
        enabled: readDefaultOnFlag(props.placementTransitionEnabled),
        durationMs: optionalNumber(props.placementTransitionDuration),
        easing: props.placementTransitionEasing,
        waitForComplete: readFlag(props.placementTransitionBlocking),
      }),
    }),
  )
}

const convertRemoveCharacter: BlockConverter = ({ props = {} }, context) => {
  // The motion is resolved per target, since the inherited exit depends on the character. For an
  // unknown target `character` is undefined, and the stage id falls back to the target's name.
  const targets = parseRemoveCharacterTargets(props).map((target) => {
    const character = findCharacter(context, target)
    const inherited = resolveInheritedPortraitMotion(getCharacterGlobalSettings(context), character, 'exit')
    return createCharacterExit(
      resolveStageId(target, character),
      resolvePortraitMotionFromBlock(props, 'exit', inherited),
    )
  })
  const [first] = targets
  // With several targets the first one's fields stay at the top level and `targets` lists them
  // all, the first included: Ann and Guard give id 'ann' and a list of two. With no target the
  // result is undefined and no operation is made.
  return first && new OPDestroyCharacter(targets.length > 1 ? { ...first, targets } : first)
}

/**
 * An undefined motion still counts as animated, because only the preset 'none' turns the flag off.
 */
export function createCharacterExit(id: string, exitMotion: PortraitMotion | undefined): CharacterDestroyTarget {
  return presentMembers({ id, animated: isAnimated(exitMotion), exitMotion })
}

/** Without a motion of its own a character enters and leaves by the engine's. */
export function isAnimated(motion: PortraitMotion | undefined): boolean {
  return motion?.preset !== 'none'
}

/** A custom placement always has a pose, even an empty one. */
function readPose(props: BlockProps): CharacterPosePatch | undefined {
  return readPortraitPose(props) ?? (isPortraitPoseCustom(props) ? {} : undefined)
}

/** Removes every character, in place of an id. */
const ALL_CHARACTERS = 'all'

export const showCharacter: BlockType = {
  convert: convertShowCharacter,
  needsOneOf: ['characterId', 'characterName'],
  performance: {
    inSegment: 'allowed',
    inLoop: 'character',
    lane: 'character',
    timing: showCharacterTiming,
    objectKeys: (block, options) => characterKeys(performanceBlockCharacterId(block, options)),
  },
}

/**
 * Shares every performance setting with showing except the timing, so a change made there applies
 * here too.
 */
export const updateCharacter: BlockType = {
  convert: convertUpdateCharacter,
  needsOneOf: ['characterId', 'characterName'],
  performance: { ...showCharacter.performance, timing: updateCharacterTiming },
}

/**
 * It declares no `needsOneOf`, because the targets may come from `characterTargetsJson` instead of
 * the two single-character props.
 */
export const removeCharacter: BlockType = {
  convert: convertRemoveCharacter,
  performance: {
    inSegment: 'allowed',
    inLoop: 'character',
    lane: 'character',
    timing: removeCharacterTiming,
    // Uses the same parser as the converter, so the keys cover the same targets as the operation.
    // One block may name several characters, hence the flattening.
    objectKeys: ({ props = {} }, options) =>
      parseRemoveCharacterTargets(props).flatMap((target) => {
        const id = characterIdOf(target, options)
        // The id 'all' is exchanged for `EVERY`, since as a plain id it would be taken for one
        // character called 'all'.
        return characterKeys(id === ALL_CHARACTERS ? EVERY : id)
      }),
  },
}

/** The portrait pass applies the rule, and it sees only blocks whose converter returned something. */
export const portraitStyleRule: BlockType = {
  // An empty list counts as a returned value but adds no operation.
  convert: () => [],
  performance: { ...MOMENTARY_PART, inLoop: 'character', lane: 'character' },
}
