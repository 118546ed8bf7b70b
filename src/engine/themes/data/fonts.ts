export const GALGAME_DIALOGUE_FONT = "'PingFang SC', 'Microsoft YaHei', 'Noto Sans CJK SC', sans-serif"

/** The handwriting-style font of the spring-book, literary and handwritten themes. */
export const HANDWRITING_FONT = {
  id: 'long-cang-regular',
  family: 'Long Cang',
  weight: 400,
  file: 'assets/fonts/LongCang-Regular.woff2',
  origin: 'studio-bundled',
} as const

export const HANDWRITING_FONT_STACK = `'${HANDWRITING_FONT.family}', 'Songti SC', serif`
