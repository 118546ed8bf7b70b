import { attempt } from '@engine/base/errors'
import type { DialogueVoiceBlipConfig, DialogueVoiceBlipGlyph } from '@engine/types/sound'
import type { AudioLibrary } from '../library/audio-library'
import { playDialogueVoiceBlipTone, type VoiceBlipHandle } from './play-tone'
import { resolvePresetDefinition } from './presets'
import { createDialogueVoiceBlipTone } from './tone'

/** The short tones that stand in for a line's voice. They need no player, but obey the volumes of voices. */
export class VoiceBlips {
  private output?: GainNode
  private readonly sounding = new Set<VoiceBlipHandle>()
  private lineId = ''
  private lastBlipAt = -Infinity

  constructor(
    private readonly library: Pick<AudioLibrary, 'getContext'>,
    private readonly getGain: () => number,
  ) {}

  play(config: DialogueVoiceBlipConfig, glyph: DialogueVoiceBlipGlyph): void {
    const tone = createDialogueVoiceBlipTone(config, glyph)
    if (!tone) return
    const now = performance.now()
    const isTooSoon = now - this.lastBlipAt < resolvePresetDefinition(config).minIntervalMs
    if (isTooSoon && glyph.lineId === this.lineId) return
    const context = this.library.getContext()
    const output = context && this.ensureOutput(context)
    if (!output) return
    this.lineId = glyph.lineId
    this.lastBlipAt = now
    this.sync()
    if (context.state !== 'running') {
      // Its clock stands still: a whole line of blips would pile up and sound as one bang at the first click.
      this.silence()
      context.resume().catch(() => {})
    }
    const blip: VoiceBlipHandle | undefined = playDialogueVoiceBlipTone(context, output, tone, {
      onEnded: () => blip && this.sounding.delete(blip),
    })
    if (blip) this.sounding.add(blip)
  }

  /** The next glyph may sound at once. */
  stop(): void {
    this.silence()
    this.lineId = ''
    this.lastBlipAt = -Infinity
  }

  /** After a change of any volume that voices obey. */
  sync(): void {
    if (this.output) this.output.gain.value = this.getGain()
  }

  release(): void {
    this.stop()
    attempt(() => this.output?.disconnect())
    this.output = undefined
  }

  private silence(): void {
    for (const blip of this.sounding) blip.stop()
  }

  private ensureOutput(context: AudioContext): GainNode | undefined {
    if (this.output?.context === context) return this.output
    this.release()
    attempt(() => {
      const output = context.createGain()
      output.connect(context.destination)
      this.output = output
    })
    return this.output
  }
}
