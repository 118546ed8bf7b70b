/*
 * Runs the album transition player in a real browser and judges it mainly by the pixels of its
 * overlay canvas. openAlbum stacks two frames, replaces the page's clock with one that the test
 * moves, and hands out helpers that start a playback, move time and copy the overlay. A typical
 * test calls play, waits for the overlay, moves the clock and compares the colours at two fixed
 * points. The last test leaves the player out and checks the frame capture alone.
 */
import { resolveBuiltinTransitionRuleUrl } from '@engine/application/assets/builtin-transition-rules'
import { registerScreenshotCanvasProvider } from '@engine/application/render/screenshot-providers'
import { WebGLContextManager } from '@engine/application/render/webgl-context-manager'
import { expectContactSheet, paint } from '@engine/testing/probes/pictures'
import { SCENE_TRANSITION_MODES, type SceneTransitionMode } from '@engine/types/scene'
import { expect, onTestFinished, test, vi } from 'vitest'
import { captureCGAlbumFrame } from './frame-capture'
import { type CGAlbumPlayback, type CGAlbumTransitionRequest, playCGAlbumTransition } from './transition-player'

const PICTURES = 'src/engine/ui/visual-ui/widgets/cg-album/transition/pictures'
const WIDTH = 160
const HEIGHT = 90
/**
 * Counted on the mocked clock, so its length costs no waiting: a share of 0.25 is one jump of
 * 250,000 ms.
 */
const DURATION_MS = 1_000_000
const WAIT = { timeout: 15_000 }
const RULE = 'builtin-transition-rules/mask-31.png'
const NIGHT = [0x16, 0x21, 0x4d, 255]
/**
 * Bound while the module loads, before openAlbum puts its mock on window. The mock calls this
 * function, and would call itself without end if it looked the method up on window instead.
 */
const requestFrame = window.requestAnimationFrame.bind(window)
const DAY = [0xff, 0xc9, 0x78, 255]
const NOTHING = [0, 0, 0, 0]

function landscape(width: number, sky: string, ground: string, discX: number): string {
  const canvas = paint(width, HEIGHT, (pen) => {
    pen.fillStyle = sky
    pen.fillRect(0, 0, width, HEIGHT)
    pen.fillStyle = ground
    // The rectangle reaches down to y = 155, but the canvas ends at 90, so the ground fills the
    // lowest 25 rows.
    pen.fillRect(0, 65, width, HEIGHT)
    pen.arc(discX, 30, 15, 0, 2 * Math.PI)
    pen.fill()
  })
  return canvas.toDataURL()
}

function addTo<Child extends HTMLElement>(parent: HTMLElement, child: Child, css: string): Child {
  child.style.cssText = css
  return parent.appendChild(child)
}

/** An album that goes from a wide picture to a square one, which leaves its sides free. */
function openAlbum({ fromUrl = landscape(WIDTH, '#16214d', '#dfe8ff', 35) } = {}) {
  const host = addTo(
    document.body,
    document.createElement('div'),
    `position: relative; width: ${WIDTH}px; height: ${HEIGHT}px`,
  )
  const addFrame = (name: string, src: string) => {
    // The new picture starts invisible, as the player has to be the one that reveals it.
    const opacity = name === 'current' ? 0 : 1
    const frame = addTo(host, document.createElement('div'), `position: absolute; inset: 0; opacity: ${opacity}`)
    frame.dataset.cgFrame = name
    // With contain, the 90 px square picture is centred in the 160 px host and covers x = 35 to
    // 125. The 35 px on either side stay transparent.
    addTo(frame, Object.assign(new Image(), { src }), 'width: 100%; height: 100%; object-fit: contain')
    return frame
  }
  const from = addFrame('previous', fromUrl)
  const to = addFrame('current', landscape(HEIGHT, '#ffc978', '#e8442e', 60))

  // Tweens and frames run on this clock, so a transition stands still until the test moves it.
  let now = performance.now()
  // Every openAlbum call puts its own clock in place of the former one, so in a test with several
  // albums only the newest one's moveOn has an effect.
  vi.spyOn(performance, 'now').mockImplementation(() => now)
  // The browser still sets the pace of the frames, but the callback gets the mocked time as it is
  // when the frame fires, so a moveOn between request and frame counts.
  vi.spyOn(window, 'requestAnimationFrame').mockImplementation((callback) => requestFrame(() => callback(now)))
  const nextFrame = () => new Promise<void>((resolve) => void requestAnimationFrame(() => resolve()))

  // Looked up on each call, because the canvas is absent before the first drawing and after
  // dispose.
  const overlay = () => host.querySelector<HTMLCanvasElement>('[data-cg-album-transition-canvas]')
  const picture = () =>
    paint(WIDTH, HEIGHT, (pen) => pen.drawImage(overlay() ?? expect.fail('No overlay.'), 0, 0, WIDTH, HEIGHT))
  return {
    host,
    from,
    to,
    overlay,
    // The request is spread last, so a test can replace any default, for instance with a
    // durationMs of 0.
    play(mode: SceneTransitionMode, request: Partial<CGAlbumTransitionRequest> = {}) {
      const resolveAssetUrl = (path: string) => path
      const playback = playCGAlbumTransition({
        host,
        from,
        to,
        mode,
        durationMs: DURATION_MS,
        resolveAssetUrl,
        ...request,
      })
      // Tests that dispose the playback themselves reach this too, so a second dispose has to be
      // harmless.
      onTestFinished(() => {
        playback.dispose()
        host.remove()
      })
      return playback
    },
    // Moves the clock and nothing else. The overlay changes with the next frame that the player
    // draws.
    moveOn(share: number): void {
      now += share * DURATION_MS
    },
    /** One step may not do: a transition that has just begun anew, in a simpler way, has its first frame to come. */
    async playToEnd({ finished }: CGAlbumPlayback): Promise<void> {
      let isOver = false
      void finished.then(() => {
        isOver = true
      })
      // The clock stands still unless it is moved here, so simply awaiting finished would hang.
      // Each round jumps a whole duration and lets one frame run.
      while (!isOver) {
        now += DURATION_MS
        await nextFrame()
      }
    },
    /** To be called in the turn that drew it: afterwards the browser empties a WebGL canvas. */
    picture,
    async nextPicture(): Promise<HTMLCanvasElement> {
      await vi.waitUntil(overlay, WAIT)
      await nextFrame()
      // The copy is taken in the microtask right after this frame callback, with no other wait
      // between, so a WebGL canvas still holds its picture.
      await nextFrame()
      return picture()
    },
  }
}

