import type { GalleryEntry } from '@engine/content/gallery/entry'
import { readText } from '@engine/content/read'
import type { VisualUISubTemplate } from '../../style-preset/containers'
import { keepTextsInBox } from '../text/text-in-box'
import type { WidgetProps } from '../widget'
import type { MusicGalleryProps } from './read-music-gallery'
import type { MusicTransport } from './use-music-transport'

/** What every part of a music gallery is drawn with. */
export interface MusicGalleryDesign extends Pick<WidgetProps, 'el' | 'services' | 'renderTemplateElement'> {
  gallery: MusicGalleryProps
  itemTemplate: VisualUISubTemplate | undefined
}

export interface TrackProps {
  design: MusicGalleryDesign
  transport: MusicTransport
  track: GalleryEntry
  /** Among all tracks. */
  index: number
}

export type TrackView = ReturnType<typeof viewTrack>

/** What a card of either layout shows of its track. */
export function viewTrack({ design: { gallery }, transport, track, index }: TrackProps) {
  const { texts, showArtist } = gallery
  const isLocked = track.__visualUILocked === true
  const isPlaying = transport.isPlayingTrack(track)
  return {
    isLocked,
    isPlaying,
    isCurrent: track === transport.current,
    number: String(index + 1).padStart(2, '0'),
    title: readText(track.title) || texts.untitledTrackText,
    artist: readText(track.artist) || texts.unknownArtistText,
    showsArtist: showArtist && !isLocked,
    status: isLocked ? '🔒' : isPlaying ? texts.playerPauseText : texts.playerPlayText,
  }
}

export function keepTrackNamesInBox(template: VisualUISubTemplate) {
  return keepTextsInBox(template, ['track-title', 'track-artist'])
}

const ARTIST: ReadonlySet<string> = new Set(['track-artist'])

/** The texts of the "music-item" template, and which of its parts are left out. */
export function trackTemplateContext(track: GalleryEntry, view: TrackView) {
  return {
    tokens: {
      'track.index': view.number,
      'track.title': view.title,
      'track.artist': view.artist,
      'track.description': readText(track.description),
      'track.status': view.status,
    },
    hiddenRoles: view.showsArtist ? undefined : ARTIST,
  }
}

/** Two cards never share a key, also where a record has no id. */
export function trackKey(track: GalleryEntry, index: number): string {
  return readText(track.entryId) || `at-${index}`
}
