/*
 * Fades the stage through one solid colour. A tinted white sprite of stage size becomes opaque on
 * top of the container during half the duration, the midpoint callback is awaited under that
 * cover, and the other half clears it again. The two exported fades differ only in colour and
 * easing.
 */
import { requestRenderInvalidation } from '@engine/application/render/render-invalidation'
import { raiseToTop } from '@engine/application/render/stage-order'
import { TweenEasing } from '@engine/base/tweens'
import { Sprite, Texture } from 'pixi.js'
import type { TransitionStage } from './request'
import { type Easing, tweenProgress } from './tween-progress'

type Midpoint = (() => Promise<void>) | undefined

export function runFadeToBlack(stage: TransitionStage, onMidpoint: Midpoint): Promise<void> {
  return fadeThrough(0x000000, TweenEasing.Linear.None, stage, onMidpoint)
}

export function runFadeToWhite(stage: TransitionStage, onMidpoint: Midpoint): Promise<void> {
  return fadeThrough(0xffffff, TweenEasing.Quadratic.InOut, stage, onMidpoint)
}

async function fadeThrough(color: number, easing: Easing, stage: TransitionStage, onMidpoint: Midpoint): Promise<void> {
  const { container, tweenGroup } = stage
  if (!container) return onMidpoint?.()
  const { width, height } = stage
  const cover = container.addChild(new Sprite({ texture: Texture.WHITE, tint: color, width, height }))
  const half = { duration: stage.duration / 2, tweenGroup, easing }
  try {
    await tweenProgress(half, (progress) => {
      cover.alpha = progress
    })
    await onMidpoint?.()
    // The callback may have added children above the cover; left there, they would be seen at once
    // instead of fading in.
    raiseToTop(container, cover)
    await tweenProgress(half, (progress) => {
      cover.alpha = 1 - progress
    })
  } finally {
    if (!cover.destroyed) cover.destroy()
    requestRenderInvalidation(container)
  }
}
