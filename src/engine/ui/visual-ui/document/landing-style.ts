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
  return document ? { ref: LANDING, dialogueBoxVisualUI: document } : null
}
