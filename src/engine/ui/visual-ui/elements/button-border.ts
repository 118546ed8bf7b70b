/** Button-like widgets fall back to these too. They stand apart so that a widget does not pull in the catalogue. */
export const DEFAULT_VISUAL_UI_BUTTON_BORDER_COLOR = 'rgba(245, 245, 240, 0.35)'
export const DEFAULT_VISUAL_UI_BUTTON_BORDER_WIDTH = 1
