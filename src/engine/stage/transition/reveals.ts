/*
 * Builds, for each mode, the object that shows the incoming group at a given progress. Creating it
 * sets up what stays fixed, such as pivot, filter or mask; after that the player calls show
 * repeatedly. Some reveals redraw a mask, some feed a shader, and others change the group's
 * position, scale, rotation or opacity, in part together with a filter. The table at the end
 * connects mode names to these builders.
 */
import { Graphics } from '@engine/application/render/vector-graphics'
import type { Size } from '@engine/base/coordinates'
import { lerp } from '@engine/base/numbers'
import { TweenEasing } from '@engine/base/tweens'
import type { AdvancedSceneTransitionMode } from '@engine/types/scene'
import { BlurFilter, type Container, type Filter, type Texture } from 'pixi.js'
import {
  type DrawMask,
  drawBarnDoorMask,
  drawBlindsMask,
  drawCheckerboardMask,
  drawDiagonalWipeMask,
  drawIrisMask,
  drawOrderedDissolveMask,
  drawRandomDissolveMask,
  drawWipeMask,
} from './masks'
import type { ResolvedTransitionOptions } from './options'
import {
  GEOMETRIC_REVEAL_FRAGMENT_SHADER,
  GLITCH_FRAGMENT_SHADER,
  MOSAIC_FRAGMENT_SHADER,
  PAGE_TURN_FRAGMENT_SHADER,
  RADIAL_REVEAL_FRAGMENT_SHADER,
  RULE_REVEAL_FRAGMENT_SHADER,
} from './shaders'
import { TransitionFilter, type TransitionFilterOptions } from './transition-filter'
import type { Easing } from './tween-progress'

interface RevealContext extends Size {
  container: Container
  /** Holds the incoming scene, above the outgoing one. */
  group: Container
  options: ResolvedTransitionOptions
  /**
   * Undefined when the request brought no usable texture.
   */
  ruleTexture: Texture | undefined
}

/** One way to bring the group on. Whoever plays it installs its mask or filter and destroys them afterwards. */
export interface Reveal {
  /**
   * Sets the state for this progress outright instead of adding to the previous step, so skipped
   * steps do no harm.
   */
  show(progress: number): void
  /** Default: quadratic, in and out. */
  easing?: Easing
  mask?: Graphics
  filter?: Filter
}

type CreateReveal = (context: RevealContext) => Reveal

const SETTLING = TweenEasing.Cubic.Out

/**
 * Defers creation until a transition starts, so each run gets its own graphics, which the player
 * can destroy. In each step the old shapes must be cleared before drawing or they would pile up,
 * and the fill turns the new outlines into a masking area.
 */
function masked(draw: DrawMask): CreateReveal {
  return (context) => {
    const mask = new Graphics()
    return {
      mask,
      show(progress) {
        draw(mask.clear(), context, progress, context.options)
        mask.fill(0xffffff)
      },
    }
  }
}

/**
 * For effects whose shader does all the work from uProgress; the group itself stays untouched.
 */
function shaded(options: TransitionFilterOptions): Reveal {
  const filter = new TransitionFilter(options)
  return { filter, show: (progress) => filter.set({ uProgress: progress }) }
}

/**
 * Pivot and position get the same point, so the group stays where it is at scale 1 and rotation 0,
 * yet turns and scales around that point.
 */
function pivotAt(group: Container, x: number, y: number): void {
  group.pivot.set(x, y)
  group.position.set(x, y)
}

const randomDissolve = masked(drawRandomDissolveMask)

function iris(context: RevealContext): Reveal {
  const { width, height, options } = context
  // A hard edge can be drawn as a plain circle; only a soft one needs the shader.
  if (options.edge_softness <= 0) return masked(drawIrisMask)(context)
  return shaded({
    name: 'geometric-reveal',
    fragment: GEOMETRIC_REVEAL_FRAGMENT_SHADER,
    stage: context,
    uniforms: {
      uRevealCenter: { x: width * options.center_x, y: height * options.center_y },
      uSoftness: options.edge_softness,
    },
  })
}

function rule(context: RevealContext): Reveal {
  // Without a rule image there are no thresholds to follow, so the scene still comes on, as a
  // random dissolve.
  if (!context.ruleTexture) return randomDissolve(context)
  return shaded({
    name: 'rule-reveal',
    fragment: RULE_REVEAL_FRAGMENT_SHADER,
    stage: context,
    rule: context.ruleTexture,
    uniforms: { uSoftness: context.options.edge_softness },
  })
}

/**
 * The centre is passed as fractions of the stage here, whereas the iris shader gets it in stage
 * units.
 */
function radialWipe({ options }: RevealContext): Reveal {
  return shaded({
    name: 'radial-reveal',
    fragment: RADIAL_REVEAL_FRAGMENT_SHADER,
    uniforms: {
      uRevealCenter: { x: options.center_x, y: options.center_y },
      uSoftness: options.edge_softness,
      uDirection: options.direction === 'counterclockwise' ? -1 : 1,
    },
  })
}

