import { presentMembers } from '@engine/content/members'
import { isStageMaskRemoval, performanceStageMaskId } from '@engine/content/performance/object-ids'
import { characterObjectKey, PERFORMANCE_OBJECT_KEYS, SCENE_OBJECT_KEY } from '@engine/content/performance/object-keys'
import { readLooseNumber } from '@engine/content/read'
import {
  DEFAULT_STAGE_MASK_TRANSITION_DURATION,
  normalizeStageMaskDefinition,
  normalizeStageMaskTransitionDuration,
  parseStageMaskTargets,
} from '@engine/content/stage/stage-mask'
import type { BlockProps, ChapterBlock } from '@engine/types/chapter'
import { OPHideStageMask, OPShowStageMask } from '../../operations/effect/stage-mask'
import type { BlockType } from '../block-type'
import {
  durationFieldSpec,
  openEndedTiming,
  type PerformanceBlockTiming,
  type PerformanceOpenEndedChannel,
} from '../performance/block-timing'
import { claims } from '../performance/part'

/** Gets disabled blocks too: they remove their mask. */
function convertStageMask(block: ChapterBlock): OPShowStageMask | OPHideStageMask {
  if (isStageMaskRemoval(block)) return convertHideStageMask(block)
  const { props = {} } = block
  const definition = normalizeStageMaskDefinition({
    ...props,
    id: performanceStageMaskId(block),
    targets: parseStageMaskTargets(props.targetsJson),
    opacity: readLooseNumber(props.opacity, 100) / 100,
    textureOpacity: readLooseNumber(props.textureOpacity, 100) / 100,
    effects: collectEffects(props),
  })
  return new OPShowStageMask({
    ...definition,
    enterDuration: normalizeStageMaskTransitionDuration(props.enterDuration),
  })
}

function convertHideStageMask(block: ChapterBlock): OPHideStageMask {
  return new OPHideStageMask(
    presentMembers({
      id: performanceStageMaskId(block) || undefined,
      exitDuration: normalizeStageMaskTransitionDuration(block.props?.exitDuration),
    }),
  )
}

function collectEffects(props: BlockProps) {
  return {
    blur: { enabled: props.blurEnabled, amount: props.blurAmount },
    vignette: { enabled: props.vignetteEnabled, amount: props.vignetteAmount, size: props.vignetteSize },
    noise: { enabled: props.noiseEnabled, amount: props.noiseAmount, size: props.noiseSize },
    color: {
      enabled: props.colorAdjustmentEnabled,
      hue: props.colorHue,
      saturation: props.colorSaturation,
      brightness: props.colorBrightness,
    },
  }
}

export const stageMask: BlockType = {
  convert: convertStageMask,
  worksDisabled: true,
  performance: {
    inSegment: 'allowed',
    inLoop: 'allowed',
    lane: 'mask',
    timing: stageMaskTiming,
    objectKeys: stageMaskKeys,
    lifetime: {
      fadeInField: 'enterDuration',
      fadeOutField: 'exitDuration',
      defaultFadeMs: DEFAULT_STAGE_MASK_TRANSITION_DURATION,
      setFadeIn(node, enterDuration) {
        if (node instanceof OPShowStageMask) node.data = { ...node.data, enterDuration }
      },
      endBlock: (block, exitDuration) => ({
        type: 'hideStageMask',
        props: { maskId: performanceStageMaskId(block), exitDuration },
      }),
    },
  },
}

export const hideStageMask: BlockType = {
  convert: convertHideStageMask,
  performance: {
    inSegment: 'allowed',
    inLoop: 'allowed',
    lane: 'mask',
    timing: hideStageMaskTiming,
    objectKeys: claims(PERFORMANCE_OBJECT_KEYS.stageMask),
  },
}

function stageMaskTiming(block: ChapterBlock): PerformanceBlockTiming {
  if (isStageMaskRemoval(block)) return hideStageMaskTiming(block)
  return {
    ...openEndedTiming(shownMask(performanceStageMaskId(block))),
    advances: true,
    advanceDuration: normalizeStageMaskTransitionDuration(block.props?.enterDuration),
  }
}

function hideStageMaskTiming({ props }: ChapterBlock): PerformanceBlockTiming {
  const duration = normalizeStageMaskTransitionDuration(props?.exitDuration)
  return { duration, advances: true, ...durationFieldSpec('exitDuration', 'number') }
}

function shownMask(id: string): PerformanceOpenEndedChannel {
  return {
    isEndedBy(later) {
      if (later.type !== 'stageMask' && later.type !== 'hideStageMask') return false
      const laterId = performanceStageMaskId(later)
      return (isStageMaskRemoval(later) && laterId === '') || laterId === id
    },
  }
}

/** A mask that clips also claims what it cuts. */
function stageMaskKeys(block: ChapterBlock): string[] {
  const { props = {} } = block
  const { stageMask: mask } = PERFORMANCE_OBJECT_KEYS
  if (isStageMaskRemoval(block) || props.mode !== 'clip') return [mask]
  if (props.scope !== 'selected') {
    const cutsScene = props.scope === 'scene' || props.scope === 'particles' || props.scope === 'stage'
    return cutsScene ? [mask, SCENE_OBJECT_KEY] : [mask]
  }
  const targets = parseStageMaskTargets(props.targetsJson)
  const characters = targets.flatMap((target) =>
    target.kind === 'character' ? [characterObjectKey(target.characterId)] : [],
  )
  const cutsScene = targets.some(({ kind }) => kind !== 'character')
  return [mask, ...(cutsScene ? [SCENE_OBJECT_KEY] : []), ...characters]
}
