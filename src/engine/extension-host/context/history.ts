/*
 * Opens the record of the play to extensions for reading and adding, and replays the voice of a
 * line. Entries are converted on the way in and out, because the voice is `voiceUri` outside and
 * `voiceURI` in the store. A replay runs as a sound track of its own, with an id by which its
 * start is recognised.
 */
import { listenTo } from '@engine/base/event-emitter'
import { takeTurnToSpeak } from '@engine/scripting/operations/dialogue/line-voice'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { QEVSoundType } from '@engine/types/kinds'
import type { HistoryEntry } from '@engine/types/play-records'
import type { HistoryEntrySummary } from '@engine/types/visual-ui-runtime'
import type { HistoryAPI, SDKHistorySnapshot } from '../../../sdk/api/player'
import type { ContextEvents } from './events'
import { useReading } from './use-reading'

export function createHistoryAPI(engine: QEVEngine, events: ContextEvents): HistoryAPI {
  const history = engine.getSubSystem(QEVEngineSubSystem.HistorySystem)
  const entries = () => history.getHistoryData().map(toSummary)
  // A shallow copy: a key added to it does not reach the record, but the values are shared.
  const choices = () => ({ ...history.getHistoryChoiceDatas() })
  const ifResults = () => ({ ...history.getHistoryIfStatmentDatas() })
  const inputs = () => history.getHistoryInputBoxDatas()
  const snapshot = (): SDKHistorySnapshot => ({
    entries: entries(),
    choices: choices(),
    ifResults: ifResults(),
    inputs: inputs(),
  })
  return {
    append: (entry) => history.addHistoryData(toStoredEntry(entry)),
    appendBatch: (added) => history.addHistoryDataBatch(added.map(toStoredEntry)),
    entries,
    choices,
    ifResults,
    inputs,
    replayVoice: (voiceUri) => replayVoice(engine, voiceUri),
    useSnapshot: () => useReading(events.source('history:changed'), snapshot),
  }
}

function toSummary({
  uuid,
  text,
  characterId,
  name,
  voiceURI,
  isReadBefore,
  isChoice,
}: HistoryEntry): HistoryEntrySummary {
  return { uuid, text, characterId, name, voiceUri: voiceURI, isReadBefore, isChoice }
}

function toStoredEntry({ voiceUri, ...entry }: HistoryEntrySummary): HistoryEntry {
  return { ...entry, voiceURI: voiceUri }
}

/**
 * Resolves once the voice has begun, not when it has ended, and rejects if it cannot be played.
 * Without a uri it does nothing.
 */
async function replayVoice(engine: QEVEngine, uri: string | undefined): Promise<void> {
  if (!uri) return
  const sound = engine.getSubSystem(QEVEngineSubSystem.SoundSystem)
  const id = `sdk-voice-${Date.now()}`
  takeTurnToSpeak(engine, id)
  const removers: (() => void)[] = []
  try {
    // The sound system's `play` ends before the file has loaded, so a missing file would look like one that plays.
    await new Promise<void>((resolve, reject) => {
      // Other tracks raise this event too, so only the one with this id counts.
      const settleFor = (track: { id: string }) => track.id === id && resolve()
      // Listens before loading, so that an early start is not missed. The engine's end resolves
      // the promise as well, which might otherwise stay pending.
      removers.push(listenTo(sound, 'sound-track-play-start', settleFor), engine.onDestroy(resolve))
      sound.loadTrack({ type: QEVSoundType.VOCAL, id, uri })
      sound
        .play(QEVSoundType.VOCAL, id, undefined, (event) => {
          if (event === 'loaderror' || event === 'playerror') reject(new Error(`语音无法播放 (${event}): ${uri}`))
          else resolve()
        })
        .catch(reject)
    })
  } finally {
    // Also takes back the hook on the engine's end, or each replay would leave one behind.
    for (const remove of removers) remove()
  }
}
