// The cards of tracks and the player beside them. The gallery moves the bars of a playing waveform by their number.
import type { VisualUIElement, VisualUIStyle } from '@engine/types/visual-ui'
import type { RectRow } from '../../templates/trees/part'
import { button, rect, templateGroup, templateRole, text } from './elements'
import { ICON_FONT, LATIN_SERIF, PAPER_SERIF } from './fonts'

/**
 * Pixel heights of the card's bars from left to right. The length of the list sets how many bars a
 * card has.
 */
const CARD_BAR_HEIGHTS = [6, 14, 9, 18, 11, 7]

/**
 * An odd count leaves a middle bar. The 8 in the player's bar positions is its index, (17 - 1) /
 * 2, so the two must change together.
 */
const PLAYER_BAR_COUNT = 17
/**
 * In the player's own coordinates: x is half of its width of 360, and y lies in the free space
 * between the status line and the title.
 */
const PLAYER_WAVE_CENTER = { x: 180, y: 176 }

/** Not by `transform`, which is an inline style that places the button. */
const GROWING_BUTTON_CSS =
  'transition: color 180ms ease, background 180ms ease, border-color 180ms ease, scale 160ms ease; &:hover { scale: 1.06; } &:active { scale: .95; }'
/**
 * Shared by the previous and next buttons, so that the pair cannot drift apart in look.
 */
const STEP_STYLE: VisualUIStyle = {
  fontSize: 26,
  color: '#8f806b',
  fill: 'rgba(255,255,255,.24)',
  borderColor: 'rgba(174,153,122,.36)',
  borderWidth: 1,
  radius: 999,
}

/**
 * What one bar needs. The row is x, y, width and height inside the template, and waveformIndex
 * counts from 0 although the ids and names count from 1.
 */
interface Bar {
  id: string
  name: string
  role: string
  row: RectRow
  fill: string
  waveformIndex: number
}

/**
 * Puts the bar's number into its props, where it stays readable after the template is built. The
 * props are written after the spread, so they replace any that the rect brought along.
 */
function waveformBar({ id, name, role, row, fill, waveformIndex }: Bar): VisualUIElement {
  return templateRole({ ...rect(id, name, row, { fill, radius: 2 }), props: { waveformIndex } }, role)
}

/**
 * Returns a fresh card of 858 by 180 for one track. The bars are computed first and appended last,
 * which puts them over the paper surface.
 */
export function springBookMusicItemTemplate(): VisualUIElement {
  // The bars stand on a common base line at y = 142 and grow upwards, so y is 142 minus the
  // height. The first has the height 6 and starts at y = 136; the last, at index 5, has x = 126 +
  // 35 = 161 and starts at y = 135. Steps of 7 leave gaps of 4 between bars 3 wide.
  const bars = CARD_BAR_HEIGHTS.map((height, index) =>
    waveformBar({
      id: `spring-music-wave-${index + 1}`,
      name: `曲目波形 ${index + 1}`,
      role: 'track-waveform-bar',
      row: [126 + 7 * index, 142 - height, 3, height],
      fill: '#bdad94',
      waveformIndex: index,
    }),
  )
  // Title, artist and waveform share the left edge 126. The round button needs equal width and
  // height, and 62 + 56 / 2 = 90 puts it at half of the card's height.
  return templateGroup('spring-book-music-item-template', '春日书简 · 曲目播放器卡片', 'music-item', 858, 180, [
    templateRole(
      rect('spring-music-surface', '曲目卡片纸面', [0, 0, 858, 180], {
        fill: 'rgba(250,247,240,.46)',
        borderColor: 'rgba(150,137,117,.24)',
        borderWidth: 1,
        radius: 10,
        customCss:
          'box-shadow: 0 10px 26px rgba(88,77,62,.04); transition: border-color 180ms ease, transform 180ms ease;',
      }),
      'surface',
    ),
    templateRole(
      text('spring-music-index', '曲目序号', '{{track.index}}', [28, 61, 80, 58], {
        fontSize: 42,
        color: '#a09078',
        fontFamily: LATIN_SERIF,
        fontWeight: 400,
        textAlign: 'left',
      }),
      'track-index',
    ),
    templateRole(
      text('spring-music-title', '曲目名称', '{{track.title}}', [126, 43, 520, 40], {
        fontSize: 24,
        color: '#666763',
        fontFamily: PAPER_SERIF,
        fontWeight: 400,
        letterSpacing: 4,
      }),
      'track-title',
    ),
    templateRole(
      text('spring-music-artist', '曲目作者', '{{track.artist}}', [126, 89, 520, 26], {
        fontSize: 14,
        color: '#94918a',
        fontFamily: LATIN_SERIF,
        letterSpacing: 2,
      }),
      'track-artist',
    ),
    templateRole(
      button('spring-music-toggle', '播放曲目', '{{track.status}}', [746, 62, 56, 56], {
        fontSize: 18,
        color: '#a18f72',
        fill: 'rgba(255,255,255,.28)',
        borderColor: 'rgba(174,153,122,.52)',
        borderWidth: 1,
        radius: 999,
        fontFamily: ICON_FONT,
        customCss: GROWING_BUTTON_CSS,
      }),
      'track-status',
    ),
    ...bars,
  ])
}

