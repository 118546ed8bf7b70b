import { deepEqual } from '@engine/base/records'
import type { OPRealCameraData, RealCameraConfigInput, RealCameraShotRequest } from '@engine/types/camera'
import type { RealCameraRule } from '@engine/types/speaking-rule'
import { presentMembers, unlessEmpty } from '../../members'
import { normalizeRealCameraShot } from '../../stage/real-camera-shot'
import { applyStagingCamera } from '../real-camera-rule'
import { isRealCameraEnabled } from '../speaking-rule'
import { clampDepth, stagingFarthestCastDepth, stagingSlotForCharacter } from '../staging'
import type { SpeakingStage } from './speaking-stage'

/** Sets the real camera up when its settings change, and gives it a shot for every line. */
export class LineRealCamera {
  private emitted: RealCameraConfigInput | undefined

  constructor(private readonly stage: SpeakingStage) {}

  /** Returns undefined when the camera is off and has been told so. Narration has an empty speaker id. */
  forLine(speakerId: string): OPRealCameraData | undefined {
    const { rule, hasInstalledRule, staging } = this.stage
    if (!hasInstalledRule) return undefined
    const camera = isRealCameraEnabled(rule) ? applyStagingCamera(rule.focusMotion.real, staging?.scheme) : undefined
    const config = this.configuration(camera)

    const data: OPRealCameraData = {}
    if (!deepEqual(config, this.emitted)) data.configure = camera ? { ...config, depths: this.depths() } : config
    this.emitted = config
    if (camera) data.shot = this.shot(camera, speakerId)
    return unlessEmpty(data)
  }

  /** Makes the next line send the whole configuration again. */
  invalidate(): void {
    this.emitted = undefined
  }

  private configuration(camera: RealCameraRule | undefined): RealCameraConfigInput {
    if (!camera) return { enabled: false }
    const { staging } = this.stage
    return presentMembers({
      enabled: true,
      backgroundDepth: camera.backgroundDepth,
      stageDepth: stagingFarthestCastDepth(staging?.scheme, staging?.cast),
      motion: { ...camera.motion },
    })
  }

  private depths(): Record<string, number> {
    return Object.fromEntries(this.stage.visibleIds.map((id) => [id, clampDepth(this.stage.cameraDepthOf(id))]))
  }

  private shot(camera: RealCameraRule, speakerId: string): RealCameraShotRequest {
    const { visibleIds, staging } = this.stage
    const holds = !camera.autoFollow || (speakerId ? !visibleIds.includes(speakerId) : camera.narration === 'keep')
    if (holds) return { source: 'auto', keep: true }
    if (!speakerId) return { source: 'auto' }

    const staged = stagingSlotForCharacter(staging?.scheme, staging?.cast, speakerId)?.shot
    const framing = staged ? normalizeRealCameraShot({ ...staged, framingMode: 'screen' }) : camera.shot
    return { source: 'auto', shot: { subjectId: speakerId, ...framing } }
  }
}
