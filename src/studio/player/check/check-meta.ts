/*
 * Goes through the project's metadata and returns texts about lists of the wrong shape, scenes
 * without layers and looks that do not take effect, followed by the findings of checkCharacters.
 * An absent section reads as empty and gives no finding, and the order of the calls in checkMeta
 * is the order of the texts.
 */
import { isRecord } from '@engine/base/records'
import { readId, readRecord, readText, recordsOf } from '@engine/content/read'
import type { ProjectMeta } from '@engine/types/project-meta'
import { isPersonalizationShellThemeId, PERSONALIZATION_SHELL_THEME_IDS } from '@engine/types/theme'
import { checkCharacters } from './check-characters'
import { unknownName } from './project-names'

/** The sections of `meta.json` that hold their list under a name of its own. */
const NESTED_LISTS = { characters: 'characters', scenes: 'scenes', narrative: 'variables' }

/** What the player passes over in a project's metadata, one text each. */
export function checkMeta(meta: ProjectMeta): string[] {
  return [...checkSections(meta), ...checkScenes(meta), ...checkLooks(meta), ...checkCharacters(meta)]
}

function checkSections(meta: ProjectMeta): string[] {
  // A bare list under `scenes` is caught here alone: checkScenes then finds no inner list and
  // stays silent.
  return Object.entries(NESTED_LISTS)
    .filter(([section]) => Array.isArray(readRecord(meta)[section]))
    .map(([section, list]) => `${section} 必须写成 { "${list}": […] }，否则整个列表不会生效`)
}

function checkScenes(meta: ProjectMeta): string[] {
  return recordsOf(meta.scenes?.scenes)
    .filter(({ layers }) => recordsOf(layers).length === 0)
    .map(({ id }) => `场景 "${readId(id)}" 没有 layers（图层），不会显示`)
}

function checkLooks({ personalization }: ProjectMeta): string[] {
  const { active, activeDialogueBox } = readRecord(personalization)
  const findings: string[] = []
  const { source, id } = readRecord(readRecord(active).shellTheme)
  // A theme from another source than the presets is not held to the list.
  if (source === 'preset' && !isPersonalizationShellThemeId(id)) {
    findings.push(unknownName('主题', readText(id), PERSONALIZATION_SHELL_THEME_IDS))
  }
  if (isRecord(activeDialogueBox) && !activeDialogueBox.dialogueBoxVisualUI && !activeDialogueBox.dialogueBox) {
    findings.push('activeDialogueBox 没有 dialogueBoxVisualUI（界面文档），仍会显示默认对话框')
  }
  return findings
}
