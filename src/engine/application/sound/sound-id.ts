import type { QEVSoundType } from '@engine/types/kinds'

/** The key of a sound in every map of the sound system: the same id may exist once per type. */
export function FORMATTED_SOUND_ID(type: QEVSoundType, id: string): string {
  return `${type}:${id}`
}

export function IS_SOUND_ID_KIND_OF_TYPE(formattedId: string, type: QEVSoundType): boolean {
  return formattedId.startsWith(FORMATTED_SOUND_ID(type, ''))
}

export function SOUND_ID_WITHOUT_TYPE_PREFIX(formattedId: string, type: QEVSoundType): string {
  return formattedId.slice(FORMATTED_SOUND_ID(type, '').length)
}
