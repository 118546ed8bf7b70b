// The theme's gold work, as values and declarations for the custom CSS of elements. Every drawing stretches with its
// element.

import type { Point, Size } from '@engine/base/coordinates'

/** The four sides of a cut stone, from the light to the shadow. */
const FACETS = { upperLeft: '#fff6da', upperRight: '#e3c88f', lowerLeft: '#9c7638', lowerRight: '#6f4f22' }
const GOLD = '#e3c88f'
const PALE_GOLD = '#f3d89c'
const DEEP_GOLD = '#c9a96e'

function svgImage({ width, height }: Size, drawing: string): string {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}" preserveAspectRatio="none">${drawing}</svg>`
  return `url("data:image/svg+xml,${encodeURIComponent(svg)}")`
}

/** Fills the element, over its own fill. */
export function drawnBackground(image: string): string {
  return `background: ${image} center / 100% 100% no-repeat !important;`
}

/** A small cut stone. `size` is its width and its height. */
function lozenge({ x, y }: Point, size: number): string {
  const r = size / 2
  const facet = (dx: number, dy: number, color: string) =>
    `<path d="M${x} ${y}h${dx}L${x} ${y + dy}z" fill="${color}"/>`
  return [
    facet(-r, -r, FACETS.upperLeft),
    facet(r, -r, FACETS.upperRight),
    facet(-r, r, FACETS.lowerLeft),
    facet(r, r, FACETS.lowerRight),
  ].join('')
}

/** The stone by itself, as wide as its box. */
export function lozengeImage(): string {
  return svgImage({ width: 14, height: 14 }, lozenge({ x: 7, y: 7 }, 14))
}

function lozengeOutline({ x, y }: Point, size: number, stroke: string): string {
  const r = size / 2
  return `<path d="M${x - r} ${y}L${x} ${y - r}L${x + r} ${y}L${x} ${y + r}z" fill="none" ${stroke}/>`
}

interface Hairline {
  /** Where the line has no width. */
  tip: Point
  /** Its thick end, at the height of the tip. */
  end: number
  thickness: number
  /** From the tip to the end. The tip is transparent. */
  colors: readonly [string, string]
}

/** A gold line that grows out of nothing. */
function hairline(id: string, { tip, end, thickness, colors }: Hairline): string {
  const [from, to] = colors
  return [
    `<linearGradient id="${id}" gradientUnits="userSpaceOnUse" x1="${tip.x}" y1="0" x2="${end}" y2="0">`,
    `<stop stop-color="${from}" stop-opacity="0"/><stop offset="1" stop-color="${to}"/></linearGradient>`,
    `<path d="M${tip.x} ${tip.y}L${end} ${tip.y - thickness / 2}v${thickness}z" fill="url(#${id})"/>`,
  ].join('')
}

/** A line under a heading or a bar, with three stones in its middle. */
export function goldRule(width = 360): string {
  const height = 22
  const y = height / 2
  const center = width / 2
  const wedge = { thickness: 2.2, colors: [DEEP_GOLD, DEEP_GOLD] } as const
  return svgImage(
    { width, height },
    [
      hairline('a', { tip: { x: 0, y }, end: center - 26, ...wedge }),
      hairline('b', { tip: { x: width, y }, end: center + 26, ...wedge }),
      lozenge({ x: center - 16, y }, 7.2),
      lozenge({ x: center + 16, y }, 7.2),
      lozengeOutline({ x: center, y }, 17, `stroke="${DEEP_GOLD}" stroke-width="1.2"`),
      lozenge({ x: center, y }, 8.4),
    ].join(''),
  )
}

/** Two fine lines around a whole page, with a stone in each of the cut corners. */
export function pageFrame({ width, height }: Size): string {
  const outline = (inset: number, cut: number) =>
    `M${inset + cut} ${inset}H${width - inset - cut}l${cut} ${cut}V${height - inset - cut}l${-cut} ${cut}H${inset + cut}l${-cut} ${-cut}V${inset + cut}z`
  const line = (path: string, opacity: number) =>
    `<path d="${path}" fill="none" stroke="${GOLD}" stroke-opacity="${opacity}"/>`
  const corners = [10, width - 10].flatMap((x) => [10, height - 10].map((y) => lozenge({ x, y }, 12)))
  return svgImage({ width, height }, [line(outline(4, 22), 0.6), line(outline(11, 22), 0.25), ...corners].join(''))
}

/** A line that ends in a stone, pointing at the text beside it. */
export function nameWing(side: 'left' | 'right', width = 150): string {
  const y = 7
  const drawing =
    hairline('a', { tip: { x: 0, y }, end: width - 14, thickness: 2, colors: [GOLD, PALE_GOLD] }) +
    lozenge({ x: width - 6.5, y }, 10)
  const mirrored = `<g transform="translate(${width}) scale(-1 1)">${drawing}</g>`
  return svgImage({ width, height: 14 }, side === 'left' ? drawing : mirrored)
}

/** Two such lines at the sides of the element, for what stands between them. */
export function wingedBackground(wingWidth: number): string {
  const wing = (side: 'left' | 'right') => `${nameWing(side, wingWidth)} ${side} center / ${wingWidth}px 14px no-repeat`
  return `background: ${wing('left')}, ${wing('right')} !important;`
}

