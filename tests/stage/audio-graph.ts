/*
 * Spies on the Web Audio prototypes to tell which of the sample's sounds start, which still loop
 * and at what gain. A source is named by matching its buffer's length with durations measured
 * beforehand. Sounds that start before the watch is set up are not seen.
 */
import { onTestFinished, vi } from 'vitest'
import { ASSETS_SERVER } from './sample'

const FILES = { theme: 'bgm/theme.wav', sea: 'se/sea.wav', door: 'se/door.wav' }
const SAME_DURATION_SECONDS = 0.01

async function measureDurations(): Promise<[name: string, seconds: number][]> {
  const decoder = new OfflineAudioContext(1, 1, 44_100)
  return Promise.all(
    Object.entries(FILES).map(async ([name, file]) => {
      const response = await fetch(ASSETS_SERVER + file)
      return [name, (await decoder.decodeAudioData(await response.arrayBuffer())).duration]
    }),
  )
}

/** Follows the sample's sounds through the browser's audio graph, telling them apart by their length. */
export async function watchAudioGraph() {
  const durations = await measureDurations()
  const started: string[] = []
  const sounding = new Map<AudioBufferSourceNode, string>()
  // Taken before the spies replace them, so that the mocks can go on to the real methods without
  // calling themselves.
  const { start, stop } = AudioBufferSourceNode.prototype
  const spies = [
    vi.spyOn(AudioNode.prototype, 'connect'),
    vi.spyOn(AudioBufferSourceNode.prototype, 'start').mockImplementation(function (
      this: AudioBufferSourceNode,
      ...args
    ) {
      const length = this.buffer?.duration ?? 0
      // A buffer of any other length matches nothing and is played without being recorded.
      const [name] = durations.find(([, seconds]) => Math.abs(seconds - length) < SAME_DURATION_SECONDS) ?? []
      if (name) {
        started.push(name)
        sounding.set(this, name)
      }
      start.apply(this, args)
    }),
    vi.spyOn(AudioBufferSourceNode.prototype, 'stop').mockImplementation(function (
      this: AudioBufferSourceNode,
      ...args
    ) {
      // A sound that runs out by itself stays in the map, which `loops` hides by keeping looping
      // sources only.
      sounding.delete(this)
      stop.apply(this, args)
    }),
  ] as const
  const stopWatching = () => {
    for (const spy of spies) spy.mockRestore()
  }
  onTestFinished(stopWatching)

  function gainOf(source: AudioNode): number | undefined {
    const { contexts, calls } = spies[0].mock
    // The latest connection of the source counts. One that was never connected has index -1 and so
    // no gain.
    const next: unknown = calls[contexts.lastIndexOf(source)]?.[0]
    // Gains are 32-bit floats: 0.8 reads as 0.800000011920929 and is rounded back to 0.8.
    return next instanceof GainNode ? Number(next.gain.value.toFixed(2)) : undefined
  }

  return {
    /** Each looping sound with its gain; one that sounds twice is listed twice. */
    loops: () =>
      [...sounding]
        .filter(([source]) => source.loop)
        .map(([source, name]) => [name, gainOf(source)])
        .sort(),
    /** What was started since the last call. */
    takeStarted: () => started.splice(0).sort(),
    stop: stopWatching,
  }
}
