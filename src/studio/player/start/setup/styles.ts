import { attempt } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import {
  clearActiveDialogueBoxVisualUIStyle,
  setActiveDialogueBoxVisualUIStyle,
  setDialogueBoxRuntimeOverride,
} from '@engine/components/dialogue-box/style/binding'
import { injectDialogueBoxToEngine } from '@engine/components/dialogue-box/style/injection'
import {
  clearParagraphVisualUIOverride,
  setParagraphVisualUIOverride,
} from '@engine/components/paragraph/visual-ui-overrides'
import { readText } from '@engine/content/read'
import type { DialogueStyleIdentity } from '@engine/types/dialogue-style'
import type { QEVEngine } from '@engine/types/engine'
import type { VisualUILoader } from '@engine/types/extension'
import type { ManifestDataSource } from '@engine/types/project'
import type { ProjectStyle, StyleRef } from '@engine/types/project-meta'
import { loadLandingDialogueStyle } from '@engine/ui/visual-ui/document/landing-style'
import { defaultShellParagraphVisualUIName } from '@engine/ui/visual-ui/document/names'
import { parseVisualUIDocument } from '@engine/ui/visual-ui/document/parse-document'

const dialogueLog = createLogger('[dialogue]')
const log = createLogger('[paragraph]')

/** The style of a project that has chosen none. Null leaves the native box, as where there is no default shell. */
export async function loadDefaultDialogueStyle(
  dataSource: ManifestDataSource,
  loadShellDocument?: VisualUILoader,
): Promise<ProjectStyle | null> {
  const hasChosen = dataSource.getActiveDialogueStyle?.() ?? dataSource.getActiveDialoguePreset?.()
  if (hasChosen || !loadShellDocument) return null
  try {
    return await loadLandingDialogueStyle({ loadVisualUIDocument: loadShellDocument })
  } catch (error) {
    dialogueLog.warn('默认游戏壳对话框界面加载失败，回退原生外观', error)
    return null
  }
}

/** Dresses the dialogue box as the project has it, undoing whatever the story has switched. */
export function applyActiveDialogueStyle(
  engine: QEVEngine,
  dataSource: ManifestDataSource,
  defaultStyle: ProjectStyle | null = null,
): void {
  setDialogueBoxRuntimeOverride(engine, null)
  const chosenStyle = dataSource.getActiveDialogueStyle?.()
  const preset = chosenStyle ? null : dataSource.getActiveDialoguePreset?.()
  const style = chosenStyle ?? (preset ? null : defaultStyle)
  const identity = style ? runtimeStyleIdentity(style.ref) : preset && { source: preset.source, id: preset.id }
  const content = style ?? preset
  if (identity) setActiveDialogueBoxVisualUIStyle(engine, identity, content?.dialogueBoxVisualUI)
  else clearActiveDialogueBoxVisualUIStyle(engine)
  injectDialogueBoxToEngine(engine, content?.dialogueBox)
}

function runtimeStyleIdentity(ref: StyleRef | undefined): DialogueStyleIdentity {
  if (ref?.source === 'extension') return { source: ref.source, id: `${ref.extensionId}:${ref.styleId}` }
  return { source: 'system', id: ref?.id ?? '' }
}

/**
 * Never fails: without a usable document the paragraph page keeps its native look. A project that ships no default
 * shell has no `loadShellDocument`, and no presets.
 */
export async function applyProjectParagraphStyle(
  engine: QEVEngine,
  dataSource: ManifestDataSource,
  loadShellDocument?: VisualUILoader,
): Promise<void> {
  const { document, presetId } = findParagraphStyle(dataSource)
  if (document) {
    attempt(
      () => setParagraphVisualUIOverride(engine, parseVisualUIDocument(document).document),
      (error) => log.warn('项目段落界面无法解析，回退原生外观', error),
    )
  } else if (loadShellDocument) {
    await applyDefaultShellParagraphVisualUI(engine, loadShellDocument, { id: readText(presetId) })
  }
}

/**
 * Returns whether the preset's document was installed. Once `isCurrent` returns false, nothing is changed. It is for
 * hosts that may open another project meanwhile; the player never does.
 */
export async function applyDefaultShellParagraphVisualUI(
  engine: QEVEngine,
  loadDocument: VisualUILoader,
  preset?: Pick<StyleRef, 'id'>,
  isCurrent = () => true,
): Promise<boolean> {
  const name = defaultShellParagraphVisualUIName(preset?.id)
  try {
    const raw = await loadDocument(name)
    if (!isCurrent()) return false
    setParagraphVisualUIOverride(engine, parseVisualUIDocument(raw, { sourceName: name }).document)
    return true
  } catch (error) {
    if (!isCurrent()) return false
    clearParagraphVisualUIOverride(engine)
    log.warn('默认游戏壳段落界面加载失败，回退原生外观', error)
    return false
  }
}

/** The style's own document, or the default shell's preset that stands in for it. */
function findParagraphStyle(dataSource: ManifestDataSource): { document?: unknown; presetId?: unknown } {
  const { source, id = '', extensionId = '', styleId = '' } = dataSource.getActiveParagraphStyle?.() ?? {}
  if (source === 'user') {
    const style = dataSource.getParagraphUserStyle?.(id)
    return { document: style?.paragraphVisualUI, presetId: style?.basedOnPresetId }
  }
  if (source === 'extension') {
    const style = dataSource.getParagraphExtensionStyle?.(extensionId, styleId)
    return { document: style?.document, presetId: style?.fallbackPresetId }
  }
  return { presetId: id }
}
