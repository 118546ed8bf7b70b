import { getOrCreate } from '@engine/base/maps'
import { onTestFinished, vi } from 'vitest'

const SAMPLE_RATE = 8000
const HEADER_BYTES = 44
const TONE_HZ = 400
const TONE_PEAK = 0.25
/** In samples. An analyser keeps no more. */
const LONGEST_RECORD = 32_768

/** The address of a WAV file with one steady tone. A whole number of waves, so that it loops without a click. */
export function toneAddress(seconds: number): string {
  const samples = Int16Array.from(
    { length: seconds * SAMPLE_RATE },
    (_, index) => Math.sin((index * TONE_HZ * 2 * Math.PI) / SAMPLE_RATE) * TONE_PEAK * 0x7fff,
  )
  const size = (bytes: number) => Uint32Array.of(bytes)
  const format = [Uint16Array.of(1, 1), Uint32Array.of(SAMPLE_RATE, SAMPLE_RATE * 2), Uint16Array.of(2, 16)]
  const riff = ['RIFF', size(HEADER_BYTES - 8 + samples.byteLength), 'WAVEfmt ', size(16), ...format]
  const file = new Blob([...riff, 'data', size(samples.byteLength), samples], { type: 'audio/wav' })
  const address = URL.createObjectURL(file)
  onTestFinished(() => URL.revokeObjectURL(address))
  return address
}

/** Taps every node that is connected to the speakers from now on. `level` is 1 for a test tone at its own loudness. */
export function listenToSpeakers() {
  const meters = new Map<BaseAudioContext, AnalyserNode>()
  const connect = AudioNode.prototype.connect
  const spy = vi.spyOn(AudioNode.prototype, 'connect').mockImplementation(function (this: AudioNode, ...args) {
    if (args[0] instanceof AudioDestinationNode) {
      const meter = getOrCreate(meters, this.context, () => this.context.createAnalyser())
      Reflect.apply(connect, this, [meter])
    }
    return Reflect.apply(connect, this, args)
  })
  onTestFinished(() => spy.mockRestore())

  function peakOf(meter: AnalyserNode): number {
    const samples = new Float32Array(meter.fftSize)
    if (meter.context.state === 'running') meter.getFloatTimeDomainData(samples)
    return Math.max(...samples)
  }

  /** The level of each wave of the test tone in the last half second of decoded sound, oldest first. */
  function recentLevels(context: BaseAudioContext): number[] {
    const samples = new Float32Array(LONGEST_RECORD)
    const meter = meters.get(context)
    if (meter) {
      const { fftSize } = meter
      meter.fftSize = LONGEST_RECORD
      meter.getFloatTimeDomainData(samples)
      meter.fftSize = fftSize
    }
    const wave = Math.ceil(context.sampleRate / TONE_HZ)
    return Array.from(
      { length: Math.floor(LONGEST_RECORD / wave) },
      (_, index) => Math.max(...samples.subarray(index * wave, (index + 1) * wave)) / TONE_PEAK,
    )
  }
  return { level: () => Math.max(0, ...[...meters.values()].map(peakOf)) / TONE_PEAK, recentLevels }
}
