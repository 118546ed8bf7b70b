import { attempt } from '@engine/base/errors'
import { positiveOr } from '@engine/base/numbers'
import { type DialogueVoiceBlipTone, SHORTEST_TONE_MS } from './tone'

/** An exponential ramp cannot reach 0. */
const SILENCE = 0.0001
/** The least time a rise or fall needs not to click. */
const EDGE_SECONDS = 0.004

export interface VoiceBlipHandle {
  /** Silences the blip at once. */
  stop(): void
}

interface ToneOptions {
  /** On the context's clock; now when absent. */
  when?: number
  /** Called once, when the tone has run out or was stopped. */
  onEnded?: () => void
}

export function playDialogueVoiceBlipTone(
  context: BaseAudioContext,
  output: AudioNode,
  tone: DialogueVoiceBlipTone,
  { when = 0, onEnded }: ToneOptions = {},
): VoiceBlipHandle | undefined {
  if (positiveOr(tone.gain, 0) === 0) return undefined
  const start = Math.max(context.currentTime, when)
  const end = start + Math.max(SHORTEST_TONE_MS, tone.durationMs) / 1000
  const gains: GainNode[] = []
  const oscillators: OscillatorNode[] = []
  let hasEnded = false

  function addGain(target: AudioNode): GainNode {
    const node = context.createGain()
    gains.push(node)
    node.connect(target)
    return node
  }

  function addOscillator(type: OscillatorType, frequencyHz: number, target: AudioNode): OscillatorNode {
    const oscillator = context.createOscillator()
    oscillators.push(oscillator)
    oscillator.type = type
    oscillator.frequency.setValueAtTime(frequencyHz, start)
    oscillator.connect(target)
    oscillator.start(start)
    oscillator.stop(end)
    return oscillator
  }

  function dismantle(): void {
    for (const oscillator of oscillators) attempt(() => oscillator.stop(context.currentTime))
    for (const node of [...oscillators, ...gains]) attempt(() => node.disconnect())
  }

  function stop(): void {
    if (hasEnded) return
    hasEnded = true
    dismantle()
    onEnded?.()
  }

  try {
    const envelope = addGain(output)
    shapeEnvelope(envelope.gain, tone, start, end)
    addOscillator(tone.oscillatorType, tone.frequencyHz, envelope).onended = stop
    if (tone.secondary) {
      const { oscillatorType, frequencyRatio, gainRatio } = tone.secondary
      const share = addGain(envelope)
      share.gain.value = gainRatio
      addOscillator(oscillatorType, tone.frequencyHz * frequencyRatio, share)
    }
    return { stop }
  } catch {
    hasEnded = true
    dismantle()
    return undefined
  }
}

function shapeEnvelope(level: AudioParam, { gain, holdMs }: DialogueVoiceBlipTone, start: number, end: number): void {
  const attackEnd = start + EDGE_SECONDS
  const holdEnd = Math.min(end - EDGE_SECONDS, attackEnd + positiveOr(holdMs, 0) / 1000)
  level.setValueAtTime(SILENCE, start)
  level.linearRampToValueAtTime(gain, attackEnd)
  if (holdEnd > attackEnd) level.setValueAtTime(gain, holdEnd)
  level.exponentialRampToValueAtTime(SILENCE, end)
}
