import { isOneOf } from '@engine/content/read'

/** In canonical order. */
export const SHORTCUT_MODIFIERS = ['Ctrl', 'Shift', 'Alt', 'Meta'] as const
type ShortcutModifier = (typeof SHORTCUT_MODIFIERS)[number]

/** By a mouse event's `button`. */
export const MOUSE_BUTTON_MAP: readonly string[] = [
  'MouseLeft',
  'MouseMiddle',
  'MouseRight',
  'MouseBack',
  'MouseForward',
]

interface ParsedShortcut {
  /** A keyboard event's `code`, or the name of a mouse button. */
  key: string
  modifiers: ShortcutModifier[]
}

const NUMBERED_KEY = /^(?:Key[A-Z]|(?:Digit|Numpad)\d|F(?:[1-9]|1\d|2[0-4])|Lang[1-5])$/

/** The other codes of keyboard events. The modifier keys are left out, since none can be a shortcut's main key. */
const NAMED_KEYS: ReadonlySet<string> = new Set([
  ...MOUSE_BUTTON_MAP,
  ...`Escape Tab Space Enter Backspace Insert Delete Home End PageUp PageDown ArrowUp ArrowDown ArrowLeft ArrowRight
    Backquote Minus Equal BracketLeft BracketRight Backslash Semicolon Quote Comma Period Slash
    IntlBackslash IntlRo IntlYen Convert NonConvert KanaMode
    CapsLock NumLock ScrollLock PrintScreen Pause ContextMenu Help Undo Cut Copy Paste Find Open Select Again
    NumpadAdd NumpadSubtract NumpadMultiply NumpadDivide NumpadDecimal NumpadComma NumpadEnter NumpadEqual
    NumpadParenLeft NumpadParenRight
    BrowserBack BrowserForward BrowserRefresh BrowserStop BrowserSearch BrowserFavorites BrowserHome
    MediaPlayPause MediaStop MediaTrackNext MediaTrackPrevious MediaSelect AudioVolumeUp AudioVolumeDown
    AudioVolumeMute LaunchApp1 LaunchApp2 LaunchMail Eject Power Sleep WakeUp`.split(/\s+/),
])

export function isShortcutKey(key: string): boolean {
  return NUMBERED_KEY.test(key) || NAMED_KEYS.has(key)
}

/** Reads a text such as "Ctrl+Shift+KeyK". Throws for one that is no shortcut. */
export function parseShortcut(text: unknown): ParsedShortcut {
  if (typeof text !== 'string' || text === '') throw new Error(`shortcut 字符串不能为空: ${JSON.stringify(text)}`)
  if (text.startsWith('+')) throw new Error(`shortcut 不能以 + 开头: ${text}`)
  if (text.endsWith('+')) throw new Error(`shortcut 不能以 + 结尾: ${text}`)
  const pieces = text.split('+').flatMap((piece) => piece.trim() || [])
  const last = pieces.pop()
  if (last === undefined) throw new Error(`shortcut 字符串非法: ${text}`)

  const held = new Set<ShortcutModifier>()
  for (const piece of pieces) {
    if (!isOneOf(piece, SHORTCUT_MODIFIERS)) throw new Error(`shortcut 主键必须在末尾: ${text}`)
    if (held.has(piece)) throw new Error(`修饰键重复: ${text}`)
    held.add(piece)
  }
  if (isOneOf(last, SHORTCUT_MODIFIERS)) throw new Error(`shortcut 缺少主键: ${text}`)
  const key = last.replace(/^[A-Z]$/, 'Key$&').replace(/^\d$/, 'Digit$&')
  if (!isShortcutKey(key)) throw new Error(`未知主键: "${last}" (in "${text}")`)
  return { key, modifiers: SHORTCUT_MODIFIERS.filter((modifier) => held.has(modifier)) }
}

/** The one text of a key with a set of modifiers. Throws for an unknown key. */
export function formatShortcut({ key, modifiers }: ParsedShortcut): string {
  if (!isShortcutKey(key)) throw new Error(`未知主键: "${key}"`)
  return [...SHORTCUT_MODIFIERS.filter((modifier) => modifiers.includes(modifier)), key].join('+')
}
