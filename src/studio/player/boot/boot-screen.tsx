/*
 * Draws the page for a failed start: a message, the error and a retry button that calls `onRetry`.
 * Its texts appear untranslated at first and are drawn again once the dictionary for the saved
 * locale has loaded.
 */
import { DEFAULT_STUDIO_LOCALE } from '@engine/i18n/languages'
import { readSavedLocale } from '@engine/i18n/page-locale'
import { useEffect, useState } from 'react'
import styles from './boot-screen.module.css'

interface BootScreenProps {
  message: string
  error: string
  onRetry: () => void
}

export function BootScreen({ message, error, onRetry }: BootScreenProps) {
  const translate = useTranslator()
  return (
    <main className={styles.screen}>
      <svg className={styles.mark} viewBox="0 0 48 48" aria-hidden="true">
        <circle cx="24" cy="24" r="22" />
        <path d="M24 14v13m0 7v.01" />
      </svg>
      <h1 className={styles.message}>{translate(message)}</h1>
      <p className={styles.error} role="alert">
        {translate(error)}
      </p>
      <button className={styles.retry} type="button" onClick={onRetry}>
        {translate('重试')}
      </button>
    </main>
  )
}

/** Returns each text as it is until the dictionaries are there, and for good when they are lost with the rest. */
function useTranslator(): (text: string) => string {
  // React calls the outer function once to get the initial state, which is the inner function.
  const [translate, setTranslate] = useState(() => (text: string) => text)
  useEffect(() => {
    const locale = readSavedLocale()
    if (locale === DEFAULT_STUDIO_LOCALE) return
    // Loaded on demand, so the page can be drawn without the dictionaries. A failed import is
    // swallowed and leaves the texts as they are. The setter gets a function that returns the
    // translator, because React would call a bare one as a state updater.
    import('@engine/i18n/studio-text').then(
      ({ translateStudioText }) => setTranslate(() => (text: string) => translateStudioText(text, locale)),
      () => {},
    )
  }, [])
  return translate
}
