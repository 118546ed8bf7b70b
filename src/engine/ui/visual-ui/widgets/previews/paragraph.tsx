/*
 * Renders sample paragraphs as if the last were being read and those before it had been passed.
 * One memoised look holds what all rows share: the read presentation, the text paint, the scoped
 * custom CSS and the surface. Each row then resolves its own state from its index and asks the
 * look for paint in the matching colour. After each drawing the viewport is aligned to the last
 * row, and again when sizes change.
 */
import { positiveOr } from '@engine/base/numbers'
import { readList, readLooseNumber, readOneOf, readRecord, readTrimmed } from '@engine/content/read'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { type CSSProperties, useId, useLayoutEffect, useMemo, useRef } from 'react'
import type { AssetUrlResolver } from '../../../text/paint/css-values'
import {
  needsVisualUITextPaintLayer,
  visualUITextFaceLayerStyle,
  visualUITextOutlineLayerStyle,
} from '../../../text/paint/layer-styles'
import {
  resolveVisualUIParagraphTextAppearance,
  visualUIParagraphTextAppearanceStyle,
} from '../../../text/paint/paragraph-appearance'
import { compileVisualUIParagraphReadCustomCss } from '../../custom-css/read-paragraphs/compile'
import { visualUIParagraphReadCssScopeId } from '../../custom-css/read-paragraphs/scope'
import { DEFAULT_PREVIEW_PARAGRAPHS } from '../../elements/catalogue'
import { alignParagraphFollowTarget } from '../../styles/paragraph-follow'
import { resolveVisualUIParagraphReadPresentation } from '../../styles/paragraph-read-presentation'
import { resolveParagraphReadRowPresentation } from '../../styles/paragraph-row'
import { resolveVisualUIParagraphSurface, visualUIParagraphSurfaceStyle } from '../../styles/paragraph-surface'
import { textStyles } from '../../styles/text-style'
import type { ControlProps } from '../widget'
import './previews.css'

/** Sample paragraphs in the element's look, the last of them being read. */
export function ParagraphPreview({ el, services }: ControlProps) {
  const look = useParagraphLook(el, services.resolveAssetUrl)
  const texts = sampleTexts(el.props?.previewParagraphs)
  const gap = readLooseNumber(el.props?.gap, 30, 0, 400)
  const { viewport, content } = useFollowedRow(look.read.behavior.followMode)
  return (
    <div
      className="vui-paragraph-preview"
      data-visual-ui-smart="paragraph"
      data-paragraph-read-scope={look.scopeId}
      data-paragraph-motion="animated"
    >
      <style data-visual-ui-paragraph-read-css="">{look.readCss}</style>
      <div
        ref={viewport}
        data-visual-ui-paragraph-preview=""
        data-paragraph-follow-mode={look.read.behavior.followMode}
        style={{ ...look.surface, ...paragraphTypography(el) }}
      >
        <div ref={content} data-paragraph-content-group="" style={{ gap }}>
          {texts.map((text, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: two samples may read the same
            <PreviewRow key={index} look={look} index={index} activeIndex={texts.length - 1} text={text} />
          ))}
        </div>
      </div>
    </div>
  )
}

function sampleTexts(value: unknown): readonly string[] {
  // Entries that are not strings are dropped one by one. The built-in samples step in only when
  // none is left, so there is no mixing of the two.
  const texts = readList(value).filter((text) => typeof text === 'string')
  return texts.length > 0 ? texts : DEFAULT_PREVIEW_PARAGRAPHS
}

function paragraphTypography({ style, props = {} }: VisualUIElement): CSSProperties {
  // The font size of 28 stands before the authored style, which can replace it. A line height that
  // is missing, 0 or negative becomes 'normal', as a literal 0 would lay the lines over each
  // other. An indent of 2 gives "2em".
  return {
    ...textStyles({ fontSize: 28, ...style }),
    textAlign: readOneOf(style?.textAlign, ['center', 'right'], 'left'),
    lineHeight: positiveOr(readLooseNumber(props.lineHeight, 0), 0) || 'normal',
    textIndent: `${readLooseNumber(props.firstLineIndent, 0, 0, 4)}em`,
  }
}

type ParagraphLook = ReturnType<typeof useParagraphLook>

