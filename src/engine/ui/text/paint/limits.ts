// What an author may ask of a text's paint. Lengths are pixels.

export const MAX_TEXT_SHADOWS = 8
export const MAX_TEXT_SHADOW_OFFSET = 1000
export const MAX_TEXT_SHADOW_BLUR = 128

export const MAX_TEXT_FILL_STOPS = 16
/** Percent of the text box's width. */
export const MAX_TEXT_TEXTURE_SCALE = 1000

/** For a stroke centred on the glyph's edge. */
export const MAX_LEGACY_TEXT_STROKE_WIDTH = 32
/** For each band outside the glyph. */
export const MAX_OUTER_TEXT_STROKE_WIDTH = 32
/** As CSS measures a stroke: room for both bands, on both sides of the edge. */
export const MAX_STROKE_WIDTH = 4 * MAX_OUTER_TEXT_STROKE_WIDTH
