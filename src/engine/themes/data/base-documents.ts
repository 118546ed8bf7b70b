// The default shell's own screens. Themes tell an author's edits from untouched values by comparing with them.
import { deepFreeze } from '@engine/base/records'
import type { VisualUIDocument } from '@engine/types/visual-ui'
import { parseVisualUIDocument } from '@engine/ui/visual-ui/document/parse-document'
import choice from '../../../internal-extensions/default-shell/ui/choice-dialog.json'
import dialogue from '../../../internal-extensions/default-shell/ui/dialogue-box.json'
import gallery from '../../../internal-extensions/default-shell/ui/gallery-screen.json'
import history from '../../../internal-extensions/default-shell/ui/history-screen.json'
import input from '../../../internal-extensions/default-shell/ui/input-dialog.json'
import message from '../../../internal-extensions/default-shell/ui/message-box.json'
import paragraph from '../../../internal-extensions/default-shell/ui/paragraph.json'
import save from '../../../internal-extensions/default-shell/ui/save-screen.json'
import settings from '../../../internal-extensions/default-shell/ui/settings-screen.json'
import title from '../../../internal-extensions/default-shell/ui/title-screen.json'
import toolbar from '../../../internal-extensions/default-shell/ui/toolbar.json'
import type { ThemePageKind } from './page-kind'

const PAGES = { title, save, settings, history, gallery, input, message, paragraph, choice, dialogue, toolbar }
export type BasePageKind = keyof typeof PAGES

const documents = new Map<BasePageKind, VisualUIDocument>()

/** Parsed on first use, then shared and frozen. Without a source name, so that all themes see the same selector ids. */
export function baseDocument(page: BasePageKind): VisualUIDocument {
  let document = documents.get(page)
  if (!document) {
    document = deepFreeze(parseVisualUIDocument(PAGES[page]).document)
    documents.set(page, document)
  }
  return document
}

export function hasBaseDocument(page: ThemePageKind): page is BasePageKind {
  return Object.hasOwn(PAGES, page)
}
