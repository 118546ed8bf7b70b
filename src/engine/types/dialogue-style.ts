import type { DeepPartial } from '../base/records'
import type { DialogueStyleContent } from './project-meta'
import type { DialogueBoxV2Config, DialogueLayerRect, DialogueLayerTransform } from './slot-styles'
import type { VisualUIDocument } from './visual-ui'

/** What a style document or a style switch lays over the slot's style. */
export type DialogueBoxOverride = DeepPartial<DialogueBoxV2Config>

export interface DialogueStyleIdentity {
  /** "preset", "user", "system" or "extension". */
  source: string
  /** An extension's style is "extensionId:styleId". */
  id: string
}

/** What a style switch of the script has prepared. */
export type DialogueStyleSwitch =
  | {
      kind: 'replace'
      identity: DialogueStyleIdentity
      content: DialogueStyleContent
      /** Null leaves the style as it is. */
      override: DialogueBoxOverride | null
    }
  /** The style stays, and the switches before this one as well. */
  | { kind: 'patch'; override: DialogueBoxOverride }

export interface DialoguePortraitOverride {
  layerRect: DialogueLayerRect
  transform: DialogueLayerTransform
  appearance: {
    objectFit: 'cover' | 'contain'
    backgroundColor: string
    borderWidth: number
    borderColor: string
    borderRadius: number
  }
  /** 0 to 1. */
  opacity: number
  zIndex: number
}

/** The elements of a style document that the screen renderer draws beside the text. */
export interface VisualUISupplementalProjection {
  document: VisualUIDocument
  /** Places in the source document, from 1, so that these elements stack between the layers of the box. */
  zIndexByElementId: Record<string, number>
}

export type DialogueCoreLayerType = `dialogue-${'backdrop' | 'frame' | 'text' | 'name' | 'wait-cursor'}`
