import { readRecord, readText } from '@engine/content/read'
import type { VisualUIElement } from '@engine/types/visual-ui'
import type { VisualUIGridMode } from '@engine/types/visual-ui-runtime'

/** What the pages of two themes tell the player, whether they are open for saving or for loading. */
const LOAD_HINT = '点击存档位读取'
const SAVE_HINT = '点击存档位保存'

/** Saving and loading share one page, so a text may name another wording for each. */
export function authoredText({ props }: VisualUIElement, gridMode: VisualUIGridMode): string {
  const text = readText(props?.text)
  const fallback = gridMode === 'save' ? text.replace(LOAD_HINT, SAVE_HINT) : text
  return readText(readRecord(props?.textByGridMode)[gridMode], fallback)
}
