import { getOrCreate } from '@engine/base/maps'
import { isRecord } from '@engine/base/records'
import { readNumeric, readRecord } from '@engine/content/read'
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

/** By the page as loaded. A style is projected once for each document, and every line of a speaker may ask for it. */
const loweredPages = new WeakMap<object, unknown>()

/**
 * The page is drawn for 16:9, and measured from the upper left. In another shape its box would float in the picture. What
 * an author has put in the upper half stays there.
 */
function onLowerEdge(page: unknown): unknown {
  // A broken page is left to its reader, which reports it.
  if (!isRecord(page) || !Array.isArray(page.elements)) return page
  const { elements, canvas } = page
  const middle = (readNumeric(readRecord(canvas).height) ?? 0) / 2
  const isLow = ({ y, h }: Record<string, unknown>) => (readNumeric(y) ?? 0) + (readNumeric(h) ?? 0) > middle
  return getOrCreate(loweredPages, page, () => ({
    ...page,
    elements: elements.map((layer: unknown) =>
      isRecord(layer) && layer.anchor === 'tl' && isLow(readRecord(layer.rect)) ? { ...layer, anchor: 'b' } : layer,
    ),
  }))
}
