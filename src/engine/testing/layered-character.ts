/*
 * Builds a character record whose layer and option ids follow from the names of pose, slot and
 * variant, so that tests can write them by hand: `stand-face` is a layer, and `stand-smile` is one
 * of its options.
 */
import type { CharacterRecord, DifferentialPose, DifferentialPoseLayer } from '@engine/types/character-record'

/**
 * The first variant becomes the default; an empty list leaves none. Option ids leave out the slot,
 * so the slots of one pose must not share a variant name.
 */
function slotLayer(pose: string, slotKey: string, variants: string[]): DifferentialPoseLayer {
  const options = variants.map((name) => ({ id: `${pose}-${name}`, name, assetPath: `${pose}/${name}.png` }))
  return { id: `${pose}-${slotKey}`, name: slotKey, slotKey, options, defaultOptionId: options[0]?.id }
}

function pose(id: string, outfits: string[]): DifferentialPose {
  return {
    id,
    width: 400,
    height: 600,
    layers: [
      slotLayer(id, 'outfit', outfits),
      {
        ...slotLayer(id, 'face', ['calm', 'smile', 'blush']),
        slotKind: 'face',
        rect: { x: 150, y: 50, width: 100, height: 100 },
        variableRules: [{ variable: 'love', operator: 'gte', value: 10, optionId: `${id}-blush` }],
      },
      slotLayer(id, 'hair', ['loose', 'braid']),
    ],
  }
}

/** Two poses with three slots each; only standing has the coat, which the skin "winter" puts on. */
export function layeredCharacter(changes: Partial<CharacterRecord> = {}): CharacterRecord {
  // The changes come last and replace whole fields: passing `expressions` drops both of those
  // listed here.
  return {
    id: 'ann',
    name: 'Ann',
    expressions: [
      { name: 'calm', assetPath: '', presentation: { type: 'differential', groupId: 'stand' } },
      {
        name: 'smile',
        assetPath: '',
        presentation: { type: 'differential', groupId: 'stand', selections: { 'stand-face': 'stand-smile' } },
      },
    ],
    differentialPortraitGroups: [pose('stand', ['uniform', 'dress', 'coat']), pose('sit', ['uniform', 'dress'])],
    differentialPortraitAssembly: {
      version: 1,
      defaultPoseId: 'stand',
      skinPresets: [{ id: 'winter', name: 'Winter', selections: { outfit: 'coat' } }],
    },
    ...changes,
  }
}
