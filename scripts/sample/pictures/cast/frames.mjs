/** Figures stand on x = 0, from the thighs up. */
export const FIGURE = { x: -320, y: 0, width: 640, height: 1300 }
/** What the dialogue box shows of a speaker. */
export const BUST = { x: -240, y: 40, width: 480, height: 480 }
/** Pixels to a unit of the drawing: enough for a figure that stands near. */
export const SCALE = 1.2
