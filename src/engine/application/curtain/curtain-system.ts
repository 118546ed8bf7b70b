/*
 * Turns curtain requests into calls on the Curtain render layer, replacing omitted options with
 * defaults on the way. It holds no state of its own.
 */
import { DEFAULT_CURTAIN_SIZE } from '@engine/content/stage/curtain'
import { CurtainMode, type CurtainOptions, type CurtainSystemApi } from '@engine/types/effects'
import { QEVRenderLayers } from '@engine/types/engine'
import { QEVEngineSystem } from '../engine-system'

const DEFAULT_UNCOVER_MS = 2000

/** Fills in what a caller leaves out; the Curtain layer does the work. */
export class QEVCurtainSystem extends QEVEngineSystem implements CurtainSystemApi {
  /**
   * An omitted colour keeps the one the layer has now. An omitted duration is passed on as
   * undefined, unlike in close.
   */
  start({ color, duration, mode, curtain_size }: CurtainOptions): Promise<void> {
    const { layer } = this
    return layer.coverStage({
      color: color ?? layer.getCurtainColor(),
      duration,
      mode: mode ?? CurtainMode.FullScreen,
      size: curtain_size ?? DEFAULT_CURTAIN_SIZE,
    })
  }

  /**
   * Only null and undefined get the default, so a duration of 0 stays 0.
   */
  close({ duration, mode }: Pick<CurtainOptions, 'duration' | 'mode'>): Promise<void> {
    return this.layer.uncoverStage(duration ?? DEFAULT_UNCOVER_MS, mode ?? CurtainMode.FullScreen)
  }

  private get layer() {
    return this.application.getRenderLayer(QEVRenderLayers.Curtain)
  }
}
