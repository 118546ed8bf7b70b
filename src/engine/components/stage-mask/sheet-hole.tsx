import type { Rect } from '@engine/base/coordinates'
import type { StageMaskDefinition } from '@engine/types/stage-mask'
import type { SheetImage, SheetProps } from './sheet'

/** A hard-edged sheet overlaps the outline by this much, so that no seam shows beside a clip of the same shape. */
const HARD_EDGE_GUARD = 0.5
const SMALLEST_SIDE = 0.0001
const FEATHER_REACH_IN_DEVIATIONS = 3

const IMAGE_ASPECTS = { stretch: 'none', cover: 'xMidYMid slice', contain: 'xMidYMid meet' }

/** Turns the image black where it is to cut the sheet and white where it is to show it, and keeps its alpha. */
const IMAGE_COLOR_MATRICES = {
  alpha: {
    inside: '0 0 0 0 0  0 0 0 0 0  0 0 0 0 0  0 0 0 1 0',
    outside: '0 0 0 0 1  0 0 0 0 1  0 0 0 0 1  0 0 0 1 0',
  },
  luma: {
    inside: '-1 0 0 0 1  0 -1 0 0 1  0 0 -1 0 1  0 0 0 1 0',
    outside: '1 0 0 0 0  0 1 0 0 0  0 0 1 0 0  0 0 0 1 0',
  },
}

/** The luminance mask of a sheet, with its filters: white lets the sheet show, black cuts it. */
export function SheetHole({ mask, sheet: { idPrefix, size, region }, image }: SheetProps & { image: SheetImage }) {
  const { shape, feather, rotation, visibility } = mask
  const overscan = -region.x
  const centerX = (mask.centerX * size.width) / 100
  const centerY = (mask.centerY * size.height) / 100
  const width = (mask.width * size.width) / 100
  const height = (mask.height * size.height) / 100
  const box = { x: centerX - width / 2, y: centerY - height / 2, width, height }
  const isHardEdged = shape !== 'image' && feather <= 0
  const edgeId = `${idPrefix}-${isHardEdged ? 'hard-edge' : 'blur'}`
  return (
    <>
      {isHardEdged && (
        <filter id={edgeId} {...grow(box, overscan)} filterUnits="userSpaceOnUse">
          <feComponentTransfer>
            <feFuncA type="discrete" tableValues="0 1" />
          </feComponentTransfer>
        </filter>
      )}
      {feather > 0 && (
        <filter
          id={edgeId}
          {...grow(box, feather * FEATHER_REACH_IN_DEVIATIONS)}
          filterUnits="userSpaceOnUse"
          colorInterpolationFilters="sRGB"
        >
          <feGaussianBlur stdDeviation={feather} />
        </filter>
      )}
      {shape === 'image' && (
        <filter id={`${idPrefix}-image-color`} colorInterpolationFilters="sRGB">
          <feColorMatrix values={IMAGE_COLOR_MATRICES[mask.imageChannel][visibility]} />
        </filter>
      )}
      <mask id={`${idPrefix}-mask`} {...region} maskUnits="userSpaceOnUse" style={{ maskType: 'luminance' }}>
        <rect {...region} fill={visibility === 'inside' ? 'white' : 'black'} />
        <g
          transform={rotation ? `rotate(${rotation} ${centerX} ${centerY})` : undefined}
          filter={isHardEdged || feather > 0 ? `url(#${edgeId})` : undefined}
          data-stage-mask-hard-edge={isHardEdged || undefined}
        >
          {shape === 'image' ? (
            <image
              {...image.imageProps}
              {...box}
              preserveAspectRatio={IMAGE_ASPECTS[mask.imageFit]}
              filter={`url(#${idPrefix}-image-color)`}
              data-stage-mask-image-fit={mask.imageFit}
            />
          ) : (
            <Geometry mask={mask} box={box} />
          )}
        </g>
      </mask>
    </>
  )
}

function Geometry({ mask, box }: { mask: StageMaskDefinition; box: Rect }) {
  const isHole = mask.visibility === 'inside'
  const fill = isHole ? 'black' : 'white'
  const guard = mask.feather > 0 ? 0 : HARD_EDGE_GUARD * (isHole ? -1 : 1)
  const guarded = grow(box, guard)
  const [halfWidth, halfHeight] = [guarded.width / 2, guarded.height / 2]
  if (mask.shape === 'ellipse') {
    return <ellipse cx={guarded.x + halfWidth} cy={guarded.y + halfHeight} rx={halfWidth} ry={halfHeight} fill={fill} />
  }
  // The page would limit the two radii separately, and draw oval corners where a clip has round ones.
  const radius = mask.shape === 'rect' ? 0 : Math.min(Math.max(0, mask.radius + guard), halfWidth, halfHeight)
  return <rect {...guarded} rx={radius} ry={radius} fill={fill} />
}

function grow(box: Rect, margin: number): Rect {
  const width = Math.max(SMALLEST_SIDE, box.width + 2 * margin)
  const height = Math.max(SMALLEST_SIDE, box.height + 2 * margin)
  return { x: box.x - (width - box.width) / 2, y: box.y - (height - box.height) / 2, width, height }
}