/** Four points with sides that curve inwards. */
function star(center: number, reach: number): string {
  const waist = center - reach * 0.1
  const far = 2 * center - waist
  return `M${center} ${center - reach}Q${far} ${waist} ${center + reach} ${center}Q${far} ${far} ${center} ${center + reach}Q${waist} ${far} ${center - reach} ${center}Q${waist} ${waist} ${center} ${center - reach}z`
}

export function glint(): string {
  const size = 64
  const center = size / 2
  return svgImage(
    { width: size, height: size },
    [
      '<radialGradient id="a"><stop stop-color="#fff3cf" stop-opacity=".75"/>',
      '<stop offset=".45" stop-color="#ffe7b0" stop-opacity=".22"/><stop offset="1" stop-color="#ffe7b0" stop-opacity="0"/></radialGradient>',
      '<radialGradient id="b"><stop stop-color="#fffdf4"/><stop offset=".35" stop-color="#f7e2ac"/><stop offset="1" stop-color="#cfa65c"/></radialGradient>',
      `<circle cx="${center}" cy="${center}" r="${center}" fill="url(#a)"/>`,
      `<path d="${star(center, center - 2.56)}" fill="url(#b)"/>`,
      `<path d="${star(center, 13.44)}" transform="rotate(45 ${center} ${center})" fill="#fffef8" opacity=".85"/>`,
      `<circle cx="${center}" cy="${center}" r="3.84" fill="#fff"/>`,
    ].join(''),
  )
}

/** A glint that breathes for as long as it shows. */
export function pulse(name: string): string {
  return [
    `animation: ${name} 2.8s ease-in-out infinite;`,
    `@keyframes ${name} {`,
    '0%, 100% { opacity: .65; transform: scale(.9); } 50% { opacity: 1; transform: scale(1.06); } }',
  ].join(' ')
}

/** One tile of the faint diamonds on the theme's grounds. */
function lattice(): string {
  return svgImage(
    { width: 64, height: 64 },
    [
      `<path d="M32 0L64 32L32 64L0 32z" fill="none" stroke="${GOLD}" stroke-opacity=".06"/>`,
      `<g fill="${GOLD}" fill-opacity=".1"><circle cx="32" cy="0" r="1.2"/><circle cx="32" cy="64" r="1.2"/></g>`,
    ].join(''),
  )
}

/** The ground of pages that hide the scene. For a rectangle, whose own fill lies over the box of its CSS. */
export function nightSky(): string {
  const layers = [
    'radial-gradient(80% 70% at 50% 40%, rgba(70,96,150,.28), transparent 70%)',
    'radial-gradient(120% 90% at 50% 50%, transparent 55%, rgba(6,9,18,.55) 100%)',
    `${lattice()} 0 0 / 64px 64px`,
    'linear-gradient(180deg, #1f2638 0%, #232b40 55%, #191f2e 100%)',
  ]
  return `& > div { background: ${layers.join(', ')} !important; }`
}

export interface GoldPlate extends Size {
  /** How far the pointed ends reach in. */
  point?: number
  /** Glows, with a lighter face and no shadow: what lies under the pointer. */
  isLit?: boolean
}

/** Around the outline of a plate there is room for its shadow. */
const PLATE_MARGIN = { left: 6, top: 3, right: 7, bottom: 10 }

/** A gold-rimmed plate with pointed ends, for whatever is chosen or pressed. */
export function goldPlate({ width, height, point = 20, isLit = false }: GoldPlate): string {
  const outline = (inset = 0) => `<path d="${plateOutline({ width, height, point }, inset)}"`
  const blur = (id: string, deviation: number) =>
    `<filter id="${id}" x="-10%" y="-50%" width="120%" height="200%"><feGaussianBlur stdDeviation="${deviation}"/></filter>`
  const gradient = (id: string, stops: readonly (readonly [offset: number, color: string, opacity?: number])[]) => {
    const drawn = stops.map(
      ([offset, color, opacity = 1]) => `<stop offset="${offset}" stop-color="${color}" stop-opacity="${opacity}"/>`,
    )
    return `<linearGradient id="${id}" x2="0" y2="1">${drawn.join('')}</linearGradient>`
  }
  const middle = PLATE_MARGIN.top + (height - PLATE_MARGIN.top - PLATE_MARGIN.bottom) / 2
  // In a plate without a straight edge they would meet.
  const stones =
    width > 4 * point
      ? [PLATE_MARGIN.left + point, width - PLATE_MARGIN.right - point].map((x) => lozenge({ x, y: middle }, 6.4))
      : []
  const face = isLit ? ['#56628a', '#2c344c'] : ['#424d6c', '#232a3e']
  const behind = isLit
    ? [blur('s', 5), `${outline()} fill="#f6dc9e" opacity=".6" filter="url(#s)"/>`]
    : [
        blur('s', 4.5),
        blur('t', 1.2),
        `${outline()} fill="#070d1d" opacity=".4" filter="url(#s)" transform="translate(0 6)"/>`,
        `${outline()} fill="#070d1d" opacity=".35" filter="url(#t)" transform="translate(0 1.5)"/>`,
      ]
  return svgImage(
    { width, height },
    [
      gradient('r', [
        [0, '#fff4d2'],
        [0.16, '#ead09a'],
        [0.48, '#b98f4f'],
        [0.7, '#e6c88f'],
        [1, '#7d5a2a'],
      ]),
      gradient('f', [
        [0, face[0] ?? ''],
        [1, face[1] ?? ''],
      ]),
      gradient('g', [
        [0, '#fff', 0.16],
        [0.5, '#fff', 0],
      ]),
      `<clipPath id="u"><path d="M0 0H${width}V${middle}H0z"/></clipPath>`,
      ...behind,
      `${outline()} fill="url(#r)"/>`,
      `${outline(2)} fill="url(#f)"/>`,
      `${outline(2)} fill="url(#g)" opacity=".9" clip-path="url(#u)"/>`,
      `${outline(2)} fill="none" stroke="#14100a" stroke-opacity=".45"/>`,
      `${outline(6)} fill="none" stroke="${GOLD}" stroke-opacity="${isLit ? 0.6 : 0.3}"/>`,
      ...stones,
    ].join(''),
  )
}

