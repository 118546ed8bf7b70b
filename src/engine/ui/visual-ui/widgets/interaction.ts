import { ownValue } from '@engine/base/records'
import type { VisualUIElementType } from '../elements/catalogue'

interface Interaction {
  /** Needs the pointer, whatever events the author gave the element. */
  takesInput: boolean
  /**
   * Plays the author's sounds when a part is pressed that is marked as in `sound-targets.ts`: `clickSound`, or
   * `toggleSound`. Without this the element sounds as a whole.
   */
  partSounds?: 'click' | 'toggle'
}

const NONE: Interaction = { takesInput: false }
const CONTROL: Interaction = { takesInput: true }
const CONTROL_WITH_PARTS: Interaction = { takesInput: true, partSounds: 'click' }
const TOGGLE: Interaction = { takesInput: true, partSounds: 'toggle' }

const INTERACTIONS: Readonly<Record<VisualUIElementType, Interaction>> = {
  text: NONE,
  image: NONE,
  button: CONTROL,
  rect: NONE,
  line: NONE,
  group: NONE,
  select: CONTROL_WITH_PARTS,
  switch: TOGGLE,
  slider: CONTROL_WITH_PARTS,
  checkbox: TOGGLE,
  input: CONTROL,
  tabs: CONTROL_WITH_PARTS,
  'save-grid': CONTROL,
  'data-list': CONTROL_WITH_PARTS,
  glossary: CONTROL_WITH_PARTS,
  'cg-gallery': CONTROL_WITH_PARTS,
  'cg-album': CONTROL,
  'music-gallery': CONTROL,
  'fragment-gallery': CONTROL,
  'history-list': CONTROL,
  paragraph: NONE,
  'background-mask': NONE,
  'dialogue-box': NONE,
  'dialogue-frame': NONE,
  'dialogue-text': NONE,
  'dialogue-name': NONE,
  'dialogue-portrait': NONE,
  'dialogue-wait-cursor': NONE,
  'dialogue-backdrop': NONE,
  toolbar: CONTROL,
  'toolbar-button': CONTROL,
  'choice-list': CONTROL,
  'choice-item': NONE,
  'choice-indicator': NONE,
  'choice-number': NONE,
  'choice-text': NONE,
  'input-dialog': CONTROL,
  'message-box': CONTROL,
  'loading-progress': NONE,
}

/** How the player meets an element of this type. */
export function interactionOf(type: string): Interaction {
  return ownValue(INTERACTIONS, type) ?? NONE
}
