import { ownValue } from '@engine/base/records'

export const DEFAULT_PARAGRAPH_PRESET_ID = 'cinematic'

const DEFAULT_PRESET_FILE = 'paragraph'

const FILE_BY_PRESET: Readonly<Record<string, string>> = {
  [DEFAULT_PARAGRAPH_PRESET_ID]: DEFAULT_PRESET_FILE,
  'cinematic-centered': 'paragraph-cinematic-centered',
  literary: 'paragraph-literary',
  sharp: 'paragraph-sharp',
  handwritten: 'paragraph-handwritten',
}

/** The file name of the default shell's document for a paragraph preset. */
export function getDefaultShellParagraphPreset(presetId: string): string | undefined {
  return ownValue(FILE_BY_PRESET, presetId)
}

/** An unknown preset is "cinematic". */
export function paragraphPresetFileName(presetId = ''): string {
  return getDefaultShellParagraphPreset(presetId) ?? DEFAULT_PRESET_FILE
}
