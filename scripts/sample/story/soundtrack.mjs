import { block } from './blocks.mjs'

/**
 * @param {import('@engine/types/chapter').BlockProps} track
 * @param {{ uri: string, galleryTitle?: string }} sound
 */
function loop(track, sound) {
  const fading = { ...track, fadeDuration: '1500' }
  return {
    play: (volume = 100) => block('sound', { ...fading, ...sound, loop: 'true', volume: String(volume) }),
    fadeTo: (volume = 100) => block('adjustVolume', { ...fading, volume: String(volume) }),
    stop: () => block('stopSound', fading),
  }
}

export const theme = loop({ soundType: 'BGM' }, { uri: 'bgm/theme.wav', galleryTitle: '灯塔来信' })

/** An effect with a track of its own: as "BGS" it would take the music's place. */
export const sea = loop({ soundType: 'SE', soundId: 'sea' }, { uri: 'se/sea.wav' })

export const door = () => block('sound', { soundType: 'SE', soundId: 'door', uri: 'se/door.wav', volume: '80' })
