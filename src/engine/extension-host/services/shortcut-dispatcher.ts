import { isGameCovered } from '@engine/application/input/focus'
import { createLogger } from '@engine/base/log'
import { formatShortcut, isShortcutKey, MOUSE_BUTTON_MAP, parseShortcut, SHORTCUT_MODIFIERS } from './shortcut'

const log = createLogger('[extension-input]')

const ENGINE_MOUSE_INPUT_ROOT_SELECTOR = '[data-qev-engine-cursor-root]'
const MODIFIER_FLAGS = { Ctrl: 'ctrlKey', Shift: 'shiftKey', Alt: 'altKey', Meta: 'metaKey' } as const

type ShortcutHandler = () => unknown

/** Calls extensions' shortcut handlers. It listens in the capture phase, ahead of the engine's own input. */
class ExtensionInputDispatcher {
  /** By canonical text. Each binding is an object of its own, so that an unbinder can tell whether it still holds. */
  private readonly active = new Map<string, { handler: ShortcutHandler }>()
  private installed = false

  install(): void {
    if (this.installed || typeof window === 'undefined') return
    this.installed = true
    window.addEventListener('keydown', (event) => this.handleKey(event), true)
    window.addEventListener('mousedown', (event) => this.handleMouse(event), true)
  }

  bind(canonicalShortcut: string, handler: ShortcutHandler): () => void {
    this.install()
    const binding = { handler }
    this.active.set(canonicalShortcut, binding)
    return () => {
      if (this.active.get(canonicalShortcut) === binding) this.active.delete(canonicalShortcut)
    }
  }

  isEditingTarget(): boolean {
    const focused = document.activeElement
    return focused instanceof HTMLElement && (focused.matches('input, textarea, select') || !!focused.isContentEditable)
  }

  private handleKey(event: KeyboardEvent): void {
    if (!this.isEditingTarget() && !isGameCovered()) this.dispatch(event.code, event)
  }

  private handleMouse(event: MouseEvent): void {
    if (isEngineMouseInputTarget(event.target)) this.dispatch(MOUSE_BUTTON_MAP[event.button], event)
  }

  private dispatch(key: string | undefined, event: KeyboardEvent | MouseEvent): void {
    if (!key || !isShortcutKey(key)) return
    const modifiers = SHORTCUT_MODIFIERS.filter((modifier) => event[MODIFIER_FLAGS[modifier]])
    const binding = this.active.get(formatShortcut({ key, modifiers }))
    if (!binding) return
    event.preventDefault()
    void runHandler(binding.handler)
  }
}

let pageDispatcher: ExtensionInputDispatcher | undefined

/** Keys belong to the page, so bindings outlast the engine that was running when they were made. */
function getExtensionInputDispatcher(): ExtensionInputDispatcher {
  pageDispatcher ??= new ExtensionInputDispatcher()
  return pageDispatcher
}

/** Returns the unbinder. An invalid shortcut is logged and binds nothing. */
export function bindShortcutGlobal(shortcut: string, handler: ShortcutHandler): () => void {
  try {
    return getExtensionInputDispatcher().bind(formatShortcut(parseShortcut(shortcut)), handler)
  } catch (error) {
    log.warn(`非法 shortcut: "${shortcut}"`, error)
    return () => {}
  }
}

function isEngineMouseInputTarget(target: EventTarget | null): boolean {
  return target instanceof Element && target.closest(ENGINE_MOUSE_INPUT_ROOT_SELECTOR) !== null
}

async function runHandler(handler: ShortcutHandler): Promise<void> {
  try {
    await handler()
  } catch (error) {
    log.warn('handler 抛错:', error)
  }
}
