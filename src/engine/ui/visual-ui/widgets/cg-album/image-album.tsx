import { useEffect, useState } from 'react'
import { PREPARED_IMAGE_ATTRIBUTE } from '../../../assets/mounted-assets'
import { resolvedGalleryImage } from '../gallery/image-urls'
import { preloadGalleryImage } from '../gallery/images'
import { MissingGalleryImage } from '../gallery/picture'
import type { ControlProps } from '../widget'
import { type CGAlbumTransition, useCGAlbumTransition } from './use-album-transition'

export type AlbumFit = 'cover' | 'contain'

interface Props extends Pick<ControlProps, 'services'> {
  images: readonly string[]
  /** Taken modulo the number of images. */
  step: number
  title: string
  fit: AlbumFit
  transition: CGAlbumTransition
}

/** Shows one image after another. Each is loaded before the album turns to it. */
export function VisualUICGAlbumImage({ images, step, services, title, fit, transition }: Props) {
  const index = step % images.length
  const urlAt = (position: number) => resolvedGalleryImage(services, images[position])
  const wanted = urlAt(index)
  const [{ current, previous, switches }, setShown] = useState(() => ({ current: urlAt(0), previous: '', switches: 0 }))

  // Only the first picture can be missing: the album does not turn to one that it could not load.
  const [missing, setMissing] = useState('')

  // What is asked for during a transition is taken up after it.
  const next = previous || wanted === current ? '' : wanted
  const isAnimated = transition.durationMs > 0
  useEffect(() => {
    if (!next) return
    let isWanted = true
    void preloadGalleryImage(next, 'high').then((isLoaded) => {
      if (!isWanted || !isLoaded) return
      setMissing((url) => (url === next ? '' : url))
      setShown((shown) => ({
        current: next,
        previous: isAnimated ? shown.current : '',
        switches: shown.switches + 1,
      }))
    })
    return () => {
      isWanted = false
    }
  }, [next, isAnimated])

  const hostRef = useCGAlbumTransition({
    ...transition,
    active: previous !== '',
    generation: switches,
    resolveAssetUrl: services.resolveAssetUrl,
    onFinished: () => setShown((shown) => ({ ...shown, previous: '' })),
  })
  const frames = [
    { url: previous, place: 'previous' },
    { url: current, place: 'current' },
  ]
  return (
    <div
      ref={hostRef}
      className="vui-cg-album-frames"
      data-visual-ui-cg-album-image=""
      data-cg-transition={transition.mode}
      data-cg-index={index}
    >
      {frames.map(({ url, place }) => {
        if (!url) return null
        const isLeaving = place === 'previous'
        return (
          <div
            key={url}
            className="vui-cg-album-frame"
            data-cg-frame={place}
            aria-hidden={isLeaving || undefined}
            style={{ opacity: isLeaving || !previous ? 1 : 0 }}
          >
            {url === missing ? (
              <MissingGalleryImage alt={isLeaving ? '' : title} />
            ) : (
              <img
                {...(switches > 0 && { [PREPARED_IMAGE_ATTRIBUTE]: '' })}
                src={url}
                alt={isLeaving ? '' : title}
                draggable={false}
                style={{ objectFit: fit }}
                onError={() => setMissing(url)}
              />
            )}
          </div>
        )
      })}
    </div>
  )
}