/** Beside the square picture, and in its sky. */
function colorsOf(picture: HTMLCanvasElement): number[][] {
  const pen = picture.getContext('2d')
  // x = 10 lies in the free strip left of the square picture and x = 110 inside it. At y = 8 both
  // points are above the discs, which begin at y = 15, so the old picture gives its sky twice.
  return [10, 110].map((x) => [...(pen?.getImageData(x, 8, 1, 1).data ?? [])])
}

test('every mode runs from the old picture to the new one, and has its look between', async () => {
  const sheet = new Map<string, HTMLCanvasElement>()
  // Taken before the loop and compared after it: disposing the playbacks must give back the WebGL
  // contexts they took.
  const contexts = WebGLContextManager.getInstance().getContextCount()
  for (const mode of SCENE_TRANSITION_MODES.filter((mode) => mode !== 'cut')) {
    const { host, from, to, play, moveOn, playToEnd, picture, nextPicture } = openAlbum()
    const playback = play(mode, { options: { rule_uri: RULE } })
    expect(colorsOf(await nextPicture()), `${mode} begins`).toEqual([NIGHT, NIGHT])
    // Modes that match the pattern are pictured at 250,000 ms and the others at 460,000 ms, so
    // page-turn is caught at a quarter and wipe just before the middle.
    moveOn(/slide|rotate|zoom|page|fade-to/.test(mode) ? 0.25 : 0.46)
    sheet.set(mode, await nextPicture())
    await playToEnd(playback)
    // The overlay is still there once finished has resolved, and goes only with dispose. Its last
    // picture has free sides, so the old one no longer shows there.
    expect(colorsOf(picture()), `${mode} ends`).toEqual([NOTHING, DAY])
    playback.dispose()
    expect([from.style.visibility, to.style.visibility, host.children.length], mode).toEqual(['', '', 2])
  }
  expect(WebGLContextManager.getInstance().getContextCount()).toBe(contexts)
  await expectContactSheet(`${PICTURES}/modes.png`, sheet, 5)
})

test('the time that the first picture takes to draw is not lost to the transition', async () => {
  const { host, play, moveOn, nextPicture } = openAlbum()
  // Runs after the turn that adds the canvas and draws on it, and before the next frame.
  new MutationObserver((_, observer) => {
    observer.disconnect()
    // Stands for a slow first drawing of 600,000 ms. Were the start time taken before it, the next
    // picture would show a wipe that is 60 % done.
    moveOn(0.6)
  }).observe(host, { childList: true })
  play('wipe')
  expect(colorsOf(await nextPicture())).toEqual([NIGHT, NIGHT])
})

test.each<[string, SceneTransitionMode, number]>([
  ['a cut', 'cut', 300],
  ['no time', 'wipe', 0],
])('%s draws nothing', async (_, mode, durationMs) => {
  const { play, overlay } = openAlbum()
  // Nobody moves the clock here, so finished must resolve without any time passing.
  await play(mode, { durationMs }).finished
  expect(overlay()).toBeNull()
})

test('an image of another origin is fetched again for the graphics card, else it crossfades', async () => {
  const address = new URL(resolveBuiltinTransitionRuleUrl(RULE) ?? '', location.href)
  // Both names lead to the same machine, yet they are different origins to the browser, so the
  // same server delivers a cross-origin image.
  address.hostname = address.hostname === 'localhost' ? '127.0.0.1' : 'localhost'
  const wipe = openAlbum({ fromUrl: address.href })
  wipe.play('wipe')
  await vi.waitUntil(wipe.overlay, WAIT)
  expect(wipe.overlay()?.dataset.cgAlbumTransitionCanvas).toBe('wipe')

  // The first album has already fetched its image for real. From here on fetching fails, which
  // leaves the second one no pixels that WebGL may read.
  vi.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'))
  const crossfade = openAlbum({ fromUrl: address.href })
  crossfade.play('wipe')
  await vi.waitUntil(crossfade.overlay, WAIT)
  expect(crossfade.overlay()?.dataset.cgAlbumTransitionCanvas).toBe('crossfade')
})

