import { getOrCreate } from '@engine/base/maps'
import { isRecord } from '@engine/base/records'
import { resolveInheritedPortraitMotion } from '@engine/content/character/inherited-motion'
import {
  normalizeCharacterPortraitPerformance,
  normalizeProjectPortraitPerformance,
  projectPortraitRuleBlockProps,
} from '@engine/content/performance/settings'
import { propsToRule } from '@engine/content/performance/speaking-rule'
import { resolveCameraStagings } from '@engine/content/performance/staging'
import { pickCameraScheme } from '@engine/content/performance/state-patch'
import { defaultPortraitMotion } from '@engine/content/portrait/motion'
import type { ChapterCompileContext } from '@engine/types/chapter'
import type { CharacterRecord } from '@engine/types/character-record'
import type { CameraStaging, PerformanceProps } from '@engine/types/performance'
import type { PortraitMotion, PortraitMotionPhase } from '@engine/types/portrait-motion'
import type { CharacterGlobalSettings } from '@engine/types/project-meta'
import type { PortraitCrossfades, PortraitSpeakingRule, ProjectRuleProps } from '@engine/types/speaking-rule'
import { getCharacterGlobalSettings, getCharacters } from '../converters/character/lookup'

/** What one character asks for in place of the rule's or the project's settings. */
interface CharacterOverrides extends PortraitCrossfades {
  speaking?: PortraitSpeakingRule
  hasOwnMotion: Record<PortraitMotionPhase, boolean>
}

/** The project's settings that speaking rules draw on, normalised. */
export interface ProjectPerformance extends PortraitCrossfades {
  settings: CharacterGlobalSettings
  ruleProps: ProjectRuleProps | undefined
  cameraScheme: PerformanceProps
  cameraStagings: readonly CameraStaging[]
  motion: Record<PortraitMotionPhase, PortraitMotion>
  /** By character id, and by name where no id is the same. */
  characterOverrides: ReadonlyMap<string, CharacterOverrides>
}

const NO_DATA_SOURCE = {}
const performanceOfDataSource = new WeakMap<object, ProjectPerformance>()

/** Read once per data source, because every choice arm and called fragment has a pass of its own. */
export function projectPerformanceOf(context: ChapterCompileContext | undefined): ProjectPerformance {
  return getOrCreate(performanceOfDataSource, context?.dataSource ?? NO_DATA_SOURCE, () =>
    readProjectPerformance(getCharacterGlobalSettings(context), getCharacters(context)),
  )
}

function readProjectPerformance(
  settings: CharacterGlobalSettings,
  characters: readonly CharacterRecord[],
): ProjectPerformance {
  const performance = normalizeProjectPortraitPerformance(settings.portraitPerformance)
  const ruleProps = projectPortraitRuleBlockProps(settings)
  const motionOf = (phase: PortraitMotionPhase) =>
    resolveInheritedPortraitMotion(settings, undefined, phase) ?? defaultPortraitMotion(phase)

  const characterOverrides = new Map<string, CharacterOverrides>()
  for (const character of characters) {
    const overrides = readCharacterOverrides(character)
    characterOverrides.set(character.id, overrides)
    if (character.name && !characterOverrides.has(character.name)) characterOverrides.set(character.name, overrides)
  }
  return {
    settings,
    ruleProps,
    cameraScheme: pickCameraScheme(ruleProps),
    cameraStagings: resolveCameraStagings(performance, settings),
    motion: { enter: motionOf('enter'), exit: motionOf('exit') },
    expressionTransition: performance?.expressionTransition,
    avatarTransition: performance?.avatarTransition,
    characterOverrides,
  }
}

function readCharacterOverrides({ portraitPerformance, portraitMotion }: CharacterRecord): CharacterOverrides {
  const { speaking, ...crossfades } = normalizeCharacterPortraitPerformance(portraitPerformance) ?? {}
  return {
    ...crossfades,
    speaking: speaking && propsToRule(speaking),
    hasOwnMotion: { enter: isRecord(portraitMotion?.enter), exit: isRecord(portraitMotion?.exit) },
  }
}
