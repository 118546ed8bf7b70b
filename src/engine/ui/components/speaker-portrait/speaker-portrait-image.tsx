/*
 * Draws the layers that `usePortraitBuffers` hands out and reports back when one is ready or has
 * failed. A layer with a prepared surface is copied onto a canvas, and any other loads as an
 * image. A ready report promotes the layer and a failure dismisses it, while the hook decides
 * whether the report still counts. The request number is the React key, so an element keeps its
 * pixels as it moves from pending to current to outgoing.
 */
import { decodeLoadedImage } from '@engine/base/images'
import { createLogger } from '@engine/base/log'
import type { DialogueSpeakerPortrait, SpeakerPortraitSurface } from '@engine/types/dialogue'
import { type CSSProperties, useEffectEvent, useLayoutEffect, useRef } from 'react'
import { buildPortraitImageStyle, FILL_FRAME, type PortraitImageAppearance } from './portrait-style'
import { type PortraitBuffer, usePortraitBuffers } from './use-portrait-buffers'
import './speaker-portrait.css'

const log = createLogger('[Dialogue]')

interface Props {
  portrait: DialogueSpeakerPortrait
  url: string
  appearance: PortraitImageAppearance
  preparedSurface: SpeakerPortraitSurface | null
}

interface BufferProps {
  buffer: PortraitBuffer
  style: CSSProperties
  onReady(): void
  onFailure(): void
}

/** A still portrait that fills its positioned parent, and crossfades to the next one. */
export function DialogueSpeakerPortraitImage({ portrait, url, appearance, preparedSurface }: Props) {
  const { layers, fadeMs, promote, dismiss } = usePortraitBuffers(portrait, url, preparedSurface)
  return layers.map(({ buffer, layer }) => {
    const surface = layer.preparedSurface
    // A baked surface is already cropped, and cropping it again by style would show the wrong
    // part. Only the current layer fades in; the outgoing one stays opaque behind it. A pending
    // layer is hidden but remains in the page, so it can load.
    const style: CSSProperties = {
      ...(surface?.cropBaked ? FILL_FRAME : buildPortraitImageStyle(layer.portrait, appearance)),
      animation: buffer === 'current' && fadeMs > 0 ? `portraitCrossfadeIn ${fadeMs}ms linear both` : undefined,
      visibility: buffer === 'pending' ? 'hidden' : undefined,
    }
    // Each report carries its own layer, so a late one from an overtaken picture can be told apart
    // by its key.
    const props = { buffer, style, onReady: () => promote(layer), onFailure: () => dismiss(layer) }
    return surface ? (
      <PreparedPortraitCanvas key={layer.renderKey} source={surface.source} {...props} />
    ) : (
      <PortraitPicture key={layer.renderKey} url={layer.url} {...props} />
    )
  })
}

function PreparedPortraitCanvas({ source, buffer, style, ...report }: BufferProps & { source: HTMLCanvasElement }) {
  const canvasRef = useRef<HTMLCanvasElement>(null)
  // The effect event calls the newest callbacks without making them dependencies, so the canvas is
  // copied again only when `source` changes.
  const settle = useEffectEvent((isDrawn: boolean) => (isDrawn ? report.onReady() : report.onFailure()))
  // Before the paint, so that a prepared portrait appears on the same frame as its line.
  useLayoutEffect(() => settle(copyCanvas(source, canvasRef.current)), [source])

  return (
    // biome-ignore lint/a11y/noAriaHiddenOnFocusable: a canvas without a tab index takes no focus
    <canvas
      ref={canvasRef}
      width={source.width}
      height={source.height}
      data-portrait-buffer={buffer}
      data-portrait-prepared-surface="true"
      aria-hidden="true"
      style={style}
    />
  )
}

/**
 * Returns false both when there is no 2D context and when `drawImage` throws, so either case ends
 * in a failure report and the plain image is tried next.
 */
function copyCanvas(source: HTMLCanvasElement, target: HTMLCanvasElement | null): boolean {
  try {
    const context = target?.getContext('2d')
    context?.drawImage(source, 0, 0)
    return !!context
  } catch {
    return false
  }
}

function PortraitPicture({ url, buffer, style, onReady, onFailure }: BufferProps & { url: string }) {
  function fail(): void {
    log.warn(`对话头像加载失败: ${url}`)
    onFailure()
  }
  // An image is ready only once it has both loaded and decoded; `fail` serves either failure. The
  // handler takes `currentTarget` out of the event before it awaits, because the event holds it
  // only while it is being dispatched.
  return (
    <img
      src={url}
      alt=""
      draggable={false}
      data-portrait-buffer={buffer}
      style={style}
      onLoad={async ({ currentTarget }) => ((await decodeLoadedImage(currentTarget)) ? onReady() : fail())}
      onError={fail}
    />
  )
}
