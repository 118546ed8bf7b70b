/*
 * Previews the separate layers of a dialogue, its name, text and wait cursor, each as an element
 * of its own. They share no props, so what one must know of another comes through the preview
 * context: the wait mode, and the cursor element that is to follow a text. In auto mode the inline
 * cursor gives way and the wait cursor's layer draws the auto sign instead.
 */
import { readText } from '@engine/content/read'
import { use } from 'react'
import { VisualUIDialoguePreviewContext } from '../../contexts'
import { DEFAULT_DIALOGUE_PREVIEW_TEXT } from '../../document/dialogue-layers'
import { normalizeAutoWaitCursor, normalizeWaitCursor } from '../../document/legacy/dialogue-records'
import { DialogueNameLayer } from '../dialogue-layers/name'
import { DialogueText, DialogueTextLayer } from '../dialogue-layers/text'
import { TextEndCursor } from '../dialogue-layers/text-end-cursor'
import { dialogueTextPaintStyle } from '../dialogue-layers/text-paint'
import { DialogueWaitCursorLayer } from '../dialogue-layers/wait-cursor'
import type { ControlProps } from '../widget'
import { AutoCursorPreview } from './auto-cursor'
import { DialogueTextReveal } from './text-reveal'

export const DEFAULT_PREVIEW_NAME = '小满'

export function DialogueNamePreview({ el, services }: ControlProps) {
  const name = services.useResolvedText(readText(el.props?.previewName, DEFAULT_PREVIEW_NAME))
  return <DialogueNameLayer el={el} services={services} name={name} />
}

export function DialogueTextPreview({ el, services }: ControlProps) {
  // Only the reveal carries the inline cursor. Without a context there is no record of a cursor to
  // follow the text, so the plain branch leaves it out.
  const preview = use(VisualUIDialoguePreviewContext)
  const text = services.useResolvedText(readText(el.props?.previewText, DEFAULT_DIALOGUE_PREVIEW_TEXT))
  const paint = dialogueTextPaintStyle(el.style, el.props, services.resolveAssetUrl)
  return (
    <DialogueTextLayer el={el}>
      {preview ? (
        <DialogueTextReveal
          preview={preview}
          text={text}
          paint={paint}
          afterContent={<InlineCursor el={el} services={services} />}
        />
      ) : (
        <DialogueText paint={paint}>{text}</DialogueText>
      )}
    </DialogueTextLayer>
  )
}

/** The cursor of another element, where that one is to follow this text. */
function InlineCursor({ el, services }: ControlProps) {
  const { inlineWaitCursor, waitPreviewMode } = use(VisualUIDialoguePreviewContext) ?? {}
  // Each text preview with a context mounts this, so the id test is what lets just the followed
  // text draw the cursor.
  if (!inlineWaitCursor || inlineWaitCursor.textElementId !== el.id || waitPreviewMode === 'auto') return null
  const { id, rect, style, props } = inlineWaitCursor.element
  // The cursor is a square that fits its element: a rect of 40 by 24 gives a size of 24. Size and
  // colour stand after the spread so that they win over props of the same names.
  const cursor = normalizeWaitCursor({ ...props, size: Math.min(rect.w, rect.h), color: style?.color })
  return <TextEndCursor part="inline-wait-cursor" elementId={id} cursor={cursor} services={services} />
}

export function DialogueWaitCursorPreview({ el, services }: ControlProps) {
  const preview = use(VisualUIDialoguePreviewContext)
  // A missing context also ends here, since undefined is not 'auto'.
  if (preview?.waitPreviewMode !== 'auto') return <DialogueWaitCursorLayer el={el} services={services} />
  // The normalised record is read for its visibility alone. The preview below gets the prop as
  // authored and resolves the appearance itself.
  if (!normalizeAutoWaitCursor(el.props?.auto).visible) return null
  return (
    <div className="vui-dialogue-layer" data-visual-ui-dialogue-layer="wait-cursor">
      <AutoCursorPreview cursor={el.props?.auto} size={{ width: el.rect.w, height: el.rect.h }} services={services} />
    </div>
  )
}
