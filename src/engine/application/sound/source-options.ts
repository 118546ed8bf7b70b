import { QEVSoundType } from '@engine/types/kinds'
import type { SoundUsage } from '@engine/types/sound'
import type { SoundSourceOptions } from './library/audio-library'

/** Decoded music takes about 20 MB a minute, but only a decoded file loops without a gap and starts without delay. */
export function soundSourceOptions(address: string, { type, loop }: SoundUsage = {}): SoundSourceOptions {
  return { address, streaming: type === QEVSoundType.BGM && !loop }
}
