// Stands in for the Pixi 7 packages that the Spine 3.8 packages import; scripts/pixi-7-alias.mjs points them here.
export { Matrix } from 'pixi.js'

/** A slot's blend mode is one of these values, so they are the names that Pixi 8 takes. */
export const BLEND_MODES = { NORMAL: 'normal', ADD: 'add', MULTIPLY: 'multiply', SCREEN: 'screen' }

// The rest serves only the packages' own display and atlas reader, which are never run, but must be importable.
class Unused {}

export {
  Unused as ALPHA_MODES,
  Unused as Container,
  Unused as DRAW_MODES,
  Unused as Graphics,
  Unused as MIPMAP_MODES,
  Unused as Polygon,
  Unused as Rectangle,
  Unused as SCALE_MODES,
  Unused as SimpleMesh,
  Unused as Sprite,
  Unused as Texture,
  Unused as Transform,
  Unused as utils,
}
