import { ownValue } from '@engine/base/records'
import type { GalleryEntry } from '@engine/content/gallery/entry'
import { readList, readRecord, readText } from '@engine/content/read'
import type { VisualUIProps } from '@engine/types/visual-ui'
import { cgStringList } from '../cg-album/records'
import type { InterfaceTranslator } from '../use-interface-translator'

/** The key of the tab for entries without a character. The character filter's variable holds it, so it never changes. */
export const OTHER_CHARACTERS = '其他'

export interface CGCharacterOption {
  /** "" shows all entries. */
  key: string
  label: string
}

/** `entries` are those of the whole gallery, so that a filter never takes a tab away. */
export function cgCharacterTabOptions(
  props: VisualUIProps,
  entries: readonly GalleryEntry[],
  translate: InterfaceTranslator,
): CGCharacterOption[] {
  const authored = cgStringList(props.characters)
  const found = authored.length > 0 ? authored : cgStringList(entries.flatMap((entry) => readList(entry.characters)))
  const labels = readRecord(props.characterLabels)
  const labelOf = (name: string) => filledText(ownValue(labels, name)) || name

  const options = found.filter((name) => name !== OTHER_CHARACTERS).map((key) => ({ key, label: labelOf(key) }))
  if (props.showAllCharacters !== false) {
    options.unshift({ key: '', label: filledText(props.allCharactersText) || translate('全部') })
  }
  if (props.showOtherCharacters !== false) {
    options.push({ key: OTHER_CHARACTERS, label: filledText(props.otherCharactersText) || translate('其他') })
  }
  return options
}

/** The text as it stands, unless it is blank. */
function filledText(value: unknown): string {
  const text = readText(value)
  return text.trim() ? text : ''
}
