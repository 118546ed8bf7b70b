// The words that the pages are written in. Each makes the records that a game maker's editor would store.

/**
 * @typedef {Record<string, unknown>} Fields
 * @typedef {[x: number, y: number, w: number, h: number]} Place
 */

export const CANVAS = { width: 1920, height: 1080 }
export const ACCENT = '#7fd4c8'
export const INK = '#f5f5f0'

export const SOUNDS = { hoverSound: 'screens/hover.wav', clickSound: 'screens/click.wav' }

/** @type {(id: string, type: string, place: Place, fields?: Fields) => Fields} */
export const element = (id, type, [x, y, w, h], fields) => ({ id, refId: id, type, rect: { x, y, w, h }, ...fields })

/** @type {(id: string, words: string, place: Place, style?: Fields) => Fields} */
export const text = (id, words, place, style) =>
  element(id, 'text', place, { props: { text: words }, style: { fontSize: 30, color: INK, ...style } })

/** @type {(id: string, words: string, place: Place, onClick?: Fields, style?: Fields) => Fields} */
export const button = (id, words, place, onClick, style) =>
  element(id, 'button', place, {
    props: { text: words, hoverBorderColor: ACCENT, ...SOUNDS },
    style: { fontSize: 28, color: INK, fill: '#1c2b3d', radius: 10, ...style },
    events: { onClick },
  })

/** @type {(name: string, elements: Fields[], fields?: Fields) => Fields} A panel over the dimmed game. */
export const page = (name, elements, fields) => ({
  version: 2,
  name,
  canvas: CANVAS,
  transition: { enter: { preset: 'fade', durationMs: 300 }, exit: { preset: 'fade', durationMs: 200 } },
  elements: [
    element('mask', 'background-mask', [0, 0, CANVAS.width, CANVAS.height], {
      style: { fill: '#000000', opacity: 55 },
    }),
    element('panel', 'rect', [240, 80, 1440, 920], { style: { fill: 'rgba(10, 16, 28, 0.92)', radius: 24 } }),
    text('title', name, [320, 120, 800, 80], { fontSize: 48, color: ACCENT }),
    button('close-btn', '关闭', [1440, 128, 160, 64], { type: 'ui.close' }),
    ...elements,
  ],
  ...fields,
})
