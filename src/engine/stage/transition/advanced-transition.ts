/*
 * Runs one scene transition from request to cleanup. A fade to white is handed to the colour fade;
 * the other modes gather the incoming sprites into one group above the outgoing ones, let the
 * mode's reveal build its mask or filter, and tween it. Cleanup is nested and also runs when the
 * tween throws: mask and filter come off the group and are destroyed first, then the group is
 * disbanded.
 */
import { attachFilter, detachFilter } from '@engine/application/render/filter-list'
import { childIndex, placeNextTo } from '@engine/application/render/stage-order'
import { isUsableTexture } from '@engine/application/render/usable-texture'
import { finiteOr, positiveOr } from '@engine/base/numbers'
import { DEFAULT_SCENE_TRANSITION_DURATION } from '@engine/content/stage/scene-cue'
import type { Container } from 'pixi.js'
import { runFadeToWhite } from './color-fade'
import { normalizeSceneTransitionOptions } from './options'
import type { SceneTransitionRequest } from './request'
import { REVEALS, type Reveal, type RevealMode } from './reveals'
import { childrenAmong, disband, gather, insertChild } from './sprite-group'
import { tweenProgress } from './tween-progress'

/** Plays one mode to its end, in any container. The old sprites are left for the caller to remove. */
export async function runAdvancedSceneTransition(request: SceneTransitionRequest): Promise<void> {
  const { container, mode } = request
  // With no container nothing can be drawn, yet the midpoint callback still runs, whatever the
  // mode, so the work that hangs on it is done.
  if (!container) return request.onMidpoint?.()
  const timed = { ...request, duration: Math.max(0, finiteOr(request.duration, DEFAULT_SCENE_TRANSITION_DURATION)) }
  if (mode === 'fade-to-white') await runFadeToWhite(timed, request.onMidpoint)
  else await runRevealTransition(mode, container, timed)
}

async function runRevealTransition(
  mode: RevealMode,
  container: Container,
  request: SceneTransitionRequest,
): Promise<void> {
  const group = groupAboveOldScene(container, request)
  if (!group) return
  try {
    const reveal = REVEALS[mode]({
      container,
      group,
      width: request.width,
      height: request.height,
      options: normalizeSceneTransitionOptions(mode, request.options),
      ruleTexture: isUsableTexture(request.ruleTexture) ? request.ruleTexture : undefined,
    })
    await play(reveal, group, request)
  } finally {
    disband(group)
  }
}

function groupAboveOldScene(container: Container, request: SceneTransitionRequest): Container | undefined {
  const indicesOf = (objects: Container[]) => objects.map((object) => childIndex(container, object))
  const incoming = childrenAmong(container, request.newSprites)
  if (incoming.length === 0) return undefined
  // Must be read before gathering, which moves these sprites out of the container.
  const ownPlace = Math.min(...indicesOf(incoming))
  const group = gather(incoming)
  // Read only after gathering, because taking the incoming sprites out shifts the others. With one
  // incoming sprite at 0 and outgoing ones at 1 and 2, the latter now stand at 0 and 1, so the
  // group goes in at 2.
  const outgoing = indicesOf(childrenAmong(container, request.oldSprites))
  insertChild(container, group, outgoing.length > 0 ? Math.max(...outgoing) + 1 : ownPlace)
  return group
}

async function play(reveal: Reveal, group: Container, request: SceneTransitionRequest): Promise<void> {
  const { mask, filter, easing } = reveal
  try {
    if (mask) {
      placeNextTo(mask, group, 'after')
      group.mask = mask
    }
    if (filter) {
      filter.resolution = positiveOr(request.renderResolution, 1)
      attachFilter(group, filter)
    }
    await tweenProgress({ duration: request.duration, tweenGroup: request.tweenGroup, easing }, (progress) => {
      // The stage may be torn down while the tween runs, and a destroyed group must not be written
      // to.
      if (!group.destroyed) reveal.show(progress)
    })
  } finally {
    if (!group.destroyed) group.mask = null
    if (filter) detachFilter(group, filter)
    mask?.destroy()
    filter?.destroy()
  }
}
