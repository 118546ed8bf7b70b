/*
 * Builds the default element tables of a music list item and of the music player, plus an older
 * player layout. Each table is an array of parts made by `part`, `textPart` and `buttonPart`, with
 * text in double braces left as placeholders. The tables are evaluated once at import and hold no
 * ids. The older layout serves as a yardstick: the legacy player check compares stored children
 * with it by position and by value, so its order and its exact values both matter.
 */
import { buttonPart, part, type TemplatePart, textPart } from './part'
import { mutedStyle, surfaceStyle, TEMPLATE_AMBER, titleStyle } from './shared-styles'

/**
 * The positions in `waveformBar` assume this count: its constant 8 is the middle index of 17 bars,
 * so changing one without the other pushes the waveform off centre.
 */
const WAVEFORM_BAR_COUNT = 17

export const MUSIC_ITEM_TREE = [
  part('rect', '曲目背景', 'surface', [0, 0, 560, 72], surfaceStyle),
  textPart('曲目序号', 'track-index', [16, 18, 42, 30], '{{track.index}}', {
    ...mutedStyle,
    fontSize: 13,
    textAlign: 'center',
  }),
  textPart('曲目名称', 'track-title', [72, 10, 390, 28], '{{track.title}}', titleStyle),
  textPart('艺术家', 'track-artist', [72, 40, 390, 20], '{{track.artist}}', mutedStyle),
  textPart('播放状态', 'track-status', [478, 18, 66, 30], '{{track.status}}', {
    ...mutedStyle,
    color: TEMPLATE_AMBER,
    textAlign: 'center',
  }),
]

/**
 * Heights come from a fixed formula instead of random numbers, so each load yields the same tree
 * and a stored player can be compared with it.
 */
function waveformBar(index: number): TemplatePart {
  // The remainder spreads heights unevenly between 20 and 71: index 1 gives 20 + 19 = 39, index 3
  // gives 20 + 57 % 52 = 25, and the middle index 8 gives 68, the tallest of the 17.
  const height = 20 + ((19 * index) % 52)
  return part(
    'rect',
    `波形条 ${String(index + 1).padStart(2, '0')}`,
    'player-waveform-bar',
    [180 + 5 * (index - 8) - 1.5, 184 - height / 2, 3, height],
    { fill: index % 4 === 0 ? TEMPLATE_AMBER : 'rgba(227,166,75,0.54)', radius: 2 },
    { waveformIndex: index },
  )
}

const stepButtonStyle = { ...surfaceStyle, radius: 999, fontSize: 15, color: 'rgba(230,230,218,0.68)' }

export const MUSIC_PLAYER_TREE = [
  part('rect', '播放器背景', 'surface', [0, 0, 360, 560], {
    ...surfaceStyle,
    fill: 'repeating-linear-gradient(0deg, rgba(230,230,210,0.022) 0 1px, transparent 1px 5px), linear-gradient(155deg, rgba(36,43,34,0.92), rgba(8,12,9,0.98))',
    borderColor: 'rgba(187,194,174,0.16)',
  }),
  textPart('播放状态标题', 'player-eyebrow', [18, 14, 324, 22], '{{player.status}}', {
    ...mutedStyle,
    fontSize: 9,
    color: TEMPLATE_AMBER,
    letterSpacing: 3,
  }),
  textPart('当前曲目', 'player-title', [36, 246, 288, 32], '{{track.title}}', {
    ...titleStyle,
    fontSize: 20,
    textAlign: 'center',
  }),
  textPart('曲目说明', 'player-description', [36, 288, 288, 38], '{{track.description}}', {
    ...mutedStyle,
    fontSize: 11,
    textAlign: 'center',
  }),
  buttonPart('上一曲按钮', 'player-previous', [99, 347, 42, 42], '↤', stepButtonStyle),
  buttonPart('播放按钮', 'player-toggle', [152, 340, 56, 56], '{{player.toggle}}', {
    fill: 'rgba(227,166,75,0.12)',
    borderColor: 'rgba(227,166,75,0.66)',
    borderWidth: 1,
    radius: 999,
    fontSize: 18,
    color: TEMPLATE_AMBER,
  }),
  buttonPart('下一曲按钮', 'player-next', [219, 347, 42, 42], '↦', stepButtonStyle),
  ...Array.from({ length: WAVEFORM_BAR_COUNT }, (_, index) => waveformBar(index)),
]

/**
 * Separate from `stepButtonStyle` because stored legacy players are compared with these values;
 * restyling the current buttons must not reach them.
 */
const legacyStepButtonStyle = { ...surfaceStyle, fontSize: 22, color: '#e8edf2' }

/** The player that earlier versions stored, on a canvas of 560 x 340. */
export const LEGACY_MUSIC_PLAYER_TREE = [
  part('rect', '播放器背景', 'surface', [0, 0, 560, 340], { ...surfaceStyle, radius: 18 }),
  textPart('播放状态标题', 'player-eyebrow', [36, 30, 488, 24], 'SIGNAL MONITOR', {
    ...mutedStyle,
    color: TEMPLATE_AMBER,
    letterSpacing: 2,
  }),
  textPart('当前曲目', 'player-title', [36, 86, 488, 48], '{{track.title}}', { ...titleStyle, fontSize: 28 }),
  textPart('曲目说明', 'player-description', [36, 148, 488, 68], '{{track.description}}', {
    ...mutedStyle,
    fontSize: 14,
  }),
  buttonPart('上一曲按钮', 'player-previous', [150, 254, 62, 54], '‹', legacyStepButtonStyle),
  buttonPart('播放按钮', 'player-toggle', [249, 244, 62, 64], '▶', {
    fill: TEMPLATE_AMBER,
    radius: 999,
    fontSize: 20,
    color: '#071411',
  }),
  buttonPart('下一曲按钮', 'player-next', [348, 254, 62, 54], '›', legacyStepButtonStyle),
]
