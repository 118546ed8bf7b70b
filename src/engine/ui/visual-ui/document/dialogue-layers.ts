import { deepFreeze, keysOf } from '@engine/base/records'
import { isOneOf, readList, readRecord } from '@engine/content/read'
import type { DialogueCoreLayerType } from '@engine/types/dialogue-style'
import type { DialogueLayer } from '@engine/types/slot-styles'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import type { VisualUIParseResult } from './parse-document'

/** The element type of each layer of the box, which is also the id that the built-in documents give it. */
export const DEFAULT_DIALOGUE_LAYER_IDS = {
  backdrop: 'dialogue-backdrop',
  frame: 'dialogue-frame',
  text: 'dialogue-text',
  name: 'dialogue-name',
  wait_cursor: 'dialogue-wait-cursor',
} as const satisfies Record<DialogueLayer, DialogueCoreLayerType>

/** The `frameDecoration` of a layer that has none. */
export const EMPTY_DECORATION = deepFreeze({
  borderTop: '',
  borderRight: '',
  borderBottom: '',
  borderLeft: '',
  borderRadius: '',
  boxShadow: '',
})

export const DIALOGUE_CORE_LAYER_TYPES = Object.values(DEFAULT_DIALOGUE_LAYER_IDS)

/** What the text layer shows in an authoring preview. */
export const DEFAULT_DIALOGUE_PREVIEW_TEXT = '有些故事，会从一个看似普通的夜晚开始。\n而我们，刚好站在它的入口。'

type DialogueLayers = Partial<Record<DialogueLayer, VisualUIElement>>

export function firstOfType(document: VisualUIDocument, type: string): VisualUIElement | undefined {
  return document.elements.find((element) => element.type === type)
}

/** A document may hold several elements of a type; the box takes the one with the default id, else the first. */
export function findVisualUIDialogueCoreLayer(document: VisualUIDocument, type: DialogueCoreLayerType) {
  const candidates = document.elements.filter((element) => element.type === type)
  return candidates.find(({ id, refId }) => id === type || refId === type) ?? candidates[0]
}

export function findDialogueLayers(document: VisualUIDocument): DialogueLayers {
  return mapLayers(DEFAULT_DIALOGUE_LAYER_IDS, (type) => findVisualUIDialogueCoreLayer(document, type))
}

export function findPortraitElement(document: VisualUIDocument): VisualUIElement | undefined {
  return document.elements.find(({ type, hidden }) => type === 'dialogue-portrait' && !hidden)
}

/** Leaves out the layers that are absent before or after. */
export function mapLayers<From, To>(
  layers: Partial<Record<DialogueLayer, From>>,
  convert: (layer: From) => To | undefined,
): Partial<Record<DialogueLayer, To>> {
  const mapped: Partial<Record<DialogueLayer, To>> = {}
  for (const key of keysOf(layers)) {
    const layer = layers[key]
    const converted = layer === undefined ? undefined : convert(layer)
    if (converted !== undefined) mapped[key] = converted
  }
  return mapped
}

/**
 * Whether the author drew the box from layers alone. Such a projection hides what it does not draw, so it is neither
 * for a document without any layer, nor for one whose frame the parser had to drop.
 */
export function shouldForceFrameLessDialogueProjection({ document, rawDocument }: VisualUIParseResult): boolean {
  const isFrame = (element: unknown) => isOneOf(readRecord(element).type, ['dialogue-frame', 'dialogue-box'])
  if (readList(rawDocument.elements).some(isFrame)) return false
  return document.elements.some(({ type }) => isOneOf(type, DIALOGUE_CORE_LAYER_TYPES))
}
