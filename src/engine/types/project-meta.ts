import type { CharacterRecord } from './character-record'
import type { LocalizationData } from './localization'
import type { CharacterLayoutSettings } from './performance'
import type { DialogueBoxConfig } from './slot-styles'
import type { VariablePersistence } from './variables'

export interface CharacterAttributeDefinition {
  name: string
  defaultValue?: unknown
  legacyNames?: string[]
}

/** The default layout, portrait motions and performance presets, as authored; their readers normalise them. */
export interface CharacterGlobalSettings extends CharacterLayoutSettings {
  readonly [setting: string]: unknown
}

export interface SceneLayerDefinition {
  id: string
  name?: string
  assetPath?: string
  distance?: number
  kind?: string
  particle?: { preset?: string; optionsJson?: string }
  offset?: string
  depthMapPath?: string
  normalMapPath?: string
  normalStrength?: number
  depthStrength?: number
  invertDepth?: boolean
  flipNormalY?: boolean
}

export interface SceneDefinition {
  id: string
  name?: string
  layers?: SceneLayerDefinition[]
  /** As authored. */
  lighting?: unknown
}

export interface ProjectVariableDeclaration {
  name: string
  /** "system" is kept by the engine, "project" by the author. */
  kind?: string
  /** "number", "bool" and "string" have a default of their own. */
  type?: string
  defaultValue?: unknown
  persistence?: VariablePersistence
  resetOnLaunch?: boolean
  legacyNames?: string[]
}

/** Names a style or a preset. The source "extension" uses `extensionId` and `styleId`, the others `id`. */
export interface StyleRef {
  source: string
  id?: string
  extensionId?: string
  styleId?: string
}

export interface DialogueStyleContent {
  dialogueBox?: DialogueBoxConfig | null
  /** A screen document as authored: a record or its JSON text. */
  dialogueBoxVisualUI?: unknown
}

/** A look stored under an id. Its other members are for the dialogue box and the paragraph page to read. */
export interface DialoguePreset extends DialogueStyleContent {
  id: string
  basedOnPresetId?: string
  shellThemeMode?: string
  [member: string]: unknown
}

export interface ActiveDialoguePreset extends DialoguePreset {
  source: string
}

/** A look stored under a reference. */
export interface ProjectStyle extends DialogueStyleContent {
  ref?: StyleRef
  [member: string]: unknown
}

export interface ProjectPersonalization {
  audio?: unknown
  userSettings?: DialoguePreset[]
  presetDialogueBoxes?: DialoguePreset[]
  activeDialogueBox?: ActiveDialoguePreset
  active?: { shellTheme?: StyleRef; legacyShellPreset?: { id?: string } }
  activeParagraphStyle?: StyleRef
  paragraphUserStyles?: DialoguePreset[]
  paragraphExtensionStyles?: ProjectStyle[]
  dialogueStyles?: ProjectStyle[]
  activeDialogueStyle?: ProjectStyle
}

/** The project's metadata file, as the export wrote it. */
export interface ProjectMeta {
  characters?: {
    characters?: CharacterRecord[]
    attributeTemplate?: CharacterAttributeDefinition[]
    globalSettings?: CharacterGlobalSettings
  }
  scenes?: { scenes?: SceneDefinition[] }
  personalization?: ProjectPersonalization
  narrative?: { variables?: ProjectVariableDeclaration[] }
  localization?: LocalizationData
  projectDatabase?: unknown
  /** By extension id. */
  extensionSettings?: unknown
  /** The older name of `extensionSettings`. */
  extensions?: unknown
}
