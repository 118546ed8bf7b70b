import type { VisualUIDocument } from '@engine/types/visual-ui'
import {
  upgradeLegacySpringBookSaveDurationTemplate,
  upgradeLegacySpringBookSaveSlotTemplate,
} from '../style-preset/spring-book/stored/save-slots'
import {
  upgradeLegacySpringBookTitleMenu,
  upgradeLegacySpringBookTitleMenuCursor,
} from '../style-preset/spring-book/stored/title-menu'
import { upgradeVisualUICGAlbumDocument } from './legacy/cg-album'
import { hasSplitDialogueLayers, splitLegacyDialogueBoxDocument } from './legacy/dialogue-split'
import { defaultShellVisualUIName } from './names'
import { normalizeVisualUISelectorIds } from './selector-id'

/** Brings one trait of an old document up to date. Returns a new document, or the same one when nothing is old. */
type DocumentUpgrade = (document: VisualUIDocument, sourceName: string, warnings: string[]) => VisualUIDocument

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

function springBookUpgrade(
  upgrade: (document: VisualUIDocument) => VisualUIDocument,
  warning: string,
): DocumentUpgrade {
  return (document, _sourceName, warnings) => {
    const upgraded = upgrade(document)
    if (upgraded === document) return document
    warnings.push(warning)
    normalizeVisualUISelectorIds(upgraded.elements)
    return upgraded
  }
}

/** Run in this order on every parsed document, each on the result of the one before. */
export const DOCUMENT_UPGRADES: readonly DocumentUpgrade[] = [
  splitDefaultDialogueBox,
  springBookUpgrade(upgradeLegacySpringBookTitleMenu, '旧版春日书简标题菜单已升级为原型交互分组'),
  springBookUpgrade(upgradeLegacySpringBookTitleMenuCursor, '旧版春日书简标题菜单已移除手型光标'),
  springBookUpgrade(upgradeLegacySpringBookSaveSlotTemplate, '旧版春日书简存档模板已拆分为已有存档与空存档模板'),
  springBookUpgrade(upgradeLegacySpringBookSaveDurationTemplate, '旧版春日书简已有存档模板已补充游戏时长'),
  upgradeVisualUICGAlbumDocument,
]
