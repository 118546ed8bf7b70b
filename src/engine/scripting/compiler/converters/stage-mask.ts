import { presentMembers } from '@engine/content/members'
import { isStageMaskRemoval, performanceStageMaskId } from '@engine/content/performance/object-ids'
import { readLooseNumber } from '@engine/content/read'
import {
  normalizeStageMaskDefinition,
  normalizeStageMaskTransitionDuration,
  parseStageMaskTargets,
} from '@engine/content/stage/stage-mask'
import type { BlockProps, ChapterBlock } from '@engine/types/chapter'
import { OPHideStageMask, OPShowStageMask } from '../../operations/effect/stage-mask'

/** Gets disabled blocks too: they remove their mask. */
export function convertStageMask(block: ChapterBlock): OPShowStageMask | OPHideStageMask {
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

export function convertHideStageMask(block: ChapterBlock): OPHideStageMask {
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
