import { attempt } from '@engine/base/errors'
import type { OutputGain } from './audio-library'

/** Reroutes the source through a new gain node to the speakers. On a failure it is put on `plainOutput`. */
export function insertOutputGain(source: AudioNode, plainOutput: AudioNode): OutputGain {
  try {
    const node = source.context.createGain()
    source.disconnect()
    source.connect(node).connect(source.context.destination)
    return {
      set(gain) {
        node.gain.value = gain
      },
      disconnect() {
        attempt(() => source.disconnect())
        attempt(() => node.disconnect())
      },
    }
  } catch (error) {
    attempt(() => {
      source.disconnect()
      source.connect(plainOutput)
    })
    throw error
  }
}