/**
 * Returns the upright player of 360 by 560. Its waveform uses the same helper as the cards but
 * another role, so the two sets of bars can be told apart.
 */
export function springBookMusicPlayerTemplate(): VisualUIElement {
  // Array.from with only a length yields undefined values, hence the unused first parameter; the
  // index alone decides a bar's place, height and colour.
  const bars = Array.from({ length: PLAYER_BAR_COUNT }, (_, index) => {
    // A fixed formula gives an uneven but repeatable outline between 22 and 79. The indexes 0 to 4
    // give 22, 39, 56, 73 and 32, the last because 68 % 58 is 10.
    const height = 22 + ((17 * index) % 58)
    const { x, y } = PLAYER_WAVE_CENTER
    // Unlike the cards' bars, these spread up and down from the centre line. Subtracting 1.5, half
    // the bar width, centres index 8 on x = 180, while index 0 starts at 130.5 and index 16 at
    // 226.5. Every fourth bar, from index 0 on, takes the accent colour.
    return waveformBar({
      id: `spring-player-wave-${index + 1}`,
      name: `播放器波形 ${String(index + 1).padStart(2, '0')}`,
      role: 'player-waveform-bar',
      row: [x + 6 * (index - 8) - 1.5, y - height / 2, 3, height],
      fill: index % 4 === 0 ? '#e77c69' : 'rgba(189,173,148,.72)',
      waveformIndex: index,
    })
  })
  // The controls mirror each other around x = 180: the toggle spans 148 to 212, and the step
  // buttons have their centres at 114 and 246, both 66 away.
  return templateGroup('spring-book-music-player-template', '春日书简 · 独立播放器', 'music-player', 360, 560, [
    templateRole(
      rect('spring-player-surface', '播放器纸面', [0, 0, 360, 560], {
        fill: 'rgba(250,247,240,.82)',
        borderColor: 'rgba(150,137,117,.3)',
        borderWidth: 1,
        radius: 18,
        customCss:
          'background: repeating-linear-gradient(2deg, rgba(127,112,93,.018) 0 1px, transparent 1px 5px), linear-gradient(145deg, rgba(255,253,247,.9), rgba(244,238,228,.82)); box-shadow: 0 18px 44px rgba(88,77,62,.1);',
      }),
      'surface',
    ),
    templateRole(
      text('spring-player-status', '播放状态', '{{player.status}}', [30, 28, 300, 24], {
        fontSize: 11,
        color: '#b09d82',
        fontFamily: LATIN_SERIF,
        letterSpacing: 3,
        textAlign: 'center',
      }),
      'player-eyebrow',
    ),
    templateRole(
      text('spring-player-title', '当前曲目', '{{track.title}}', [36, 254, 288, 40], {
        fontSize: 24,
        color: '#555956',
        fontFamily: PAPER_SERIF,
        letterSpacing: 3,
        textAlign: 'center',
      }),
      'player-title',
    ),
    templateRole(
      text('spring-player-description', '曲目说明', '{{track.description}}', [42, 306, 276, 52], {
        fontSize: 13,
        color: '#92908a',
        fontFamily: PAPER_SERIF,
        textAlign: 'center',
      }),
      'player-description',
    ),
    templateRole(button('spring-player-previous', '上一曲', '‹', [91, 404, 46, 46], STEP_STYLE), 'player-previous'),
    templateRole(
      button('spring-player-toggle', '播放或暂停', '{{player.toggle}}', [148, 394, 64, 64], {
        fontSize: 20,
        color: '#e77c69',
        fill: 'rgba(231,124,105,.1)',
        borderColor: 'rgba(231,124,105,.7)',
        borderWidth: 1,
        radius: 999,
      }),
      'player-toggle',
    ),
    templateRole(button('spring-player-next', '下一曲', '›', [223, 404, 46, 46], STEP_STYLE), 'player-next'),
    ...bars,
  ])
}
