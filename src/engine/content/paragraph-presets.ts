import { ownValue } from '@engine/base/records'

const DEFAULT_PRESET_FILE = 'paragraph'

const FILE_BY_PRESET: Readonly<Record<string, string>> = {
  cinematic: DEFAULT_PRESET_FILE,
  'cinematic-centered': 'paragraph-cinematic-centered',
  literary: 'paragraph-literary',
  sharp: 'paragraph-sharp',
  handwritten: 'paragraph-handwritten',
}

/** The file name of the default shell's document for a paragraph preset. An unknown preset is "cinematic". */
export function paragraphPresetFileName(presetId = ''): string {
  return ownValue(FILE_BY_PRESET, presetId) ?? DEFAULT_PRESET_FILE
}
