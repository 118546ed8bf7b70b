import { QEVSoundType } from '@engine/types/kinds'

/** Extensions name a sound by its id alone, so stopping, pausing and resuming try each of these. */
export const SDK_SOUND_TYPES: readonly QEVSoundType[] = Object.values(QEVSoundType)
