import { mount } from '@engine/testing/rigs/mount'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { Fragment, type ReactNode, useRef } from 'react'
import { expect, onTestFinished, test, vi } from 'vitest'
import { collectVisualUIAssets } from './declared-assets'
import { injectRuntimeFontsCss, reloadRuntimeFontsCss } from './font-sheet'
import { collectMountedVisualUIFonts, collectMountedVisualUIImages } from './mounted-assets'
import { useVisualUIAssetReadiness } from './use-visual-ui-asset-readiness'

const BROKEN = 'data:image/png,broken'
const SERVICES = { resolveAssetUrl: (reference: string) => reference }
const NO_ELEMENTS: VisualUIElement[] = []

/** Never loaded before. */
const newPicture = () =>
  URL.createObjectURL(
    new Blob(['<svg xmlns="http://www.w3.org/2000/svg" width="5" height="5"/>'], { type: 'image/svg+xml' }),
  )
const declare = (...records: Record<string, unknown>[]): VisualUIElement[] =>
  records.map((props) => ({ id: 'a', type: 'text', rect: { x: 0, y: 0, w: 1, h: 1 }, props }))
const nextFrame = () => new Promise(requestAnimationFrame)
const silenceWarnings = () => vi.spyOn(console, 'warn').mockImplementation(() => {})

interface ScreenProps {
  elements?: VisualUIElement[]
  enabled?: boolean
  readinessKey?: string
  isPartOfGame?: boolean
  children?: ReactNode
}

function Screen({ elements = NO_ELEMENTS, enabled, readinessKey, isPartOfGame, children }: ScreenProps) {
  const root = useRef<HTMLElement>(null)
  const { status, retry, retries } = useVisualUIAssetReadiness(
    { elements },
    SERVICES,
    root,
    enabled,
    readinessKey,
    isPartOfGame,
  )
  return (
    <>
      <button type="button" title={status} onClick={retry} />
      <main ref={root}>
        <Fragment key={retries}>{children}</Fragment>
      </main>
    </>
  )
}

function mountScreen(screen: ReactNode) {
  const page = mount(screen)
  const status = () => page.find('button').title
  return { ...page, status, reaches: (expected: string) => expect.poll(status).toBe(expected) }
}

test('a document declares its image fields, embedded pictures and fonts', () => {
  const elements = declare(
    { imageOn: ' on.png ', slides: [{ asset: 'slide.png' }], backgroundImage: 'on.png', text: 'ba' },
    { backgroundImageFit: 'cover', imageField: 'icon', previewPortraitAsset: 'face.png', name: 'x' },
    { image: '{{face}}.png', soundAsset: 'click.OGG?v=1', customCss: 'a: url("data:image/png,a") url(#b) url(c.png)' },
    { fontFamily: ' Serif ', italic: true, fontWeight: 700, fontSize: '20', label: 'a c' },
    { fontFamily: 'Sans', fontSize: 0 },
  )
  expect(collectVisualUIAssets({ elements })).toEqual({
    images: ['data:image/png,a', 'on.png', 'slide.png'],
    fonts: ['400 16px Sans', 'italic 700 20px Serif'].map((css) => ({ css, text: '0123456789abc' })),
  })
})

test('markup needs its pictures and the fonts of its innermost texts, apart from the error layer', () => {
  const { host } = mount(
    <div style={{ fontFamily: 'monospace', backgroundImage: 'url("data:,a;b")' }}>
      <style>{'a { mask: url(data:,sheet) }'}</style>
      <p style={{ fontFamily: 'serif', fontSize: 10 }}>ba</p>
      <input style={{ fontFamily: 'serif', fontSize: 10 }} placeholder="c" />
      <div data-visual-ui-assets-error="">
        <img src={BROKEN} alt="" />
        <button type="button">z</button>
      </div>
    </div>,
  )
  expect(collectMountedVisualUIImages(host)).toEqual(['data:,a;b', 'data:,sheet'])
  expect(collectMountedVisualUIFonts(host)).toEqual([{ css: 'normal 400 10px serif', text: 'abc' }])
})

test('a screen waits for its size, and then for the markup that comes with it', async () => {
  const page = mountScreen(<Screen enabled={false} />)
  expect(page.status()).toBe('loading')
  page.draw(
    <Screen>
      <img src={newPicture()} alt="" />
    </Screen>,
  )
  const marks = () => [page.find('main').inert, 'visualUiImageLoading' in page.find('img').dataset]
  expect([page.status(), ...marks()]).toEqual(['loading', true, true])
  await page.reaches('ready')
  expect(marks()).toEqual([false, false])
})

test('neither lazy images nor those that their widget has loaded hold a screen back or are hidden', () => {
  const page = mountScreen(
    <Screen>
      <img src={newPicture()} alt="" loading="lazy" />
      <img src={newPicture()} alt="" data-visual-ui-image-prepared="" />
    </Screen>,
  )
  expect(page.status()).toBe('ready')
  expect(page.host.querySelector('[data-visual-ui-image-loading]')).toBeNull()
})

