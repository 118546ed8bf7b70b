/*
 * Turns a document whose dialogue box is a single element into one with a layer for each part, and
 * brings two older shapes up to date on the way. The order is fixed: a managed portrait is
 * detached first, then a document that already has a core layer just gets its cursor's default
 * rect, and otherwise the box is swapped for its layers. The layer builders share no state; they
 * read the same filled-in box, and portrait, name and cursor are placed on the frame by one
 * helper. Changes go into copies, so callers can compare documents by identity.
 */
import { dropAbsent, isRecord } from '@engine/base/records'
import { presentMembers } from '@engine/content/members'
import { isOneOf, readLooseNumber, readOneOf, readRecord, readText } from '@engine/content/read'
import type { DialogueAnchor, VisualUIDocument, VisualUIElement, VisualUIRect } from '@engine/types/visual-ui'
import { anchoredPosition } from '../../../text/paint/layer-geometry'
import {
  DEFAULT_DIALOGUE_PREVIEW_TEXT,
  DIALOGUE_CORE_LAYER_TYPES,
  firstOfType,
  DEFAULT_DIALOGUE_LAYER_IDS as LAYER,
} from '../dialogue-layers'
import { parseRect } from '../element'
import {
  DEFAULT_FRAME_FILL,
  normalizeNameCard,
  normalizePortrait,
  normalizeTextPadding,
  normalizeWaitCursor,
  pickFrameStyle,
  pickSurfaceProps,
  pickTextProps,
  pickTextStyle,
} from './dialogue-records'

/**
 * Not one of the core layers: a box with a separate portrait beside it still counts as unsplit.
 */
const PORTRAIT = 'dialogue-portrait'

/** The one-element box with every part that may be missing filled in. */
type LegacyBox = VisualUIElement & Required<Pick<VisualUIElement, 'anchor' | 'style' | 'props'>>

/**
 * One core layer at the top level is enough; children are not searched.
 */
export function hasSplitDialogueLayers({ elements }: VisualUIDocument): boolean {
  return elements.some(({ type }) => isOneOf(type, DIALOGUE_CORE_LAYER_TYPES))
}

/** Replaces the one-element dialogue box by its layers. Returns the same document when nothing in it is old. */
export function splitLegacyDialogueBoxDocument(legacy: VisualUIDocument): VisualUIDocument {
  // This has to come first, because documents that are already split can hold a managed portrait
  // too, and both returns below build on the result.
  const document = detachLegacyManagedPortrait(legacy)
  // A box that stands beside split layers is left as it is.
  if (hasSplitDialogueLayers(document)) return withCursorDefaultRects(document)
  const box = firstOfType(document, 'dialogue-box')
  if (!box) return document

  const hasPortrait = firstOfType(document, PORTRAIT) !== undefined
  // A portrait that the document already has wins over the one the box would produce.
  const layers = splitLegacyDialogueBoxElement(box, document).filter(({ type }) => !hasPortrait || type !== PORTRAIT)
  // The match is by identity, so the box must come from this same document object. Flattening puts
  // the layers at the box's index and keeps the paint order of its neighbours.
  return { ...document, elements: document.elements.flatMap((element) => (element === box ? layers : element)) }
}

/** A managed portrait pushed the text and the name aside, and remembered where they had been. They move back. */
function detachLegacyManagedPortrait(document: VisualUIDocument): VisualUIDocument {
  // The presence of either key marks the portrait as managed, even when its value is null.
  const portrait = document.elements.find(
    ({ type, props = {} }) => type === PORTRAIT && ('textLayoutMemory' in props || 'nameLayoutMemory' in props),
  )
  if (!portrait) return document

  const { textLayoutMemory, nameLayoutMemory, objectFit, previewPortraitAsset } = readRecord(portrait.props)
  // The keys are default layer ids but are looked up by element type below, which works because
  // the two are equal. An undefined rect means that the layer stays where it is.
  const rectByType = new Map<string, VisualUIRect | undefined>([
    [LAYER.text, rememberedRect(textLayoutMemory)],
    [LAYER.name, rememberedRect(nameLayoutMemory)],
  ])
  // These props replace the old ones as a whole. That removes both memory keys, so a second pass
  // no longer finds a managed portrait. Any fit other than 'contain' becomes 'cover'.
  const props = {
    objectFit: readOneOf(objectFit, ['contain'], 'cover'),
    previewPortraitAsset: readText(previewPortraitAsset),
  }
  const elements = document.elements.flatMap((element): VisualUIElement | [] => {
    // The empty list makes a hidden portrait disappear from the flattened result; a shown one
    // loses its leftover hidden flag.
    if (element === portrait) return element.hidden ? [] : presentMembers({ ...element, hidden: undefined, props })
    const rect = rectByType.get(element.type)
    return rect ? { ...element, rect } : element
  })
  return { ...document, elements }
}

