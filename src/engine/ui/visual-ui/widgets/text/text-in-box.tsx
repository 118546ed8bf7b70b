import {
  type CSSProperties,
  createContext,
  type ReactNode,
  type RefObject,
  use,
  useLayoutEffect,
  useState,
} from 'react'
import { VisualUIAssetsReadyContext } from '../../contexts'
import type { VisualUISubTemplate } from '../../style-preset/containers'

const SIZE_STEP = 0.05
/** Below this part of its size a text is no longer easy to read. */
const SMALLEST_SIZE = 0.6
/** The part of a line that may reach out of the box, where there is little more than the room around the letters. */
const TOLERANCE_IN_LINES = 0.25

/** What becomes of a text that is longer than its box: its end is cut off, or first its letters become smaller. */
type Overlong = 'cut' | 'shrink'

/** Without a value a text may grow out of its box, as authors expect of the texts that they have written themselves. */
const OverlongTextContext = createContext<Overlong | undefined>(undefined)

/**
 * A `renderRole` for templates that show records. A title or subtitle can be of any length there, and would lie over
 * the parts around it. Authors see to that themselves in their own templates.
 */
export function keepTextsInBox(
  { isDefault }: VisualUISubTemplate,
  roles: readonly string[],
  overlong: Overlong = 'cut',
) {
  return (role: string | null, _element: unknown, node: ReactNode): ReactNode =>
    isDefault && role !== null && roles.includes(role) ? (
      <OverlongTextContext value={overlong}>{node}</OverlongTextContext>
    ) : undefined
}

/** The style that keeps a text in its box, where it has to stay there. `box` holds nothing but the text's element. */
export function useTextInBox(box: RefObject<HTMLElement | null>, text: string): CSSProperties | undefined {
  const overlong = use(OverlongTextContext)
  // Until then the text is drawn in a stand-in for its font.
  const hasFont = use(VisualUIAssetsReadyContext)
  const [fitted, setFitted] = useState<{ text: string; hasFont: boolean; style: CSSProperties | undefined }>()
  useLayoutEffect(() => {
    const element = box.current?.firstElementChild
    if (overlong && box.current && element instanceof HTMLElement) {
      setFitted({ text, hasFont, style: styleThatFits(element, box.current.clientHeight, overlong) })
    }
  }, [box, overlong, text, hasFont])
  // Another text is drawn as it is first, to be measured.
  return fitted?.text === text && fitted.hasFont === hasFont ? fitted.style : undefined
}

function styleThatFits(text: HTMLElement, room: number, overlong: Overlong): CSSProperties | undefined {
  const linesThatFit = () => Math.floor(room / lineHeightOf(text) + TOLERANCE_IN_LINES)
  const fits = () => text.offsetHeight <= linesThatFit() * lineHeightOf(text) + 1
  if (room === 0 || fits()) return undefined

  const { fontSize } = text.style
  let size = 1
  while (overlong === 'shrink' && size > SMALLEST_SIZE && !fits()) {
    size -= SIZE_STEP
    text.style.fontSize = `calc(${fontSize} * ${size})`
  }
  const lines = Math.max(1, linesThatFit())
  text.style.fontSize = fontSize
  return {
    ...(size < 1 && { fontSize: `calc(${fontSize} * ${size})` }),
    display: '-webkit-box',
    overflow: 'hidden',
    textOverflow: 'ellipsis',
    WebkitBoxOrient: 'vertical',
    WebkitLineClamp: lines,
  }
}

function lineHeightOf(text: HTMLElement): number {
  const range = document.createRange()
  range.selectNodeContents(text.querySelector('[data-visual-ui-text-paint]') ?? text)
  const lines = new Set([...range.getClientRects()].map(({ bottom }) => Math.round(bottom)))
  return text.offsetHeight / Math.max(1, lines.size)
}
