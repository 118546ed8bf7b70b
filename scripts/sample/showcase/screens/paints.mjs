/** Text paints that a page and a dialogue style both wear. */
export const PAINTS = [
  {
    id: 'gradient',
    name: '渐变',
    textFill: { type: 'linear-gradient', angle: 180, stops: [{ color: '#fff3b0' }, { color: '#ff5fa2' }] },
  },
  {
    id: 'texture',
    name: '纹理',
    textFill: { type: 'image', asset: 'screens/stripes.svg', scale: 4, repeat: 'repeat' },
  },
  {
    id: 'outline',
    name: '双层描边',
    textStroke: { mode: 'outer', width: 3, color: '#1c3f8f', outer: { width: 3, color: '#ffd86b' } },
    textShadows: [{ offsetX: 6, offsetY: 6, blur: 6, color: '#e0407b' }],
  },
]

export const PAINTED_WORDS = '灯塔在晚上七点亮起'
export const PAINTED_TYPE = { color: '#ffffff', fontSize: 64, fontWeight: 700 }
