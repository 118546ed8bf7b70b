import { readFileSync } from 'node:fs'
import { assetId } from '../manifest.mjs'

const FILE = 'fonts/LongCang-Regular.woff2'
const LICENCE = 'fonts/LongCang-OFL.txt'

const SHEET = `@font-face {
  font-family: 'Long Cang';
  font-weight: 400;
  src: url('${FILE}') format('woff2');
}
`

/** Without a font in its manifest, the player does not link the project's sheet. */
export const handwritingAsset = { [assetId(FILE)]: { file: FILE, type: 'font' } }

/** The handwriting font of the built-in themes, by path in the project. */
export const handwritingFiles = {
  'assets/fonts.css': SHEET,
  ...Object.fromEntries(
    [FILE, LICENCE].map((file) => [`assets/${file}`, readFileSync(new URL(file, import.meta.url))]),
  ),
}