/** The rectangle that a layer had while the portrait was hidden. */
function rememberedRect(memory: unknown): VisualUIRect | undefined {
  // The memory is either a record with a hiddenRect or the rect itself. A hiddenRect that is
  // present but unusable does not fall back to the outer record.
  return parseRect(readRecord(memory).hiddenRect ?? memory)
}

/** `fixedDefaultRect` is where a cursor that followed the text returns to when it is anchored again. */
function withCursorDefaultRects(document: VisualUIDocument): VisualUIDocument {
  const lacksRect = ({ type, props }: VisualUIElement) =>
    type === LAYER.wait_cursor && !isRecord(props?.fixedDefaultRect)
  // Returning the same object keeps a finished document free of needless copies.
  if (!document.elements.some(lacksRect)) return document
  // The rect is copied so that moving the cursor later cannot change its default as well.
  const elements = document.elements.map((element) =>
    lacksRect(element) ? { ...element, props: { ...element.props, fixedDefaultRect: { ...element.rect } } } : element,
  )
  return { ...document, elements }
}

/** The layers in paint order. They have no selector ids, and the box's events and animation are not carried over. */
function splitLegacyDialogueBoxElement(element: VisualUIElement, { canvas }: VisualUIDocument): VisualUIElement[] {
  // The builders below read style and props without checks, so the gaps are filled once here.
  const { anchor = 'b', style = {}, props = {} } = element
  const box: LegacyBox = { ...element, anchor, style, props }
  return dropAbsent([
    backdropLayer(box, canvas),
    frameLayer(box),
    textLayer(box),
    ...portraitLayers(box),
    nameLayer(box),
    waitCursorLayer(box),
  ])
}

/** The dialogue motion finds a layer by an id or a reference id that equals its type. */
function layer(type: string, name: string, { anchor }: LegacyBox) {
  return { id: type, refId: type, type, name, anchor }
}

function backdropLayer(box: LegacyBox, { width, height }: VisualUIDocument['canvas']): VisualUIElement {
  // The backdrop covers the canvas rather than the box, and its anchor 'c' must follow the spread
  // to replace the box's. With no backdropOpacity it is black at opacity 0, so nothing shows.
  return {
    ...layer(LAYER.backdrop, '舞台遮罩', box),
    rect: { x: 0, y: 0, w: width, h: height },
    anchor: 'c',
    style: { fill: '#000000', opacity: readLooseNumber(box.props.backdropOpacity, 0, 0, 100) },
    props: {},
  }
}

function frameLayer(box: LegacyBox): VisualUIElement {
  // The frame alone inherits the box's hidden and locked flags and its name. An override needs a
  // literal true on a box that is shown, so a hidden box with runtimeOverride true gives false.
  return {
    ...layer(LAYER.frame, box.name || '框体背景', box),
    rect: box.rect,
    hidden: box.hidden || undefined,
    locked: box.locked,
    style: pickFrameStyle(box.style),
    props: {
      runtimeOverride: !box.hidden && box.props.runtimeOverride === true,
      ...pickSurfaceProps(box.props, DEFAULT_FRAME_FILL),
    },
  }
}

/**
 * Padding moves the origin by left and top and shrinks the size by both sides: 1600 wide with 64
 * on each side leaves 1472. Padding larger than the box gives a size of 0, never a negative one.
 */
