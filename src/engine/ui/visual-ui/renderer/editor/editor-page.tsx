/*
 * Wraps the shared page with the hooks that make it an editor's view. A preview command supplies
 * motion for the page and its elements while rendering; after the commit `onCommit` restarts
 * motions for a new command and reports changed markup. `PreviewEnd`, mounted in the underlay,
 * reports when the command's time is over. Contexts hand preview widgets and dialogue settings to
 * the widgets below.
 */
import type { VisualUIDocument } from '@engine/types/visual-ui'
import { type ReactNode, use, useCallback, useLayoutEffect, useMemo, useRef } from 'react'
import {
  VisualUIAssetsReadyContext,
  type VisualUIDialoguePreview,
  VisualUIDialoguePreviewContext,
  VisualUIPreviewWidgetsContext,
} from '../../contexts'
import { resolveVisualUIDialogueBehavior } from '../../document/dialogue-behavior'
import { findDialogueLayers } from '../../document/dialogue-layers'
import { useMotionDeadline } from '../../presence/use-motion-deadline'
import { VisualUIParagraphBackdrop } from '../../widgets/previews/paragraph-backdrop'
import { PREVIEW_WIDGETS } from '../../widgets/previews/table'
import { pageMotionStyle } from '../motion-style'
import { type PageEditor, VisualUIPage } from '../page'
import type { VisualUIRendererProps } from '../renderer-props'
import { PAGE_MOTION_MARGIN_MS } from '../use-page-exit'
import { elementPreview, pagePreview, previewAnimationTotalMs, restartMotions } from './animation-preview'

/** The page as an authoring tool shows it: it takes no input, and plays motion only on command. */
export function EditorPage(props: VisualUIRendererProps) {
  const { document, animationPreview: command, onHtmlSnapshotChange } = props
  const playedId = useRef<number>(undefined)
  const reported = useRef<{ html: string; receiver: unknown }>(undefined)

  function reportMarkup(html: string): void {
    // Compares the receiver too, so a new callback gets the current markup even if nothing in it
    // has changed.
    if (reported.current?.html === html && reported.current.receiver === onHtmlSnapshotChange) return
    reported.current = { html, receiver: onHtmlSnapshotChange }
    onHtmlSnapshotChange?.(html)
  }

  const editor: PageEditor = {
    tabsActive: props.editorTabsActive,
    elementPreview: (el) => command && elementPreview(command, el),
    pageMotion(scale) {
      const phase = command && pagePreview(command, document)
      if (!phase) return undefined
      // A finished animation that fills stays on the root, where `restartMotions` finds it.
      return {
        ...pageMotionStyle(phase, { direction: command.phase, scale, layered: false }),
        animationFillMode: 'both',
      }
    },
    underlay(shown, hasMask) {
      // The backdrop goes to the first shown paragraph without a condition, and only on a page
      // without a mask. The key on `PreviewEnd` below mounts a new one for each command, which
      // resets its record of having ended.
      const paragraph = hasMask ? undefined : shown.find(({ type, visibleIf }) => type === 'paragraph' && !visibleIf)
      return (
        <>
          {paragraph && <VisualUIParagraphBackdrop el={paragraph} />}
          {command && (
            <PreviewEnd
              key={command.id}
              totalMs={previewAnimationTotalMs(command, document, shown)}
              onEnd={() => props.onAnimationPreviewComplete?.(command.id)}
            />
          )}
        </>
      )
    },
    onCommit(root) {
      // Runs after each commit, so the id tells a new command from another render of the same one,
      // which must not rewind its motion.
      if (command && command.id !== playedId.current) restartMotions(root)
      // Withdrawing the command clears the id, so the same id can be played again later.
      playedId.current = command?.id
      if (onHtmlSnapshotChange) reportMarkup(root.outerHTML)
    },
  }

  return (
    <VisualUIDialoguePreviewContext value={useDialoguePreview(props)}>
      <VisualUIPreviewWidgetsContext value={PREVIEW_WIDGETS}>
        <VisualUIPage {...props} editor={editor} />
      </VisualUIPreviewWidgetsContext>
    </VisualUIDialoguePreviewContext>
  )
}

/** Calls `onEnd` once, when a preview has had its time. Motion starts only once the page's assets are ready. */
function PreviewEnd({ totalMs, onEnd }: { totalMs: number; onEnd(): void }): ReactNode {
  // Held in a ref so that `end` keeps its identity while the parent passes a new `onEnd` at each
  // render; otherwise the deadline would be handed a different callback each time.
  const latest = useRef({ onEnd, hasEnded: false })
  useLayoutEffect(() => {
    latest.current.onEnd = onEnd
  })
  const end = useCallback(() => {
    if (latest.current.hasEnded) return
    // Set before the call, so a render that `onEnd` causes cannot lead to a second report.
    latest.current.hasEnded = true
    latest.current.onEnd()
  }, [])
  // Until the assets are ready there is no total to count down. The margin is added only where
  // something moves: a command that matches no motion has a total of 0 and gets none.
  useMotionDeadline(use(VisualUIAssetsReadyContext) ? totalMs : undefined, end, totalMs > 0 ? PAGE_MOTION_MARGIN_MS : 0)
  return null
}

function useDialoguePreview({
  document,
  editorDialoguePreviewBehavior: behavior,
  editorDialoguePreviewRevision: replayRevision = 0,
  editorDialogueWaitPreviewMode: waitPreviewMode = 'normal',
}: VisualUIRendererProps): VisualUIDialoguePreview {
  // Memoized because this is a context value: a new object at each render would render every
  // consumer again.
  return useMemo(
    () => ({
      behavior: behavior ?? resolveVisualUIDialogueBehavior(document),
      replayRevision,
      waitPreviewMode,
      inlineWaitCursor: findInlineWaitCursor(document),
    }),
    [document, behavior, replayRevision, waitPreviewMode],
  )
}

function findInlineWaitCursor(document: VisualUIDocument): VisualUIDialoguePreview['inlineWaitCursor'] {
  const { text, wait_cursor: element } = findDialogueLayers(document)
  // The cursor is shown inline only if it is placed at the end of the text and both layers exist;
  // in the other cases the preview gets none.
  if (!text || !element || element.hidden || element.props?.placement !== 'text-end') return undefined
  return { element, textElementId: text.id }
}
