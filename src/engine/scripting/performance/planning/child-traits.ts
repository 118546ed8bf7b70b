import { readList, readRecord } from '@engine/content/read'
import { type OPNode, OPType } from '@engine/types/operation'

/** What a child does to the text and the characters, as far as the order of cues depends on it. */
export interface PerformanceChildTraits {
  /** Types text, which takes time after the child has begun. */
  typing?: boolean
  /** Changes the text on screen. */
  text?: boolean
  /** Brought on stage or taken off it. */
  entranceCharacters?: string[]
  touchedCharacters?: string[]
  /** Acts on whoever is on stage when it begins, and takes the camera from the speaker whom it is following. */
  touchesAllCharacters?: boolean
  /** Who must not be on stage anew before this child has run, when it ends a cue. */
  wrapUpCharacters?: string[]
}

const NO_TRAITS: PerformanceChildTraits = {}

export function classifyPerformanceChild(node: OPNode | undefined): PerformanceChildTraits {
  const data = readRecord(node?.data)
  switch (node?.type) {
    case OPType.OP_Dialogue: {
      const staged = readRecord(data.stageCharacterVisibility).id
      return { typing: true, text: true, entranceCharacters: ids(data.characterId, staged) }
    }
    case OPType.OP_DestroyDialogue:
    case OPType.OP_ShowParagraph:
    case OPType.OP_AdvanceParagraph:
    case OPType.OP_HideParagraph:
      return { text: true }
    case OPType.OP_ShowCharacter:
      return { entranceCharacters: ids(data.id) }
    case OPType.OP_DestroyCharacter: {
      const removed = ids(data.id, ...readList(data.targets).map((target) => readRecord(target).id))
      return { entranceCharacters: removed, wrapUpCharacters: removed }
    }
    case OPType.OP_SetCharacterVisibility:
      return { touchedCharacters: ids(data.id), wrapUpCharacters: ids(data.id) }
    case OPType.OP_UpdateCharacter:
      return { touchedCharacters: ids(data.id) }
    case OPType.OP_SetCharacterStyle:
    case OPType.OP_SetCharacterFocus:
      return { touchedCharacters: ids(...readList(data.characterIds)) }
    case OPType.OP_Camera:
    case OPType.OP_ShakeCamera:
    case OPType.OP_ResetCamera:
    case OPType.OP_RealCamera:
      return { touchesAllCharacters: true }
    case OPType.OP_ChangeScene:
      return data.reset_camera ? { touchesAllCharacters: true } : NO_TRAITS
    default:
      return NO_TRAITS
  }
}

/** The text that a child leaves on screen, or undefined when it leaves the text as it was. */
export function performanceTextStateAfter(node: OPNode | undefined): 'dialogue' | 'paragraph' | 'closed' | undefined {
  switch (node?.type) {
    case OPType.OP_Dialogue:
      return 'dialogue'
    case OPType.OP_ShowParagraph:
    case OPType.OP_AdvanceParagraph:
      return 'paragraph'
    case OPType.OP_DestroyDialogue:
    case OPType.OP_HideParagraph:
      return 'closed'
    default:
      return undefined
  }
}

function ids(...values: readonly unknown[]): string[] {
  return [...new Set(values.filter((value): value is string => typeof value === 'string' && value !== ''))]
}
