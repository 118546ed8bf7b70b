/*
 * Turns the flat props of a portrait style rule block into the nested rule that the engine works
 * with. `propsToRule` hands the same props to one reader per part (crossfades, entry and exit
 * motion, speaking styles, focus motion) and joins the results, each field falling back on its own
 * when its value is unusable. The default rule is built by the same readers while the module
 * loads, which works because they are hoisted function declarations. Two predicates at the end
 * tell which of the two focus cameras a finished rule asks for.
 */
import { deepFreeze } from '@engine/base/records'
import type { CharacterLayoutSettings, PerformanceProps, PortraitStyleState } from '@engine/types/performance'
import type { PortraitMotion, PortraitMotionPhase } from '@engine/types/portrait-motion'
import type {
  FocusMotionRule,
  PortraitCrossfadeSetting,
  PortraitSpeakingRule,
  PortraitVisualStyle,
  SpeakingStyles,
} from '@engine/types/speaking-rule'
import { getDistancePositionValue } from '../character/layout'
import { presentMembers } from '../members'
import { defaultPortraitMotion, normalizePortraitMotion, resolvePortraitMotionFromBlock } from '../portrait/motion'
import { readTrimmed } from '../read'
import { portraitPresetSnapshot } from './presets'
import { readRealCameraRule } from './real-camera-rule'
import { ruleReader } from './rule-reader'
import {
  PORTRAIT_FOCUS_MOTION_CENTER_MODE_VALUES,
  PORTRAIT_FOCUS_MOTION_ENTRY_MODE_VALUES,
  PORTRAIT_FOCUS_MOTION_NARRATION_CAMERA_VALUES,
  PORTRAIT_STYLE_NARRATION_STATE_VALUES,
  PORTRAIT_STYLE_RULE_DEFAULT_PROPS,
  PORTRAIT_STYLE_STATE_VALUES,
} from './style-rule-props'

type Props = Readonly<PerformanceProps>

/** The rule in force until a block installs one: the table's values, with everything switched off. */
export const DEFAULT_RULE: Readonly<PortraitSpeakingRule> = deepFreeze({
  ...propsToRule({ enabled: false, speakingStateEnabled: false }),
  entryMotion: defaultPortraitMotion('enter'),
  exitMotion: defaultPortraitMotion('exit'),
  focusMotion: presentMembers({ ...readFocusMotionRule({}), cameraCenterPosition: undefined }),
})

/** `layout` is the project's: it says where the focus camera's centre position lies. */
export function propsToRule(props: Props, layout?: CharacterLayoutSettings): PortraitSpeakingRule {
  // The reader is bound to these props and takes keys by name. Each helper below makes its own
  // from the same props, so they share no state and their order doesn't matter.
  const { flag, number } = ruleReader(props)
  // Members that come out undefined, such as a crossfade that isn't custom, are left out of the
  // rule instead of being stored as undefined.
  return presentMembers({
    enabled: flag('enabled'),
    speakingStateEnabled: flag('speakingStateEnabled'),
    portraitMotionSemanticsVersion: number('portraitMotionSemanticsVersion', 0),
    expressionTransition: readCustomCrossfade(props, 'expressionTransition'),
    avatarTransition: readCustomCrossfade(props, 'avatarTransition'),
    entryMotion: readPortraitMotionRule(props, 'enter'),
    exitMotion: readPortraitMotionRule(props, 'exit'),
    ...readSpeakingStyles(props),
    focusMotion: readFocusMotionRule(props, layout),
  })
}

function readCustomCrossfade(
  props: Props,
  prefix: 'expressionTransition' | 'avatarTransition',
): PortraitCrossfadeSetting | undefined {
  // Read straight from the props: a missing or unknown mode counts as `inherit`, and the absent
  // setting then tells the consumer that the block has no crossfade of its own.
  if (props[`${prefix}Mode`] !== 'custom') return undefined
  const { flag, number } = ruleReader(props)
  // The lower limit is 0, and 0 is a legal value that ends up as no crossfade at all.
  return { enabled: flag(`${prefix}Enabled`), durationMs: number(`${prefix}Duration`, 0) }
}

function readPortraitMotionRule(props: Props, phase: PortraitMotionPhase): PortraitMotion {
  const prefix = phase === 'enter' ? 'entryMotion' : 'exitMotion'
  // A switched-off motion is still a motion, with preset `none` and no duration, so consumers of
  // the rule always find both `entryMotion` and `exitMotion`.
  if (!ruleReader(props).flag(`${prefix}Enabled`)) return noPortraitMotion(phase)
  // The resolver gets the motion section as a whole, not just what the block sets: with
  // `exitMotionDuration: 90` alone, the exit still has the preset `classic` from the defaults and
  // lasts 90 ms.
  const complete = portraitPresetSnapshot('motion', props)
  return resolvePortraitMotionFromBlock(complete, phase, undefined, prefix) ?? defaultPortraitMotion(phase)
}

/** The character is simply there, or gone. */
export function noPortraitMotion(phase: PortraitMotionPhase): PortraitMotion {
  // Zero length and no waiting belong together here: nothing is played, so nothing may hold up
  // what follows.
  return normalizePortraitMotion({ preset: 'none', durationMs: 0, waitForComplete: false }, phase)
}

