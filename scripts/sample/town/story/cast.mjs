import { figure, speak } from '../../story/cast.mjs'

/** @import { Position } from '../../story/cast.mjs' */

/** @type {(id: string, blip: string) => (position: Position) => ReturnType<typeof figure>} */
const member = (id, blip) => (position) => figure(id, blip, position)

export const makoto = member('makoto', 'bright')
export const mafuyu = member('mafuyu', 'soft')
export const ena = member('ena', 'girl')
export const kagenui = member('kagenui', 'adult-woman')
export const yiye = member('yiye', 'teen-girl')

/** @type {(text: string) => import('@engine/types/chapter').ChapterBlock} */
export const me = (text) => speak('producer', text)
