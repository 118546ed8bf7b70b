import { getOrCreate } from '@engine/base/maps'
import type { Mover } from '@engine/base/mover'
import { clamp, finiteOr } from '@engine/base/numbers'
import { deepEqual } from '@engine/base/records'
import { isExecutableStageAnimationSceneCue } from '@engine/content/stage/clip-event'
import { stageAnimationRequiresSceneSpriteMaterialization } from '@engine/content/stage/clip-playback'
import type { StageAnimationSampleResult } from '@engine/types/animation'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { StageAnimationClip, StageAnimationSceneCue } from '@engine/types/stage-clip'
import { ParticleCues } from './cues/particle-cues'
import { applyStageAnimationSceneCue, sceneRecordOf } from './cues/scene-cue'
import { ClipFrames } from './frames/clip-frames'
import { log } from './log'
import { prepareStageAnimationCharacters } from './prepare-characters'

interface SampleRequest {
  clipId: string
  /** Normalised for playback. */
  clip: StageAnimationClip
  timeMs: number
  isCurrent(): boolean
}

/**
 * Shows clips frozen at one time, for a replay or a host that scrubs. It remembers by clip id what the stage held before
 * the first sample, so that later samples do not start from each other. Samples never shake the camera or play sounds.
 */
export class ClipPreviews {
  private latestRevision = 0
  /** Settles when every sample asked for so far has; null when none is under way. */
  private queue: Promise<void> | null = null
  private readonly initials = new Map<string, ClipFrames>()
  private readonly shownSceneCues = new Map<string, StageAnimationSceneCue>()
  private readonly particles = new Map<string, ParticleCues>()

  constructor(private readonly engine: QEVEngine) {}

  get revision(): number {
    return this.latestRevision
  }

  /** Samples under way stop at their next checkpoint. Returns the promise of that, or null when there are none. */
  invalidate(): Promise<void> | null {
    this.latestRevision++
    return this.queue
  }

  /** Supersedes the samples under way, and runs after them. */
  sample(request: SampleRequest): Promise<StageAnimationSampleResult> {
    const earlier = this.invalidate()
    const { revision } = this
    const isCurrent = () => revision === this.revision && request.isCurrent()
    const run = () => this.runStageAnimationSample({ ...request, isCurrent })
    const result = (earlier ? earlier.then(run) : run()).then((applied) => ({ revision, applied }))
    const leaveQueue = () => {
      if (this.queue === queue) this.queue = null
    }
    const queue = result.then(leaveQueue, leaveQueue)
    this.queue = queue
    return result
  }

  /** The stored initial values of the id, if they hold for this clip. */
  findInitials(clipId: string, clip: StageAnimationClip): ClipFrames | undefined {
    const frames = this.initials.get(clipId)
    return frames?.adopt(clip) ? frames : undefined
  }

  /** Takes the stage back to what it held before the first sample, and returns those initial values. */
  rewind(clipId: string, clip: StageAnimationClip): ClipFrames {
    const frames = this.findInitials(clipId, clip)
    frames?.restore()
    return frames ?? this.recapture(clipId, clip)
  }

  /** Forgets the initial values and scene cues, of every clip when no id is given. The stage stays as it is. */
  forgetInitials(clipId?: string): void {
    for (const records of [this.initials, this.shownSceneCues]) {
      if (clipId === undefined) records.clear()
      else records.delete(clipId)
    }
  }

  /** Removes the previewed particles and forgets the scene cue, of every clip when no id is given. */
  clearCues(clipId?: string): void {
    for (const id of clipId === undefined ? [...this.particles.keys()] : [clipId]) {
      this.particles.get(id)?.clearPreviewed()
      this.particles.delete(id)
      this.shownSceneCues.delete(id)
    }
  }

