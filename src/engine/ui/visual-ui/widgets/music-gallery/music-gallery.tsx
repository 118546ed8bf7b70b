/*
 * Reads the gallery's props, merges the tracks of its shared and slot sources, and shows them as a
 * card grid or as a list beside a player. A single transport is created here and passed down, so
 * all parts of a layout agree on the chosen track.
 */
import { useMemo } from 'react'
import { usePageLook } from '../../contexts'
import { SharedTemplateSheets } from '../../projection/shared-sheets'
import { resolvePresetVisualUISubTemplate } from '../../style-preset/containers'
import { GalleryEmpty } from '../gallery/empty'
import { useMergedGalleryItems } from '../gallery/use-gallery-items'
import type { WidgetProps } from '../widget'
import { MusicCardGrid } from './card-grid'
import { PlayerPanel } from './player-panel'
import { readMusicGalleryProps } from './read-music-gallery'
import type { MusicGalleryDesign } from './track'
import { TrackList } from './track-list'
import { useMusicTransport } from './use-music-transport'
import './music-gallery.css'

/** The music that the player has unlocked, one track at a time. */
export function VisualUIMusicGallery({ el, services, renderTemplateElement }: WidgetProps) {
  const look = usePageLook()
  const gallery = useMemo(() => readMusicGalleryProps(el, look), [el, look])
  const { sharedSource, slotSource } = gallery
  const tracks = useMergedGalleryItems(services, sharedSource, slotSource, 'music')
  // The joined sources identify the list: new unlocks keep the key, another source changes it. The
  // "\0" keeps "a" with "bc" apart from "ab" with "c".
  const transport = useMusicTransport(services, [sharedSource, slotSource].join('\0'), tracks)
  const itemTemplate = useMemo(
    () => resolvePresetVisualUISubTemplate(el, 'music-gallery', 'music-item', look.id),
    [el, look],
  )
  // Must stay below the hooks, since the list can become empty or filled between renders.
  if (tracks.length === 0)
    return <GalleryEmpty of={{ el, services }} text={gallery.emptyText} radius={gallery.radius} />

  const design: MusicGalleryDesign = { el, services, renderTemplateElement, gallery, itemTemplate }
  return (
    <SharedTemplateSheets>
      {gallery.layoutMode === 'grid' ? (
        <MusicCardGrid {...{ design, transport, tracks }} />
      ) : (
        <div className="vui-fill vui-music-split">
          <TrackList {...{ design, transport, tracks }} />
          <PlayerPanel {...{ design, transport }} />
        </div>
      )}
    </SharedTemplateSheets>
  )
}