/** The hexagon, with each side moved inwards by `inset`. */
function plateOutline({ width, height, point }: Required<Omit<GoldPlate, 'isLit'>>, inset: number): string {
  const half = (height - PLATE_MARGIN.top - PLATE_MARGIN.bottom) / 2
  const tip = (inset * Math.hypot(point, half)) / half
  const shoulder = tip + (point * (half - inset)) / half
  const round = (value: number) => Math.round(value * 100) / 100
  const [left, right] = [PLATE_MARGIN.left, width - PLATE_MARGIN.right]
  const [top, bottom] = [PLATE_MARGIN.top + inset, height - PLATE_MARGIN.bottom - inset]
  const middle = PLATE_MARGIN.top + half
  return [
    `M${round(left + tip)} ${middle}L${round(left + shoulder)} ${top}H${round(right - shoulder)}`,
    `L${round(right - tip)} ${middle}L${round(right - shoulder)} ${bottom}H${round(left + shoulder)}z`,
  ].join('')
}

/** The outline of a plate, for what matters less than the plate beside it. */
export function hollowPlate({ width, height, point = 20 }: Omit<GoldPlate, 'isLit'>): string {
  const outline = (inset: number) => `<path d="${plateOutline({ width, height, point }, inset)}"`
  return svgImage(
    { width, height },
    [
      `${outline(1)} fill="#141a26" fill-opacity=".4" stroke="${DEEP_GOLD}" stroke-opacity=".75"/>`,
      `${outline(6)} fill="none" stroke="${GOLD}" stroke-opacity=".18"/>`,
    ].join(''),
  )
}

/** A gold edge with a stone on each corner and a larger one above. They stand out of the frame by `overhang`. */
export function jewelledFrame({ width, height, overhang }: Size & { overhang: number }): string {
  const [left, top, right, bottom] = [overhang, overhang, overhang + width, overhang + height]
  const center = overhang + width / 2
  const whole = { width: width + 2 * overhang, height: height + 2 * overhang }
  const notch = 22
  const line = 9
  const innerLine = [
    `M${left + line + notch} ${top + line}H${right - line - notch}v${notch / 2}h${notch / 2}v${notch / 2}h${notch / 2}`,
    `V${bottom - line - notch}h${-notch / 2}v${notch / 2}h${-notch / 2}v${notch / 2}`,
    `H${left + line + notch}v${-notch / 2}h${-notch / 2}v${-notch / 2}h${-notch / 2}`,
    `V${top + line + notch}h${notch / 2}v${-notch / 2}h${notch / 2}z`,
  ].join('')
  /** Dark around the stone, so that the edge seems to end at its setting. */
  const setting = (x: number, y: number, size: number) => {
    const r = size / 2
    return `<path d="M${x - r} ${y}L${x} ${y - r}L${x + r} ${y}L${x} ${y + r}z" fill="#1f2638" stroke="${DEEP_GOLD}" stroke-width="1.4"/>`
  }
  const corners = [left, right].flatMap((x) => [top, bottom].map((y) => setting(x, y, 24) + lozenge({ x, y }, 13)))
  return svgImage(
    whole,
    [
      '<linearGradient id="r" x2="0" y2="1"><stop stop-color="#f3d89c"/><stop offset=".5" stop-color="#a37c42"/><stop offset="1" stop-color="#d9b878"/></linearGradient>',
      `<rect x="${left}" y="${top}" width="${width}" height="${height}" fill="none" stroke="url(#r)" stroke-width="2"/>`,
      `<path d="${innerLine}" fill="none" stroke="${GOLD}" stroke-opacity=".32"/>`,
      ...corners,
      ...[-32, 32].map((dx) => setting(center + dx, top, 14) + lozenge({ x: center + dx, y: top }, 8)),
      setting(center, top, 38),
      lozenge({ x: center, y: top }, 22),
    ].join(''),
  )
}