function readSpeakingStyles(props: Props): SpeakingStyles {
  const { choice, transition } = ruleReader(props)
  // A value outside the list falls back to the default of its key: `othersState: 'asleep'` gives
  // `inactive`. The same goes for the transition, where an easing of 7 gives `outQuad`.
  return {
    othersState: choice('othersState', PORTRAIT_STYLE_STATE_VALUES),
    narrationState: choice('narrationState', PORTRAIT_STYLE_NARRATION_STATE_VALUES),
    transition: transition('transitionEnabled', 'transition'),
    styles: {
      speaking: readStyle(props, 'speaking'),
      listening: readStyle(props, 'listening'),
      inactive: readStyle(props, 'inactive'),
    },
  }
}

function readStyle(props: Props, state: PortraitStyleState): PortraitVisualStyle {
  const { number } = ruleReader(props)
  // The keys are put together from state and field, as in `listeningBrightness`, so a state's name
  // must match the prefix in the table of defaults. Every field falls back alone: a block that
  // sets only `speakingScale` to 1.2 keeps the speaking brightness of 1.08.
  return {
    scale: number(`${state}Scale`),
    brightness: number(`${state}Brightness`),
    saturation: number(`${state}Saturation`),
    contrast: number(`${state}Contrast`),
    blur: number(`${state}Blur`),
    alpha: number(`${state}Alpha`),
  }
}

function readFocusMotionRule(props: Props, layout?: CharacterLayoutSettings): FocusMotionRule {
  const { flag, number, positive, choice, transition } = ruleReader(props)
  // Distances and zooms must be above zero. Where `positive` finds no such value the member is
  // dropped, except for `focusDistance`, which takes the default: -1 gives 0.75. The strength is
  // held between 0 and 1, so 2 gives 1. The transition's switch has a key of its own because
  // `focusMotionEnabled` already switches the whole focus motion, while its duration, easing and
  // blocking use the plain `focusMotion` prefix.
  return presentMembers<FocusMotionRule>({
    enabled: flag('focusMotionEnabled'),
    centerStrength: number('focusMotionStrength', 0, 1),
    focusDistance: positive('focusMotionDistance') ?? PORTRAIT_STYLE_RULE_DEFAULT_PROPS.focusMotionDistance,
    defocusDistance: positive('focusMotionDefocusDistance'),
    cameraZoom: positive('focusMotionCameraZoom'),
    narrationCameraZoom: positive('focusMotionNarrationCameraZoom'),
    narrationCamera: choice('focusMotionNarrationCamera', PORTRAIT_FOCUS_MOTION_NARRATION_CAMERA_VALUES),
    cameraTargets: props.focusMotionBackgroundMode === 'follow' ? 'sceneAndCharacters' : undefined,
    cameraCenterMode: choice('focusMotionCenterMode', PORTRAIT_FOCUS_MOTION_CENTER_MODE_VALUES),
    cameraCenterPosition: resolveFocusMotionCenterPosition(layout, props.focusMotionCenterPositionId),
    cameraZoomAffectsScale: props.focusMotionCharacterZoomMode === 'follow',
    entryMode: choice('focusMotionEntryMode', PORTRAIT_FOCUS_MOTION_ENTRY_MODE_VALUES),
    waitPreviousExit: flag('focusMotionWaitPreviousExit'),
    transition: transition('focusMotionTransitionEnabled', 'focusMotion'),
    followMode: choice('focusMotionFollowMode', ['tween', 'follow']),
    depthBlur: number('focusMotionDepthBlur', 0),
    backgroundBlur: flag('focusMotionBackgroundBlur'),
    breath: {
      enabled: flag('focusMotionBreathEnabled'),
      amplitude: number('focusMotionBreathAmplitude'),
      speed: number('focusMotionBreathSpeed'),
      rotation: number('focusMotionBreathRotation'),
      speakingSteady: number('focusMotionBreathSpeakingSteady'),
      randomness: number('focusMotionBreathRandomness'),
      jitter: number('focusMotionBreathJitter'),
      jitterSpeed: number('focusMotionBreathJitterSpeed'),
    },
    cameraMode: choice('focusMotionCameraMode', ['spatial', 'real']),
    real: readRealCameraRule(props),
  })
}

function resolveFocusMotionCenterPosition(layout: CharacterLayoutSettings | undefined, positionId: unknown): string {
  // Works without a layout too: the id `left` then gives `(25%,50%)`.
  return getDistancePositionValue(layout, undefined, readTrimmed(positionId))
}

export function isSpatialFocusEnabled({ focusMotion }: PortraitSpeakingRule): boolean {
  // Every camera mode but `real` counts as spatial. The rule's own `enabled` isn't looked at, so a
  // caller that cares about it has to test it as well.
  return focusMotion.enabled && focusMotion.cameraMode !== 'real'
}

export function isRealCameraEnabled({ enabled, focusMotion }: PortraitSpeakingRule): boolean {
  // Unlike the spatial test, this one also requires the rule itself to be enabled.
  return enabled && focusMotion.enabled && focusMotion.cameraMode === 'real'
}