function textLayer(box: LegacyBox): VisualUIElement {
  const { rect, style, props } = box
  const { top, right, bottom, left } = normalizeTextPadding(props.textPadding)
  return {
    ...layer(LAYER.text, '对白文本', box),
    rect: {
      x: rect.x + left,
      y: rect.y + top,
      w: Math.max(0, rect.w - left - right),
      h: Math.max(0, rect.h - top - bottom),
    },
    style: pickTextStyle(style, props.textSurface),
    props: { ...pickTextProps(props), previewText: readText(props.previewText, DEFAULT_DIALOGUE_PREVIEW_TEXT) },
  }
}

/**
 * Offsets count towards positive x and y, so insets from the right and bottom edges are negated.
 * On a frame ending at 1760, an edge offset of 24 and a size of 240 put the left edge at 1760 - 24
 * - 240 = 1496.
 */
function portraitLayers(box: LegacyBox): VisualUIElement[] {
  const portrait = normalizePortrait(box.props.portrait)
  if (!portrait.visible) return []
  const { size, edgeOffset, borderColor, borderWidth } = portrait
  const isRight = portrait.placement === 'right'
  const offset = { offsetX: isRight ? -edgeOffset : edgeOffset, offsetY: -portrait.bottomOffset }
  return [
    {
      ...layer(PORTRAIT, '对白头像', box),
      rect: placedOnFrame(box, isRight ? 'bottom-right' : 'bottom-left', { width: size, height: size, ...offset }),
      style: { fill: portrait.backgroundColor, borderColor, borderWidth, radius: portrait.borderRadius, opacity: 100 },
      props: { objectFit: portrait.objectFit, previewPortraitAsset: readText(box.props.previewPortraitAsset) },
    },
  ]
}

/**
 * An empty font family is turned into an absent one, but an empty colour is kept, since it means
 * that the colour was cleared. The element's own opacity stays 100 because background and text
 * carry separate opacities in the props.
 */
function nameLayer(box: LegacyBox): VisualUIElement {
  const card = normalizeNameCard(box.props.nameCard)
  return {
    ...layer(LAYER.name, '角色名', box),
    rect: placedOnFrame(box, card.anchor, card),
    hidden: !card.visible || undefined,
    style: {
      fill: card.fill,
      borderColor: card.borderColor,
      borderWidth: card.borderWidth,
      radius: card.borderRadius,
      fontFamily: card.fontFamily || undefined,
      fontSize: card.fontSize,
      fontWeight: card.fontWeight,
      italic: card.fontStyle === 'italic' || undefined,
      color: card.color,
      textFill: card.textFill,
      letterSpacing: card.letterSpacing,
      textAlign: card.textAlign,
      opacity: 100,
    },
    props: {
      backgroundOpacity: card.backgroundOpacity,
      textOpacity: card.textOpacity,
      ...pickSurfaceProps(card, 'transparent'),
      ...pickTextProps(card),
      previewName: readText(box.props.previewName, '小满'),
      hideBackgroundWhenEmpty: card.hideBackgroundWhenEmpty,
    },
  }
}

function waitCursorLayer(box: LegacyBox): VisualUIElement {
  // What is named here moves to the rect, the style or the hidden flag; the rest lands in the
  // props, so a new cursor field is carried over without a change here.
  const { visible, position, offsetX, offsetY, size, color, ...props } = normalizeWaitCursor(box.props.waitCursor)
  const rect = placedOnFrame(box, position, { width: size, height: size, offsetX, offsetY })
  return {
    ...layer(LAYER.wait_cursor, '等待提示', box),
    rect,
    hidden: !visible || undefined,
    style: { color, opacity: 100 },
    props: { ...props, fixedDefaultRect: { ...rect } },
  }
}

/**
 * Gives a part its rect from an anchor on the frame and an offset. A cursor of 20 at
 * 'bottom-right' with offsets -28 and -24, on a frame ending at 1760 and 1040, lands at 1712, 996.
 */
function placedOnFrame(
  { rect }: LegacyBox,
  anchor: DialogueAnchor,
  part: { width: number; height: number; offsetX: number; offsetY: number },
): VisualUIRect {
  const frame = { x: rect.x, y: rect.y, width: rect.w, height: rect.h }
  return {
    ...anchoredPosition(anchor, part, frame, { x: part.offsetX, y: part.offsetY }),
    w: part.width,
    h: part.height,
  }
}
