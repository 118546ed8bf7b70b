import type { VisualUIDocument } from '../types/visual-ui'

/** Dresses a screen in a theme. Asynchronous, so that a theme can be fetched on first use; none is built in yet. */
export async function themeDocument(document: VisualUIDocument, _themeId: string): Promise<VisualUIDocument> {
  return document
}
