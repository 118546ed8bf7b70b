import type { VisualUIDocument } from '@engine/types/visual-ui'
import { upgradeVisualUICGAlbumDocument } from './legacy/cg-album'
import { hasSplitDialogueLayers, splitLegacyDialogueBoxDocument } from './legacy/dialogue-split'
import { defaultShellVisualUIName } from './names'
import { normalizeVisualUISelectorIds } from './selector-id'

/** Brings one trait of an old document up to date. It answers a new document, or the same one when nothing is old. */
export type DocumentUpgrade = (document: VisualUIDocument, sourceName: string, warnings: string[]) => VisualUIDocument

/** Only the default shell's box is split. A project's own dialogue styles are projected in whichever form they have. */
const splitDefaultDialogueBox: DocumentUpgrade = (document, sourceName, warnings) => {
  if (sourceName !== defaultShellVisualUIName('dialogue-box')) return document
  const split = splitLegacyDialogueBoxDocument(document)
  if (split === document || hasSplitDialogueLayers(document)) return split
  warnings.push('旧版对话框已迁移为五个核心图层与可选独立头像组件')
  // Stores the ids that `visualUISelectorId` derives for the new layers, or a second parse would give them others.
  normalizeVisualUISelectorIds(split.elements)
  return split
}

/** Run in this order on every parsed document, each on the result of the one before. */
export const DOCUMENT_UPGRADES: readonly DocumentUpgrade[] = [
  splitDefaultDialogueBox,
  // Upgrades of a theme's stored pages, such as spring-book's, belong between these two.
  upgradeVisualUICGAlbumDocument,
]
