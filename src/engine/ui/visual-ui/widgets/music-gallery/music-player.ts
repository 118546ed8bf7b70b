import { createLogger } from '@engine/base/log'
import { ReactiveStore } from '@engine/base/reactive-store'
import type { GalleryEntry } from '@engine/content/gallery/entry'
import { readText } from '@engine/content/read'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'

const log = createLogger('[visual-ui]')

/** One id for every track, so that each new one takes the place of the last. */
const PLAYER_ID = 'qev-default-shell-gallery-music'

interface MusicPlayerState {
  /** The `entryId` of the chosen track, or "". */
  trackId: string
  isPlaying: boolean
}

/** Plays the tracks of one gallery. The game's music waits from the first track on until the gallery closes. */
export class GalleryMusicPlayer {
  private readonly store = new ReactiveStore<MusicPlayerState>({ trackId: '', isPlaying: false })
  private resumeGameMusic?: () => void

  constructor(private readonly services: VisualUIRuntimeServices) {}

  readonly subscribe = this.store.subscribe
  readonly getState = () => this.store.state

  play(track: GalleryEntry): void {
    const audioUri = readText(track.audioUri)
    if (track.__visualUILocked === true || !audioUri || this.services.mode !== 'runtime') return
    this.resumeGameMusic ??= this.services.suspendBackgroundMusic()
    void request('播放', () => this.services.playSound(audioUri, PLAYER_ID))
    this.show({ trackId: readText(track.entryId), isPlaying: true })
  }

  /** Pauses the chosen track, or goes on with it where it stopped. */
  toggle(): void {
    const { trackId, isPlaying } = this.store.state
    if (isPlaying) void request('暂停', () => this.services.pauseSound(PLAYER_ID))
    else void request('继续', () => this.services.resumeSound(PLAYER_ID))
    this.show({ trackId, isPlaying: !isPlaying })
  }

  /** Gives the game its music back, but only once the gallery is silent. */
  async close(): Promise<void> {
    const resumeGameMusic = this.resumeGameMusic
    this.resumeGameMusic = undefined
    if (!resumeGameMusic) return
    await request('停止', () => this.services.stopSound(PLAYER_ID))
    resumeGameMusic()
  }

  private show(state: MusicPlayerState): void {
    this.store.update((draft) => void Object.assign(draft, state))
  }
}

/** Nobody waits for a sound, so a request that fails is logged here. */
async function request(action: string, send: () => void | Promise<void>): Promise<void> {
  try {
    await send()
  } catch (error) {
    log.error(`音乐鉴赏${action}失败`, error)
  }
}
