/*
 * Draws the town as one SVG and the river's glints as another, both in the picture's own pixel
 * coordinates. The picture and its posters are defined once as a group; `use` then draws it whole,
 * and once more for each place, cut to that place's region. Highlighting therefore only changes a
 * class on the region's group.
 */
import { type Ref, useId } from 'react'
import { MAP_SIZE } from './camera/camera'
import { PLACES, REGIONS } from './places'

/** The map and the screen's readiness both load this file. */
export const TOWN_PICTURE = 'wistral-town.webp'

/**
 * These strokes use the coordinates of `WHOLE_MAP`, so they must be redrawn if the picture's size
 * or river changes.
 */
const GLINTS =
  'M242 544l40 12m-8 9 25 7M410 573l50 15m-6 15 30 9M565 637l48 16m-9 14 39 15M734 700l37 20m13 0 31 17M841 754l34 20m-38 20 30 18M674 899l44-10m-16 19 46-10M1130 883l47 10m-9-19 43 12'

const WHOLE_MAP = `0 0 ${MAP_SIZE.width} ${MAP_SIZE.height}`

interface TownPictureProps {
  ref: Ref<SVGSVGElement>
  image(fileName: string): string
  /** A place id. */
  highlighted?: string
}

export function TownPicture({ ref, image, highlighted }: TownPictureProps) {
  // Ids count for the whole document, so a fixed one would let two maps on a page use each other's
  // artwork and clip paths.
  const id = useId()
  // The posters sit inside the shared group so that the region copies show them too. The first is
  // slanted to follow its wall: over its width of 69, the factor -0.175 lifts the right edge by
  // about 12 units.
  return (
    <svg ref={ref} className="fwk-map-image" viewBox={WHOLE_MAP} aria-hidden>
      <defs>
        <g id={id}>
          <image href={image(TOWN_PICTURE)} {...MAP_SIZE} />
          <image
            href={image('poster-wistral.png')}
            width="69"
            height="34"
            preserveAspectRatio="none"
            transform="matrix(1 -0.175 0 1 337 351)"
          />
          <image
            href={image('poster-duskwane.png')}
            width="79"
            height="34"
            preserveAspectRatio="none"
            transform="translate(912 744)"
          />
        </g>
        {PLACES.map((place) => (
          <clipPath key={place.id} id={`${id}-${place.id}`}>
            <path d={REGIONS[place.id]} />
          </clipPath>
        ))}
      </defs>
      <use href={`#${id}`} />
      {PLACES.map((place) => (
        <g key={place.id} className={place.id === highlighted ? 'fwk-region is-highlighted' : 'fwk-region'}>
          <use className="fwk-region-art" href={`#${id}`} clipPath={`url("#${id}-${place.id}")`} />
          <path className="fwk-region-area" d={REGIONS[place.id]} data-place={place.id} />
        </g>
      ))}
    </svg>
  )
}

/** A drawing of its own, because its endless motion would repaint the picture in every frame. */
export function RiverGlints({ ref }: { ref: Ref<SVGSVGElement> }) {
  return (
    <svg ref={ref} className="fwk-map-glints" viewBox={WHOLE_MAP} aria-hidden>
      <g className="fwk-river-glints">
        <path d={GLINTS} />
      </g>
    </svg>
  )
}
