import { dropAbsent } from '@engine/base/records'
import type { CharacterFocusData } from '@engine/types/character'
import { distinctCharacterIds } from '../character-ids'

/** Shared by all the characters of its request. */
interface FocusEntry {
  order: number
  data: CharacterFocusData
}

/** The focus requests of a replay, reduced to each character's last one and the last that moved the camera. */
export class FocusRecords {
  private readonly byCharacter = new Map<string, FocusEntry>()
  private nextOrder = 0
  private latestCamera?: FocusEntry

  record(request: CharacterFocusData): void {
    const entry = { order: this.nextOrder++, data: dropAbsent(request) }
    for (const id of distinctCharacterIds(request.characterIds)) this.byCharacter.set(id, entry)
    const { cameraMotion = 'none', cameraZoom } = request
    if (cameraMotion !== 'none' || cameraZoom !== undefined) this.latestCamera = entry
  }

  forget(id: string): void {
    this.byCharacter.delete(id)
  }

  forgetAllCharacters(): void {
    this.byCharacter.clear()
  }

  forgetCamera(): void {
    this.latestCamera = undefined
  }

  /** The requests that lead to the end state at once. The camera rides on the first of its characters still in focus. */
  toRequests(): CharacterFocusData[] {
    const groups = new Map<FocusEntry, string[]>()
    for (const [id, entry] of this.byCharacter) groups.set(entry, [...(groups.get(entry) ?? []), id])

    const camera = this.latestCamera
    const carrier = camera?.data.characterIds.map((id) => this.byCharacter.get(id)).find(Boolean) ?? camera
    if (carrier && !groups.has(carrier)) groups.set(carrier, [])

    return [...groups]
      .sort(([a], [b]) => a.order - b.order)
      .map(([entry, characterIds]) => ({
        ...entry.data,
        ...(camera && entry === carrier ? cameraFieldsOf(camera.data) : STILL_CAMERA),
        characterIds,
        waitForCharacterEntry: false,
        blockUntilCharacterEntry: false,
        transition: { ...entry.data.transition, enabled: false, duration: 0, blocking: true },
      }))
  }
}

const STILL_CAMERA = { cameraMotion: 'none', cameraZoom: undefined } as const

function cameraFieldsOf(data: CharacterFocusData): Partial<CharacterFocusData> {
  const { cameraMotion, cameraTargets, cameraCenterMode, cameraCenterPosition, cameraZoom } = data
  return { cameraMotion, cameraTargets, cameraCenterMode, cameraCenterPosition, cameraZoom }
}