test('a font that fails covers the screen, and a retry starts over with new elements', async () => {
  const warn = silenceWarnings()
  const face = new FontFace('Missing', `url(${BROKEN})`)
  document.fonts.add(face)
  onTestFinished(() => void document.fonts.delete(face))
  const page = mountScreen(
    <Screen elements={declare({ fontFamily: 'Missing' })}>
      <p />
    </Screen>,
  )
  await page.reaches('error')
  expect(warn).toHaveBeenCalledWith('[visual-ui] resource loading failed', expect.anything())
  expect(page.find('main').inert).toBe(false)
  const first = page.find('p')
  document.fonts.delete(face)
  page.find('button').click()
  await page.reaches('ready')
  expect(first.isConnected).toBe(false)
})

test('what a retry cannot load either is left out, until the screen shows something else', async () => {
  silenceWarnings()
  const draw = (readinessKey: string) => (
    <Screen readinessKey={readinessKey}>
      <img src={BROKEN} alt="" />
    </Screen>
  )
  const page = mountScreen(draw('first'))
  await page.reaches('error')
  page.find('button').click()
  await page.reaches('ready')
  page.draw(draw('second'))
  await page.reaches('error')
})

test('a screen in the game soon shows without a late picture, which appears even after its time is up', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  // It never tells that it has loaded.
  vi.stubGlobal('Image', class {})
  const page = mountScreen(
    <Screen isPartOfGame>
      <img src={newPicture()} alt="" />
    </Screen>,
  )
  const isHidden = () => 'visualUiImageLoading' in page.find('img').dataset
  await vi.advanceTimersByTimeAsync(1500)
  expect(page.status()).toBe('loading')
  await vi.advanceTimersByTimeAsync(1000)
  await page.reaches('ready')
  expect(isHidden()).toBe(true)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(isHidden()).toBe(false)
})

test('a screen in the game waits longer for a background, which would be seen half-drawn', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  // It never tells that it has loaded.
  vi.stubGlobal('Image', class {})
  const backgroundImage = newPicture()
  const screen = { isPartOfGame: true, elements: declare({ backgroundImage }) }
  const page = mountScreen(<Screen {...screen} enabled={false} />)
  page.draw(
    <Screen {...screen}>
      <p style={{ backgroundImage: `url(${backgroundImage})` }} />
    </Screen>,
  )
  await vi.advanceTimersByTimeAsync(9500)
  expect(page.status()).toBe('loading')
  await vi.advanceTimersByTimeAsync(1000)
  await page.reaches('ready')
})

test('a font sheet that cannot be reloaded stays linked', async () => {
  injectRuntimeFontsCss('blob:missing')
  const links = () => [...document.querySelectorAll('link[href^="blob:missing"]')]
  const before = links()
  onTestFinished(() => links()[0]?.remove())
  await reloadRuntimeFontsCss()
  expect(links()).toEqual(before)
})

test.each(['M PLUS Rounded 1c', 'inherit', 'var(--x)'])('the family %s does not hold a screen back', (fontFamily) => {
  expect(mountScreen(<Screen elements={declare({ fontFamily })} />).status()).toBe('ready')
})

test('a ready screen stays so when a picture fails later, which alone keeps its mark, until the key changes', async () => {
  silenceWarnings()
  const elements = declare({ image: BROKEN })
  const pictures = [BROKEN, newPicture()].map((src) => <img key={src} src={src} alt="" />)
  const page = mountScreen(<Screen readinessKey="first" />)
  const marked = () =>
    [...page.host.querySelectorAll('[data-visual-ui-image-loading]')].map((image) => image.getAttribute('src'))
  page.draw(
    <Screen {...{ elements }} readinessKey="first">
      {pictures}
    </Screen>,
  )
  await expect.poll(marked).toEqual([BROKEN])
  expect(page.status()).toBe('ready')
  page.draw(
    <Screen {...{ elements }} readinessKey="second">
      {pictures}
    </Screen>,
  )
  await page.reaches('error')
})

test('a ready screen scans once a frame, and not for a change of colour', async () => {
  const { find } = mountScreen(
    <Screen>
      <p style={{ fontFamily: 'serif' }}>a</p>
    </Screen>,
  )
  const measure = vi.spyOn(window, 'getComputedStyle')
  for (const [property, scans] of [
    ['color', 0],
    ['font-size', 1],
  ] as const) {
    for (const value of ['inherit', 'initial', 'unset']) {
      find('p').style.setProperty(property, value)
      await Promise.resolve()
    }
    await nextFrame()
    expect(measure).toHaveBeenCalledTimes(scans)
  }
})
