/*
 * Three layers that add only a name to the shared render layer, for its logs and context manager.
 */
import { QEVRenderLayer } from './render-layer'

export class UILayer extends QEVRenderLayer {
  protected override readonly layerName = 'UILayer'
}

export class WidgetsLayer extends QEVRenderLayer {
  protected override readonly layerName = 'WidgetsLayer'
}

export class QEVCharacterLayer extends QEVRenderLayer {
  protected override readonly layerName = 'QEVCharacterLayer'
}
