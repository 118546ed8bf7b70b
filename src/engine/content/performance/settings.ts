/*
 * Turns stored portrait settings of unknown shape into typed records for a project or a character,
 * keeping only recognised members. Both share one crossfade reader, but a project may set more
 * rule keys as well as stagings and presets. The last function starts from the raw project
 * settings, normalises them itself and flattens the rule and presets into block props.
 */
import { isRecord } from '@engine/base/records'
import type { ExpressionCrossfade } from '@engine/types/character'
import type { CameraStaging, PerformanceProps, PortraitPerformancePreset } from '@engine/types/performance'
import type { CharacterGlobalSettings } from '@engine/types/project-meta'
import type { PortraitCrossfadeSetting, PortraitCrossfades, ProjectRuleProps } from '@engine/types/speaking-rule'
import { presentMembers, unlessEmpty } from '../members'
import { PORTRAIT_MOTION_SEMANTICS_VERSION } from '../portrait/motion'
import { readStrictNumber } from '../read'
import { normalizePortraitPerformancePresets } from './presets'
import { normalizeCameraStagings } from './staging'
import {
  DEFAULT_PORTRAIT_CROSSFADE_MS,
  PORTRAIT_FOCUS_MOTION_PROP_KEYS,
  PORTRAIT_SPEAKING_STATE_PROP_KEYS,
  pickSetProps,
} from './style-rule-props'

/**
 * Characters are held to the first of these lists, so focus motion can be set for the project
 * alone.
 */
const PROJECT_RULE_KEYS = [...PORTRAIT_SPEAKING_STATE_PROP_KEYS, ...PORTRAIT_FOCUS_MOTION_PROP_KEYS]

interface ProjectPortraitPerformance extends PortraitCrossfades {
  /**
   * Present even for an empty record, so a project's result always has at least this member.
   */
  version: 1
  rule?: PerformanceProps
  cameraStagings?: CameraStaging[]
  presets?: PortraitPerformancePreset[]
}

interface CharacterPortraitPerformance extends PortraitCrossfades {
  speaking?: PerformanceProps
}

function normalizePortraitCrossfadeSetting(value: unknown): PortraitCrossfadeSetting | undefined {
  if (!isRecord(value)) return undefined
  // Any record gives a complete setting: {} means enabled at the default duration, since only an
  // explicit false switches it off.
  return {
    enabled: value.enabled !== false,
    durationMs: readStrictNumber(value.durationMs, DEFAULT_PORTRAIT_CROSSFADE_MS, 0),
  }
}

/** The crossfade to play; undefined when the change is a cut. */
export function portraitCrossfadeConfig(
  setting: PortraitCrossfadeSetting | undefined,
): ExpressionCrossfade | undefined {
  // { enabled: true, durationMs: 0 } gives undefined just as a disabled setting does.
  return setting?.enabled && setting.durationMs > 0 ? { durationMs: setting.durationMs } : undefined
}

export function normalizeProjectPortraitPerformance(value: unknown): ProjectPortraitPerformance | undefined {
  if (!isRecord(value)) return undefined
  // Members that come out undefined are left off, so {} gives just the version.
  return presentMembers({
    version: 1,
    rule: isRecord(value.rule) ? pickSetProps(value.rule, PROJECT_RULE_KEYS) : undefined,
    expressionTransition: normalizePortraitCrossfadeSetting(value.expressionTransition),
    avatarTransition: normalizePortraitCrossfadeSetting(value.avatarTransition),
    cameraStagings: normalizeCameraStagings(value.cameraStagings),
    presets: value.presets === undefined ? undefined : normalizePortraitPerformancePresets(value.presets),
  })
}

export function normalizeCharacterPortraitPerformance(value: unknown): CharacterPortraitPerformance | undefined {
  if (!isRecord(value)) return undefined
  // A record left without members becomes undefined, so {} and { avatarTransition: 'fast' } both
  // mean that the character sets nothing.
  return unlessEmpty(
    presentMembers({
      speaking: isRecord(value.speaking) ? pickSetProps(value.speaking, PORTRAIT_SPEAKING_STATE_PROP_KEYS) : undefined,
      expressionTransition: normalizePortraitCrossfadeSetting(value.expressionTransition),
      avatarTransition: normalizePortraitCrossfadeSetting(value.avatarTransition),
    }),
  )
}

/** What blocks draw on when they ask for the project's values. It installs no rule by itself. */
export function projectPortraitRuleBlockProps(
  settings: CharacterGlobalSettings | undefined,
): ProjectRuleProps | undefined {
  // The fallbacks let missing settings and settings without presets reach the same test below.
  const { rule, presets = [] } = normalizeProjectPortraitPerformance(settings?.portraitPerformance) ?? {}
  if (!rule && presets.length === 0) return undefined
  // The last two members follow the spread, so a rule cannot override them.
  return {
    ...rule,
    ...(presets.length > 0 && { performancePresets: presets }),
    enabled: true,
    portraitMotionSemanticsVersion: PORTRAIT_MOTION_SEMANTICS_VERSION,
  }
}
