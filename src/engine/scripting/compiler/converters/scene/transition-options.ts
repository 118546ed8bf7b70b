/*
 * Builds the options of a scene transition from a block's props, giving each mode just the members
 * it uses. Small helpers shared by the cases read direction, softness and centre, and the numbers
 * pass through a clamp, so missing or extreme input still gives a value in range. The mode is
 * expected to be normalized by the caller.
 */
import { clamp } from '@engine/base/numbers'
import { presentMembers } from '@engine/content/members'
import { optionalTrimmed } from '@engine/content/optional-fields'
import { readOneOf } from '@engine/content/read'
import type { BlockProps } from '@engine/types/chapter'
import type { SceneTransitionDirection, SceneTransitionMode, SceneTransitionOptions } from '@engine/types/scene'
import { finiteNumberOrUndefined, readLeadingInteger } from '../read-props'

/**
 * In percent, before the division by 100, so edge_softness is at most 0.2.
 */
const MAX_SOFTNESS_PERCENT = 20

/** Returns undefined for a mode without options. Authored percentages become fractions. */
export function normalizeSceneTransitionOptions(
  mode: SceneTransitionMode,
  props: BlockProps,
): SceneTransitionOptions | undefined {
  // The first argument is the default and the rest are the other accepted values. A direction that
  // belongs to a different mode therefore falls back to this mode's default.
  const direction = (fallback: SceneTransitionDirection, ...others: SceneTransitionDirection[]) => ({
    direction: readOneOf(props.transitionDirection, others, fallback),
  })
  const softness = (fallback: number) => ({
    edge_softness: readPercent(props.transitionSoftness, fallback, MAX_SOFTNESS_PERCENT),
  })
  // Missing coordinates give 0.5, the middle. The object is built for every mode but returned just
  // by those that spread it.
  const center = {
    center_x: readPercent(props.transitionCenterX, 50),
    center_y: readPercent(props.transitionCenterY, 50),
  }

  switch (mode) {
    case 'wipe':
    case 'slide':
      return direction('left-to-right', 'right-to-left', 'top-to-bottom', 'bottom-to-top')
    case 'page-turn':
      return {
        ...direction('left-to-right', 'right-to-left'),
        page_perspective: readPercent(props.transitionPagePerspective, 50),
        page_shadow: readPercent(props.transitionPageShadow, 38),
      }
    // The strip count is read as a whole number: missing gives 12, "1" gives 2, "100" gives 64 and
    // "8.9" gives 8.
    case 'blinds':
      return {
        ...direction('vertical', 'horizontal'),
        strips: clamp(readLeadingInteger(props.transitionStrips) ?? 12, 2, 64),
      }
    case 'rotate':
      return direction('clockwise', 'counterclockwise')
    case 'radial-wipe':
      return { ...direction('clockwise', 'counterclockwise'), ...center, ...softness(0) }
    case 'barn-door':
      return { ...direction('horizontal', 'vertical'), ...center }
    case 'diagonal-wipe':
      return direction(
        'top-left-to-bottom-right',
        'top-right-to-bottom-left',
        'bottom-left-to-top-right',
        'bottom-right-to-top-left',
      )
    // Without a rule picture rule_uri is left out, and the softness is still returned, 0.055 by
    // default.
    case 'rule':
      return presentMembers({ rule_uri: optionalTrimmed(props.transitionRuleUri), ...softness(5.5) })
    case 'iris':
      return { ...center, ...softness(0) }
    case 'zoom-fade':
      return { zoom_scale: readClamped(props.transitionZoomScale, 1.14, 1, 2) }
    case 'blur-dissolve':
      return { blur_strength: readClamped(props.transitionBlurStrength, 16, 0, 32) }
    case 'mosaic':
      return { mosaic_size: readClamped(props.transitionMosaicSize, 52, 2, 128) }
    // The colour shift has its own limit of 8 percent, so an authored 50 gives 0.08, and the
    // default of 4.5 gives 0.045. Scanlines are a plain number, not a fraction.
    case 'glitch':
      return {
        glitch_strength: readPercent(props.transitionGlitchStrength, 100),
        glitch_color_shift: readPercent(props.transitionGlitchColorShift, 4.5, 8),
        glitch_scanlines: readClamped(props.transitionGlitchScanlines, 17, 4, 64),
      }
    default:
      return undefined
  }
}

function readClamped(value: unknown, fallback: number, min: number, max: number): number {
  // Trimming first makes a text of blanks empty, which counts as not set; the fallback is then
  // used instead of 0.
  return clamp(finiteNumberOrUndefined(typeof value === 'string' ? value.trim() : value) ?? fallback, min, max)
}

function readPercent(value: unknown, fallback: number, max = 100): number {
  // The limit applies to the percentage, before the division: "150" becomes 100 and then 1.
  return readClamped(value, fallback, 0, max) / 100
}
