import { computeLipSyncEnvelope, type LipSyncAudio, type LipSyncEnvelope } from './envelope'

const LIP_SYNC_MAX_VOICE_SECONDS = 60
export const MAX_VOICE_BYTES = 30 * 1024 * 1024
const KEPT_VOICES = 32
const DECODE_SAMPLE_RATE = 44100

/** An offline context decodes without a click from the player and without touching what is being heard. */
async function decodeLipSyncAudio(bytes: ArrayBuffer): Promise<AudioBuffer> {
  if (typeof OfflineAudioContext === 'undefined') throw new Error('当前环境不支持解码音频')
  // Decoding detaches its input, and the loader may have handed the same bytes to others.
  return new OfflineAudioContext(1, 1, DECODE_SAMPLE_RATE).decodeAudioData(bytes.slice(0))
}

/** Without an envelope while its voice loads, and for good once that has failed. */
interface Entry {
  envelope?: LipSyncEnvelope
}

/** The envelopes of the voices asked for most recently. Mouths ask on every frame, so nothing here waits. */
export class LipSyncVoiceEnvelopes {
  /** The least recently used comes first. */
  private readonly entries = new Map<string, Entry>()

  constructor(
    private readonly load: (uri: string) => Promise<ArrayBuffer>,
    private readonly decode: (bytes: ArrayBuffer) => Promise<LipSyncAudio> = decodeLipSyncAudio,
    private readonly limit = KEPT_VOICES,
  ) {}

  /** The first request for a voice starts its loading. */
  get(uri: string): LipSyncEnvelope | undefined {
    const entry = this.entries.get(uri) ?? this.startLoading(uri)
    this.entries.delete(uri)
    this.entries.set(uri, entry)
    for (const oldest of this.entries.keys()) {
      if (this.entries.size <= this.limit) break
      this.entries.delete(oldest)
    }
    return entry.envelope
  }

  private startLoading(uri: string): Entry {
    const entry: Entry = {}
    this.measure(uri).then(
      (envelope) => {
        entry.envelope = envelope
      },
      // The mouth then moves by itself, and a broken voice file is the sound system's to report.
      () => {},
    )
    return entry
  }

  private async measure(uri: string): Promise<LipSyncEnvelope | undefined> {
    const bytes = await this.load(uri)
    if (bytes.byteLength > MAX_VOICE_BYTES) return undefined
    const audio = await this.decode(bytes)
    const seconds = audio.getChannelData(0).length / audio.sampleRate
    return seconds > LIP_SYNC_MAX_VOICE_SECONDS ? undefined : computeLipSyncEnvelope(audio)
  }
}
