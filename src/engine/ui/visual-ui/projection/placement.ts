/*
 * Turns a template element's rect, opacity, rotation and flips into an absolute inline style
 * relative to its canvas.
 */
import { readNumeric } from '@engine/content/read'
import type { VisualUIElement } from '@engine/types/visual-ui'
import type { CSSProperties } from 'react'
import { resolveVisualUIOpacity } from '../styles/element-style'
import type { TemplateCanvas } from '../templates/trees/part'

/**
 * 30 of 120 gives `25%`. `whole` must not be 0, or the result is no valid length.
 */
export function percentOf(length: number, whole: number): string {
  return `${(length / whole) * 100}%`
}

/** Places a template element in percent of its canvas, so that the template stretches over any box. */
export function visualUISmartTemplateElementStyle(
  { rect, style = {} }: VisualUIElement,
  { width, height }: TemplateCanvas,
): CSSProperties {
  // Transforms apply from right to left, so the element is flipped first and then rotated, both
  // about its centre.
  return {
    position: 'absolute',
    left: percentOf(rect.x, width),
    top: percentOf(rect.y, height),
    width: percentOf(rect.w, width),
    height: percentOf(rect.h, height),
    opacity: resolveVisualUIOpacity(style),
    transform: `rotate(${readNumeric(style.rotation) ?? 0}deg) scale(${style.flipX ? -1 : 1}, ${style.flipY ? -1 : 1})`,
    transformOrigin: 'center',
    boxSizing: 'border-box',
  }
}
