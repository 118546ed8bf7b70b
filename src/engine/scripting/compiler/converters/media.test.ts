/*
 * Pins the exact data that sound, video and wait blocks compile to, one row per case. A row gives
 * the block type, its props and the expected data of the first operation. The rows concentrate on
 * defaults and on props that arrive as text in one case and as a number or boolean in another,
 * where the two forms can give different results.
 */
import { block } from '@engine/testing/fixtures/blocks'
import { compileToData } from '@engine/testing/fixtures/project'
import { expect, test } from 'vitest'

/**
 * The backslash and the second dot make the gallery title prove both steps of its making: the
 * folder goes, and .v2 stays.
 */
const project = { dataSource: { getAssetOriginalName: () => 'music\\Old Town.v2.ogg' } }
/**
 * What a video block gives with just a uri; the video rows override single members of it.
 */
const video = { id: 'video', uri: 'a.mp4', loop: false, muted: false, alpha: 1, waitForFinished: false, mode: 'normal' }

// Text volumes are percentages, so '150' gives 1.5 and '0' gives 0, while the number 0 on a sound
// falls back to 1. Likewise a wait of 0 stays 0, but the text '0' becomes 1000. For video, alpha
// '-3' is clamped to 0 and 'abc' falls back to 1.
test.each([
  [
    'sound',
    { uri: 'a.ogg', soundType: 'BGS', volume: '150', fadeDuration: '0' },
    {
      type: 'BGM',
      id: 'bgm',
      uri: 'a.ogg',
      volume: 1.5,
      loop: false,
      on_play_method: {
        extensionBlockType: 'qev.internal.default-shell/add-music-to-gallery',
        params: { audio: 'a.ogg', title: 'Old Town.v2' },
      },
    },
  ],
  [
    'sound',
    { uri: 'a.ogg', soundType: 'SE', soundId: 'rain', volume: 0, loop: 'true', fadeDuration: '40ms' },
    { type: 'SE', id: 'rain', uri: 'a.ogg', volume: 1, loop: true, fadeDuration: 40 },
  ],
  [
    'sound',
    { uri: 'a.ogg', volume: '0', autoAddToGallery: 'false', skipIfSame: true },
    { type: 'BGM', id: 'bgm', uri: 'a.ogg', volume: 0, loop: false, skipIfSame: true },
  ],
  ['sound', {}, undefined],
  ['stopSound', { fadeDuration: '800' }, { type: 'BGM', id: 'bgm', fadeDuration: 800 }],
  ['stopSound', { action: 'pause', fadeDuration: '800' }, { type: 'BGM', id: 'bgm', action: 'pause' }],
  [
    'adjustVolume',
    { soundType: 'SE', volume: 0 },
    { type: 'SE', id: 'se', scope: 'track', volume: 0, fadeDuration: 0 },
  ],
  [
    'video',
    { uri: 'a.mp4', loop: 'true', waitForFinished: 'true', layer: 'overlay', cameraBound: 'true', alpha: '-3' },
    { ...video, loop: true, layer: 'overlay', alpha: 0 },
  ],
  ['video', { uri: 'a.mp4', alpha: 'abc', cameraBound: true }, { ...video, cameraBound: true }],
  ['stopVideo', {}, { id: 'all', fadeOutDuration: 0 }],
  ['wait', { duration: 0, waitForInput: true }, { time: 0, waitForInput: true }],
  ['wait', { duration: '0', waitForInput: 'true' }, { time: 1000, waitForInput: false }],
])('%s with %j', (type, props, expected) => {
  // The strict comparison also fails on a member that is present but undefined. A block that
  // compiles to nothing has no first operation, which matches the undefined of the empty sound.
  expect(compileToData(project, block(type, props))[0]).toStrictEqual(expected)
})
