import { type CSSProperties, useState } from 'react'
import './gallery.css'

/** A card is wide. Of an upright picture it shows the part near the top, where a standing figure has its face. */
const COVER_POSITION = '50% 7%'
/** The share of an upright picture's height that shows at least: a standing figure's head and shoulders. */
const COVER_SHARE = 1 / 3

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
  const failureCount = failures.pair === pair ? failures.count : 0
  const [proportion, setProportion] = useState<number>()
  const shown = sources[failureCount]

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
      style={fit === 'cover' ? coverStyle(proportion) : { objectFit: fit }}
      onLoad={({ currentTarget: { naturalWidth, naturalHeight } }) => setProportion(naturalWidth / naturalHeight)}
      onError={() => setFailures({ pair, count: failureCount + 1 })}
    />
  )
}

/** Where a card is so wide that the picture across it would lose the face, the picture leaves room at its sides. */
function coverStyle(proportion = 1): CSSProperties {
  const cover = { objectFit: 'cover', objectPosition: COVER_POSITION } as const
  if (!(proportion < 1)) return cover
  return { ...cover, aspectRatio: proportion / COVER_SHARE, width: 'auto', maxWidth: '100%', marginInline: 'auto' }
}

export function MissingGalleryImage({ alt }: { alt: string }) {
  return <div className="vui-gallery-picture-failed" role="img" aria-label={alt} aria-hidden={!alt} />
}
