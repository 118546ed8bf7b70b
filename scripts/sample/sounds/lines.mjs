import { speak } from './speech.mjs'

/** @typedef {import('./speech.mjs').Phone[]} Phones */

/** @type {Record<string, Phones>} */
// biome-ignore format: one syllable or word a row, its pitches tracing its tone
const SYLLABLES = {
  你: [['n', 60, 235], ['i', 130, 300]],
  好: [['h', 80, 235], ['a', 150, 190], ['o', 130, 215]],
  欢: [['h', 70, 320], ['u', 45, 325], ['a', 95, 330], ['n', 50, 325]],
  迎: [['i', 50, 265], ['i', 70, 290], ['ng', 65, 315]],
  回: [['h', 65, 235], ['u', 55, 230], ['ê', 60, 255], ['i', 55, 290]],
  来: [['l', 55, 235], ['a', 140, 210], ['ê', 80, 245], ['i', 70, 275]],
  看: [['d', 25, 360], ['h', 70, 370], ['a', 170, 270], ['n', 110, 205]],
  灯: [['d', 22, 320], ['e', 150, 335], ['ng', 120, 330]],
  亮: [['l', 65, 355], ['i', 70, 360], ['a', 150, 255], ['ng', 80, 220]],
  了: [['l', 50, 220], ['e', 210, 195]],
  '，': [['rest', 200, 300]],
  hello: [['h', 60, 250], ['ê', 80, 270], ['l', 70, 300], ['o', 140, 300], ['u', 80, 270]],
  again: [['a', 70, 260], ['d', 25, 265], ['ê', 170, 290], ['n', 120, 205]],
  look: [['l', 70, 300], ['u', 130, 270], ['d', 30, 250], ['rest', 160, 260]],
  a: [['a', 80, 250]],
  light: [['l', 70, 290], ['a', 150, 300], ['i', 110, 220], ['d', 35, 200]],
}

/** @param {string} text Made of the syllables and words above. */
export function makeLine(text) {
  return speak(
    (text.match(/[a-z]+|\S/g) ?? []).flatMap((syllable) => {
      const phones = SYLLABLES[syllable]
      if (!phones) throw new Error(`The voice cannot say ${syllable}`)
      return phones
    }),
  )
}
