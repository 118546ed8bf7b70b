/*
 * Before a line, the speaker's record is found by id, its stored style reference is checked, and
 * the style it points to is loaded and completed into a full box config. The outcome, or null when
 * any of these steps yields nothing, goes to the binding, which holds it per engine, and the box
 * is then injected again from there. The slot's own data is not touched, so taking the character's
 * style off brings the active style back.
 */
import { createLogger } from '@engine/base/log'
import { deepMerge } from '@engine/base/records'
import { readCharacters } from '@engine/content/character/record'
import { readRecord, readTrimmed } from '@engine/content/read'
import type { QEVEngine } from '@engine/types/engine'
import type { ManifestDataSource } from '@engine/types/project'
import type { DialogueStyleContent } from '@engine/types/project-meta'
import { loadLandingDialogueStyle } from '@engine/ui/visual-ui/document/landing-style'
import { DEFAULT_DIALOGUE_BOX_CONFIG } from '../../slots/styles/default-configs'
import { dialogueV1ToV2 } from '../../slots/styles/dialogue-style'
import { type CharacterDialogueStyle, setCharacterDialogueBoxVisualUIStyle, styleKey } from './binding'
import { injectDialogueBoxToEngine } from './injection'
import { normalizeDialogueBoxPositionsForRuntime } from './legacy-positions'

const log = createLogger('[character-dialogue]')

type CharacterDialogueStyleRef =
  | { source: 'preset' | 'user'; id: string }
  | { source: 'system'; id: 'landing' }
  | { source: 'extension'; extensionId: string; styleId: string }

function parseCharacterDialogueStyleRef(value: unknown): CharacterDialogueStyleRef | null {
  const ref = readRecord(value)
  switch (ref.source) {
    case 'preset':
    case 'user': {
      const id = readTrimmed(ref.id)
      return id ? { source: ref.source, id } : null
    }
    case 'system':
      return ref.id === 'landing' ? { source: ref.source, id: ref.id } : null
    case 'extension': {
      const extensionId = readTrimmed(ref.extensionId)
      const styleId = readTrimmed(ref.styleId)
      return extensionId && styleId ? { source: ref.source, extensionId, styleId } : null
    }
    default:
      return null
  }
}

function characterDialogueStyleKey(ref: CharacterDialogueStyleRef): string {
  // An extension's style is named by both ids, as in "extension:a:b", so that two extensions may
  // use the same style id. The binding finds cached projections by this key.
  return styleKey(ref.source === 'extension' ? { source: ref.source, id: `${ref.extensionId}:${ref.styleId}` } : ref)
}

/** Before a line: puts on the speaker's own box, or takes off that of the speaker before. */
export async function applyCharacterDialogueStyle(
  engine: QEVEngine,
  dataSource: ManifestDataSource,
  characterId: string | null | undefined,
  isCurrent: () => boolean = () => true,
): Promise<void> {
  // Without an id the characters are not read at all. If two records share an id, the first one
  // counts.
  const character = characterId
    ? readCharacters(dataSource.getCharacters?.()).find(({ id }) => id === characterId)
    : undefined
  const ref = parseCharacterDialogueStyleRef(character?.dialogueStyle)
  const style = ref && (await loadCharacterStyle(dataSource, ref))
  // Asked only after the load, during which a newer line may have begun, and ahead of the setter,
  // which already changes the binding. The setter's false means that no character's style was on,
  // so nothing needs injecting.
  if (!isCurrent() || !setCharacterDialogueBoxVisualUIStyle(engine, style)) return
  // The null slot is not stored, because `preserveSlotData` skips that step. Without the option it
  // would empty the slot.
  injectDialogueBoxToEngine(engine, null, { preserveTextSpeed: true, preserveSlotData: true })
}

async function loadCharacterStyle(
  dataSource: ManifestDataSource,
  ref: CharacterDialogueStyleRef,
): Promise<CharacterDialogueStyle | null> {
  try {
    // Awaited inside the `try`, so that a rejected load ends in the `catch` and the character
    // speaks in the active style.
    const content = await findStyle(dataSource, ref)
    if (!content) return null
    const slot = normalizeDialogueBoxPositionsForRuntime(content.dialogueBox ?? null)
    return {
      key: characterDialogueStyleKey(ref),
      config: dialogueV1ToV2(deepMerge(DEFAULT_DIALOGUE_BOX_CONFIG, slot)),
      document: content.dialogueBoxVisualUI,
    }
  } catch (error) {
    log.warn('无法读取角色对话框，使用默认样式', error)
    return null
  }
}

async function findStyle(
  dataSource: ManifestDataSource,
  ref: CharacterDialogueStyleRef,
): Promise<DialogueStyleContent | null | undefined> {
  // A data source without the method in question gives undefined, which counts as no style.
  switch (ref.source) {
    case 'preset':
      return dataSource.getPresetDialoguePreset?.(ref.id)
    case 'user':
      return dataSource.getUserDialoguePreset?.(ref.id)
    case 'system':
      return loadLandingDialogueStyle(dataSource)
    case 'extension':
      return dataSource.getDialogueStyle?.(ref)
  }
}
