/*
 * Renders one overlay mask as an SVG group: the definitions first, then the sheet with its
 * vignette and noise, cut by the hole. The loading state of image and texture is held here because
 * two places need it: the elements that load them report through the handlers, and the answer
 * decides whether the sheet is drawn and with which fill. The parts find each other through ids
 * with a common prefix, so a definition and its reference must change together.
 */
import { createLogger } from '@engine/base/log'
import type { StageMaskEffects } from '@engine/types/stage-mask'
import { type SheetProps, useSheetImage } from './sheet'
import { SheetFill, TextureSource } from './sheet-fill'
import { SheetHole } from './sheet-hole'

const log = createLogger('[StageMask]')

const VIGNETTE_LARGEST_CLEAR_PERCENT = 85
const NOISE_FULL_OPACITY = 0.42
const NOISE_SIZE_PER_FREQUENCY = 200

interface Props extends SheetProps {
  imageURL?: string
  textureURL?: string
}

/** One sheet with its hole. The page filters the group before it masks it, so the effects leave the hole's edge alone. */
export function OverlayMask({ mask, sheet, imageURL, textureURL }: Props) {
  const { id, effects, transitionOpacity } = mask
  const { idPrefix } = sheet
  const image = useSheetImage(imageURL, () =>
    log.warn('Overlay 蒙层图片加载失败，已跳过效果', { id, image: mask.image }),
  )
  const texture = useSheetImage(textureURL, () =>
    log.warn('Overlay 填充纹理加载失败，已回退到纯色', { id, texture: mask.texture }),
  )
  // Vignette and noise need no filter of their own here, but as part of the group they are blurred
  // and coloured along with the fill.
  const isFiltered = isOn(effects.blur) || adjustsColor(effects)
  return (
    <g>
      <defs>
        <SheetHole mask={mask} sheet={sheet} image={image} />
        {textureURL && <TextureSource mask={mask} sheet={sheet} texture={texture} />}
        {isFiltered && <EffectFilter mask={mask} sheet={sheet} />}
      </defs>
      {/* Without its image the sheet would have no hole. */}
      {(mask.shape !== 'image' || image.isLoaded) && (
        <g
          mask={`url(#${idPrefix}-mask)`}
          filter={isFiltered ? `url(#${idPrefix}-effects)` : undefined}
          opacity={transitionOpacity}
          data-stage-mask-transition-opacity={transitionOpacity}
          data-stage-mask-effects={isFiltered || isOn(effects.vignette) || isOn(effects.noise)}
        >
          <SheetFill mask={mask} sheet={sheet} texture={texture} />
          {isOn(effects.vignette) && <Vignette mask={mask} sheet={sheet} />}
          {isOn(effects.noise) && <Noise mask={mask} sheet={sheet} />}
        </g>
      )}
    </g>
  )
}

function isOn({ enabled, amount }: { enabled: boolean; amount: number }): boolean {
  return enabled && amount > 0
}

/**
 * Hue 0, saturation 100 and brightness 100 are neutral, so a colour effect left at these values
 * asks for no filter.
 */
function adjustsColor({ color }: StageMaskEffects): boolean {
  return color.enabled && (color.hue !== 0 || color.saturation !== 100 || color.brightness !== 100)
}

/**
 * The steps work on each other's result: blur, hue, saturation, then brightness, where 25 gives a
 * slope of 0.25 and turns white into a quarter grey. That holds only in sRGB; in the linear
 * colours that filters use by default, the same slope would come out much lighter.
 */
function EffectFilter({ mask: { effects }, sheet: { idPrefix, region } }: SheetProps) {
  const { blur, color } = effects
  const brightness = { type: 'linear', slope: color.brightness / 100 }
  return (
    <filter
      id={`${idPrefix}-effects`}
      {...region}
      filterUnits="userSpaceOnUse"
      colorInterpolationFilters="sRGB"
      data-stage-mask-effect-filter="true"
    >
      {isOn(blur) && <feGaussianBlur stdDeviation={blur.amount} />}
      {adjustsColor(effects) && (
        <>
          <feColorMatrix type="hueRotate" values={String(color.hue)} />
          <feColorMatrix type="saturate" values={String(color.saturation / 100)} />
          <feComponentTransfer>
            <feFuncR {...brightness} />
            <feFuncG {...brightness} />
            <feFuncB {...brightness} />
          </feComponentTransfer>
        </>
      )}
    </filter>
  )
}

function Vignette({ mask, sheet: { idPrefix, region } }: SheetProps) {
  const { amount, size } = mask.effects.vignette
  return (
    <>
      <radialGradient id={`${idPrefix}-vignette`}>
        <stop offset={`${Math.min(VIGNETTE_LARGEST_CLEAR_PERCENT, size)}%`} stopColor="black" stopOpacity={0} />
        <stop offset="100%" stopColor="black" stopOpacity={amount / 100} />
      </radialGradient>
      <rect {...region} fill={`url(#${idPrefix}-vignette)`} data-stage-mask-effect="vignette" />
    </>
  )
}

/**
 * The turbulence replaces the rectangle's own paint. An amount of 50 gives an opacity of 0.21, and
 * a size of 100 a base frequency of 0.5; a larger size makes a finer grain. The fixed seed keeps
 * the grain the same on each render.
 */
function Noise({ mask, sheet: { idPrefix, region } }: SheetProps) {
  const { amount, size } = mask.effects.noise
  return (
    <>
      <filter
        id={`${idPrefix}-noise`}
        {...region}
        filterUnits="userSpaceOnUse"
        colorInterpolationFilters="sRGB"
        data-stage-mask-noise-filter="true"
      >
        <feTurbulence type="fractalNoise" baseFrequency={size / NOISE_SIZE_PER_FREQUENCY} numOctaves={2} seed={8} />
      </filter>
      <rect
        {...region}
        filter={`url(#${idPrefix}-noise)`}
        opacity={(amount / 100) * NOISE_FULL_OPACITY}
        style={{ mixBlendMode: 'soft-light' }}
        data-stage-mask-effect="noise"
      />
    </>
  )
}
