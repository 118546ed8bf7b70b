/*
 * Turns overlay options into inline styles and CSS animation values, and adds the sheet they rely
 * on to the page. Enter, exit and shade motions share one helper that builds the animation text.
 * The box and the image inside it read the same anchor table, so both lean to the same side.
 */
import type { CSSProperties } from 'react'
import {
  effectiveEnterMs,
  effectiveExitMs,
  type OverlayAnchor,
  type OverlayEffect,
  type OverlayOptions,
} from '../options/options'
import sheet from './overlay.css?inline'

const STYLE_ID = 'qev-image-overlay-style'
const EASE = 'cubic-bezier(0.22, 1, 0.36, 1)'
const SHADE_CENTER_LIGHTENING = 0.14

/** The ends of keyframe names in overlay.css. "none" takes no time; as a fade it hides the image during the delay. */
const ENTER_ANIMATIONS: Record<OverlayEffect, string> = {
  fade: 'fade-in',
  scale: 'scale-in',
  'from-top': 'top-in',
  'from-bottom': 'bottom-in',
  'from-left': 'left-in',
  'from-right': 'right-in',
  blur: 'blur-in',
  none: 'fade-in',
}

const EXIT_ANIMATIONS: Record<OverlayEffect, string> = {
  fade: 'fade-out',
  scale: 'scale-out',
  'from-top': 'top-out',
  'from-bottom': 'bottom-out',
  'from-left': 'left-out',
  'from-right': 'right-out',
  blur: 'blur-out',
  none: 'fade-out',
}

/**
 * A shift is a percentage of the box's own size, as CSS translate takes it, while align places the
 * content within the box.
 */
const SIDES = {
  start: { shift: '0', align: 'flex-start' },
  middle: { shift: '-50%', align: 'center' },
  end: { shift: '-100%', align: 'flex-end' },
}

const ANCHOR_SIDES: Record<OverlayAnchor, [horizontal: keyof typeof SIDES, vertical: keyof typeof SIDES]> = {
  'top-left': ['start', 'start'],
  'top-center': ['middle', 'start'],
  'top-right': ['end', 'start'],
  'center-left': ['start', 'middle'],
  center: ['middle', 'middle'],
  'center-right': ['end', 'middle'],
  'bottom-left': ['start', 'end'],
  'bottom-center': ['middle', 'end'],
  'bottom-right': ['end', 'end'],
}

export function ensureOverlayStyle(): void {
  // Does nothing where there is no document, and the id keeps repeated calls from adding the sheet
  // twice.
  if (typeof document === 'undefined' || document.getElementById(STYLE_ID)) return
  document.head.append(Object.assign(document.createElement('style'), { id: STYLE_ID, textContent: sheet }))
}

function animation(name: string, { durationMs = 0, delayMs = 0, easing = EASE }): string {
  // The first time is the duration and the second the delay, an order CSS prescribes. "both" holds
  // the first keyframe during the delay and the last one after the end, so an image that has faded
  // out does not flash back before it is removed.
  return `qev-image-overlay-${name} ${durationMs}ms ${easing} ${delayMs}ms both`
}

export function enterMotion(options: OverlayOptions, delayMs: number): string {
  return animation(ENTER_ANIMATIONS[options.enterEffect], { durationMs: effectiveEnterMs(options), delayMs })
}

/**
 * Has no delay, because usePlayback counts the same exit duration from the moment of the step.
 */
export function exitMotion(options: OverlayOptions): string {
  return animation(EXIT_ANIMATIONS[options.exitEffect], { durationMs: effectiveExitMs(options) })
}

export function shadeStyle(options: OverlayOptions, leaving: boolean): CSSProperties {
  const edge = options.backdropOpacity
  // The centre is lighter than the edge: an opacity of 0.6 gives 0.46 there. Below 0.14 it stays
  // at 0 instead of turning negative.
  const center = Math.max(0, edge - SHADE_CENTER_LIGHTENING)
  return {
    background: `radial-gradient(circle at 50% 42%, rgba(13, 17, 24, ${center}), rgba(2, 4, 8, ${edge}))`,
    animation: leaving
      ? animation('fade-out', { durationMs: effectiveExitMs(options), easing: 'ease' })
      : animation('fade-in', { durationMs: effectiveEnterMs(options), delayMs: options.delayMs, easing: 'ease' }),
  }
}

/**
 * The position names the point where the anchor sits. With positionX 50, maxWidth 40 and a centred
 * anchor, the box starts at 50%, moves back by half its width and spans 30% to 70%.
 */
export function boxStyle({ positionX, positionY, maxWidth, maxHeight, anchor }: OverlayOptions): CSSProperties {
  const [horizontal, vertical] = ANCHOR_SIDES[anchor]
  return {
    left: `${positionX}%`,
    top: `${positionY}%`,
    width: `${maxWidth}%`,
    height: `${maxHeight}%`,
    transform: `translate(${SIDES[horizontal].shift}, ${SIDES[vertical].shift})`,
  }
}

/** Places content that is smaller than the box. */
export function alignmentStyle(anchor: OverlayAnchor): CSSProperties {
  const [horizontal, vertical] = ANCHOR_SIDES[anchor]
  return { justifyContent: SIDES[horizontal].align, alignItems: SIDES[vertical].align }
}
