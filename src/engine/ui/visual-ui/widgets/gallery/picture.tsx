import { useState } from 'react'
import './gallery.css'

interface Props {
  src: string
  /** Shown when `src` fails. */
  fallbackSrc?: string
  alt?: string
  fit?: 'cover' | 'contain'
  loading?: 'lazy' | 'eager'
  fetchPriority?: 'high' | 'low' | 'auto'
}

/** One picture that fills its box, or a placeholder when it cannot be shown. */
export function GalleryImage({ src, fallbackSrc = '', alt = '', fit = 'cover', loading, fetchPriority }: Props) {
  const sources = [src, fallbackSrc].filter(Boolean)
  const pair = sources.join('\n')
  const [failures, setFailures] = useState({ pair, count: 0 })
  if (failures.pair !== pair) setFailures({ pair, count: 0 })
  const shown = sources[failures.count]

  if (!shown) return <MissingGalleryImage alt={alt} />
  return (
    <img
      className="vui-gallery-picture"
      fetchPriority={fetchPriority}
      loading={loading}
      decoding="async"
      draggable={false}
      src={shown}
      alt={alt}
      style={{ objectFit: fit }}
      onError={() => setFailures({ pair, count: failures.count + 1 })}
    />
  )
}

export function MissingGalleryImage({ alt }: { alt: string }) {
  return <div className="vui-gallery-picture-failed" role="img" aria-label={alt} aria-hidden={!alt} />
}
