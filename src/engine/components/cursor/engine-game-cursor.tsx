/*
 * Turns cursor settings into either a style sheet value or an overlay element that follows the
 * pointer. Settings arrive through apply, which starts image loads when needed and presents
 * straight away with whatever is ready; each finished load presents again. The settings and the
 * list of prepared images are shared by these steps and must match index by index. Drawn effects
 * use the overlay everywhere, images only under the desktop shell on macOS.
 */
import { deepEqual } from '@engine/base/records'
import { normalizeGameCursorSettings } from '@engine/content/display/cursor'
import type { QEVEngine } from '@engine/types/engine'
import type { GameCursorSettings } from '@engine/types/engine-config'
import { useEffect, useRef } from 'react'
import {
  formatGameCursorCssImage,
  type GameCursorCssImage,
  parseGameCursorCssImages,
  prepareCssCursorValue,
} from './css-value'
import { createGameCursorCssEffectVisual, findGameCursorCssEffect } from './drawn-effects'
import { isMacDesktopShell } from './native-cursor'
import { mountGameCursorOverlay, type OverlayImage } from './overlay'
import {
  type CursorImageRequest,
  type PreparedCursorImage,
  prepareGameCursorImage,
  scaleGameCursorHotspot,
} from './prepared-image'
import { buildGameCursorCss, buildGameCursorOverlayCss, GAME_CURSOR_HIDDEN_NATIVE_VALUE } from './rules'

/** Gives the game view the cursor that the project or `setCursor` asks for. */
export function EngineGameCursor({ engine }: { engine: QEVEngine }) {
  const styleRef = useRef<HTMLStyleElement>(null)
  useEffect(() => {
    if (!styleRef.current) return undefined
    const cursor = new GameCursor(engine, styleRef.current)
    cursor.apply(normalizeGameCursorSettings(engine.getConfig().cursor))
    const stopListening = engine.on('cursor_changed', (settings) => cursor.apply(settings))
    return () => {
      // Listening stops first, so no change can reach a cursor that has been disposed of.
      stopListening()
      cursor.dispose()
    }
  }, [engine])
  return <style ref={styleRef} data-qev-engine-cursor-style="true" />
}

class GameCursor {
  /**
   * These are the normalized defaults, so a first apply of the same settings without images
   * returns early and leaves the style element empty.
   */
  private settings = normalizeGameCursorSettings({})
  /** One entry for each image of the settings, empty while it loads. A new list outdates the loads of the old one. */
  private prepared: (PreparedCursorImage | undefined)[] = []
  private unmountOverlay: (() => void) | undefined

  constructor(
    private readonly engine: QEVEngine,
    private readonly style: HTMLStyleElement,
  ) {}

  apply(settings: GameCursorSettings): void {
    const wanted = imageRequestsOf(settings)
    const isRepeated = deepEqual(settings, this.settings)
    if (isRepeated && wanted.length === 0) return
    // Setting the very same image cursor again is how an editor asks for its changed file.
    const mustLoad = isRepeated || !deepEqual(wanted, imageRequestsOf(this.settings))
    // Both comparisons above need the old settings, so the assignment has to follow them.
    this.settings = settings
    if (mustLoad) this.load(wanted)
    this.present()
  }

  dispose(): void {
    // A fresh list makes pending loads fail their identity check, so they cannot mount an overlay
    // afterwards.
    this.prepared = []
    this.unmountOverlay?.()
  }

  /**
   * Images load side by side and may finish in any order, each filling its own slot. A failed one
   * leaves its slot undefined and does not hold up the others.
   */
  private load(wanted: readonly CursorImageRequest[]): void {
    const prepared: GameCursor['prepared'] = []
    this.prepared = prepared
    wanted.forEach(async (request, index) => {
      prepared[index] = await prepareGameCursorImage(request, this.engine)
      if (this.prepared === prepared) this.present()
    })
  }

  private present(): void {
    const rootSelector = this.engine.getCursorRootSelector()
    const gameView = document.querySelector<HTMLElement>(rootSelector)
    const overlay = this.overlayImage()
    // The old overlay has to go before the new one is mounted. Both may use the same image
    // element, which a later unmount would remove from the page, and the new overlay would record
    // the old one's forced cursors as the original ones.
    this.unmountOverlay?.()
    this.unmountOverlay = overlay && gameView ? mountGameCursorOverlay(gameView, overlay) : undefined
    this.style.textContent = overlay
      ? buildGameCursorOverlayCss(rootSelector)
      : buildGameCursorCss(rootSelector, this.cursorValue())
  }

  /** What the page has to draw itself, if anything. */
  private overlayImage(): OverlayImage | undefined {
    const { mode, css, cssImageSize } = this.settings
    const effect = mode === 'css' && findGameCursorCssEffect(css)
    if (effect) return createGameCursorCssEffectVisual(effect, css, cssImageSize)
    if (!isMacDesktopShell()) return undefined
    // Images that failed or are still loading are skipped, so a later one can stand in until an
    // earlier one arrives. With none ready, the style sheet shows the fallback.
    const first = this.loadedImages().find((image) => image !== undefined)
    return first && { element: first.imageElement, ...first.outputSize, hotspot: first.hotspot }
  }

  private cursorValue(): string {
    const { mode, css, fallback } = this.settings
    // An image the page could not redraw has no cursorUrl and counts as missing here, though the
    // overlay can still show it.
    const ready = this.loadedImages().map((image) =>
      image?.cursorUrl ? { url: image.cursorUrl, hotspot: image.hotspot } : undefined,
    )
    switch (mode) {
      case 'system':
        return ''
      case 'hidden':
        return GAME_CURSOR_HIDDEN_NATIVE_VALUE
      case 'css':
        return prepareCssCursorValue(css, ready, fallback)
      case 'custom':
        return ready[0] ? `${formatGameCursorCssImage(ready[0])}, ${fallback}` : fallback
    }
  }

  /**
   * Hotspots come from the current settings and are scaled on each call, so a new hotspot takes
   * effect without a load.
   */
  private loadedImages() {
    return authoredImagesOf(this.settings).map(({ hotspot }, index) => {
      const image = this.prepared[index]
      return image && { ...image, hotspot: scaleGameCursorHotspot(hotspot, image) }
    })
  }
}

function authoredImagesOf({ mode, css, image, hotspot }: GameCursorSettings): GameCursorCssImage[] {
  if (mode === 'css') return parseGameCursorCssImages(css)
  return mode === 'custom' && image ? [{ url: image, hotspot }] : []
}

/**
 * The hotspot is left out on purpose of comparison in apply: a new path, size or mode of use means
 * a new load, a new hotspot does not.
 */
function imageRequestsOf(settings: GameCursorSettings): CursorImageRequest[] {
  const isInCss = settings.mode === 'css'
  const outputSize = isInCss ? settings.cssImageSize : settings.imageSize
  return authoredImagesOf(settings).map(({ url }) => ({ path: url, isInCss, outputSize }))
}