function useParagraphLook(el: VisualUIElement, resolveAssetUrl: AssetUrlResolver) {
  // Two previews of one element must not share their authors' CSS.
  const key = `${el.id}:${useId()}`
  // Compiling the CSS and resolving the paint is repeated only for another element object, key or
  // resolver. An edit must therefore arrive as a new `el`; a change made inside the old one would
  // not be noticed.
  return useMemo(() => {
    const { readBehavior, unreadStyle, readStyle, inactiveColor } = readRecord(el.props)
    // Serves both as the colour of the paragraph being read and as the paint that is tested for
    // layers below.
    const currentColor = readTrimmed(el.style?.color, '#ffffff')
    const read = resolveVisualUIParagraphReadPresentation({
      ...{ readBehavior, unreadStyle, readStyle, currentColor },
      inactiveColor: readTrimmed(inactiveColor, '#808080'),
    })
    const appearance = resolveVisualUIParagraphTextAppearance(el)
    // The flag lets a passed paragraph take its read override, which the row asks for only in
    // 'dim' mode.
    const paint = (color: string, applyReadOverride = false) =>
      visualUIParagraphTextAppearanceStyle(appearance, { color, applyReadOverride, resolveAssetUrl })
    // Read colours count towards layering only if passed rows are dimmed. One row that needs
    // layers makes `isLayered` true for all, so the rows share one structure whatever their state.
    const dims = read.behavior.mode === 'dim'
    // The scope id and the compiled CSS come from the same key, and must, because the id on the
    // preview's root is what ties the rules to this preview. `paint` is undefined for an element
    // without a text appearance, and its rows then keep their plain style.
    return {
      read,
      paint: appearance && paint,
      isLayered:
        appearance !== undefined &&
        (needsVisualUITextPaintLayer(paint(currentColor)) ||
          (dims && needsVisualUITextPaintLayer(paint(read.style.color, true)))),
      scopeId: visualUIParagraphReadCssScopeId(key),
      readCss: compileVisualUIParagraphReadCustomCss(key, read.style.customCss).css,
      surface: visualUIParagraphSurfaceStyle(resolveVisualUIParagraphSurface(el), resolveAssetUrl, {
        applyBackdropFilter: false,
      }),
    }
  }, [el, key, resolveAssetUrl])
}

interface RowProps {
  look: ParagraphLook
  index: number
  activeIndex: number
  text: string
}

function PreviewRow({ look, index, activeIndex, text }: RowProps) {
  const { read, isLayered } = look
  // With three samples the active index is 2, so row 2 is the one being read and rows 0 and 1 lie
  // before it.
  const { state, isRead, readAge, style } = resolveParagraphReadRowPresentation(read, { index, activeIndex })
  const hasReadStyle = state === 'read' && read.behavior.mode === 'dim'
  // CSS does not inherit transitions. The paint lies on an inner span, so it needs the row's
  // timing copied, or its colours would jump while the outer span still fades.
  const { transitionProperty, transitionDuration, transitionDelay, transitionTimingFunction } = style
  // The row's own colour comes first, and the current colour fills in where the row has none.
  const paint = look.paint && {
    ...look.paint(style.color ?? read.currentColor, hasReadStyle),
    ...{ transitionProperty, transitionDuration, transitionDelay, transitionTimingFunction },
  }
  // A layered row holds its text twice, once for the outline and once for the face. The outline
  // copy is `aria-hidden`, so that a screen reader meets the text once. A hidden row stays in the
  // document, which keeps the last row the last child for the alignment.
  return (
    <div
      data-visual-ui-paragraph-state={state}
      data-paragraph-state={state}
      data-paragraph-row=""
      data-paragraph-read={isRead || undefined}
      data-paragraph-read-age={readAge}
      hidden={state === 'hidden'}
    >
      <span
        data-paragraph-read-presentation=""
        data-paragraph-state={state}
        data-paragraph-read={isRead}
        data-paragraph-read-style={hasReadStyle}
        data-paragraph-read-age={readAge}
        data-layered={isLayered ? '' : undefined}
        style={style}
      >
        {isLayered && paint && (
          <span
            aria-hidden
            data-paragraph-text-paint-effects=""
            data-visual-ui-text-paint-outline-host=""
            style={visualUITextOutlineLayerStyle(paint)}
          >
            {text}
          </span>
        )}
        <span
          data-paragraph-content-wrapper=""
          data-paragraph-text-paint={paint && ''}
          style={paint && isLayered ? visualUITextFaceLayerStyle(paint) : paint}
        >
          <span data-paragraph-content="true">{text}</span>
        </span>
      </span>
    </div>
  )
}

/** Keeps the last row in view, as the game does with the one that is being read. */
function useFollowedRow(followMode: Parameters<typeof alignParagraphFollowTarget>[1]) {
  const viewport = useRef<HTMLDivElement>(null)
  const content = useRef<HTMLDivElement>(null)
  // After every drawing: nearly each field of the element moves the rows.
  useLayoutEffect(() => {
    const rows = content.current
    const row = rows?.lastElementChild
    // Without a row there is nothing to follow. The check also narrows the child from Element to
    // the HTMLElement that the alignment is given.
    if (!viewport.current || !rows || !(row instanceof HTMLElement)) return
    const elements = { viewport: viewport.current, content: rows, row }
    const align = () => alignParagraphFollowTarget(elements, followMode)
    // Runs in the layout effect, before the browser paints, so the rows are not seen in their old
    // place first.
    align()
    // Where the platform has no ResizeObserver, the alignment done after each drawing has to do.
    if (typeof ResizeObserver === 'undefined') return
    const observer = new ResizeObserver(align)
    // A size can change with no new drawing, as when a font loads late and the lines wrap anew. A
    // change of the viewport, the group or the row can move the row out of place, so all three are
    // watched.
    for (const element of [viewport.current, rows, row]) observer.observe(element)
    // The effect has no dependency list and so runs after each drawing. Without this, each run
    // would leave another observer at work.
    return () => observer.disconnect()
  })
  return { viewport, content }
}
