/*
 * Draws one gallery entry as a pressable tile, with one image per layer in array order and the
 * title as its caption. It keeps no state of its own: a press goes out through onOpen, and the
 * parent decides what opens.
 */
import { useExtensionContext } from '@qev-studio/sdk'
import type { CGEntry } from '../gallery-screen/cg-records'
import { PressButton } from './screen-chrome/buttons'
import { Entrance } from './screen-chrome/screen'
import { hiddenAt } from './screen-chrome/use-motion'

interface GalleryCardProps {
  entry: CGEntry
  /** Milliseconds until the card enters. */
  delay: number
  onOpen(): void
}

export function GalleryCard({ entry, delay, onOpen }: GalleryCardProps) {
  const { asset } = useExtensionContext()
  // An entry without a title yields an empty string, not the text "undefined". The title also
  // serves as the alt text of the first layer alone, so that it is not repeated for each further
  // layer.
  const title = String(entry.title ?? '')
  return (
    <Entrance hidden={hiddenAt('translateY(16px) scale(0.97)')} delay={delay}>
      <PressButton className="qev-gallery-tile qev-gallery-card" aria-label={title} onClick={onOpen}>
        <span className="qev-gallery-layers">
          {entry.layers.map(({ assetPath }, index) => (
            <img
              // biome-ignore lint/suspicious/noArrayIndexKey: two layers may show the same picture
              key={index}
              src={asset.resolve(assetPath).url}
              alt={index === 0 ? title : ''}
              decoding="async"
              loading="lazy"
              draggable={false}
            />
          ))}
        </span>
        <span className="qev-gallery-caption">{title}</span>
      </PressButton>
    </Entrance>
  )
}
