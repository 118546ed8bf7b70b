// Writes the sample game's menus, `npm run sample:menus`: the default ones, with controls that a finger hits on a phone
// and letters that can be read there. The files are committed.
import { readFileSync, writeFileSync } from 'node:fs'

/** @typedef {import('@engine/types/visual-ui').VisualUIElement} VisualUIElement */
/** @typedef {[x: number, y: number, w: number, h: number]} Box */
/** @typedef {[w: number, h: number]} Size */
/** @typedef {{ box?: Box, style?: object, props?: object, children?: VisualUIElement[] }} Change */

const DEFAULT_MENUS = new URL('../../src/internal-extensions/default-shell/ui/', import.meta.url)
const MENUS = new URL('../../samples/demo/ui/@qev.internal.default-shell/', import.meta.url)

const SMALL = { fontSize: 28 }
const NORMAL = { fontSize: 34 }
const CENTRED = { ...NORMAL, textAlign: 'center' }
const MUTED = 'rgba(232, 237, 242, 0.72)'
const BRIGHT = '#e8edf2'

const BUTTON = {
  fontSize: 52,
  fill: 'rgba(255, 255, 255, 0.05)',
  borderColor: 'rgba(150, 180, 210, 0.24)',
  borderWidth: 1,
  radius: 14,
  color: BRIGHT,
}

/** @param {Box} box */
const rectOf = ([x, y, w, h]) => ({ x, y, w, h })

/**
 * One element of the template from which a widget draws an item.
 * @param {string} type
 * @param {string} role
 * @param {Box} box
 * @param {object} style
 * @param {object} [props]
 * @returns {VisualUIElement}
 */
const part = (type, role, box, style, props) => ({
  id: role,
  type,
  rect: rectOf(box),
  style: { opacity: 100, ...style },
  props: { ...props, __smartTemplateRole: role },
})
/** @type {(role: string, box: Box, text: string, style: object) => VisualUIElement} */
const text = (role, box, text, style) => part('text', role, box, { color: BRIGHT, ...style }, { text })
/** @type {(role: string, box: Box, text: string, style?: object) => VisualUIElement} */
const button = (role, box, text, style) => part('button', role, box, { ...BUTTON, ...style }, { text })

/**
 * @param {string} kind
 * @param {number} schema The version of the kind's default template, as `templates/catalogue.ts` has it.
 * @param {Size} size
 * @param {VisualUIElement[]} children
 * @returns {VisualUIElement}
 */
const template = (kind, schema, [w, h], children) => ({
  id: kind,
  type: 'group',
  rect: { x: 0, y: 0, w, h },
  props: { __smartTemplateKind: kind, __smartTemplateAppearance: 'dark', __smartTemplateSchema: schema },
  children: children.map((child) => ({ ...child, id: `${kind}-${child.id}` })),
})

/** @param {Size} size */
const surface = ([w, h]) =>
  part('rect', 'surface', [0, 0, w, h], {
    fill: 'rgba(7, 12, 18, 0.54)',
    borderColor: 'rgba(150, 180, 210, 0.14)',
    borderWidth: 1,
    radius: 10,
  })

const SLOT = /** @type {Size} */ ([544, 360])
const HISTORY_ROW = /** @type {Size} */ ([1560, 132])
const PICTURE = /** @type {Size} */ ([846, 378])
const TRACK = /** @type {Size} */ ([1115, 112])
const PLAYER = /** @type {Size} */ ([577, 776])
/** @type {Box} */
const GALLERY = [100, 280, 1712, 776]
const AMBER = '#e3a64b'

const TABS_HEIGHT = 100

/** The top of a row of settings. @param {number} row */
const rowTop = (row) => 310 + row * 120
/** @param {number} row @returns {Change} */
const label = (row) => ({ box: [250, rowTop(row), 400, 100], style: NORMAL })
/** @param {number} row @returns {Change} */
const slider = (row) => ({
  box: [660, rowTop(row), 1010, 100],
  style: NORMAL,
  props: { trackHeight: 12, thumbSize: 44 },
})
/** @param {number} row @returns {Change} */
const select = (row) => ({ box: [660, rowTop(row) + 4, 520, 92], style: NORMAL })
/** @param {number} row @returns {Change} */
const toggle = (row) => ({ box: [660, rowTop(row) + 6, 176, 88] })
/** @type {(x: number, w: number) => Change} */
const footButton = (x, w) => ({ box: [x, 930, w, 104], style: NORMAL })

