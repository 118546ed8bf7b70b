/*
 * Works out what a performance-state block changes in the rule that is in force.
 * `performanceStatePatch` first resolves the block's presets, then reads one choice per section
 * plus one each for camera and staging, and collects the props that the chosen sections bring
 * along. `keep` means no change and is the fallback for every choice; `set` takes the project's
 * values, `custom` the block's own and `off` switches a section off. Helpers for the camera scheme
 * and a base with every effect off serve the code that builds rules from such patches.
 */
import type {
  PerformanceCameraMode,
  PerformanceProps,
  PerformanceStatePatch,
  PortraitPresetSection,
  StagingSelection,
} from '@engine/types/performance'
import type { ProjectRuleProps } from '@engine/types/speaking-rule'
import { presentMembers } from '../members'
import { PORTRAIT_MOTION_SEMANTICS_VERSION } from '../portrait/motion'
import { readOneOf, readTrimmed } from '../read'
import { portraitPresetSnapshot, readPortraitPresetRefs, resolvePortraitPresetProps } from './presets'
import { ruleReader } from './rule-reader'
import { parseStagingCast } from './staging'
import {
  CAMERA_SCHEME_PROP_KEYS,
  type PerformanceSectionChoice,
  PORTRAIT_STYLE_RULE_DEFAULT_PROPS,
  pickSetProps,
  portraitPresetKeys,
} from './style-rule-props'

type Props = Readonly<PerformanceProps> | undefined

const PERFORMANCE_STATE_VERSION = 1
/**
 * The camera is missing here because its choice is a mode and not one of the four section choices.
 */
const PERFORMANCE_STATE_SECTIONS = ['motion', 'speaking', 'breath', 'crossfade'] as const
const PERFORMANCE_STATE_SECTION_PROP = {
  motion: 'stateMotion',
  speaking: 'stateSpeaking',
  breath: 'stateBreath',
  crossfade: 'stateCrossfade',
} as const

type PerformanceStateSection = Exclude<PortraitPresetSection, 'camera'>

/**
 * Sections with a single master switch, which `set` has to turn on: breath is off by default, so
 * the project's values alone would have no effect. Motion and crossfade have a switch for each of
 * their two halves and keep the values found there.
 */
const SECTION_ENABLE_PROP: Partial<Record<PerformanceStateSection, string>> = {
  speaking: 'speakingStateEnabled',
  breath: 'focusMotionBreathEnabled',
}
const MOTION_SOURCE_OF_CHOICE = { keep: undefined, off: 'off', custom: 'block', set: 'project' } as const

/** Whether the camera is on, and which one, is the block's choice and no part of a scheme. */
const SCHEME_KEYS = CAMERA_SCHEME_PROP_KEYS.filter(
  (key) => key !== 'focusMotionEnabled' && key !== 'focusMotionCameraMode',
)

/** What every rule built from performance state starts from: a rule in force, with every effect switched off. */
export const OFF_BASE_PROPS: Readonly<PerformanceProps> = Object.freeze({
  ...PORTRAIT_STYLE_RULE_DEFAULT_PROPS,
  ...switchesOff(PERFORMANCE_STATE_SECTIONS),
  focusMotionEnabled: false,
  enabled: true,
  portraitMotionSemanticsVersion: PORTRAIT_MOTION_SEMANTICS_VERSION,
})

function switchesOff(sections: readonly PerformanceStateSection[]): PerformanceProps {
  // Goes by the ending of the key, so a new prop ending in `Enabled` is switched off along with
  // its section. For `motion` this covers both motions and both of their fades.
  const switches = sections.flatMap(portraitPresetKeys).filter((key) => key.endsWith('Enabled'))
  return Object.fromEntries(switches.map((key) => [key, false]))
}

export function isPerformanceStateBlock(props: Props): boolean {
  // The default version is 0, so a block that doesn't state one is an ordinary whole rule.
  return ruleReader(props).number('performanceStateVersion') >= PERFORMANCE_STATE_VERSION
}

function readPerformanceSectionChoice(props: Props, section: PerformanceStateSection): PerformanceSectionChoice {
  return readOneOf(props?.[PERFORMANCE_STATE_SECTION_PROP[section]], ['set', 'custom', 'off'], 'keep')
}

function readPerformanceCameraChoice(props: Props): PerformanceCameraMode | 'keep' {
  return readOneOf(props?.stateCamera, ['off', 'spatial', 'real'], 'keep')
}

