import type { GameCursorSize } from '@engine/types/engine-config'
import { PAGE_CAPTURE_OVERLAY_ATTRIBUTE } from '@engine/types/host'
import type { Hotspot } from './css-value'
import { GameCursorNativeOwner } from './native-cursor'
import { acquireDocumentCursorGuard, GAME_CURSOR_HIDDEN_NATIVE_VALUE } from './rules'

const GAME_CURSOR_OVERLAY_ACTIVE_ATTRIBUTE = 'data-game-cursor-overlay-active'
const OVERLAY_STYLE = 'position:fixed;left:0;top:0;z-index:2147483647;pointer-events:none;will-change:transform'

/** The element that stands in for the pointer. `hotspot` is its point that lies under the pointer. */
export interface OverlayImage extends GameCursorSize {
  element: HTMLElement
  hotspot: Hotspot
}

/** Moves the image with the pointer while that is over the game view. Returns the function that takes it off. */
export function mountGameCursorOverlay(gameView: HTMLElement, image: OverlayImage): () => void {
  const overlay = new CursorOverlay(gameView, image)
  return () => overlay.unmount()
}

class CursorOverlay {
  private readonly forcedCursors = new ForcedCursors()
  private readonly nativeOwner = new GameCursorNativeOwner()
  private readonly mounted = new AbortController()
  /** Present while the overlay shows. */
  private releaseGuard: (() => void) | undefined
  private lastTarget: EventTarget | null = null

  constructor(
    private readonly gameView: HTMLElement,
    private readonly image: OverlayImage,
  ) {
    const { element, width, height } = image
    element.style.cssText = `${OVERLAY_STYLE};width:${width}px;height:${height}px`
    element.setAttribute(PAGE_CAPTURE_OVERLAY_ATTRIBUTE, 'true')
    element.setAttribute('aria-hidden', 'true')
    this.setVisible(false)
    document.body.append(element)
    for (const target of [gameView, element]) this.forcedCursors.force(target, GAME_CURSOR_HIDDEN_NATIVE_VALUE)
    this.listen()
  }

  unmount(): void {
    this.mounted.abort()
    this.hide()
    this.nativeOwner.dispose()
    this.forcedCursors.restoreAll()
    this.image.element.remove()
  }

  private listen(): void {
    const { gameView } = this
    const { signal } = this.mounted
    // Capturing, because a control may stop the events of its own drag.
    const options = { signal, capture: true }
    for (const type of ['pointerenter', 'pointerover', 'pointermove'] as const) {
      gameView.addEventListener(type, (event) => this.show(event), type === 'pointerenter' ? { signal } : options)
    }
    gameView.addEventListener('pointerdown', (event) => this.press(event), options)
    for (const type of ['pointerleave', 'pointercancel'] as const) {
      gameView.addEventListener(type, () => this.hide(), { signal })
    }
    gameView.addEventListener('lostpointercapture', (event) => this.endDrag(event), { signal })
    window.addEventListener('blur', () => this.hide(), { signal })
    document.addEventListener('visibilitychange', () => document.hidden && this.hide(), { signal })
  }

  private press(event: PointerEvent): void {
    this.nativeOwner.reacquire()
    this.lastTarget = null
    this.show(event)
  }

  /** A mouse that lets go of a slider still rests on the game, where the system's cursor stays hidden. */
  private endDrag({ pointerType, clientX, clientY }: PointerEvent): void {
    const isOverGame = pointerType === 'mouse' && this.gameView.contains(document.elementFromPoint(clientX, clientY))
    if (!isOverGame) this.hide()
  }

  private show(event: PointerEvent): void {
    if (!this.releaseGuard) {
      this.releaseGuard = acquireDocumentCursorGuard()
      this.nativeOwner.acquire()
      this.gameView.setAttribute(GAME_CURSOR_OVERLAY_ACTIVE_ATTRIBUTE, 'true')
      this.setVisible(true)
    }
    if (event.target !== this.lastTarget) this.forceInheritance(event)
    const { element, hotspot } = this.image
    element.style.transform = `translate3d(${event.clientX - hotspot.x}px, ${event.clientY - hotspot.y}px, 0)`
  }

  /** The style sheet loses against an element's own important cursor, and does not reach into shadow roots. */
  private forceInheritance(event: PointerEvent): void {
    this.lastTarget = event.target
    for (const target of event.composedPath()) {
      if (target === this.gameView) return
      if (target instanceof HTMLElement || target instanceof SVGElement) this.forcedCursors.force(target, 'inherit')
    }
  }

  private hide(): void {
    if (!this.releaseGuard) return
    this.releaseGuard()
    this.releaseGuard = undefined
    this.lastTarget = null
    this.setVisible(false)
    this.gameView.removeAttribute(GAME_CURSOR_OVERLAY_ACTIVE_ATTRIBUTE)
    this.nativeOwner.release()
  }

  private setVisible(isVisible: boolean): void {
    this.image.element.style.visibility = isVisible ? 'visible' : 'hidden'
    this.image.element.setAttribute('data-cursor-active', String(isVisible))
  }
}

/** Inline cursors that were overwritten, with what they were before. */
class ForcedCursors {
  private readonly earlier = new Map<HTMLElement | SVGElement, { value: string; priority: string }>()

  force(element: HTMLElement | SVGElement, cursor: string): void {
    const { style } = element
    const value = style.getPropertyValue('cursor')
    const priority = style.getPropertyPriority('cursor')
    if (value === cursor && priority === 'important') return
    if (!this.earlier.has(element)) {
      // The pointer crosses new glyphs and screens all game long; remembering them would keep them all alive.
      for (const known of this.earlier.keys()) if (!known.isConnected) this.restore(known)
      this.earlier.set(element, { value, priority })
    }
    style.setProperty('cursor', cursor, 'important')
  }

  restoreAll(): void {
    for (const element of this.earlier.keys()) this.restore(element)
  }

  private restore(element: HTMLElement | SVGElement): void {
    const { value = '', priority } = this.earlier.get(element) ?? {}
    element.style.setProperty('cursor', value, priority)
    this.earlier.delete(element)
  }
}
