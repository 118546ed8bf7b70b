import type { BlockProps } from '@engine/types/chapter'
import { readNumeric } from '../read'

export const DEFAULT_CURTAIN_SIZE = 100

const COMPOSITE_CURTAIN = 'fadeInOut'
const DEFAULT_FADE_MS = 500

/** Milliseconds. */
export interface CurtainEnvelope {
  fadeIn: number
  hold: number
  fadeOut: number
}

/** Whether the block closes, holds and opens again. Every curtain block carries the fade times, so they tell nothing. */
export function isCompositeCurtainProps(props: Readonly<BlockProps>): boolean {
  return props.op === COMPOSITE_CURTAIN || props.effect === COMPOSITE_CURTAIN
}

export function resolveCurtainEnvelope(props: Readonly<BlockProps>): CurtainEnvelope {
  const read = (value: unknown, fallback: number) => Math.max(0, readNumeric(value) ?? fallback)
  return {
    fadeIn: read(props.fadeInDuration, DEFAULT_FADE_MS),
    hold: read(props.holdDuration, 0),
    fadeOut: read(props.fadeOutDuration, DEFAULT_FADE_MS),
  }
}