  /** Returns false when it was superseded on the way; what it has written by then stays. */
  private async runStageAnimationSample(request: SampleRequest): Promise<boolean> {
    const { clipId, clip, isCurrent } = request
    const prepared = prepareStageAnimationCharacters(this.engine, clip, isCurrent)
    if (prepared) await prepared
    if (!isCurrent()) return false

    const frames = this.initialsForSample(clipId, clip)
    const timeMs = clamp(finiteOr(request.timeMs, 0), 0, clip.duration)
    const sceneChange = this.sampleStageAnimationSceneCue(clipId, clip, timeMs, frames.mover)
    if (!isCurrent()) return false
    if (timeMs === clip.duration) frames.passCameraScopes()
    const passedScenes = passedSceneCues(clip, timeMs)
    // Of those that come together, no frame sees any but the last.
    const seenScenes = passedScenes.filter(({ time }, index) => passedScenes[index + 1]?.time !== time)
    frames.passScenes(seenScenes.map(({ sceneId }) => sceneId))
    frames.apply(timeMs)
    if (sceneChange) {
      await sceneChange
      const last = this.shownSceneCues.get(clipId)
      const comesAtEnd = last?.time === clip.duration
      const mayMoveLayers = !comesAtEnd || passedScenes.length > 1
      const needsLayers = mayMoveLayers && stageAnimationRequiresSceneSpriteMaterialization(clip, timeMs)
      if (isCurrent() && needsLayers) await this.flushScenes(clipId)
      if (!isCurrent()) return false
      // Playing is over before the layers of a scene that comes with the last frame are there to be moved. If none of
      // its pictures can be loaded, the scene before it stays, moved.
      if (mayMoveLayers && !(comesAtEnd && this.isOnStage(last))) {
        frames.findSprites()
        frames.apply(timeMs)
      }
    }
    // Playing takes back a shake that outlasts its clip, so the end state must not keep it either.
    if (timeMs === clip.duration) frames.restoreShakes()

    const particles = getOrCreate(this.particles, clipId, () => new ParticleCues(this.engine, clipId))
    await particles.sample(clip, timeMs, isCurrent)
    return isCurrent()
  }

  private initialsForSample(clipId: string, clip: StageAnimationClip): ClipFrames {
    const frames = this.findInitials(clipId, clip)
    if (frames) frames.clearAbsentCameraFields()
    else this.shownSceneCues.delete(clipId)
    return frames ?? this.recapture(clipId, clip)
  }

  private recapture(clipId: string, clip: StageAnimationClip): ClipFrames {
    this.initials.get(clipId)?.restore()
    const frames = new ClipFrames(this.engine, clip)
    this.initials.set(clipId, frames)
    return frames
  }

  /** Returns the scene change, or null when no cue is due or the due one is shown already. */
  private sampleStageAnimationSceneCue(
    clipId: string,
    clip: StageAnimationClip,
    timeMs: number,
    mover: Mover,
  ): Promise<void> | null {
    const passed = passedSceneCues(clip, timeMs)
    const last = passed.at(-1)
    if (!last) {
      this.shownSceneCues.delete(clipId)
      return null
    }
    // Of the cues before it nothing is left to see but the camera reset.
    const due = { ...last, resetCamera: passed.some((cue) => cue.resetCamera) || undefined }
    const shown = this.shownSceneCues.get(clipId)
    if (shown?.id === due.id && deepEqual(sceneRecordOf(shown), sceneRecordOf(due))) return null
    this.shownSceneCues.set(clipId, due)
    const earlier = passed.slice(0, -1).map((cue) => ({ ...cue, resetCamera: undefined }))
    return this.changeScenes([...earlier, due], mover).catch((error: unknown) => {
      this.shownSceneCues.delete(clipId)
      log.warn('预览场景段失败:', error)
    })
  }

  /** Shows the last scene, or as in playing the last one of which a picture can be loaded. */
  private async changeScenes(cues: readonly StageAnimationSceneCue[], mover: Mover): Promise<void> {
    const last = cues.at(-1)
    // As in playing: the layers that the clip shows anew are its own to move.
    mover.take(this.engine.getSubSystem(QEVEngineSubSystem.StageDirector), ['scene'])
    const change = (cue: StageAnimationSceneCue) =>
      applyStageAnimationSceneCue(this.engine, cue, { animated: false, isSubstitute: cue !== last, mover })
    const scenes = this.engine.getSubSystem(QEVEngineSubSystem.SceneSystem)
    if (scenes.isSeekSceneTransactionActive()) {
      // The scenes are only recorded, and the end of the seek chooses among them.
      await Promise.all(cues.map(change))
      return
    }
    for (const cue of [...cues].reverse()) {
      await change(cue)
      if (!cue.sceneId || scenes.getScene(cue.sceneId)) return
    }
  }

  private isOnStage({ sceneId }: StageAnimationSceneCue): boolean {
    return this.engine.getSubSystem(QEVEngineSubSystem.SceneSystem).getScene(sceneId) !== undefined
  }

  /** Inside a seek the scene change was only recorded, and the tracks on its layers need sprites. */
  private async flushScenes(clipId: string): Promise<void> {
    const scenes = this.engine.getSubSystem(QEVEngineSubSystem.SceneSystem)
    if (!scenes.isSeekSceneTransactionActive()) return
    try {
      await scenes.flushPendingSeekScenes({ continueWithMaterializedScenes: true })
    } catch (error) {
      this.shownSceneCues.delete(clipId)
      throw error
    }
  }
}

function passedSceneCues({ events }: StageAnimationClip, timeMs: number): StageAnimationSceneCue[] {
  return events
    .filter((event) => event.type === 'sceneCue')
    .filter((cue) => cue.time <= timeMs && isExecutableStageAnimationSceneCue(cue))
}
