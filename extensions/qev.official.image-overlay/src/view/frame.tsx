import { useMemo, useState } from 'react'
import type { OverlayOptions } from '../options/options'
import { alignmentStyle } from './styles'
import { useInputCapture } from './use-input-capture'

interface FrameProps {
  options: OverlayOptions
  /** Empty when the asset could not be resolved. */
  url: string
  /** A CSS animation. */
  motion: string | undefined
  /** It is the current image, and the overlay is not leaving. */
  active: boolean
  clickLabel: string
  onStep(): void
}

/** One image of an overlay. A clickable one is a button that cannot take the keyboard away from the game. */
export function ImageOverlayFrame({ options, url, motion, active, clickLabel, onStep }: FrameProps) {
  const { altText, anchor, borderRadius, closeOnClick: clickable } = options
  const [failed, setFailed] = useState(false)
  const handlers = useMemo(
    () => (clickable ? { mousedown: preventImageFocus, click: active ? onStep : undefined } : undefined),
    [clickable, active, onStep],
  )
  const ref = useInputCapture(handlers)
  const style = { borderRadius, pointerEvents: clickable && active ? 'auto' : 'none' } as const
  return (
    <div
      ref={ref}
      className="qev-image-overlay-frame"
      style={{ ...alignmentStyle(anchor), animation: motion }}
      {...(clickable && { role: 'button', 'aria-label': clickLabel })}
    >
      {url && !failed ? (
        <img
          className="qev-image-overlay-image"
          src={url}
          alt={altText}
          data-studio-user-content-alt=""
          draggable={false}
          style={style}
          onError={() => setFailed(true)}
        />
      ) : (
        <div className="qev-image-overlay-failure" role="img" aria-label={`${altText}（加载失败）`} style={style}>
          图片加载失败
        </div>
      )}
    </div>
  )
}

function preventImageFocus(event: Event): void {
  event.preventDefault()
}
