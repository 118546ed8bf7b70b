// The fonts of widgets' built-in looks. They only name families: no font is shipped.

export const ROUNDED_FONT_SANS = '"M PLUS Rounded 1c", "PingFang SC", "Microsoft YaHei", sans-serif'
export const MONOSPACE_FONT = 'ui-monospace, "SF Mono", Menlo, Consolas, monospace'
export const SPRING_BOOK_FONT_SANS = '"PingFang SC", "Noto Sans CJK SC", "Microsoft YaHei", sans-serif'
export const SPRING_BOOK_FONT_SERIF = '"Songti SC", "Noto Serif CJK SC", "Source Han Serif SC", SimSun, serif'
export const SPRING_BOOK_FONT_LATIN_SERIF = 'Georgia, "Times New Roman", serif'
