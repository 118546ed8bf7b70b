// Opens and closes the one screen on which all overlays are drawn.
import type { EngineSDKContext } from '@qev-studio/sdk'
import {
  isPersistentImageOverlay,
  normalizeImageOverlayOptions,
  type OverlayOptions,
  type OverlayParams,
} from './options/options'
import { getOverlayStore, type NewOverlay, type OverlayEntry } from './store'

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

export function hideImageOverlay(context: EngineSDKContext): Promise<void> {
  return getOverlayStore(context).inTurn(() => clearLayer(context))
}

/** Called when an overlay's exit motion has ended. */
export function finishOverlay(context: EngineSDKContext, { overlayId, modal }: OverlayEntry): void {
  const store = getOverlayStore(context)
  store.removeOverlay(overlayId)
  closeEmptyLayer(context)
  if (!modal || store.isEmpty) return
  // The others must not hold the story, so they go on in a layer of their own.
  store
    .inTurn(async () => {
      await context.ui.hide(IMAGE_OVERLAY_UI_ID)
      if (!store.isEmpty) await openLayer(context, false)
    })
    .catch((error) => console.warn('[image-overlay] 无法重新打开图片浮层', error))
}

/** Closing a modal layer lets the story go on. */
export function closeEmptyLayer(context: EngineSDKContext): void {
  if (!getOverlayStore(context).isEmpty) return
  context.ui.hide(IMAGE_OVERLAY_UI_ID).catch((error) => console.warn('[image-overlay] 无法关闭图片浮层', error))
}

async function present(context: EngineSDKContext, overlay: NewOverlay): Promise<void> {
  const store = getOverlayStore(context)
  const { modal } = overlay
  const opening = await store.inTurn(async () => {
    // An open layer without overlays is about to close, and a closed one may have left its entries behind.
    if (!modal && !store.isEmpty && isLayerThere(context)) return void store.appendOverlay(overlay)
    await clearLayer(context)
    const { overlayId } = store.appendOverlay(overlay)
    return { overlayId, done: openLayer(context, modal) }
  })
  if (!opening) return
  try {
    await opening.done
  } catch (error) {
    store.removeOverlay(opening.overlayId)
    throw error
  }
}

/** Resolves when the layer is there, or for a modal one when it has closed. */
function openLayer(context: EngineSDKContext, modal: boolean): Promise<void> {
  const layer = {
    size: '(100%, 100%)',
    position: '(0, 0)',
    interactable: true,
    pointerEventsPassthrough: !modal,
    modal,
  }
  return getOverlayStore(context).openLayer(() => context.ui.show(IMAGE_OVERLAY_UI_ID, {}, layer))
}

function isLayerThere(context: EngineSDKContext): boolean {
  return getOverlayStore(context).isLayerRequested || context.ui.isVisible(IMAGE_OVERLAY_UI_ID)
}

async function clearLayer(context: EngineSDKContext): Promise<void> {
  getOverlayStore(context).clearOverlays()
  if (isLayerThere(context)) await context.ui.hide(IMAGE_OVERLAY_UI_ID)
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
