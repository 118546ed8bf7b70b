import { QEVEngineSystem } from '@engine/application/engine-system'
import { CurtainMode, type CurtainOptions, type CurtainSystemApi } from '@engine/types/effects'
import { QEVRenderLayers } from '@engine/types/engine'

const DEFAULT_UNCOVER_MS = 2000

/** Fills in what a caller leaves out; the Curtain layer does the work. */
export class QEVCurtainSystem extends QEVEngineSystem implements CurtainSystemApi {
  start({ color, duration, mode, curtain_size }: CurtainOptions): Promise<void> {
    const { layer } = this
    return layer.startCurtain(color ?? layer.getCurtainColor(), duration, mode ?? CurtainMode.FullScreen, curtain_size)
  }

  close({ duration, mode }: Pick<CurtainOptions, 'duration' | 'mode'>): Promise<void> {
    return this.layer.closeCurtain(duration ?? DEFAULT_UNCOVER_MS, mode ?? CurtainMode.FullScreen)
  }

  private get layer() {
    return this.application.getRenderLayer(QEVRenderLayers.Curtain)
  }
}
