/** The motion target that wraps the whole box. */
export const DIALOGUE_MOTION_ROOT_ID = '$root'

export type DialoguePresentationIntent = 'show' | 'hide' | 'destroy'

export interface DialoguePresentationSnapshot {
  phase: 'absent' | 'entering' | 'visible' | 'exiting' | 'hidden'
  /** On screen: entering, visible or exiting. */
  present: boolean
  interactive: boolean
  generation: number
  intent?: DialoguePresentationIntent
}
