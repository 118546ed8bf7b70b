/*
 * Shows a dialogue box with a sample name and text, drawn through the same frame, text and cursor
 * parts that the dialogue box widget exports. The preview context steers it: with one, the text
 * goes through the reveal, without one it stands there whole. The context's wait mode then decides
 * which cursors are handed to the frame.
 */
import { readText } from '@engine/content/read'
import { use } from 'react'
import { VisualUIDialoguePreviewContext } from '../../contexts'
import { DEFAULT_DIALOGUE_PREVIEW_TEXT } from '../../document/dialogue-layers'
import { normalizeWaitCursor } from '../../document/legacy/dialogue-records'
import { AnchoredCursor, cursorPlace, DialogueBoxFrame, textEndCursor } from '../dialogue-box/dialogue-box'
import { DialogueText } from '../dialogue-layers/text'
import { dialogueTextPaintStyle } from '../dialogue-layers/text-paint'
import type { ControlProps } from '../widget'
import { AutoCursorPreview } from './auto-cursor'
import { DEFAULT_PREVIEW_NAME } from './dialogue-layers'
import { DialogueTextReveal } from './text-reveal'

export function DialogueBoxPreview(widget: ControlProps) {
  const { el, services } = widget
  const preview = use(VisualUIDialoguePreviewContext)
  const name = services.useResolvedText(readText(el.props?.previewName, DEFAULT_PREVIEW_NAME))
  const text = services.useResolvedText(readText(el.props?.previewText, DEFAULT_DIALOGUE_PREVIEW_TEXT))
  const paint = dialogueTextPaintStyle(el.style, el.props, services.resolveAssetUrl)
  // Without a context this is false, so a box outside a preview gets the ordinary cursors.
  const isAuto = preview?.waitPreviewMode === 'auto'
  // Auto mode drops the cursor at the text's end as well as the anchored one, so that the auto
  // sign does not appear beside a wait cursor.
  const inlineCursor = isAuto ? null : textEndCursor(widget)
  return (
    <DialogueBoxFrame
      {...widget}
      name={name}
      text={
        preview ? (
          <DialogueTextReveal preview={preview} text={text} paint={paint} afterContent={inlineCursor} />
        ) : (
          <>
            <DialogueText paint={paint}>{text}</DialogueText>
            {inlineCursor}
          </>
        )
      }
      cursor={isAuto ? <AutoCursor {...widget} /> : <AnchoredCursor {...widget} />}
    />
  )
}

function AutoCursor({ el, services }: ControlProps) {
  const cursor = normalizeWaitCursor(el.props?.waitCursor)
  // The auto sign has a size and visibility of its own but is placed by the record of the whole
  // wait cursor, which is why `cursorPlace` gets both.
  const { visible, size } = cursor.auto
  if (!visible) return null
  return (
    <div className="vui-dialogue-box-part" data-visual-ui-dialogue-wait-cursor="" style={cursorPlace(el, cursor, size)}>
      <AutoCursorPreview cursor={cursor.auto} size={{ width: size, height: size }} services={services} />
    </div>
  )
}
