// The recipes of the themes whose pages are written by hand. They dress what those pages leave open.
import { GALGAME_DIALOGUE_FONT } from './fonts'
import type { ShellRecipe } from './shell-recipe'

export const CAMPUS_NOTES_FONT = "'FangSong', 'STFangsong', 'Songti SC', serif"
export const GRASSLAND_FONT = "'Noto Sans SC', 'PingFang SC', 'Microsoft YaHei', sans-serif"
export const GRASSLAND_HEADING_FONT = "'ZCOOL XiaoWei', 'Songti SC', 'STSong', 'SimSun', serif"

export const CAMPUS_NOTES_SHELL_RECIPE: ShellRecipe = {
  id: 'campus-notes',
  palette: {
    app: '#1d314c',
    canvas: '#f5ecdc',
    surface: '#fbf4e8',
    subtle: '#eee4d3',
    muted: '#d7cbb9',
    sunken: '#c4b69f',
    overlay: '#172a46e6',
    text: '#26313d',
    textMuted: '#5f6b75',
    textFaint: '#8f897d',
    border: '#c6b89e',
    borderStrong: '#243b61',
    accent: '#d55446',
    accentMuted: '#f4d4c9',
    accentStrong: '#b83f36',
    onAccent: '#fff8e8',
    danger: '#d55446',
  },
  typography: {
    fontFamily: CAMPUS_NOTES_FONT,
    headingFontFamily: "'Alimama ShuHeiTi', 'DengXian', 'Microsoft YaHei', sans-serif",
    bodyWeight: 600,
    headingWeight: 700,
    letterSpacing: 1.8,
  },
  shape: { surfaceRadius: 6, controlRadius: 5, imageRadius: 3, borderWidth: 1 },
  elevation: {
    panel: '0 22px 56px rgba(17,31,50,.3)',
    control: '0 7px 16px rgba(65,55,40,.13)',
    focus: 'rgba(213,84,70,.42)',
  },
}

export const GRASSLAND_SHELL_RECIPE: ShellRecipe = {
  id: 'grassland',
  palette: {
    app: '#161c2a',
    canvas: '#1f2638',
    surface: '#283149',
    subtle: '#2e3850',
    muted: '#3a4560',
    sunken: '#141a26',
    overlay: '#1c2230e6',
    text: '#f6efe0',
    textMuted: '#cfc6b2',
    textFaint: '#a39d8c',
    border: '#4b5470',
    borderStrong: '#c9a96e',
    accent: '#e3c88f',
    accentMuted: '#4a4636',
    accentStrong: '#f3d89c',
    onAccent: '#2a2f3c',
    danger: '#e8958a',
  },
  typography: {
    fontFamily: GRASSLAND_FONT,
    headingFontFamily: GRASSLAND_HEADING_FONT,
    bodyWeight: 400,
    headingWeight: 400,
    letterSpacing: 1,
  },
  shape: { surfaceRadius: 2, controlRadius: 2, imageRadius: 0, borderWidth: 1 },
  elevation: {
    panel: '0 18px 36px rgba(8,12,24,.42)',
    control: '0 4px 12px rgba(10,20,40,.25)',
    focus: 'rgba(227,200,143,.55)',
  },
}

export const MASCOT_SHELL_RECIPE: ShellRecipe = {
  id: 'mascot',
  palette: {
    app: '#0b0a0f',
    canvas: '#18121e',
    surface: '#281f30',
    subtle: '#34283d',
    muted: '#4b3b53',
    sunken: '#0e0b12',
    overlay: 'rgba(24,18,30,0.94)',
    text: '#f7f4f9',
    textMuted: '#cdbed1',
    textFaint: '#bba8bf',
    border: 'rgba(255,255,255,0.14)',
    borderStrong: '#fb7185',
    accent: '#fb7185',
    accentMuted: 'rgba(244,63,94,0.12)',
    accentStrong: '#fda4af',
    onAccent: '#2a1f2c',
    danger: '#fda4af',
  },
  typography: {
    fontFamily: GALGAME_DIALOGUE_FONT,
    headingFontFamily: GALGAME_DIALOGUE_FONT,
    bodyWeight: 400,
    headingWeight: 650,
    letterSpacing: 0,
  },
  shape: { surfaceRadius: 25, controlRadius: 18, imageRadius: 14, borderWidth: 0 },
  elevation: {
    panel: '0 30px 76px rgba(0,0,0,0.38)',
    control: '0 15px 46px rgba(10,4,14,0.28)',
    focus: '#f43f5e',
  },
}
