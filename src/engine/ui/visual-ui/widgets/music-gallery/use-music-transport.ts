import type { GalleryEntry } from '@engine/content/gallery/entry'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { useEffect, useMemo, useSyncExternalStore } from 'react'
import { GalleryMusicPlayer } from './music-player'

export interface MusicTransport {
  /** The chosen track, while the list has it. */
  current: GalleryEntry | undefined
  isPlaying: boolean
  isPlayingTrack(track: GalleryEntry): boolean
  play(track: GalleryEntry): void
  toggle(): void
  /** Plays the track that many places on, from the last to the first and back. */
  step(distance: number): void
}

/** The transport of one gallery. Another list, or the gallery's end, stops its track. */
export function useMusicTransport(
  services: VisualUIRuntimeServices,
  sources: string,
  tracks: readonly GalleryEntry[],
): MusicTransport {
  // biome-ignore lint/correctness/useExhaustiveDependencies: another list has a player of its own.
  const player = useMemo(() => new GalleryMusicPlayer(services), [services, sources])
  useEffect(() => () => void player.close(), [player])
  const { trackId, isPlaying } = useSyncExternalStore(player.subscribe, player.getState)

  return useMemo(() => {
    const unlocked = tracks.filter((track) => track.__visualUILocked !== true)
    const current = trackId ? tracks.find((track) => track.entryId === trackId) : undefined
    const playAt = (position: number) => {
      const track = unlocked.at(position % unlocked.length)
      if (track) player.play(track)
    }
    return {
      current,
      isPlaying,
      isPlayingTrack: (track) => isPlaying && track === current,
      play: (track) => player.play(track),
      toggle: () => (current ? player.toggle() : playAt(0)),
      step: (distance) => playAt(Math.max(0, current ? unlocked.indexOf(current) : 0) + distance),
    }
  }, [player, tracks, trackId, isPlaying])
}
