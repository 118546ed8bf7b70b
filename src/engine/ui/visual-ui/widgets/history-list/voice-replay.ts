import { ReactiveStore } from '@engine/base/reactive-store'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { log } from '../../runtime/log'

/** The replaying mark stays at least this long after the click, since the request settles when the voice starts. */
export const VOICE_FEEDBACK_MIN_MS = 900
/** The mark of a failed replay stays this long after the replaying mark has gone. */
export const VOICE_FAILURE_FEEDBACK_MS = 1200

/** Each is a voice address, so rows that share one are marked together. */
interface VoiceMarks {
  playing?: string
  failed?: string
}

/** Replays one voice of the history at a time, and times the marks that the rows show for it. */
export class VoiceReplay {
  readonly store = new ReactiveStore<VoiceMarks>({})
  private timer?: ReturnType<typeof setTimeout>
  /** Rises with `stop`, after which a request that was under way changes nothing. */
  private generation = 0

  constructor(private readonly services: VisualUIRuntimeServices) {}

  /** Never rejects. */
  readonly replay = async (voiceUri: string): Promise<void> => {
    if (this.services.mode !== 'runtime' || this.store.state.playing) return
    const { generation } = this
    const startedAt = Date.now()
    this.mark({ playing: voiceUri })

    const failed = (await this.request(voiceUri)) ? undefined : voiceUri
    if (generation !== this.generation) return
    this.mark({ playing: voiceUri, failed })
    const remainingMs = Math.max(0, VOICE_FEEDBACK_MIN_MS - (Date.now() - startedAt))
    this.timer = setTimeout(() => {
      this.mark({ failed })
      if (failed) this.timer = setTimeout(() => this.mark({}), VOICE_FAILURE_FEEDBACK_MS)
    }, remainingMs)
  }

  /** Clears the marks. The voice plays on. */
  stop(): void {
    this.generation++
    this.mark({})
  }

  private async request(voiceUri: string): Promise<boolean> {
    try {
      await Promise.resolve().then(() => this.services.replayHistoryVoice(voiceUri))
      return true
    } catch (error) {
      log.error('历史语音重播失败', error)
      return false
    }
  }

  private mark({ playing, failed }: VoiceMarks): void {
    clearTimeout(this.timer)
    this.store.update((marks) => Object.assign(marks, { playing, failed }))
  }
}
