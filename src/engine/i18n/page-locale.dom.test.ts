/*
 * Runs `PageLocale` against a real document element and storage, with a fake bridge that records
 * its calls. The order of the recorded events is what the last test checks.
 */
import { afterEach, expect, onTestFinished, test } from 'vitest'
import { PageLocale, STUDIO_LOCALE_STORAGE_KEY } from './page-locale'

const root = document.documentElement

// The tests share one document and one storage, so both are cleared.
afterEach(() => {
  localStorage.removeItem(STUDIO_LOCALE_STORAGE_KEY)
  for (const name of ['lang', 'dir', 'data-studio-locale']) root.removeAttribute(name)
})

/**
 * The locale is saved first because `PageLocale` reads storage just once, at its first `get` or
 * `start`.
 */
function openPage(saved: string) {
  localStorage.setItem(STUDIO_LOCALE_STORAGE_KEY, saved)
  const happened: string[] = []
  const locale = new PageLocale(() => {
    happened.push('install')
    return { refresh: () => happened.push('refresh'), dispose: () => happened.push('dispose') }
  })
  locale.subscribe(() => happened.push(locale.get()))
  onTestFinished(() => locale.stop())
  return { locale, happened }
}

/**
 * Browsers send `storage` events to the other pages, not to the writer, so the event is dispatched
 * by hand.
 */
function saveElsewhere(newValue: string | null, key: string | null = STUDIO_LOCALE_STORAGE_KEY) {
  window.dispatchEvent(new StorageEvent('storage', { key, newValue }))
}

test.each([
  ['ar-SA', 'ar-SA', 'rtl'],
  ['fr-FR', 'fr-FR', 'ltr'],
  ['EN-US', 'zh-CN', 'ltr'],
])('the saved locale %s is announced as %s', (saved, code, direction) => {
  expect(openPage(saved).locale.get()).toBe(code)
  expect([root.lang, root.dir, root.dataset.studioLocale]).toEqual([code, direction, code])
})

// Neither the repeated `fr-FR` nor the event with a null key leaves a trace. A removed value means
// the default, `zh-CN`.
test('the page follows what another page saves, until it is stopped', () => {
  const { locale, happened } = openPage('en-US')
  locale.get()
  locale.start()
  saveElsewhere('fr-FR')
  saveElsewhere('fr-FR')
  saveElsewhere(null, null)
  saveElsewhere(null)
  locale.stop()
  saveElsewhere('ja-JP')
  expect(locale.get()).toBe('zh-CN')
  expect(happened).toEqual(['install', 'refresh', 'fr-FR', 'refresh', 'zh-CN', 'dispose'])
})
