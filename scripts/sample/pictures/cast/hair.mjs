import { blurred, faded, line, moved, seeded, shape, strokes, taper, times, vertical, within } from '../svg.mjs'
import { SKIN } from './face.mjs'

/** @import { Drawing } from '../svg.mjs' */
/** @typedef {[curve: string, width: number, belly?: number]} Lock */
/** @typedef {{ fill: string, ink: string, shade: string, shine: string }} Dye */

/** @type {(lock: Lock) => string} */
const outline = ([curve, width, belly = 0.5]) => taper(curve, width, belly)

/** @type {(list: Lock[], dye: Dye) => Drawing} The ink fades towards the crown, where locks run into each other. */
export const locks = (list, { fill, ink, shade, shine }) =>
  list.map((lock) => [
    shape(outline(lock), fill),
    within(
      outline(lock),
      faded(
        0.5,
        moved(
          `translate(${-lock[1] * 0.42} 0)`,
          strokes(vertical(-170, -30, `${shade}00, ${shade}`), lock[1] * 0.5, lock[0]),
        ),
      ),
      faded(0.3, moved(`translate(${lock[1] * 0.2} 0)`, strokes(shine, 2.4, lock[0]))),
      faded(0.4, moved('translate(-2 14)', strokes(ink, 1.4, lock[0]))),
    ),
    line(outline(lock), vertical(-185, -50, `${ink}00, ${ink}`), 1.6),
  ])

/** @type {(list: Lock[]) => Drawing} */
export const shadowOnFace = (list) =>
  moved(
    'translate(-4 12)',
    list.map((lock) => shape(outline(lock), SKIN.shade)),
  )

/** @type {(dye: Dye, y: number) => Drawing} The ring of light around the crown. */
export function sheen({ shine }, y) {
  const random = seeded(4)
  const glints = times(34, (index) => {
    const x = -122 + index * 7.4 + random(-2, 2)
    const middle = y - (x / 125) ** 2 * 18 + random(-4, 4)
    const half = random(6, 20)
    const lean = (x / 190) * half
    const curve = `${x - lean} ${middle - half} ${x} ${middle - 3} ${x + lean / 3} ${middle + 3} ${x + lean * 0.7} ${middle + half}`
    return faded(random(0.3, 0.85), strokes(shine, random(3, 8), curve))
  })
  return [blurred(9, faded(0.4, line(`M-108 ${y - 12}Q0 ${y + 16} 108 ${y - 12}`, shine, 26))), glints]
}
