// The texts that name what a cue of a performance segment claims on stage. Cues with a common key run in order. The
// compiler writes them into the cues; playing compares them.

export const DIALOGUE_BOX_OBJECT_KEY = 'dialogue-box'
export const PARAGRAPH_OBJECT_KEY = 'paragraph'
export const CAMERA_OBJECT_KEY = 'camera'
export const SCENE_OBJECT_KEY = 'scene'

const CHARACTER_PREFIX = 'character:'

export function characterObjectKey(characterId: string): string {
  return CHARACTER_PREFIX + characterId
}

/** Ends the key that stands for a whole family. No id contains it. */
export const EVERY = '\u0000'

export const SOUND_TYPE_PREFIX = 'sound-type:'

/** The keys of what only the compiler names. An empty id stands for the whole family. */
export const PERFORMANCE_OBJECT_KEYS = {
  curtain: 'curtain',
  stageMask: 'stage-mask',
  sound: (id: string) => `sound:${id}`,
  soundType: (type: string) => SOUND_TYPE_PREFIX + type,
  video: (id: string) => `video:${id || EVERY}`,
  particle: (id: string) => `particle:${id || EVERY}`,
  /** For whoever ends a video or particles by their id: whichever has it goes. */
  endedEffect: (id: string) => [`video:${id}`, `particle:${id}`],
  floatingText: (id: string) => `floating-text:${id || EVERY}`,
  screen: (target: string) => `screen:${target}`,
} as const

/** Whether the camera shows what the key stands for. */
export function isOnStage(objectKey: string): boolean {
  return objectKey === CAMERA_OBJECT_KEY || objectKey === SCENE_OBJECT_KEY || objectKey.startsWith(CHARACTER_PREFIX)
}
