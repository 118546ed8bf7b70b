import { readRecord, readText } from '@engine/content/read'
import type { VisualUIElement } from '@engine/types/visual-ui'
import type { VisualUIGridMode } from '@engine/types/visual-ui-runtime'

/** Saving and loading share one page, so a text may name another wording for each. */
export function authoredText({ props }: VisualUIElement, gridMode: VisualUIGridMode): string {
  return readText(readRecord(props?.textByGridMode)[gridMode], readText(props?.text))
}
