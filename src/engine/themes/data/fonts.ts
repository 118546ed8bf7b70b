/** A font file that a theme brings. */
export interface ThemeFont {
  readonly id: string
  /** The CSS family name that the theme's text styles use. */
  readonly family: string
  readonly weight: number
  /** From the project's asset base. */
  readonly file: string
  readonly origin: 'studio-bundled'
}

export const GALGAME_DIALOGUE_FONT = "'PingFang SC', 'Microsoft YaHei', 'Noto Sans CJK SC', sans-serif"

/** The handwriting-style font of the spring-book, literary and handwritten themes. */
export const HANDWRITING_FONT: ThemeFont = {
  id: 'long-cang-regular',
  family: 'Long Cang',
  weight: 400,
  file: 'assets/fonts/LongCang-Regular.woff2',
  origin: 'studio-bundled',
}

export const HANDWRITING_FONT_STACK = `'${HANDWRITING_FONT.family}', 'Songti SC', serif`
