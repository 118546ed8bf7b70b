/*
 * Adds and removes videos on the stage. A replay leaves out a film that would be over by its end,
 * offers the rest to the effect system's seek record, and creates or destroys them directly only
 * when that declines. In live play a one-shot film that the story waits for is also paused and
 * resumed with the menus, for as long as the operation runs.
 */
import { readOneOf } from '@engine/content/read'
import { type MixVideoOptions, VIDEO_LAYERS } from '@engine/types/effects'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { type OPCompletion, OPType } from '@engine/types/operation'
import { ReplayableNode } from '../replayable-node'
import { watchMenus } from '../watch-menus'

export interface AddVideoData extends Omit<MixVideoOptions, 'signal' | 'waitForPresentedFrame'> {
  id: string
  uri: string
}

export class OPAddVideo extends ReplayableNode<AddVideoData> {
  constructor(data: AddVideoData) {
    super(OPType.OP_AddVideo, data)
  }

  run(engine: QEVEngine): OPCompletion {
    const { uri, waitForFinished = false, fadeInDuration = 0 } = this.data
    if (!uri) return
    // With a fade of 0 the spread adds nothing, so the option stays absent instead of being 0.
    return this.create(engine, { waitForFinished, ...(fadeInDuration > 0 && { fadeInDuration }) })
  }

  runImmediately(engine: QEVEngine): OPCompletion {
    const { id, uri } = this.data
    if (!uri) return
    const effects = engine.getSubSystem(QEVEngineSubSystem.EffectSystem)
    // A film that is over by the seek target is only reported as passed over, never created.
    if (!this.stillPlaysAtSeekTarget(engine)) return effects.passOverMixVideo(id)
    if (effects.recordSeekVideoShow(id, uri, this.appearance())) return
    return this.create(engine, { waitForFinished: false })
  }

  /** A save may have been made while a one-shot video ran beside the story, but never while the story waited for it. */
  private stillPlaysAtSeekTarget(engine: QEVEngine): boolean {
    const { loop = true, waitForFinished } = this.data
    if (loop) return true
    const purpose = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).getActiveSeekPurpose()
    // A one-shot film that the story does not wait for is kept when a save is restored, and
    // dropped for any other seek purpose.
    return purpose === 'archive-restore' && !waitForFinished
  }

  private appearance(): MixVideoOptions {
    const { loop = true, muted = true, alpha = 1, mode = 'normal', layer, cameraBound } = this.data
    return {
      loop,
      muted,
      alpha,
      mode,
      layer: readOneOf(layer, VIDEO_LAYERS, 'background'),
      cameraBound: cameraBound === true,
    }
  }

  private async create(engine: QEVEngine, timing: MixVideoOptions): Promise<void> {
    const { id, uri } = this.data
    const signal = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).getRunOverSignal()
    // Timing and signal come last, so they win over the appearance.
    const options = { ...this.appearance(), ...timing, signal }
    const finished = engine.getSubSystem(QEVEngineSubSystem.EffectSystem).createMixVideoEffect(id, uri, options)
    // The menu watch has to start before the wait below, which for such a film lasts until it has
    // ended.
    const letGo = timing.waitForFinished && !options.loop ? holdBehindMenus(engine, id) : undefined
    try {
      await finished
    } finally {
      letGo?.()
    }
  }
}

/** A film that the story waits for stands still while a menu covers it. Returns the end of that. */
function holdBehindMenus(engine: QEVEngine, id: string): () => void {
  const effects = engine.getSubSystem(QEVEngineSubSystem.EffectSystem)
  let isCovered = false
  // True only after a pause of ours took effect, so that closing a menu does not resume a film
  // that something else stopped.
  let isHeld = false
  const hold = () => {
    // Before there is a film to pause this does nothing, and the change of the video element calls
    // it again.
    if (isCovered && effects.pauseMixVideoEffect(id)) isHeld = true
  }
  const letGo = () => {
    if (isHeld) void effects.resumeMixVideoEffect(id)
    isHeld = false
  }
  const removers = [
    // One that begins behind the menu stops at its first picture.
    effects.onActiveVideoElementChanged(hold),
    watchMenus(engine, (isOpen) => {
      isCovered = isOpen
      if (isOpen) hold()
      else letGo()
    }),
  ]
  return () => {
    // The watchers go first, so that none can pause the film again after the final release.
    for (const remove of removers) remove()
    letGo()
  }
}

interface RemoveVideoData {
  /** "all" removes every video. */
  id: string
  fadeOutDuration?: number
}

export class OPRemoveVideo extends ReplayableNode<RemoveVideoData> {
  constructor(data: RemoveVideoData) {
    super(OPType.OP_RemoveVideo, data)
  }

  run(engine: QEVEngine): Promise<void> {
    return this.remove(engine, this.data.fadeOutDuration)
  }

  runImmediately(engine: QEVEngine): OPCompletion {
    if (engine.getSubSystem(QEVEngineSubSystem.EffectSystem).recordSeekVideoDestroy(this.data.id)) return
    return this.remove(engine, 0)
  }

  private remove(engine: QEVEngine, fadeOutMs: number | undefined): Promise<void> {
    const { id } = this.data
    const effects = engine.getSubSystem(QEVEngineSubSystem.EffectSystem)
    return id === 'all' ? effects.destroyAllMixVideoEffects(fadeOutMs) : effects.destroyEffect(id, fadeOutMs)
  }
}
