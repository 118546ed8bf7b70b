// Writes the sample game's toolbar, `npm run sample:toolbar`: the default one, with buttons that a finger hits on a phone.
// The file is committed.
import { readFileSync, writeFileSync } from 'node:fs'

const DEFAULT_TOOLBAR = new URL('../../src/internal-extensions/default-shell/ui/toolbar.json', import.meta.url)
const TOOLBAR = new URL('../../samples/demo/ui/@qev.internal.default-shell/toolbar.json', import.meta.url)

const PANEL = { x: 78, y: 994, w: 1764, h: 84 }
const BUTTON = { y: 998, w: PANEL.w / 9, h: 76 }
const ACCENT = { x: 720, y: PANEL.y, w: 480, h: 2 }
/** Inside a button, in the order of its children: ground, glyph, label, divider. */
const PARTS = [
  { rect: { x: 0, y: 0, w: BUTTON.w, h: BUTTON.h } },
  { rect: { x: 14, y: 8, w: 60, h: 60 }, fontSize: 32 },
  { rect: { x: 78, y: 8, w: 100, h: 60 }, fontSize: 34 },
  { rect: { x: BUTTON.w - 2, y: 20, w: 2, h: 36 } },
]

/** @type {import('@engine/types/visual-ui').VisualUIDocument} */
const toolbar = JSON.parse(readFileSync(DEFAULT_TOOLBAR, 'utf8'))
const [panel, accent, ...buttons] = toolbar.elements
if (!panel || !accent)
  throw new Error('The default toolbar has changed: it should begin with its panel and its accent line.')

const elements = [
  { ...panel, rect: PANEL, style: { ...panel.style, fill: 'rgba(13, 19, 40, 0.6)' } },
  { ...accent, rect: ACCENT },
  ...buttons.map((button, index) => ({
    ...button,
    rect: { ...BUTTON, x: PANEL.x + index * BUTTON.w },
    children: button.children?.map((child, part) => {
      const { rect = child.rect, fontSize } = PARTS[part] ?? {}
      return { ...child, rect, style: fontSize ? { ...child.style, fontSize } : child.style }
    }),
  })),
]
writeFileSync(TOOLBAR, `${JSON.stringify({ ...toolbar, elements }, null, 2)}\n`)