function readPerformanceStagingChoice(props: Props): 'keep' | 'none' | StagingSelection {
  const id = readTrimmed(props?.stateStaging, 'keep')
  // `keep` and `none` are reserved words, so neither can serve as a staging's id. The cast is read
  // only when a staging is named.
  return id === 'keep' || id === 'none' ? id : { id, cast: parseStagingCast(props?.stateStagingCast) }
}

/** The project's values for a section, switched on. Its crossfades are settings of their own, reached by "inherit". */
function projectPerformanceSectionProps(section: PerformanceStateSection, base: Props): PerformanceProps {
  const props = portraitPresetSnapshot(section, section === 'crossfade' ? undefined : base)
  const enableProp = SECTION_ENABLE_PROP[section]
  return enableProp ? { ...props, [enableProp]: true } : props
}

function resolvePerformanceSectionProps(props: Props, section: PerformanceStateSection, base: Props): PerformanceProps {
  switch (readPerformanceSectionChoice(props, section)) {
    case 'keep':
      return {}
    case 'set':
      return projectPerformanceSectionProps(section, base)
    case 'custom':
      return portraitPresetSnapshot(section, props)
    case 'off':
      // The switches come last so that they override the project's values; the rest of the section
      // is still filled in.
      return { ...projectPerformanceSectionProps(section, base), ...switchesOff([section]) }
  }
}

export function pickCameraScheme(props: Props): PerformanceProps {
  // Props without a value are left out, so merging the scheme doesn't wipe what is already there.
  return pickSetProps(props, SCHEME_KEYS)
}

export function cameraModeProps(mode: PerformanceCameraMode, scheme: Props): PerformanceProps {
  if (mode === 'off') return { focusMotionEnabled: false }
  // The switch and the mode come after the scheme and win over whatever it holds for them.
  return { ...scheme, focusMotionEnabled: true, focusMotionCameraMode: mode }
}

/** What a performance-state block changes; undefined for any other block and for one that keeps everything. */
export function performanceStatePatch(
  blockProps: Props,
  base?: Readonly<ProjectRuleProps>,
): PerformanceStatePatch | undefined {
  if (!isPerformanceStateBlock(blockProps) || !ruleReader(blockProps).flag('enabled')) return undefined
  // Must precede reading the choices, since everything below works on the block with its presets
  // filled in.
  const block = resolvePortraitPresetProps(blockProps, base?.performancePresets)
  const sections = PERFORMANCE_STATE_SECTIONS.filter(
    (section) => readPerformanceSectionChoice(block, section) !== 'keep',
  )
  const camera = readPerformanceCameraChoice(block)
  const staging = stagingChange(block, camera)
  // No patch at all differs from a patch with empty `props`: choosing only camera `off` still
  // gives one.
  if (sections.length === 0 && camera === 'keep' && staging === undefined) return undefined

  const props: PerformanceProps = {}
  // The sections have no keys in common, so their order has no influence on the result.
  for (const section of sections) Object.assign(props, resolvePerformanceSectionProps(block, section, base))
  if (camera !== 'keep') {
    // Only a spatial camera with a preset reference takes its scheme from the block. Any other
    // camera choice, `off` included, takes the project's.
    const usesPreset = camera === 'spatial' && readPortraitPresetRefs(block).camera !== undefined
    Object.assign(props, pickCameraScheme(usesPreset ? block : base))
  }
  const crossfade = readPerformanceSectionChoice(block, 'crossfade')
  // `keep` becomes undefined and is dropped, so a member that is present always stands for a
  // change. `crossfade` is true for `set` and `custom` and false for `off`.
  return presentMembers({
    props,
    motion: MOTION_SOURCE_OF_CHOICE[readPerformanceSectionChoice(block, 'motion')],
    crossfade: crossfade === 'keep' ? undefined : crossfade !== 'off',
    camera: camera === 'keep' ? undefined : camera,
    staging,
  })
}

/** Stagings belong to the real camera: a block that chooses another camera starts none. */
function stagingChange(block: Props, camera: PerformanceCameraMode | 'keep'): StagingSelection | null | undefined {
  const choice = readPerformanceStagingChoice(block)
  if (choice === 'keep' || camera === 'spatial') return undefined
  // Null ends the current staging, while undefined leaves it alone. With the camera `off`, `none`
  // still ends it, but a named staging is ignored.
  if (choice === 'none') return null
  return camera === 'off' ? undefined : choice
}
