/*
 * Paints the sheet with a texture, a gradient or a flat colour. The texture's element in the
 * definitions reports through its handlers when it has loaded, and only then does the fill switch
 * to it. Until that moment, or after a failure, a texture fill shows the flat colour. The tiled
 * fit is drawn through a pattern, the other fits as one image over the whole region.
 */
import type { StageMaskDefinition } from '@engine/types/stage-mask'
import type { SheetImage, SheetProps } from './sheet'

/** Across the layer and down it, at a texture scale of 100 %. */
const TILES_PER_SIDE = 4

/** 0 degrees runs from top to bottom, 90 from left to right. */
const DIRECTION_DEGREES = { 'top-bottom': 0, 'left-right': 90, 'diag-down': 45, 'diag-up': 135 }

interface Props extends SheetProps {
  texture: SheetImage
}

/** Loads the fill texture, which is not drawn before it is there. Belongs in `defs`. */
export function TextureSource({ mask, sheet: { idPrefix, size }, texture }: Props) {
  // These fits need only the load event from here, as `TextureFill` draws the image itself; hence
  // one invisible pixel. A tiled texture loads through the image inside its pattern.
  if (mask.textureFit !== 'tile') {
    return <image {...texture.imageProps} width={1} height={1} opacity={0} data-stage-mask-texture-preload="true" />
  }
  // A layer side of 1920 at a scale of 50 gives tiles of 240. The lower limit of 1 matters because
  // a pattern with a side of 0 paints nothing.
  const tileSide = (layerSide: number) => Math.max(1, (layerSide * mask.textureScale) / 100 / TILES_PER_SIDE)
  const tile = { width: tileSide(size.width), height: tileSide(size.height) }
  return (
    <pattern id={`${idPrefix}-texture-pattern`} {...tile} patternUnits="userSpaceOnUse">
      <image {...texture.imageProps} {...tile} preserveAspectRatio="xMidYMid slice" />
    </pattern>
  )
}

export function SheetFill({ mask, sheet, texture }: Props) {
  const { idPrefix, region } = sheet
  if (texture.isLoaded) return <TextureFill mask={mask} sheet={sheet} texture={texture} />
  if (mask.fillMode === 'gradient') {
    return (
      <>
        <linearGradient id={`${idPrefix}-gradient`} {...gradientVector(mask.gradientDirection)}>
          <stop offset="0%" stopColor={mask.gradientStart} />
          <stop offset="100%" stopColor={mask.gradientEnd} />
        </linearGradient>
        <rect {...region} fill={`url(#${idPrefix}-gradient)`} opacity={mask.opacity} data-stage-mask-fill="gradient" />
      </>
    )
  }
  return (
    <rect
      {...region}
      fill={mask.color}
      opacity={mask.opacity}
      data-stage-mask-fill="solid"
      data-stage-mask-texture-fallback={mask.fillMode === 'texture' || undefined}
    />
  )
}

function TextureFill({ mask, sheet: { idPrefix, size, region }, texture }: Props) {
  const { textureFit, textureBlend } = mask
  const common = {
    ...region,
    opacity: mask.textureOpacity,
    style: textureBlend === 'normal' ? undefined : { mixBlendMode: textureBlend },
    'data-stage-mask-fill': 'texture',
    'data-stage-mask-texture-fit': textureFit,
  }
  if (textureFit === 'tile') return <rect {...common} fill={`url(#${idPrefix}-texture-pattern)`} />
  const scale = mask.textureScale / 100
  // Scaling runs about the layer's middle. With a width of 320 and a scale of 0.5, the left edge
  // moves from 0 to 80 while 160 stays where it is.
  const [x, y] = [size.width / 2, size.height / 2]
  return (
    <image
      {...common}
      {...texture.imageProps}
      preserveAspectRatio={textureFit === 'contain' ? 'xMidYMid meet' : 'xMidYMid slice'}
      transform={scale === 1 ? undefined : `translate(${x} ${y}) scale(${scale}) translate(${-x} ${-y})`}
    />
  )
}

/** The end points lie on the border of the filled box. */
export function gradientVector(direction: StageMaskDefinition['gradientDirection']) {
  const radians = ((typeof direction === 'number' ? direction : DIRECTION_DEGREES[direction]) * Math.PI) / 180
  const [sine, cosine] = [Math.sin(radians), Math.cos(radians)]
  // Stretches the direction until its larger part touches the border. At 30 degrees the cosine,
  // 0.866, gives a reach of 57.735, so x runs from 21.1325 % to 78.8675 % and y from 0 % to 100 %.
  // The larger part is at least 0.707, so the division cannot meet a zero. As percentages of the
  // box, 45 degrees runs from corner to corner even in a wide one.
  const reach = 50 / Math.max(Math.abs(sine), Math.abs(cosine))
  const percent = (offset: number) => `${Number((50 + offset * reach).toFixed(4))}%`
  return { x1: percent(-sine), y1: percent(-cosine), x2: percent(sine), y2: percent(cosine) }
}
