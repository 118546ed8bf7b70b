import { block } from './blocks.mjs'

/**
 * @param {import('@engine/types/chapter').BlockProps} track
 * @param {string} uri
 */
function loop(track, uri) {
  const fading = { ...track, fadeDuration: '1500' }
  return {
    play: (volume = 100) => block('sound', { ...fading, uri, loop: 'true', volume: String(volume) }),
    fadeTo: (volume = 100) => block('adjustVolume', { ...fading, volume: String(volume) }),
    stop: () => block('stopSound', fading),
  }
}

export const theme = loop({ soundType: 'BGM' }, 'bgm/theme.wav')

/** An effect with a track of its own: as "BGS" it would take the music's place. */
export const sea = loop({ soundType: 'SE', soundId: 'sea' }, 'se/sea.wav')

export const door = () => block('sound', { soundType: 'SE', soundId: 'door', uri: 'se/door.wav', volume: '80' })
