import { normalizeAuthorAudioSettings } from '@engine/content/author-audio'
import { isFilledText } from '@engine/content/members'
import {
  dialogueStyleRefEqual,
  normalizeRuntimeAssetPath,
  paragraphStyleRefEqual,
} from '@engine/content/project-references'
import { readId, recordOf, recordsOf } from '@engine/content/read'
import type { VisualUILoader } from '@engine/types/extension'
import type { LocalizationData } from '@engine/types/localization'
import type { ManifestAsset, ManifestDataSource } from '@engine/types/project'
import type { DialoguePreset, ProjectMeta, ProjectPersonalization } from '@engine/types/project-meta'
import { isPersonalizationShellThemeId, PERSONALIZATION_SHELL_THEME_IDS } from '@engine/types/theme'

/**
 * Serves a project's metadata. A section that is missing, or of the wrong type, reads as empty; the records inside are
 * handed on unchanged.
 */
export function createManifestDataSource(
  meta: ProjectMeta,
  assets: readonly Pick<ManifestAsset, 'file' | 'originalName'>[] = [],
  loadDocument?: VisualUILoader,
): Required<ManifestDataSource> {
  const localization = readLocalization(meta.localization)
  const originalNames = new Map(assets.map(({ file, originalName }) => [normalizeRuntimeAssetPath(file), originalName]))
  const looks = recordOf(meta.personalization) ?? {}
  // The same empty value at every call: readers keep what they derive from these by identity.
  const characters = meta.characters?.characters ?? []
  const scenes = recordsOf(meta.scenes?.scenes).map((scene) => ({
    ...scene,
    id: readId(scene.id),
    layers: recordsOf(scene.layers),
  }))
  const globalSettings = recordOf(meta.characters?.globalSettings) ?? {}
  return {
    getCharacters: () => characters,
    isAssetAvailable: (path) => originalNames.has(normalizeRuntimeAssetPath(path)),
    getAssetOriginalName: (path) => originalNames.get(normalizeRuntimeAssetPath(path)),
    getCharacterAttributeTemplate: () => recordsOf(meta.characters?.attributeTemplate),
    getCharacterGlobalSettings: () => globalSettings,
    getScenes: () => scenes,
    getAuthorAudioSettings: () => normalizeAuthorAudioSettings(looks.audio),
    getUserDialoguePreset: (id) => findPreset(looks.userSettings, id),
    getPresetDialoguePreset: (id) => findPreset(looks.presetDialogueBoxes, id),
    getActiveDialoguePreset: () => recordOf(looks.activeDialogueBox) ?? null,
    getDefaultShellThemePresetId: () => resolveShellThemeId(looks),
    getActiveParagraphStyle: () => recordOf(looks.activeParagraphStyle) ?? null,
    getParagraphUserStyle: (id) => findPreset(looks.paragraphUserStyles, id),
    getParagraphExtensionStyle: (extensionId, styleId) =>
      recordsOf(looks.paragraphExtensionStyles).find(
        ({ ref }) => ref && paragraphStyleRefEqual(ref, { source: 'extension', extensionId, styleId }),
      ) ?? null,
    loadVisualUIDocument: loadDocument ?? refuseDocument,
    getDialogueStyle: (wanted) =>
      recordsOf(looks.dialogueStyles).find(({ ref }) => ref && dialogueStyleRefEqual(ref, wanted)) ?? null,
    getActiveDialogueStyle: () => recordOf(looks.activeDialogueStyle) ?? null,
    getVariableDeclarations: () => recordsOf(meta.narrative?.variables),
    getLocalizationData: () => localization,
  }
}

function readLocalization(stored: LocalizationData | undefined): LocalizationData | null {
  const data = recordOf(stored)
  return data ? { ...data, languages: recordsOf(data.languages).filter(({ code }) => isFilledText(code)) } : null
}

function findPreset(presets: readonly DialoguePreset[] | undefined, id: string | undefined): DialoguePreset | null {
  return recordsOf(presets).find((preset) => preset.id === id) ?? null
}

async function refuseDocument(name: string): Promise<never> {
  throw new Error(`[visual-ui] Player 未配置界面加载器，无法加载 "${name}"`)
}

/** A built-in preset and its shell recipe share one id. Null leaves the system screens as their author drew them. */
function resolveShellThemeId({ active, userSettings }: ProjectPersonalization): string | null {
  const theme = active?.shellTheme
  if (!theme) return null
  if (theme.source === 'preset') return isPersonalizationShellThemeId(theme.id) ? theme.id : null
  if (active.legacyShellPreset?.id === theme.id) return null
  const preset = findPreset(userSettings, theme.id)
  if (!preset || preset.shellThemeMode === 'legacy-project') return null
  return isPersonalizationShellThemeId(preset.basedOnPresetId)
    ? preset.basedOnPresetId
    : PERSONALIZATION_SHELL_THEME_IDS[0]
}
