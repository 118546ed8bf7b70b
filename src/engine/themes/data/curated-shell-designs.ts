import { isOneOf } from '@engine/content/read'
import { GALGAME_DIALOGUE_FONT } from './fonts'
import type { ShellRecipe } from './shell-recipe'

const CURATED_SHELL_THEME_IDS = ['travel', 'weave'] as const
export type CuratedShellThemeId = (typeof CURATED_SHELL_THEME_IDS)[number]

export function isCuratedShellThemeId(value: unknown): value is CuratedShellThemeId {
  return isOneOf(value, CURATED_SHELL_THEME_IDS)
}

/** A box on the design page of 1440 by 810 units. */
export type CuratedArea = readonly [x: number, y: number, width: number, height: number]

/** A paper-craft design. Colours are six-digit hex, so that an alpha can be appended. */
export interface CuratedShellDesign {
  readonly name: string
  readonly description: string
  readonly paper: string
  readonly ink: string
  readonly muted: string
  readonly line: string
  readonly accent: string
  readonly onAccent: string
  readonly wash: string
  readonly secondary?: string
  /** Of rules and small boxes. */
  readonly lineStyle: 'solid' | 'dashed'
  readonly toolbarRadius: number
  /** Whether save and gallery pages show the chosen entry large, beside the others. */
  readonly hasDetail: boolean
  /** The grid of save slots and gallery cards. */
  readonly columns: number
  readonly rows: number
  readonly content: CuratedArea
  readonly heading: CuratedArea
  readonly closeArea: CuratedArea
  /** The dialogue frame, which holds `nameArea` and `textArea`. */
  readonly frame: CuratedArea
  readonly nameArea: CuratedArea
  readonly textArea: CuratedArea
  /** The picture behind system pages. Like the next two, a name for `curatedAssetPath`. */
  readonly surface: string
  readonly dialogue?: string
  readonly ornament?: string
}

export const CURATED_SHELL_DESIGNS: Readonly<Record<CuratedShellThemeId, CuratedShellDesign>> = {
  travel: {
    name: '旅行票册',
    description: '双页票册、左侧详情与四格旅行记录',
    paper: '#eee8db',
    ink: '#354744',
    muted: '#64716a',
    line: '#c3baa6',
    accent: '#526f70',
    onAccent: '#f8f4e9',
    wash: '#e2ded0',
    lineStyle: 'solid',
    toolbarRadius: 4,
    hasDetail: true,
    columns: 2,
    rows: 2,
    content: [226, 290, 974, 346],
    heading: [226, 202, 740, 40],
    closeArea: [1112, 202, 88, 38],
    frame: [64, 516, 1312, 248],
    nameArea: [190, 536, 216, 32],
    textArea: [208, 590, 1040, 132],
    surface: 'travel-folio.png',
  },
  weave: {
    name: '琥珀织纹',
    description: '双列布签、精细缝线与圆润端头',
    paper: '#f1ede7',
    ink: '#544c44',
    muted: '#776c5f',
    line: '#c9bbab',
    accent: '#a56f44',
    onAccent: '#fcf8f0',
    wash: '#eae1d5',
    secondary: '#c7a272',
    lineStyle: 'dashed',
    toolbarRadius: 20,
    hasDetail: false,
    columns: 2,
    rows: 3,
    content: [200, 247, 1140, 455],
    heading: [200, 103, 930, 50],
    closeArea: [1295, 48, 110, 54],
    frame: [84, 507, 1272, 253],
    nameArea: [207, 538, 230, 32],
    textArea: [207, 585, 1034, 137],
    surface: 'weave-surface.png',
    dialogue: 'weave-dialogue.png',
    ornament: 'weave-ornament.png',
  },
}

function curatedRecipe(id: CuratedShellThemeId, shape: ShellRecipe['shape']): ShellRecipe {
  const { paper, ink, muted, line, accent, onAccent, wash } = CURATED_SHELL_DESIGNS[id]
  return {
    id,
    palette: {
      app: paper,
      canvas: paper,
      surface: paper,
      subtle: wash,
      muted: line,
      sunken: wash,
      overlay: 'transparent',
      text: ink,
      textMuted: muted,
      textFaint: muted,
      border: line,
      borderStrong: accent,
      accent,
      accentMuted: wash,
      accentStrong: accent,
      onAccent,
      danger: '#a24e3f',
    },
    typography: {
      fontFamily: GALGAME_DIALOGUE_FONT,
      headingFontFamily: GALGAME_DIALOGUE_FONT,
      bodyWeight: 500,
      headingWeight: 600,
      letterSpacing: 0.3,
    },
    shape,
    elevation: { panel: 'none', control: 'none', focus: accent },
  }
}

export const CURATED_SHELL_RECIPES: Readonly<Record<CuratedShellThemeId, ShellRecipe>> = {
  travel: curatedRecipe('travel', { surfaceRadius: 0, controlRadius: 0, imageRadius: 0, borderWidth: 1 }),
  weave: curatedRecipe('weave', { surfaceRadius: 12, controlRadius: 16, imageRadius: 0, borderWidth: 1 }),
}

/** The asset folder of the designs' pictures. They come with the player; a file of the project wins. */
const CURATED_SHELL_PROJECT_DIR = 'ui/presets/curated-shell'

export function curatedAssetPath(imageName: string): string {
  return `${CURATED_SHELL_PROJECT_DIR}/${imageName}`
}
