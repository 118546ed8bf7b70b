import { isFilledText } from '@engine/content/members'
import { portraitTexturePaths } from '@engine/content/portrait/texture-paths'
import { DEFAULT_CAMERA, isObjectCameraProperty } from '@engine/content/stage/camera'
import {
  normalizeStageAnimationClipForPlayback,
  stageAnimationRequiresSceneSpriteMaterialization,
} from '@engine/content/stage/clip-playback'
import { stageAnimationTrackTargets } from '@engine/content/stage/clip-track'
import type { CameraPatch } from '@engine/types/camera'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { QEVSoundType } from '@engine/types/kinds'
import { OPType } from '@engine/types/operation'
import type {
  StageAnimationClip,
  StageAnimationEvent,
  StageAnimationPlayData,
  StageAnimationTarget,
} from '@engine/types/stage-clip'
import { StageNode } from '../stage-node'

/** Plays a clip; a replay puts the stage in the clip's end state. */
export class OPStageAnimation extends StageNode<StageAnimationPlayData> {
  constructor(data: StageAnimationPlayData) {
    super(OPType.OP_StageAnimation, data)
  }

  private get playbackClip(): StageAnimationClip {
    return normalizeStageAnimationClipForPlayback(this.data.clip)
  }

  protected async play(engine: QEVEngine): Promise<void> {
    const { loop, waitForComplete } = this.data
    const animations = engine.getSubSystem(QEVEngineSubSystem.AnimationSystem)
    const playing = this.tolerate(() => animations.playStageAnimation(this.data))
    if (waitForComplete !== false && loop !== Infinity) await playing
  }

  protected async replay(engine: QEVEngine): Promise<void> {
    const { id, clip } = this.data
    const animations = engine.getSubSystem(QEVEngineSubSystem.AnimationSystem)
    // Samples remember by id where they began; a second run of this node has to start from the stage as it is now.
    animations.resetStageAnimationPreview(id)
    this.passOverSounds(engine)
    await animations.sampleStageAnimation(id, clip, this.playbackClip.duration, { isPartOfStory: true })
  }

  /** Unheard, a cue still ends what the story plays under its id: in play it takes that sound's place, and then stops. */
  private passOverSounds(engine: QEVEngine): void {
    const sound = engine.getSubSystem(QEVEngineSubSystem.SoundSystem)
    for (const event of this.playbackClip.events) {
      if (event.type !== 'audioCue' || !event.soundId) continue
      const type = QEVSoundType[event.soundType]
      if (!sound.recordSeekSoundStop(type, event.soundId)) sound.stop(type, event.soundId)
    }
  }

  override requiresSceneMaterialization(): boolean {
    const clip = this.playbackClip
    return stageAnimationRequiresSceneSpriteMaterialization(clip, clip.duration)
  }

  override requiresCharacterMaterialization(): boolean {
    return this.playbackClip.tracks.some(
      ({ keyframes, property, target }) =>
        keyframes.length > 0 && !isObjectCameraProperty(property) && target.kind === 'character',
    )
  }

  /** One record: each track at its keyframe farthest from rest, with the choices that the events make. */
  override getCameraValues(): CameraPatch[] {
    const { tracks, events } = this.playbackClip
    const values: CameraPatch = {}
    for (const event of events) {
      if (event.type === 'cameraPatch' || event.type === 'objectCameraPatch') Object.assign(values, event.patch)
    }
    for (const { property, keyframes } of tracks) {
      if (!isObjectCameraProperty(property)) continue
      const rest = DEFAULT_CAMERA[property] ?? 0
      values[property] = keyframes.reduce(
        (farthest, { value }) => (Math.abs(value - rest) > Math.abs(farthest - rest) ? value : farthest),
        rest,
      )
    }
    return [values]
  }

  override getPreloadURIs(): string[] {
    const { tracks, events } = this.playbackClip
    const portraits = tracks.flatMap((track) => stageAnimationTrackTargets(track).flatMap(picturesOfTarget))
    return [...new Set([...portraits, ...events.flatMap(picturesOfEvent)].filter(isFilledText))]
  }
}

function picturesOfTarget(target: StageAnimationTarget): string[] {
  if (target.kind !== 'character' || !(target.assetPath || target.differential)) return []
  const { assetPath = '', sequence, differential } = target
  return portraitTexturePaths({ uri: assetPath, sequence, differential })
}

function picturesOfEvent(event: StageAnimationEvent): (string | undefined)[] {
  if (event.type === 'particleCue') return [event.textureUri]
  if (event.type !== 'sceneCue') return []
  const { layers = [], lighting, transitionMode, transitionOptions } = event
  return [
    ...layers.map(({ uri }) => uri),
    ...(lighting?.enabled ? layers.flatMap((layer) => [layer.normal_uri, layer.depth_uri]) : []),
    transitionMode === 'rule' ? transitionOptions?.rule_uri : undefined,
  ]
}
