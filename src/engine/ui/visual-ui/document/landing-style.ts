import { readList, readRecord } from '@engine/content/read'
import type { ManifestDataSource } from '@engine/types/project'
import type { ProjectStyle } from '@engine/types/project-meta'
import { defaultShellVisualUIName } from './names'

const LANDING = { source: 'system', id: 'landing' } as const

/**
 * The dialogue style of a project that has chosen no other. The studio stores a copy of it; a game made by hand has none
 * and wears the default shell's own page. Rejects when that cannot be had either.
 */
export async function loadLandingDialogueStyle({
  getDialogueStyle,
  loadVisualUIDocument,
}: Pick<ManifestDataSource, 'getDialogueStyle' | 'loadVisualUIDocument'>): Promise<ProjectStyle | null> {
  const stored = getDialogueStyle?.(LANDING)
  // A stored style may be one of the system screens alone.
  if (stored?.dialogueBox || stored?.dialogueBoxVisualUI) return stored
  const document = await loadVisualUIDocument?.(defaultShellVisualUIName('dialogue-box'))
  return document ? { ref: LANDING, dialogueBoxVisualUI: onLowerEdge(document) } : null
}

/** The page is drawn for 16:9, and measured from the upper left. In another shape its box would float in the picture. */
function onLowerEdge(document: unknown): unknown {
  const { elements, ...page } = readRecord(document)
  const lowered = readList(elements).map((element) => {
    const layer = readRecord(element)
    return layer.anchor === 'tl' ? { ...layer, anchor: 'b' } : element
  })
  return { ...page, elements: lowered }
}
