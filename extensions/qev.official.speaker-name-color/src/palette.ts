import type { DialogueStylePatch } from '@qev-studio/sdk'

export const DEFAULT_NAME_MODE = 'theme'
export const DEFAULT_TEXT_MODE = 'none'

/** CSS values by property name, written as in a React style. */
type StyleMap = Record<string, string>

/** What a palette row says about the name or about the text. A project's file may hold anything here. */
interface Coloring {
  mode: unknown
  color: unknown
  css: unknown
}

/** Returns what the first row for this character changes in a line's style, or null. */
export function resolveDialogueStyle(
  palette: unknown,
  characterId: string | null,
  themeColorOf: (characterId: string) => string | undefined,
): DialogueStylePatch | null {
  if (!characterId || !Array.isArray(palette)) return null
  const row: Record<string, unknown> | undefined = palette.find((candidate) => candidate?.character === characterId)
  if (!row) return null
  const themeColor = themeColorOf(characterId)
  const name = resolveTextStyles({ mode: row.mode ?? DEFAULT_NAME_MODE, color: row.color, css: row.css }, themeColor)
  const text = resolveTextStyles(
    { mode: row.textMode ?? DEFAULT_TEXT_MODE, color: row.textColor, css: row.textCss },
    themeColor,
  )
  if (!name && !text) return null
  return {
    styles: { ...(name && { name_card: { text_styles: name } }), ...(text && { dialogue: { text_styles: text } }) },
  }
}

function resolveTextStyles({ mode, color, css }: Coloring, themeColor: string | undefined): StyleMap | undefined {
  if (mode === 'none') return undefined
  const base = asText(mode === 'theme' ? themeColor : color).trim()
  const styles = { ...(base && { color: base }), ...parseInlineCss(asText(css)) }
  return Object.keys(styles).length > 0 ? styles : undefined
}

/** Cuts at every semicolon, also inside quotes and parentheses. */
export function parseInlineCss(declarations: string): StyleMap {
  const entries = declarations.split(';').flatMap((declaration): [string, string][] => {
    const [before = '', ...after] = declaration.split(':')
    const property = before.trim()
    const value = after.join(':').trim()
    return property && value ? [[styleName(property), value]] : []
  })
  return Object.fromEntries(entries)
}

function styleName(property: string): string {
  return property.startsWith('--') ? property : property.replace(/-([a-z])/g, (_, letter) => letter.toUpperCase())
}

function asText(value: unknown): string {
  return typeof value === 'string' ? value : ''
}
