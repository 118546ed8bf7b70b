/**
 * The texts that name what a cue of a performance segment claims on stage. Cues with a common key run in order.
 * The compiler writes them into the cues; playing compares them.
 */

export const DIALOGUE_BOX_OBJECT_KEY = 'dialogue-box'
export const PARAGRAPH_OBJECT_KEY = 'paragraph'
export const CAMERA_OBJECT_KEY = 'camera'

const CHARACTER_PREFIX = 'character:'

export function characterObjectKey(characterId: string): string {
  return CHARACTER_PREFIX + characterId
}
