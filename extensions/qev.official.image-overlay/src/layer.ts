// Opens and closes the one screen on which all overlays are drawn.
import type { EngineSDKContext } from '@qev-studio/sdk'
import {
  isPersistentImageOverlay,
  normalizeImageOverlayOptions,
  type OverlayOptions,
  type OverlayParams,
} from './options/options'
import { getOverlayStore, type NewOverlay } from './store'

export const IMAGE_OVERLAY_UI_ID = 'image-overlay'

/** Resolves when the overlay is on screen, or for a modal one when it has gone. */
export async function showImageOverlay(context: EngineSDKContext, params: OverlayParams): Promise<void> {
  const options = normalizeImageOverlayOptions(params)
  if (!options.image) return console.warn('[image-overlay] 「显示图片」没有选择图片，指令已跳过')
  await present(context, ensureClickPath(options))
}

/** For a replay or a skip: only an overlay that would still be there is shown. */
export async function restoreImageOverlay(context: EngineSDKContext, params: OverlayParams): Promise<void> {
  const options = normalizeImageOverlayOptions(params)
  if (!options.image || !isPersistentImageOverlay(options)) return
  await present(context, { ...ensureClickPath(options), delayMs: 0, restored: true })
}

export async function hideImageOverlay(context: EngineSDKContext): Promise<void> {
  getOverlayStore(context).clearOverlays()
  if (context.ui.isVisible(IMAGE_OVERLAY_UI_ID)) await context.ui.hide(IMAGE_OVERLAY_UI_ID)
}

/** Called when an overlay's exit motion has ended. */
export function finishOverlay(context: EngineSDKContext, overlayId: string): void {
  getOverlayStore(context).removeOverlay(overlayId)
  closeEmptyLayer(context)
}

/** Closing a modal layer lets the story go on. */
export function closeEmptyLayer(context: EngineSDKContext): void {
  if (!getOverlayStore(context).isEmpty) return
  context.ui.hide(IMAGE_OVERLAY_UI_ID).catch((error) => console.warn('[image-overlay] 无法关闭图片浮层', error))
}

async function present(context: EngineSDKContext, overlay: NewOverlay): Promise<void> {
  const store = getOverlayStore(context)
  const { modal } = overlay
  const isLayerThere = store.isLayerOpening || context.ui.isVisible(IMAGE_OVERLAY_UI_ID)
  // An open layer without overlays is about to close, and a closed one may have left its entries behind.
  if (!modal && !store.isEmpty && isLayerThere) return void store.appendOverlay(overlay)
  await hideImageOverlay(context)
  const { overlayId } = store.appendOverlay(overlay)
  const layer = { size: '(100%, 100%)', position: '(0, 0)', interactable: true, pointerEventsPassthrough: !modal }
  const show = () => context.ui.show(IMAGE_OVERLAY_UI_ID, {}, { ...layer, modal })
  try {
    // A modal layer is shown until it has closed, and nothing joins it on its way.
    await (modal ? show() : store.openLayer(show))
  } catch (error) {
    store.removeOverlay(overlayId)
    throw error
  }
}

/** With neither a timer nor clicks, a modal overlay would hold the story for good and a gallery would never turn. */
function ensureClickPath(options: OverlayOptions): OverlayOptions {
  const { holdMs, closeOnClick, modal, images } = options
  if (holdMs > 0 || closeOnClick || (!modal && images.length === 1)) return options
  console.warn(
    modal
      ? '[image-overlay] 模态图片的停留时间为 0 时必须保留关闭入口，已自动允许点击画面关闭'
      : '[image-overlay] 图集的停留时间为 0 时必须保留翻页入口，已自动允许点击切换',
  )
  return { ...options, closeOnClick: true }
}
