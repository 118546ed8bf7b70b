// Short notices over the game. They are plain page elements, so showing one draws no view again.
import { GAME_VIEW_ID } from '@engine/types/engine'
import { PAGE_CAPTURE_OVERLAY_ATTRIBUTE } from '@engine/types/host'
import './toast.css'

export const TOAST_CONTAINER_ID = 'qev-default-shell-toast-container'
const TOAST_DEFAULT_DURATION_MS = 2400
const TOAST_FADE_MS = 220

type ToastType = 'info' | 'success' | 'warn' | 'error'

const TOAST_GLYPHS: Record<ToastType, string> = { info: '·', success: '✓', warn: '!', error: '×' }

interface ToastOptions {
  type?: ToastType
  /** Until the toast starts to fade. */
  durationMs?: number
}

export function showToast(
  message: string,
  { type = 'info', durationMs = TOAST_DEFAULT_DURATION_MS }: ToastOptions = {},
): void {
  const column = ensureToastContainer()
  if (!column) return
  const toast = createToast(message, type)
  column.append(toast)
  // Without a layout in between, the browser never sees the hidden state and plays no transition.
  toast.getBoundingClientRect()
  toast.toggleAttribute('data-shown', true)

  const stopFollowing = followGameView(column)
  const remove = () => {
    stopFollowing()
    toast.remove()
    if (!column.hasChildNodes()) column.remove()
  }
  setTimeout(() => toast.toggleAttribute('data-shown', false), durationMs)
  setTimeout(remove, durationMs + TOAST_FADE_MS)
}

function createToast(message: string, type: ToastType): HTMLElement {
  const glyph = document.createElement('span')
  glyph.className = 'qev-toast-glyph'
  glyph.setAttribute('aria-hidden', 'true')
  glyph.textContent = TOAST_GLYPHS[type]
  const toast = document.createElement('div')
  toast.className = 'qev-toast'
  toast.dataset.type = type
  toast.style.transitionDuration = `${TOAST_FADE_MS}ms`
  toast.append(glyph, message)
  return toast
}

/** The column exists only while it holds a toast. */
function ensureToastContainer(): HTMLElement | undefined {
  if (typeof document === 'undefined') return undefined
  const column = document.getElementById(TOAST_CONTAINER_ID) ?? createToastContainer()
  placeToastContainer(column)
  return column
}

function createToastContainer(): HTMLElement {
  const column = document.createElement('div')
  column.id = TOAST_CONTAINER_ID
  column.className = 'qev-toasts'
  column.setAttribute('role', 'status')
  // The notice of one save would otherwise stand across the picture of the next.
  column.setAttribute(PAGE_CAPTURE_OVERLAY_ATTRIBUTE, '')
  document.body.append(column)
  return column
}

/** Keeps the column over the game view while sizes change. Returns how to stop. */
function followGameView(column: HTMLElement): () => void {
  const gameView = document.getElementById(GAME_VIEW_ID)
  if (!gameView || typeof ResizeObserver === 'undefined') return () => {}
  const observer = new ResizeObserver(() => placeToastContainer(column))
  observer.observe(gameView)
  // A game view that is fitted to the window by a transform keeps its own size.
  observer.observe(document.documentElement)
  return () => observer.disconnect()
}

/** Lays the column over the part of the game view that is in the window. Without a game view it fills the window. */
function placeToastContainer(column: HTMLElement): void {
  const rect = document.getElementById(GAME_VIEW_ID)?.getBoundingClientRect()
  if (!rect) return
  const margins = [rect.top, innerWidth - rect.right, innerHeight - rect.bottom, rect.left]
  column.style.inset = margins.map((margin) => `${Math.max(0, margin)}px`).join(' ')
}
