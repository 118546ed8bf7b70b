import { attempt } from '@engine/base/errors'
import { onAbort } from '@engine/base/signals'
import { createTween, TweenEasing, type TweenGroup } from '@engine/base/tweens'

export type Easing = (progress: number) => number

interface ProgressOptions {
  duration: number
  tweenGroup: TweenGroup
  easing?: Easing
  /** Stops the progress where it stands, without a failure. */
  signal?: AbortSignal
}

/** Shows 0 at once and 1 at the end, also when the tween is fast-forwarded. A failing frame ends only this tween. */
export async function tweenProgress(
  { duration, tweenGroup, easing = TweenEasing.Quadratic.InOut, signal }: ProgressOptions,
  show: (progress: number) => void,
): Promise<void> {
  if (signal?.aborted) return
  show(0)
  if (duration <= 0) return show(1)

  const state = { progress: 0 }
  const tween = createTween(state, tweenGroup).to({ progress: 1 }, duration).easing(easing)
  let stopListening = () => {}
  try {
    await new Promise<void>((resolve, reject) => {
      tween.onUpdate(() => attempt(() => show(state.progress), reject))
      tween.onComplete(() => resolve())
      tween.start()
      stopListening = onAbort(signal, () => {
        tween.stop()
        resolve()
      })
    })
  } finally {
    stopListening()
    tweenGroup.remove(tween)
  }
}
