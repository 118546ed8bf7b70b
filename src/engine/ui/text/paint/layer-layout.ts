import type { CSSProperties } from 'react'

type StyleKey = keyof CSSProperties

/** How a text box arranges its content. A layer that fills the stack arranges its copy of the text the same way. */
const TEXT_LAYER_COPIED_STYLE_KEYS: readonly StyleKey[] = [
  'display',
  'flexDirection',
  'flexWrap',
  'alignContent',
  'alignItems',
  'justifyContent',
  'justifyItems',
  'gap',
  'WebkitBoxOrient',
  'WebkitLineClamp',
]

/** An ellipsis is drawn by the element that both holds the text and clips it. */
const TEXT_LAYER_OVERFLOW_STYLE_KEYS: readonly StyleKey[] = ['overflow', 'overflowX', 'overflowY', 'overflowClipMargin']

const ALIGNMENT_KEYS: readonly StyleKey[] = ['alignContent', 'alignItems', 'justifyContent', 'justifyItems']
const STRETCHED = { alignContent: 'stretch', alignItems: 'stretch', justifyContent: 'stretch', justifyItems: 'stretch' }

/** The stack takes the text box's place in the page, and is a grid of one cell that both layers share. */
export function textStackLayout(box: CSSProperties, stretch: boolean): CSSProperties {
  return {
    ...textStackOuterLayout(box),
    ...(stretch ? STRETCHED : pick(box, ALIGNMENT_KEYS)),
    display: stackedDisplay(box.display),
    gridTemplateColumns: 'minmax(0, 1fr)',
    minWidth: box.minWidth ?? 0,
    isolation: 'isolate',
  }
}

export function textLayerLayout(box: CSSProperties, stretch: boolean): CSSProperties {
  const size: CSSProperties = stretch
    ? { minHeight: 0, alignSelf: 'stretch', justifySelf: 'stretch', ...pick(box, TEXT_LAYER_COPIED_STYLE_KEYS) }
    : {
        maxWidth: '100%',
        ...(box.width === '100%' && { width: '100%' }),
        ...(box.height === '100%' && { height: '100%' }),
      }
  return {
    gridArea: '1 / 1',
    minWidth: 0,
    ...size,
    ...(box.textOverflow && pick(box, TEXT_LAYER_OVERFLOW_STYLE_KEYS)),
    ...pick(box, ['overflowWrap', 'textOverflow', 'transition', 'wordBreak']),
    whiteSpace: box.whiteSpace ?? 'inherit',
  }
}

function textStackOuterLayout(box: CSSProperties): CSSProperties {
  return filterStyle(box, (key) => !includesKey(TEXT_LAYER_COPIED_STYLE_KEYS, key))
}

/** The text box is a span, so without a display of its own it is inline. */
function stackedDisplay(display = 'inline'): string {
  if (display === 'none') return display
  return display.includes('inline') ? 'inline-grid' : 'grid'
}

function pick(style: CSSProperties, keys: readonly StyleKey[]): CSSProperties {
  return filterStyle(style, (key) => includesKey(keys, key))
}

function filterStyle(style: CSSProperties, keep: (key: string) => boolean): CSSProperties {
  return Object.fromEntries(Object.entries(style).filter(([key]) => keep(key)))
}

function includesKey(keys: readonly string[], key: string): boolean {
  return keys.includes(key)
}
