import { GALGAME_DIALOGUE_FONT } from './fonts'

/** CSS colours by role. */
export interface ShellPalette {
  app: string
  /** The ground of a page. */
  canvas: string
  /** Panels, cards and input fields. */
  surface: string
  subtle: string
  muted: string
  sunken: string
  /** Masks over the scene. */
  overlay: string
  text: string
  textMuted: string
  textFaint: string
  border: string
  borderStrong: string
  accent: string
  accentMuted: string
  accentStrong: string
  /** Text on a fill of the accent. */
  onAccent: string
  danger: string
}

/** A theme's colours, type, corners and shadows. Lengths are in pixels. Recipes are shared: copy before changing. */
export interface ShellRecipe {
  readonly id: string
  readonly palette: Readonly<ShellPalette>
  readonly typography: Readonly<{
    fontFamily: string
    headingFontFamily: string
    bodyWeight: number
    headingWeight: number
    letterSpacing: number
    centered?: boolean
  }>
  readonly shape: Readonly<{ surfaceRadius: number; controlRadius: number; imageRadius: number; borderWidth: number }>
  /** `panel` and `control` are box shadows; `focus` is the colour of the focus ring. */
  readonly elevation: Readonly<{ panel: string; control: string; focus: string }>
}

/** A recipe of the galgame-system family, whose members differ only in their palettes. */
export function recipe(id: string, palette: ShellPalette): ShellRecipe {
  return {
    id,
    palette,
    typography: {
      fontFamily: GALGAME_DIALOGUE_FONT,
      headingFontFamily: GALGAME_DIALOGUE_FONT,
      bodyWeight: 400,
      headingWeight: 500,
      letterSpacing: 0,
    },
    shape: { surfaceRadius: 6, controlRadius: 4, imageRadius: 4, borderWidth: 1 },
    elevation: { panel: '0 8px 32px rgba(0,0,0,.12)', control: 'none', focus: palette.accent },
  }
}

/** A recipe of the selected-shell family: square corners and no shadows. */
export function selectedShellRecipe(id: string, palette: ShellPalette): ShellRecipe {
  return {
    id,
    palette,
    typography: { ...recipe(id, palette).typography, letterSpacing: 0.65 },
    shape: { surfaceRadius: 0, controlRadius: 0, imageRadius: 0, borderWidth: 1 },
    elevation: { panel: 'none', control: 'none', focus: palette.accent },
  }
}
