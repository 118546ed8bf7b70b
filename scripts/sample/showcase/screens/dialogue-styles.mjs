import { CANVAS, element } from './page.mjs'
import { PAINTED_TYPE, PAINTS } from './paints.mjs'

/** @import { Fields } from './page.mjs' */

const NEON_CSS = `
background: linear-gradient(160deg, rgb(44 12 66 / 92%), rgb(8 22 58 / 92%));
border: 4px solid #ff7ad9;
animation: glow 1.6s ease-in-out infinite alternate;
&::after { content: ""; position: absolute; inset: 12px; border: 2px dashed #7ae7ff; border-radius: 18px; }
@keyframes glow { from { box-shadow: 0 0 8px #ff7ad9; } to { box-shadow: 0 0 40px #ff7ad9; } }
`

/** @type {(type: string, place: import('./page.mjs').Place, fields: Fields) => Fields} */
const layer = (type, place, fields) => element(type, type, place, { anchor: 'b', ...fields })

/** @type {(id: string, name: string, elements: Fields[]) => { id: string, name: string, dialogueBoxVisualUI: Fields }} */
const style = (id, name, elements) => ({
  id,
  name,
  dialogueBoxVisualUI: { version: 2, name, canvas: CANVAS, elements },
})

/** @type {(frameStyle: Fields, textFields: Fields) => Fields[]} */
const layers = (frameStyle, textFields) => [
  layer('dialogue-frame', [320, 800, 1280, 228], {
    style: { radius: 28, ...frameStyle },
    props: { runtimeOverride: true, backgroundImage: '' },
  }),
  layer('dialogue-name', [368, 824, 320, 52], { style: { fill: 'transparent', color: '#7ae7ff', fontSize: 30 } }),
  layer('dialogue-text', [368, 886, 1184, 116], textFields),
  layer('dialogue-wait-cursor', [1548, 980, 20, 20], { props: { source: 'builtin' } }),
]

/** Each is worn by a speaker of the same id and name. */
export const DIALOGUE_STYLES = [
  style('neon', '霓虹招牌', layers({ customCss: NEON_CSS }, { style: { color: '#ffffff', fontSize: 34 } })),
  ...PAINTS.map(({ id, name, textFill, ...props }) =>
    style(id, name, layers({ fill: 'rgba(10, 16, 28, 0.92)' }, { style: { ...PAINTED_TYPE, textFill }, props })),
  ),
  style('one-element', '旧式对话框', [
    layer('dialogue-box', [320, 800, 1280, 228], {
      style: { fill: '#f6ecd6', color: '#3a2c1c', fontSize: 34, radius: 12, borderWidth: 4, borderColor: '#8a6a3c' },
      props: {
        runtimeOverride: true,
        backgroundImage: '',
        textPadding: { top: 40, right: 48, bottom: 32, left: 48 },
        waitCursor: { source: 'builtin', offsetX: -32, offsetY: -28, color: '#8a6a3c', accentColor: '#8a6a3c' },
        nameCard: {
          anchor: 'top-left',
          offsetX: 40,
          offsetY: -56,
          width: 260,
          height: 56,
          fill: '#8a6a3c',
          color: '#ffffff',
          fontSize: 34,
          textAlign: 'center',
        },
      },
    }),
  ]),
]
