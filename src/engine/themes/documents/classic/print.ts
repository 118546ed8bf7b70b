// Print of the templates that classic and mascot share, large enough for a phone.
import type { PageEdits } from '../edit-page'

/** The boxes of the dialogs are smaller than their templates, so their print shrinks. */
export const INPUT_PRINT: PageEdits['change'] = {
  // Below the field, one at each end.
  'input-content/input-error': { rect: { x: 700, y: 426, w: 574, h: 40 }, style: { fontSize: 28 } },
  'input-content/input-counter': {
    rect: { x: 150, y: 428, w: 500, h: 36 },
    style: { fontSize: 28, textAlign: 'left' },
  },
}

export const HISTORY_PRINT: PageEdits['change'] = {
  'history-item/history-speaker': { rect: { y: 12, h: 28 }, style: { fontSize: 20 } },
}

const BUTTON = { rect: { y: 506, h: 88 }, style: { fontSize: 34 } }

export const MESSAGE_PRINT: PageEdits['change'] = {
  'message-content/message-eyebrow': { style: { fontSize: 28 } },
  'message-content/message-message': { rect: { h: 130 }, style: { fontSize: 36 } },
  'message-content/message-description': { rect: { y: 370, h: 100 }, style: { fontSize: 30 } },
  'message-content/message-cancel': BUTTON,
  'message-content/message-confirm': BUTTON,
}