/** @type {Record<string, Change>} */
const HEAD = {
  eyebrow: { box: [120, 26, 800, 36], style: SMALL },
  title: { box: [118, 62, 900, 80] },
  'title-accent': { box: [120, 148, 72, 4] },
  'close-btn': { box: [1692, 36, 108, 108], style: { fontSize: 44 } },
}

/**
 * By document, what becomes of its elements. Null leaves one out; one that is not named stays as it is.
 * @type {Record<string, Record<string, Change | null>>}
 */
const CHANGES = {
  'save-screen': {
    ...HEAD,
    'save-grid': {
      box: [120, 176, 1680, 880],
      props: { gap: 24 },
      children: [
        template('save-slot', 3, SLOT, [
          surface(SLOT),
          part('image', 'slot-image', [1, 1, 542, 252], { radius: 9 }, { asset: '{{slot.image}}', fit: 'cover' }),
          text('slot-index', [14, 10, 90, 40], '#{{slot.index}}', SMALL),
          text('slot-time', [18, 260, 508, 40], '{{slot.time}}', { ...SMALL, color: MUTED }),
          text('slot-text', [18, 304, 508, 44], '{{slot.text}}', SMALL),
        ]),
        template('save-empty-slot', 1, SLOT, [
          surface(SLOT),
          text('slot-index', [14, 10, 90, 40], '#{{slot.index}}', { ...SMALL, color: MUTED }),
          text('slot-empty', [20, 150, 504, 60], '空', { ...CENTRED, color: MUTED }),
        ]),
        template(
          'save-pagination',
          1,
          [560, 104],
          [
            button('pagination-previous', [0, 0, 180, 104], '‹'),
            text('pagination-label', [180, 22, 200, 60], '{{pagination.current}} / {{pagination.total}}', CENTRED),
            button('pagination-next', [380, 0, 180, 104], '›'),
          ],
        ),
      ],
    },
  },
  'settings-screen': {
    ...HEAD,
    'settings-tabs': { box: [210, 176, 1500, TABS_HEIGHT], style: NORMAL, props: { barHeight: TABS_HEIGHT } },
    'vol-card': { box: [210, 290, 1500, 500] },
    'vol-title': null,
    'vol-master-label': label(0),
    'vol-master-slider': slider(0),
    'vol-bgm-label': label(1),
    'vol-bgm-slider': slider(1),
    'vol-se-label': label(2),
    'vol-se-slider': slider(2),
    'vol-voice-label': label(3),
    'vol-voice-slider': slider(3),
    'text-card': { box: [210, 290, 1500, 500] },
    'text-title': null,
    'speed-label': label(0),
    'speed-slider': slider(0),
    'auto-speed-label': label(1),
    'auto-speed-slider': slider(1),
    'skip-label': label(2),
    'skip-select': select(2),
    'stopvoice-label': label(3),
    'stopvoice-switch': toggle(3),
    'display-card': { box: [210, rowTop(0) - 8, 1500, 116] },
    'display-title': null,
    'display-label': label(0),
    'display-switch': toggle(0),
    'language-card': { box: [210, rowTop(1) - 2, 1500, 104] },
    'language-label': label(1),
    'language-select': select(1),
    'voice-card': { box: [210, rowTop(2) - 2, 1500, 104] },
    'voice-label': label(2),
    'voice-select': select(2),
    'reset-btn': footButton(210, 300),
    'button-mrvvgpma-1': footButton(1030, 300),
    'button-mrvvhi2h-2': footButton(1360, 350),
  },
  'history-screen': {
    ...HEAD,
    hint: null,
    'history-list': {
      box: [180, 176, HISTORY_ROW[0], 880],
      style: { fontSize: 40 },
      children: [
        template('history-item', 1, HISTORY_ROW, [
          surface(HISTORY_ROW),
          text('history-index', [14, 46, 90, 40], '{{entry.index}}', { ...SMALL, color: MUTED, textAlign: 'center' }),
          text('history-speaker', [120, 12, 1290, 40], '{{entry.speaker}}', {
            ...SMALL,
            fontWeight: 700,
            color: '#7fd4c8',
          }),
          text('history-text', [120, 54, 1290, 66], '{{entry.text}}', NORMAL),
          button('history-voice', [1436, 14, 104, 104], '▶', { fontSize: 40, radius: 999, color: '#7fd4c8' }),
        ]),
      ],
    },
  },
  'gallery-screen': {
    eyebrow: null,
    title: { box: [98, 50, 900, 80] },
    status: null,
    'tab-hint': null,
    'footer-left': null,
    'footer-right': null,
    'close-btn': { box: [1704, 36, 108, 108], style: { fontSize: 44 } },
    'gallery-tabs': {
      box: [100, 164, 940, TABS_HEIGHT],
      style: NORMAL,
      props: { barHeight: TABS_HEIGHT, tabs: ['影像档案', '音频信号'] },
    },
    'cg-gallery': {
      box: GALLERY,
      // This game has four scenes, and nobody is on them.
      props: { showCharacterTabs: false, cols: 2, rows: 2, detailBackdropColor: '#05070b' },
      children: [
        template('cg-item', 2, PICTURE, [
          surface(PICTURE),
          part('cg-album', 'cg-image', [1, 1, 844, 376], { radius: 9 }, { fit: 'cover' }),
          text('cg-title', [18, 316, 810, 46], '{{item.title}}', NORMAL),
        ]),
        template(
          'cg-detail',
          2,
          [1920, 1080],
          [
            part('cg-album', 'cg-detail-image', [120, 130, 1680, 920], { radius: 10 }, { fit: 'contain' }),
            text('cg-detail-title', [120, 50, 1400, 60], '{{item.title}}', NORMAL),
            button('cg-detail-close', [1692, 14, 108, 108], '×', { fontSize: 44 }),
          ],
        ),
      ],
    },
    'music-gallery': {
      box: GALLERY,
      children: [
        template('music-item', 1, TRACK, [
          surface(TRACK),
          text('track-index', [16, 34, 70, 44], '{{track.index}}', { ...SMALL, color: MUTED, textAlign: 'center' }),
          text('track-title', [110, 32, 800, 48], '{{track.title}}', NORMAL),
          text('track-status', [920, 34, 180, 44], '{{track.status}}', { ...SMALL, color: AMBER, textAlign: 'center' }),
        ]),
        template('music-player', 1, PLAYER, [
          surface(PLAYER),
          text('player-title', [36, 260, 505, 60], '{{track.title}}', { fontSize: 44, textAlign: 'center' }),
          text('player-description', [36, 340, 505, 90], '{{track.description}}', {
            ...SMALL,
            color: MUTED,
            textAlign: 'center',
          }),
          button('player-previous', [60, 490, 120, 120], '↤', { radius: 999 }),
          button('player-toggle', [218, 480, 140, 140], '{{player.toggle}}', { radius: 999, color: AMBER }),
          button('player-next', [396, 490, 120, 120], '↦', { radius: 999 }),
        ]),
      ],
    },
    // The story adds no parts of itself to the gallery.
    'fragment-gallery': null,
  },
}

for (const [name, changes] of Object.entries(CHANGES)) {
  /** @type {import('@engine/types/visual-ui').VisualUIDocument} */
  const menu = JSON.parse(readFileSync(new URL(`${name}.json`, DEFAULT_MENUS), 'utf8'))
  const unknown = Object.keys(changes).filter((id) => !menu.elements.some((element) => element.id === id))
  if (unknown.length > 0) throw new Error(`${name}.json has changed: it lacks ${unknown.join(', ')}.`)
  const elements = menu.elements
    .filter(({ id }) => changes[id] !== null)
    .map((element) => {
      const { box, style, props, children } = changes[element.id] ?? {}
      return {
        ...element,
        ...(box && { rect: rectOf(box) }),
        ...(style && { style: { ...element.style, ...style } }),
        ...(props && { props: { ...element.props, ...props } }),
        ...(children && { children }),
      }
    })
  writeFileSync(new URL(`${name}.json`, MENUS), `${JSON.stringify({ ...menu, elements }, null, 2)}\n`)
}
