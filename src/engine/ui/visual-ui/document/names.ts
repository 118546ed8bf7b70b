import { paragraphPresetFileName } from '@engine/content/paragraph-presets'
import { DEFAULT_SHELL_EXTENSION_ID } from '@engine/types/extension'
import { INTERNAL_SYSTEM_SLOT, INTERNAL_SYSTEM_SLOT_IDS, type InternalSystemSlot } from '@engine/types/system-slots'

const BINDING_PREFIX = 'ui:'

interface VisualUIName {
  /** Absent for a document of the project itself. */
  extensionId?: string
  fileName: string
}

/** The default shell's own document for each system slot: the last resort when a project binds none. */
const DEFAULT_SHELL_FILE_BY_SLOT: Readonly<Record<InternalSystemSlot, string>> = {
  [INTERNAL_SYSTEM_SLOT.Loading]: 'loading-screen',
  [INTERNAL_SYSTEM_SLOT.Message]: 'message-box',
  [INTERNAL_SYSTEM_SLOT.Input]: 'input-dialog',
  [INTERNAL_SYSTEM_SLOT.Choice]: 'choice-dialog',
  [INTERNAL_SYSTEM_SLOT.Gallery]: 'gallery-screen',
  [INTERNAL_SYSTEM_SLOT.History]: 'history-screen',
  [INTERNAL_SYSTEM_SLOT.Settings]: 'settings-screen',
  [INTERNAL_SYSTEM_SLOT.Load]: 'save-screen',
  [INTERNAL_SYSTEM_SLOT.Save]: 'save-screen',
  [INTERNAL_SYSTEM_SLOT.Title]: 'title-screen',
  [INTERNAL_SYSTEM_SLOT.Toolbar]: 'toolbar',
}

/** Reads "FILE" or "@EXTENSION/FILE". Both parts end up in an address, so neither may lead out of its folder. */
export function parseVisualUIName(name: string): VisualUIName | undefined {
  if (!name.startsWith('@')) return isPathSegment(name) ? { fileName: name } : undefined
  const [extensionId = '', fileName = '', ...rest] = name.slice(1).split('/')
  const isValid = rest.length === 0 && isPathSegment(extensionId) && isPathSegment(fileName)
  return isValid ? { extensionId, fileName } : undefined
}

function makeExtensionVisualUIName(extensionId: string, fileName: string): string {
  return `@${extensionId}/${fileName}`
}

export function defaultShellVisualUIName(fileName: string): string {
  return makeExtensionVisualUIName(DEFAULT_SHELL_EXTENSION_ID, fileName)
}

/** An unknown preset gets the document of the default one. */
export function defaultShellParagraphVisualUIName(presetId?: string): string {
  return defaultShellVisualUIName(paragraphPresetFileName(presetId))
}

export function isVisualUIBinding(binding: string): boolean {
  return binding.startsWith(BINDING_PREFIX)
}

export function makeVisualUIBinding(name: string): string {
  return BINDING_PREFIX + name
}

/** The document a binding names; empty for a binding of another kind. */
export function visualUIBindingName(binding: string): string {
  return isVisualUIBinding(binding) ? binding.slice(BINDING_PREFIX.length) : ''
}

export function defaultShellVisualUIBinding(slot: InternalSystemSlot): string {
  return makeVisualUIBinding(defaultShellVisualUIName(DEFAULT_SHELL_FILE_BY_SLOT[slot]))
}

/** No extension id holds a colon, so this never meets the container of an extension's screen. */
export function visualUIContainerId(name: string): string {
  return `visual-ui:${name}`
}

/** The system slots that the default shell serves with the document of that file name. */
export function getDefaultShellVisualUISlots(fileName: string): InternalSystemSlot[] {
  return INTERNAL_SYSTEM_SLOT_IDS.filter((slot) => DEFAULT_SHELL_FILE_BY_SLOT[slot] === fileName)
}

function isPathSegment(text: string): boolean {
  return text.trim() !== '' && text !== '.' && text !== '..' && !/[/\\\0]/.test(text)
}
