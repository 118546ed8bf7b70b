import { getOrCreate } from '@engine/base/maps'
import { applyPerformanceStatePatch } from '@engine/content/performance/carry'
import { resolvePortraitPresetProps } from '@engine/content/performance/presets'
import { portraitCrossfadeConfig } from '@engine/content/performance/settings'
import { DEFAULT_RULE, noPortraitMotion, propsToRule } from '@engine/content/performance/speaking-rule'
import { cameraModeProps, OFF_BASE_PROPS, pickCameraScheme } from '@engine/content/performance/state-patch'
import { PORTRAIT_MOTION_SEMANTICS_VERSION } from '@engine/content/portrait/motion'
import type { BlockProps } from '@engine/types/chapter'
import type { ExpressionCrossfade } from '@engine/types/character'
import type {
  CameraStaging,
  PerformanceCarry,
  PerformanceMotionSource,
  PerformanceProps,
  PerformanceStatePatch,
  StagingCast,
} from '@engine/types/performance'
import type { PortraitCrossfades, PortraitSpeakingRule } from '@engine/types/speaking-rule'
import type { ProjectPerformance } from './project-performance'

interface InstalledRule {
  /** What the rule was read from, and what the next performance-state block overlays. */
  effectiveProps: Readonly<PerformanceProps>
  rule: PortraitSpeakingRule
  motionMode: PerformanceMotionSource
  crossfadeOn: boolean
}

/**
 * Keyed by a carry's `props`, which its forks share and every patch replaces. All arms and calls under one
 * performance state thus read their rule once.
 */
const carriedRules = new WeakMap<ProjectPerformance, WeakMap<PerformanceProps, InstalledRule>>()

export function usesMotionSemantics(rule: PortraitSpeakingRule): boolean {
  return rule.portraitMotionSemanticsVersion >= PORTRAIT_MOTION_SEMANTICS_VERSION
}

/** The speaking rule of one block list, as its rule blocks and the carried performance state have set it. */
export class RuleInForce {
  private installed: InstalledRule | undefined
  /** The carry's `props` when this list last read or wrote it. */
  private knownCarryProps: PerformanceProps

  constructor(
    private readonly project: ProjectPerformance,
    private readonly carry: PerformanceCarry,
  ) {
    this.knownCarryProps = carry.props
    if (carry.touched) this.installCarried()
  }

  get hasInstalledRule(): boolean {
    return this.installed !== undefined
  }

  get rule(): PortraitSpeakingRule {
    return this.installed?.rule ?? DEFAULT_RULE
  }

  get motionMode(): PerformanceMotionSource {
    return this.installed?.motionMode ?? 'off'
  }

  /** Undefined when no staging is carried, or the project has none of that id. */
  get staging(): { scheme: CameraStaging; cast: StagingCast } | undefined {
    const { staging } = this.carry
    const scheme = staging && this.project.cameraStagings.find(({ id }) => id === staging.id)
    return scheme && { scheme, cast: staging.cast }
  }

  /** The first setting found decides, even one that is switched off. */
  crossfade(kind: keyof PortraitCrossfades, characterId: string): ExpressionCrossfade | undefined {
    if (!this.installed?.crossfadeOn) return undefined
    const { project, rule } = this
    return portraitCrossfadeConfig(project.characterOverrides.get(characterId)?.[kind] ?? rule[kind] ?? project[kind])
  }

  /** Returns false for a disabled block of the current version, which leaves the previous rule in force. */
  installPlainRule(blockProps: BlockProps | undefined): boolean {
    const props = resolvePortraitPresetProps(blockProps, this.project.ruleProps?.performancePresets)
    const candidate = this.read(props, 'block', true)
    if (!candidate.rule.enabled && usesMotionSemantics(candidate.rule)) return false
    this.installed = candidate
    return true
  }

  applyPatch(patch: PerformanceStatePatch): void {
    applyPerformanceStatePatch(this.carry, patch)
    this.knownCarryProps = this.carry.props
    this.installed = this.overlay(this.installed, patch)
  }

  installCarried(): void {
    const { project, carry } = this
    const rules = getOrCreate(carriedRules, project, () => new WeakMap())
    const { props, motion, crossfade, cameraMode: camera } = carry
    this.installed = getOrCreate(rules, props, () => this.overlay(undefined, { props, motion, crossfade, camera }))
    this.knownCarryProps = props
  }

  /** True when another list changed this very carry: the blocks before a choice's first option share it. */
  get isBehindCarry(): boolean {
    return this.carry.props !== this.knownCarryProps
  }

  private overlay(base: InstalledRule | undefined, patch: PerformanceStatePatch): InstalledRule {
    const { props, camera, motion = base?.motionMode ?? 'off', crossfade = base?.crossfadeOn ?? false } = patch
    const effectiveProps = {
      ...(base?.effectiveProps ?? OFF_BASE_PROPS),
      ...props,
      ...(camera && cameraModeProps(camera, { ...this.project.cameraScheme, ...pickCameraScheme(props) })),
      enabled: true,
      portraitMotionSemanticsVersion: PORTRAIT_MOTION_SEMANTICS_VERSION,
    }
    return this.read(effectiveProps, motion, crossfade)
  }

  private read(
    effectiveProps: PerformanceProps,
    motionMode: PerformanceMotionSource,
    crossfadeOn: boolean,
  ): InstalledRule {
    const { settings, motion } = this.project
    const rule = propsToRule(effectiveProps, settings)
    if (motionMode !== 'block') {
      rule.entryMotion = motionMode === 'project' ? motion.enter : noPortraitMotion('enter')
      rule.exitMotion = motionMode === 'project' ? motion.exit : noPortraitMotion('exit')
    }
    return { effectiveProps, rule, motionMode, crossfadeOn }
  }
}