test('a graphics card that gives up midway leaves the rest to a crossfade', async () => {
  const { play, playToEnd, overlay } = openAlbum()
  const playback = play('page-turn')
  await vi.waitUntil(overlay, WAIT)
  // Asking again for webgl2 returns the context the canvas already has. The loss is reported later
  // through an event, hence the wait for the crossfade below.
  overlay()?.getContext('webgl2')?.getExtension('WEBGL_lose_context')?.loseContext()
  await vi.waitUntil(() => overlay()?.dataset.cgAlbumTransitionCanvas === 'crossfade', WAIT)
  await playToEnd(playback)
})

test('a rule image that does not load dissolves at random', async () => {
  const { play, playToEnd, nextPicture } = openAlbum()
  // The data URL holds no valid PNG, so the rule image fails to load. An overlay must still appear
  // and the playback must still end.
  const playback = play('rule', { options: { rule_uri: 'data:image/png;base64,AAAA' } })
  await nextPicture()
  await playToEnd(playback)
})

test('a picture that cannot be drawn still gives way to the next, and the page is as before', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const { from, to, play, overlay } = openAlbum({ fromUrl: 'data:image/png;base64,AAAA' })
  const playback = play('wipe')
  await vi.waitUntil(() => to.style.opacity === '1', WAIT)
  expect([overlay(), warn.mock.calls.length]).toEqual([null, 1])
  // The album may have marked the frames anew by the time it disposes. Both opacities must still
  // return to what they were before play, 1 and 0.
  to.dataset.cgFrame = 'previous'
  playback.dispose()
  await playback.finished
  expect([from.style.opacity, to.style.opacity]).toEqual(['1', '0'])
})

test('a transition disposed while its pictures load leaves nothing', async () => {
  const { host, from, play } = openAlbum()
  const playback = play('wipe')
  // Disposed in the same turn as play, before any image can have loaded. The promise must resolve
  // all the same, and the 50 ms below give a late load time to do harm.
  playback.dispose()
  await playback.finished
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect([host.children.length, from.style.visibility]).toEqual([2, ''])
})

test('a capture keeps opacity, clipping and stacking, and asks a WebGL canvas for its picture', () => {
  const root = addTo(document.body, document.createElement('div'), 'position: relative; width: 40px; height: 40px')
  onTestFinished(() => root.remove())
  const cell = (css: string, child: HTMLElement = document.createElement('div'), parent: HTMLElement = root) =>
    addTo(parent, child, `position: absolute; width: 20px; height: 20px; ${css}`)
  // Comes first in the document but has the higher z-index, so it must cover the blue cell that
  // follows.
  cell('left: 0; top: 0; z-index: 1; background: rgb(255, 0, 0)')
  cell('left: 0; top: 0; background: rgb(0, 0, 255)')
  // Opacity applies to the group as a whole: blue hides red first, then the result is halved.
  // Halving each child by itself would let red shine through.
  const half = cell('left: 20px; top: 0; opacity: 0.5')
  cell('inset: 0; background: rgb(255, 0, 0)', undefined, half)
  cell('inset: 0; background: rgb(0, 0, 255)', undefined, half)
  const round = cell('left: 0; top: 20px; overflow: hidden; border-radius: 10px')
  cell('left: 0; top: 0; background: rgb(0, 255, 0)', undefined, round)
  // Nothing is drawn on this canvas, so the opaque black expected at its place can only come from
  // the registered provider.
  const scene = Object.assign(document.createElement('canvas'), { width: 8, height: 8 })
  cell('left: 20px; top: 20px', scene)
  registerScreenshotCanvasProvider(scene, ({ width, height }) =>
    paint(width, height, (pen) => pen.fillRect(0, 0, width, height)),
  )

  // The 40 px root is captured at 80 px, so a point in the capture is twice its CSS position: (60,
  // 20) is the middle of the cell at left 20, top 0.
  const pen = captureCGAlbumFrame(root, 80, 80).getContext('2d')
  const colorAt = (x: number, y: number) => [...(pen?.getImageData(x, y, 1, 1).data ?? [])]
  expect(colorAt(20, 20)).toEqual([255, 0, 0, 255])
  // A precision of -0.5 allows a difference of about 1.58, so an alpha of 127, 128 or 129 passes.
  expect(colorAt(60, 20)).toEqual([0, 0, 255, expect.closeTo(128, -0.5)])
  // (1, 41) is the outermost corner of the round cell, where the radius of 10 px cuts the green
  // child away.
  expect([colorAt(20, 60), colorAt(1, 41)]).toEqual([[0, 255, 0, 255], NOTHING])
  expect(colorAt(60, 60)).toEqual([0, 0, 0, 255])
})