function slide({ group, width, height, options: { direction } }: RevealContext): Reveal {
  const isVertical = direction === 'top-to-bottom' || direction === 'bottom-to-top'
  // The side the group comes from: 1 is right or below, -1 is left or above. Moving right-to-left
  // on a width of 1000, x is 750 at progress 0.25 and 0 at the end.
  const side = direction === 'right-to-left' || direction === 'bottom-to-top' ? 1 : -1
  return {
    easing: SETTLING,
    show(progress) {
      const away = side * (1 - progress)
      if (isVertical) group.y = away * height
      else group.x = away * width
    },
  }
}

function rotate({ group, width, height, options }: RevealContext): Reveal {
  // Positive angles turn clockwise on screen, so a clockwise turn has to start at -45 degrees and
  // rise to 0.
  const startAngle = options.direction === 'counterclockwise' ? Math.PI / 4 : -Math.PI / 4
  pivotAt(group, width / 2, height / 2)
  return {
    easing: SETTLING,
    show(progress) {
      group.alpha = progress
      group.rotation = startAngle * (1 - progress)
      group.scale.set(lerp(0.72, 1, progress))
    },
  }
}

/**
 * Starts enlarged, at 1.14 by default, and shrinks to its true size around the chosen centre while
 * fading in.
 */
function zoomFade({ group, width, height, options }: RevealContext): Reveal {
  pivotAt(group, width * options.center_x, height * options.center_y)
  return {
    easing: SETTLING,
    show(progress) {
      group.alpha = progress
      group.scale.set(lerp(options.zoom_scale, 1, progress))
    },
  }
}

function blurDissolve({ group, options }: RevealContext): Reveal {
  const filter = new BlurFilter({ strength: options.blur_strength, quality: 4 })
  // Otherwise the blur would mix in transparency at the picture's border, and the old scene would
  // shine through there.
  filter.repeatEdgePixels = true
  return {
    filter,
    show(progress) {
      group.alpha = progress
      filter.strength = options.blur_strength * (1 - progress)
    },
  }
}

function mosaic({ group, options }: RevealContext): Reveal {
  const uniforms = { uPixelSize: options.mosaic_size }
  const filter = new TransitionFilter({ name: 'mosaic', fragment: MOSAIC_FRAGMENT_SHADER, uniforms })
  return {
    filter,
    show(progress) {
      // Fully opaque from a progress of about 0.65, while the blocks are still shrinking.
      group.alpha = Math.min(1, 1.55 * progress)
      // The exponent makes blocks shrink fastest at the start: from 52, the size is down to about
      // 21 at progress 0.5. It ends at 1.
      filter.set({ uPixelSize: lerp(1, options.mosaic_size, (1 - progress) ** 1.35) })
    },
  }
}

function glitch({ group, options }: RevealContext): Reveal {
  const uniforms = { uStrength: 0, uScanlines: options.glitch_scanlines }
  const filter = new TransitionFilter({ name: 'scene-glitch', fragment: GLITCH_FRAGMENT_SHADER, uniforms })
  const fullStrength = options.glitch_color_shift * options.glitch_strength
  return {
    filter,
    show(progress) {
      // Swings eleven times between 0.48 and 1 over the transition, so the distortion flickers
      // without dying out between beats. The factor 1 - progress below brings the strength to 0 at
      // the end.
      const pulse = lerp(0.48, 1, Math.abs(Math.sin(11 * Math.PI * progress)))
      group.alpha = Math.min(1, 1.8 * progress)
      filter.set({ uProgress: progress, uStrength: fullStrength * (1 - progress) * pulse })
    },
  }
}

function pageTurn({ group, width, height, options }: RevealContext): Reveal {
  const isHingedRight = options.direction === 'right-to-left'
  const uniforms = { uDirection: isHingedRight ? -1 : 1, uShadowStrength: options.page_shadow }
  const filter = new TransitionFilter({ name: 'page-turn', fragment: PAGE_TURN_FRAGMENT_SHADER, uniforms })
  // The pivot lies on the hinged edge, so scaling the width opens the page from there.
  pivotAt(group, isHingedRight ? width : 0, height / 2)
  return {
    filter,
    easing: SETTLING,
    show(progress) {
      group.alpha = Math.min(1, 1.5 * progress)
      // The width stays above 0 because a zero scale gives a transform that cannot be inverted.
      // The height starts slightly reduced, at 0.92 for a page_perspective of 0.5, and grows to 1.
      group.scale.set(Math.max(0.002, progress), lerp(1 - 0.16 * options.page_perspective, 1, progress))
      filter.set({ uProgress: progress })
    },
  }
}

export type RevealMode = Exclude<AdvancedSceneTransitionMode, 'fade-to-white'>

/**
 * The record type demands an entry for every mode but the fade to white, so a newly added mode
 * fails to compile until it has a reveal.
 */
export const REVEALS: Record<RevealMode, CreateReveal> = {
  wipe: masked(drawWipeMask),
  slide,
  blinds: masked(drawBlindsMask),
  rotate,
  iris,
  checkerboard: masked(drawCheckerboardMask),
  'pixel-dissolve': masked(drawOrderedDissolveMask),
  'random-dissolve': randomDissolve,
  rule,
  'radial-wipe': radialWipe,
  'barn-door': masked(drawBarnDoorMask),
  'diagonal-wipe': masked(drawDiagonalWipeMask),
  'zoom-fade': zoomFade,
  'blur-dissolve': blurDissolve,
  mosaic,
  glitch,
  'page-turn': pageTurn,
}
