// The default shell's own screens. Themes tell an author's edits from untouched values by comparing with them.
import { getOrCreate } from '@engine/base/maps'
import { deepFreeze, keysOf, ownValue } from '@engine/base/records'
import type { VisualUIDocument } from '@engine/types/visual-ui'
import { parseVisualUIDocument } from '@engine/ui/visual-ui/document/parse-document'
import choice from '../../../internal-extensions/default-shell/ui/choice-dialog.json'
import dialogue from '../../../internal-extensions/default-shell/ui/dialogue-box.json'
import gallery from '../../../internal-extensions/default-shell/ui/gallery-screen.json'
import history from '../../../internal-extensions/default-shell/ui/history-screen.json'
import input from '../../../internal-extensions/default-shell/ui/input-dialog.json'
import loading from '../../../internal-extensions/default-shell/ui/loading-screen.json'
import message from '../../../internal-extensions/default-shell/ui/message-box.json'
import paragraph from '../../../internal-extensions/default-shell/ui/paragraph.json'
import centeredParagraph from '../../../internal-extensions/default-shell/ui/paragraph-cinematic-centered.json'
import handwrittenParagraph from '../../../internal-extensions/default-shell/ui/paragraph-handwritten.json'
import literaryParagraph from '../../../internal-extensions/default-shell/ui/paragraph-literary.json'
import sharpParagraph from '../../../internal-extensions/default-shell/ui/paragraph-sharp.json'
import save from '../../../internal-extensions/default-shell/ui/save-screen.json'
import settings from '../../../internal-extensions/default-shell/ui/settings-screen.json'
import title from '../../../internal-extensions/default-shell/ui/title-screen.json'
import toolbar from '../../../internal-extensions/default-shell/ui/toolbar.json'
import type { ThemePageKind } from './page-kind'

/** By the file of a finished page. Of the paragraph pages, the first that has a page's name is the one it is from. */
const FILES = {
  'loading-screen': loading,
  'choice-dialog': choice,
  /** The box of a personalization preset. */
  'dialogue-box': dialogue,
  /** The dialogue page. */
  'dialogue-layout': dialogue,
  'gallery-screen': gallery,
  'history-screen': history,
  'input-dialog': input,
  'message-box': message,
  paragraph,
  'paragraph-cinematic-centered': centeredParagraph,
  'paragraph-handwritten': handwrittenParagraph,
  'paragraph-literary': literaryParagraph,
  'paragraph-sharp': sharpParagraph,
  'save-screen': save,
  'settings-screen': settings,
  'title-screen': title,
  toolbar,
}
export type ThemePageFile = keyof typeof FILES
export const THEME_PAGE_FILES = keysOf(FILES)

export const FILE_OF_PAGE = {
  title: 'title-screen',
  save: 'save-screen',
  settings: 'settings-screen',
  history: 'history-screen',
  gallery: 'gallery-screen',
  input: 'input-dialog',
  message: 'message-box',
  paragraph: 'paragraph',
  choice: 'choice-dialog',
  dialogue: 'dialogue-layout',
  toolbar: 'toolbar',
} as const satisfies Partial<Record<ThemePageKind, ThemePageFile>>
export type BasePageKind = keyof typeof FILE_OF_PAGE

const documents = new Map<ThemePageFile, VisualUIDocument>()

/** Parsed on first use, then shared and frozen. Without a source name, so that all themes see the same selector ids. */
export function baseDocumentOfFile(file: ThemePageFile): VisualUIDocument {
  return getOrCreate(documents, file, () => deepFreeze(parseVisualUIDocument(FILES[file]).document))
}

export function baseDocument(page: BasePageKind): VisualUIDocument {
  return baseDocumentOfFile(FILE_OF_PAGE[page])
}

/** Loading pages have none: the rules of the families have no design for them. */
export function hasBaseDocument(page: ThemePageKind): page is BasePageKind {
  return Object.hasOwn(FILE_OF_PAGE, page)
}

export function themePageFile(page: ThemePageKind): ThemePageFile | undefined {
  return page === 'loading' ? 'loading-screen' : ownValue<ThemePageFile>(FILE_OF_PAGE, page)
}
