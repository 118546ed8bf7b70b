import { attachFilter, detachFilter } from '@engine/application/render/filter-list'
import { childIndex } from '@engine/application/render/stage-order'
import { finiteOr } from '@engine/base/numbers'
import { TweenEasing } from '@engine/base/tweens'
import { AlphaFilter } from 'pixi.js'
import type { TransitionSprite, TransitionStage } from './request'
import { childrenAmong, disband, gather, insertChild } from './sprite-group'
import { tweenProgress } from './tween-progress'

/**
 * Fades the sprites out as one picture: faded one by one, far layers would show through near ones. Afterwards they
 * stand where they stood, unchanged, for the caller to remove. The signal ends the fade early.
 */
export async function fadeOutSceneSpriteGroup(
  { container, duration, tweenGroup }: TransitionStage,
  sprites: readonly TransitionSprite[],
  signal?: AbortSignal,
): Promise<void> {
  if (!container) return
  const places = childrenAmong(container, sprites)
    .map((object) => ({ object, index: childIndex(container, object) }))
    .sort((a, b) => a.index - b.index)
  const [lowest] = places
  if (!lowest) return

  const filter = new AlphaFilter({ alpha: 1, resolution: 'inherit' })
  const group = gather(places.map(({ object }) => object))
  try {
    attachFilter(group, filter)
    insertChild(container, group, lowest.index)
    const timing = { duration: finiteOr(duration, 0), tweenGroup, easing: TweenEasing.Linear.None, signal }
    await tweenProgress(timing, (progress) => {
      filter.alpha = 1 - progress
    })
  } finally {
    const remaining = places.filter(({ object }) => object.parent === group)
    for (const { object } of remaining) object.removeFromParent()
    detachFilter(group, filter)
    filter.destroy()
    disband(group)
    for (const { object, index } of remaining) insertChild(container, object, index)
  }
}
