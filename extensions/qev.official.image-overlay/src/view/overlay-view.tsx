/*
 * Draws the store's overlays as a stack and turns clicks, keys and timers into steps through their
 * images. The playback state lives in the store, not in the components: a step writes a new
 * playback into the entry, the store tells its subscribers, and the stack renders again from the
 * new entries. Once the exit motion of an overlay has run out, usePlayback calls onClosed, which
 * hands the entry to finishOverlay.
 */
import { type EngineSDKContext, useExtensionContext } from '@qev-studio/sdk'
import { useEffect, useMemo, useState, useSyncExternalStore } from 'react'
import { closeEmptyLayer, finishOverlay } from '../layer'
import { getOverlayStore, type OverlayEntry } from '../store'
import { ImageOverlayFrame } from './frame'
import { usePlayback } from './playback'
import { boxStyle, enterMotion, exitMotion, shadeStyle } from './styles'
import { type PressHandlers, useInputCapture } from './use-input-capture'

export function ImageOverlayStackView() {
  const context = useExtensionContext()
  const store = getOverlayStore(context)
  // React compares these snapshots by identity, so getEntries must return the same array until
  // something changes. The store keeps to that by swapping the whole array on each write.
  const entries = useSyncExternalStore(store.subscribe, store.getEntries)
  // The images may have been hidden while the layer was opening.
  useEffect(() => closeEmptyLayer(context), [context])
  return (
    <div className="qev-image-overlay-stack">
      {entries.map((entry) => (
        <ImageOverlayView key={entry.overlayId} entry={entry} onClosed={() => finishOverlay(context, entry)} />
      ))}
    </div>
  )
}

function ImageOverlayView({ entry, onClosed }: { entry: OverlayEntry; onClosed(): void }) {
  const { images, altText, modal, closeOnClick } = entry
  const context = useExtensionContext()
  const urls = useMemo(() => images.map((path) => resolveImageUrl(context, path)), [context, images])
  const step = usePlayback(getOverlayStore(context), entry, onClosed)
  const { current, outgoing, leaving, sinceMs } = entry.playback
  /** An overlay that moves to another layer is in the middle of its enter motion there, or past it. */
  const [resumed] = useState(() => ({ index: current, afterMs: performance.now() - sinceMs }))

  // Loads the following image ahead of its step. After the last image this is undefined, and for
  // an unresolved asset it is empty; both skip the load.
  const nextUrl = urls[current + 1]
  useEffect(() => {
    if (nextUrl) new Image().src = nextUrl
  }, [nextUrl])

  const isGallery = urls.length > 1
  // A modal overlay, or a single clickable image, takes presses on its whole area. A gallery that
  // is not modal leaves the area around its images to the game, and only the frame's own button
  // steps it.
  const coversView = modal || (closeOnClick && !isGallery)
  const takesKeys = modal && closeOnClick && isGallery
  // An object with undefined handlers still captures: a modal overlay without closeOnClick keeps
  // presses from the game but does not step. A click on a clickable frame is stopped there, so it
  // does not step a second time here.
  const handlers = useMemo((): PressHandlers | undefined => {
    if (!coversView) return undefined
    return { click: closeOnClick ? step : undefined, keydown: takesKeys ? stepOnKey(step) : undefined }
  }, [coversView, closeOnClick, takesKeys, step])
  const ref = useInputCapture(handlers)

  function motionOf(index: number): string | undefined {
    // Comes before the check for a restored entry, so a restored first image still gets its exit
    // motion.
    if (leaving || index !== current) return exitMotion(entry)
    if (index === 0 && entry.restored) return undefined
    // A negative delay starts a CSS animation part of the way in. With a delay of 200 ms and 500
    // ms already past, the result is -300 ms, so the motion goes on from its 300 ms mark.
    return enterMotion(entry, (index === 0 ? entry.delayMs : 0) - (index === resumed.index ? resumed.afterMs : 0))
  }

  return (
    <section
      ref={ref}
      className="qev-image-overlay"
      style={{ pointerEvents: coversView ? 'auto' : 'none' }}
      tabIndex={takesKeys ? 0 : undefined}
      aria-label={altText}
      data-studio-user-content-aria-label=""
      {...(modal && { role: 'dialog', 'aria-modal': true })}
    >
      {modal && <div className="qev-image-overlay-shade" style={shadeStyle(entry, leaving)} aria-hidden />}
      <div className="qev-image-overlay-box" style={boxStyle(entry)}>
        {(outgoing === undefined ? [current] : [outgoing, current]).map((index) => (
          <ImageOverlayFrame
            key={index}
            options={entry}
            url={urls[index] ?? ''}
            motion={motionOf(index)}
            active={index === current && !leaving}
            clickLabel={`${index < urls.length - 1 ? '下一张图片：' : '关闭图片：'}${altText}`}
            onStep={step}
          />
        ))}
      </div>
    </section>
  )
}

function stepOnKey(step: () => void) {
  return (event: KeyboardEvent) => {
    // Ignoring repeats keeps a held key from running through the whole gallery.
    if (event.repeat || (event.key !== ' ' && event.key !== 'Enter')) return
    event.preventDefault()
    step()
  }
}

function resolveImageUrl(context: EngineSDKContext, path: string): string {
  try {
    return context.asset.resolve(path).url
  } catch (error) {
    // The empty address makes the frame show its failure panel, while the other images of the
    // overlay still appear.
    console.warn(`[image-overlay] 无法解析图片资源 "${path}"`, error)
    return ''
  }
}
