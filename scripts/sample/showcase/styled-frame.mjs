import { closeBox, fragment, heading, line } from '../story/blocks.mjs'

const STYLE_ID = 'neon'
const SPEAKER = { id: 'signboard', name: '霓虹招牌', expressions: [], dialogueStyle: { source: 'user', id: STYLE_ID } }

const FRAME_CSS = `
background: linear-gradient(160deg, rgb(44 12 66 / 92%), rgb(8 22 58 / 92%));
border: 4px solid #ff7ad9;
animation: glow 1.6s ease-in-out infinite alternate;
&::after { content: ""; position: absolute; inset: 12px; border: 2px dashed #7ae7ff; border-radius: 18px; }
@keyframes glow { from { box-shadow: 0 0 8px #ff7ad9; } to { box-shadow: 0 0 40px #ff7ad9; } }
`

const layers = [
  {
    type: 'dialogue-frame',
    rect: { x: 320, y: 800, w: 1280, h: 228 },
    style: { radius: 28, customCss: FRAME_CSS },
    props: { runtimeOverride: true, backgroundImage: '' },
  },
  {
    type: 'dialogue-name',
    rect: { x: 368, y: 824, w: 320, h: 52 },
    style: { fill: 'transparent', color: '#7ae7ff', fontSize: 30 },
  },
  { type: 'dialogue-text', rect: { x: 368, y: 886, w: 1184, h: 116 }, style: { color: '#ffffff', fontSize: 34 } },
]

const preset = {
  id: STYLE_ID,
  name: '霓虹',
  dialogueBoxVisualUI: {
    version: 2,
    name: '霓虹',
    canvas: { width: 1920, height: 1080 },
    elements: layers.map((layer) => ({ id: layer.type, anchor: 'b', ...layer })),
  },
}

/** @type {import('./exhibits.mjs').Exhibit} A speaker whose own dialogue frame is drawn by custom CSS. */
export const styledFrame = {
  chapter: {
    id: 'styled-frame',
    name: '自定义对话框',
    fragments: [
      fragment(
        'styled-frame',
        '自定义对话框',
        heading('自定义对话框'),
        line('dialogue', '我的底色、虚线和一明一暗的光，都写在框体的自定义 CSS 里。', { characterId: SPEAKER.id }),
        '别人说话时，对话框还是原来的样子。',
        closeBox(),
      ),
    ],
  },
  extendMeta: (meta) => ({
    ...meta,
    characters: { ...meta.characters, characters: [...(meta.characters?.characters ?? []), SPEAKER] },
    personalization: { ...meta.personalization, userSettings: [...(meta.personalization?.userSettings ?? []), preset] },
  }),
}
