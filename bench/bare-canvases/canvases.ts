/*
 * Stacks four transparent 1920 by 1080 renderers, each on its own canvas, in one element that
 * joins the document last.
 */
import { createSyncRenderer } from '@engine/application/render/sync-renderer'

const LAYERS = 4

const view = Object.assign(document.createElement('div'), { id: 'game-view' })
for (let layer = 0; layer < LAYERS; layer++) {
  const canvas = document.createElement('canvas')
  // The sample's settings.
  createSyncRenderer({ canvas, width: 1920, height: 1080, resolution: 1, backgroundAlpha: 0, antialias: false })
  view.append(canvas)
}
document.body.append(view)
