import type { VisualUIDialogueBehavior, VisualUIDocument } from '@engine/types/visual-ui'
import type { VisualUIExternalMotion, VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import type { VisualUIRuntimeController } from './controller'

/** The editor's command to play a motion. A new `id` plays it again. */
export interface VisualUIAnimationPreview {
  id: number
  phase: 'enter' | 'exit'
  /** "page" plays the page's transition, "elements" the elements' motions, "all" both. */
  scope: 'page' | 'elements' | 'all'
  /** Every shown element by default. */
  elementIds?: readonly string[]
  ignoreDelay?: boolean
  /** Plays the motion as the item of a list at this index would. */
  templateIndex?: number
}

/** Read only when the services' mode is "editor". */
interface VisualUIEditorProps {
  animationPreview?: VisualUIAnimationPreview
  onAnimationPreviewComplete?: (id: number) => void
  /** The active index of each "tabs" element, by element id. */
  editorTabsActive?: Readonly<Record<string, number>>
  onHtmlSnapshotChange?: (html: string) => void
  editorDialoguePreviewBehavior?: Required<VisualUIDialogueBehavior>
  editorDialoguePreviewRevision?: number
  editorDialogueWaitPreviewMode?: 'normal' | 'auto'
}

export interface VisualUIRendererProps extends VisualUIEditorProps {
  document: VisualUIDocument
  services: VisualUIRuntimeServices
  controller?: VisualUIRuntimeController
  /** The game goes on around the screen. So it soon shows without what is late, and never gives way to a notice. */
  isPartOfGame?: boolean
  bindExitHandler?: (playExit: () => Promise<void>) => () => void
  /** The root lets pointers through; every element still takes them. */
  pointerEventsPassthrough?: boolean
  /** The root lets pointers through; only interactive elements take them. */
  rootPointerEventsPassthrough?: boolean
  /** When false, neither Escape nor the context menu closes the screen. */
  closeOnContextMenu?: boolean
  elementZIndexById?: ReadonlyMap<string, number>
  externalMotion?: VisualUIExternalMotion
  /** Used instead of measuring the host box. */
  fixedScale?: number
}
