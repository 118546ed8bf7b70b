/*
 * Supplies the timeline's timing code with two lookups over the project's characters: the stage id
 * of a character, and the length of the entrance or exit motion it inherits.
 */
import { resolveInheritedPortraitMotion } from '@engine/content/character/inherited-motion'
import type { ManifestDataSource } from '@engine/types/project'
import { findCharacter, getCharacterGlobalSettings, resolveStageId } from '../converters/character/lookup'
import type { PerformanceTimingOptions } from './block-timing'

/** What the timeline needs to know of the project's characters. */
export function createPerformanceTimingOptions(
  dataSource: ManifestDataSource | undefined,
  base: PerformanceTimingOptions = {},
  portraitMotionOff = false,
): PerformanceTimingOptions {
  // With no project to ask, the result is a copy of the base and gains neither lookup.
  if (!dataSource) return { ...base }
  const context = { dataSource }
  return {
    ...base,
    // Set after the spread, so these lookups replace those of the base.
    resolveCharacterId: (id, name) => resolveStageId({ id, name }, findCharacter(context, { id, name })),
    getInheritedPortraitMotionDuration(idOrName, phase) {
      if (portraitMotionOff) return 0
      const character =
        findCharacter(context, { id: idOrName, name: '' }) ?? findCharacter(context, { id: '', name: idOrName })
      const motion = resolveInheritedPortraitMotion(getCharacterGlobalSettings(context), character, phase)
      // The preset `none` counts as 0 whatever duration it carries; no motion found gives
      // undefined.
      return motion?.preset === 'none' ? 0 : motion?.durationMs
    },
  }
}
