import type { VisualUIDocument } from '@engine/types/visual-ui'

/** Brings one trait of an old document up to date. It answers a new document, or the same one when nothing is old. */
export type DocumentUpgrade = (document: VisualUIDocument, sourceName: string, warnings: string[]) => VisualUIDocument

/** Run in this order on every parsed document, each on the result of the one before. */
export const DOCUMENT_UPGRADES: readonly DocumentUpgrade[] = []
