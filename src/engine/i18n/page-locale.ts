import { Listeners } from '@engine/base/listeners'
import { DEFAULT_STUDIO_LOCALE, getLocaleTextDirection, isStudioLocale, type StudioLocale } from './languages'

/** Written by the authoring studio; the player only reads and follows it. */
export const STUDIO_LOCALE_STORAGE_KEY = 'studio-ui-locale'

/** Translates the Chinese text of a live page. */
export interface StudioI18nDomBridge {
  refresh(): void
  dispose(): void
}

export function readSavedLocale(): StudioLocale {
  try {
    return supportedOrDefault(localStorage.getItem(STUDIO_LOCALE_STORAGE_KEY))
  } catch {
    // The page has no storage, or is refused it.
    return DEFAULT_STUDIO_LOCALE
  }
}

function applyLocaleToDocument(locale: string): void {
  if (typeof document === 'undefined') return
  const root = document.documentElement
  const attributes = { lang: locale, dir: getLocaleTextDirection(locale), 'data-studio-locale': locale }
  for (const [name, value] of Object.entries(attributes)) {
    if (root.getAttribute(name) !== value) root.setAttribute(name, value)
  }
}

/** The interface locale of a page: read once from storage, then following what other pages of the origin save. */
export class PageLocale {
  private current: StudioLocale | undefined
  private bridge: StudioI18nDomBridge | undefined
  private isRunning = false
  private readonly listeners = new Listeners('[PageLocale] listener error:')

  constructor(private readonly installBridge?: (root: Document) => StudioI18nDomBridge) {}

  /** The first call starts following; after a `stop` the locale just stays as it was. */
  get(): StudioLocale {
    return this.current ?? this.start()
  }

  start(): StudioLocale {
    this.current ??= readSavedLocale()
    applyLocaleToDocument(this.current)
    if (!this.isRunning && typeof window !== 'undefined') {
      this.isRunning = true
      window.addEventListener('storage', this.handleStorage)
      this.bridge = this.installBridge?.(document)
    }
    return this.current
  }

  stop(): void {
    if (!this.isRunning) return
    this.isRunning = false
    window.removeEventListener('storage', this.handleStorage)
    this.bridge?.dispose()
    this.bridge = undefined
  }

  /** A listener runs when the page already shows the new locale. */
  subscribe(listener: () => void): () => void {
    return this.listeners.add(listener)
  }

  private readonly handleStorage = (event: StorageEvent): void => {
    if (event.key === STUDIO_LOCALE_STORAGE_KEY) this.applyExternalLocale(supportedOrDefault(event.newValue))
  }

  private applyExternalLocale(locale: StudioLocale): void {
    const hasChanged = locale !== this.current
    this.current = locale
    applyLocaleToDocument(locale)
    if (!hasChanged) return
    this.bridge?.refresh()
    this.listeners.notify()
  }
}

function supportedOrDefault(value: unknown): StudioLocale {
  return isStudioLocale(value) ? value : DEFAULT_STUDIO_LOCALE
}
