import type { PreviewWidgets } from '../../contexts'
import { DialogueBoxPreview } from './dialogue-box'
import { DialogueNamePreview, DialogueTextPreview, DialogueWaitCursorPreview } from './dialogue-layers'
import { DialoguePortraitPreview } from './dialogue-portrait'
import { ParagraphPreview } from './paragraph'

/** What an author sees of the elements that show the running story. Only the editor's page imports it. */
export const PREVIEW_WIDGETS: PreviewWidgets = {
  paragraph: ParagraphPreview,
  'dialogue-box': DialogueBoxPreview,
  'dialogue-text': DialogueTextPreview,
  'dialogue-name': DialogueNamePreview,
  'dialogue-wait-cursor': DialogueWaitCursorPreview,
  'dialogue-portrait': DialoguePortraitPreview,
}
