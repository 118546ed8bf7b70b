/*
 * Draws the open page of paragraphs and connects the player's input to it. The outer component
 * stays mounted between pages and owns the listeners, the pacer and the supplemental layer; the
 * inner page exists only while the store holds texts. The page takes its look from one object,
 * which the small style functions turn into CSS for the nested boxes. The words are not rendered
 * here: the rows offer elements, and typewriters fill them.
 */
import { createLogger } from '@engine/base/log'
import { useStore } from '@engine/base/reactive-store'
import { prefersReducedMotion, watchReducedMotion } from '@engine/base/reduced-motion'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { BuiltinInputAction } from '@engine/types/input'
import { compileVisualUICustomCss } from '@engine/ui/visual-ui/custom-css/compile'
import { compileVisualUIParagraphReadCustomCss } from '@engine/ui/visual-ui/custom-css/read-paragraphs/compile'
import { visualUIParagraphReadCssScopeId } from '@engine/ui/visual-ui/custom-css/read-paragraphs/scope'
import { visualUIBackgroundImageStyle } from '@engine/ui/visual-ui/styles/element-style'
import { visualUIParagraphSurfaceStyle } from '@engine/ui/visual-ui/styles/paragraph-surface'
import { type CSSProperties, type ReactNode, useEffect, useId, useMemo, useSyncExternalStore } from 'react'
import { useScriptingFlag } from '../../dialogue-box/view/use-box-state'
import { listenForTextInput } from '../../reading/text-input'
import { TextPacer } from '../../reading/text-pacer'
import { readPage } from '../advance-page'
import type { QEVParagraphController } from '../paragraph-controller'
import { ParagraphRow } from './paragraph-row'
import { useParagraphSupplemental } from './paragraph-supplemental'
import { useFollowedRow, usePageElements } from './use-page-elements'
import { type PageLook, usePageLook } from './use-page-look'
import './paragraph.css'

const log = createLogger('[UIParagraph]')

interface Props {
  controller: QEVParagraphController
}

/** The page of paragraphs, and the input that moves it on. */
export function UIParagraph({ controller }: Props) {
  // Selects a boolean, so this component renders again when a page opens or closes and not for
  // each paragraph.
  const isOpen = useStore(controller.store, (state) => state.allParagraphStrings.length > 0)
  // Tied to the controller and not to the page, so input is set up once and removed on unmount.
  useEffect(() => listenForPageInput(controller), [controller])
  // The pacer has to be destroyed with the effect, or an old one would go on driving the page
  // beside its successor.
  useEffect(() => {
    const pacer = new TextPacer(readPage(controller))
    return () => pacer.destroy()
  }, [controller])
  // Called here because its state must survive the page; the result is drawn inside the page as
  // children.
  const supplemental = useParagraphSupplemental(controller.application)
  return isOpen && <Page controller={controller}>{supplemental}</Page>
}

function listenForPageInput(controller: QEVParagraphController): () => void {
  const { application } = controller
  application.getSubSystem(QEVEngineSubSystem.DeviceInputSystem).registerParagraphChannel()
  // Returns the function that stops listening, which the effect uses as its cleanup.
  return listenForTextInput(readPage(controller), {
    [BuiltinInputAction.HideDialogue]: () => controller.hideBackdrop(),
  })
}

function Page({ controller, children }: Props & { children: ReactNode }) {
  const { application, store } = controller
  // Used for the number of rows and for following the active one; the strings themselves are not
  // handed to the rows.
  const texts = useStore(store, (state) => state.allParagraphStrings)
  const activeIndex = useStore(store, (state) => state.activeParagraphIndex)
  const isHidden = useStore(store, (state) => state.isBackdropHidden)
  const look = usePageLook(application)
  const { projection, hasOverride, readPresentation } = look
  // The row count and the paired form decide which elements the rows render, so both are passed
  // along with the controller.
  const elements = usePageElements(controller, { rowCount: texts.length, isPaired: look.isPaired })
  useFollowedRow(elements, {
    texts,
    activeIndex,
    followMode: readPresentation.behavior.followMode,
    look: readPresentation,
  })

  const readCss = useReadCss(look)
  // Compiled again only when the projection changes, not with each step through the page.
  const elementCss = useMemo(
    () =>
      projection &&
      compileVisualUICustomCss(projection.elementId, projection.appearance.customCss, {
        lengthScale: projection.lengthScale,
      }),
    [projection],
  )
  // The order of the boxes matters: the layout places the page, the CSS layer takes the author's
  // rules, the surface draws the panel, and the viewport clips the scrolling content. While
  // hidden, the page is inert but stays mounted, so what has been typed is kept.
  return (
    <div
      ref={elements.backdrop}
      className="paragraph backdrop"
      dir="ltr"
      inert={isHidden}
      data-paragraph-visual-ui={projection ? true : undefined}
      data-paragraph-styled={projection || hasOverride ? '' : undefined}
      data-paragraph-read-scope={readCss.scopeId}
      data-paragraph-motion={useIsMotionInstant(controller) ? 'instant' : 'animated'}
    >
      <style data-paragraph-read-custom-css="">{readCss.css}</style>
      {elementCss && <style data-paragraph-element-custom-css="">{elementCss}</style>}
      {projection && <div aria-hidden="true" data-paragraph-backdrop-visual="" style={backdropStyle(look)} />}
      <div data-paragraph-layout="" data-visual-ui-id={projection?.elementId} style={layoutStyle(look)}>
        <div data-paragraph-element-css-layer="" className={projection ? 'vui-css' : undefined}>
          <div data-paragraph-surface="" style={surfaceStyle(look)}>
            <div ref={elements.viewport} data-paragraph-viewport="" style={viewportStyle(look)}>
              <div ref={elements.content} data-paragraph-content-group="" style={contentStyle(look)}>
                {texts.map((_, index) => (
                  // biome-ignore lint/suspicious/noArrayIndexKey: the typewriters keep their elements by place
                  <ParagraphRow key={index} look={look} index={index} activeIndex={activeIndex} />
                ))}
              </div>
            </div>
          </div>
        </div>
      </div>
      {children}
    </div>
  )
}

/**
 * One reason is enough for instant motion: the player's system setting, skip mode or an instant
 * step.
 */
function useIsMotionInstant({ application, store }: QEVParagraphController): boolean {
  const isStepInstant = useStore(store, (state) => state.presentationMotionMode === 'instant')
  const isSkipping = useScriptingFlag(application, 'skipMode', (scripting) => scripting.isInSkipMode())
  // The hook has to stay on the left. Behind a true value, || would skip it, and React needs the
  // same hooks in each render.
  return useSyncExternalStore(watchReducedMotion, prefersReducedMotion) || isSkipping || isStepInstant
}

function useReadCss({ projection, readPresentation }: PageLook) {
  // useId keeps the scopes of two mounted pages apart, even when both show the same element or the
  // built-in look.
  const key = `${projection?.elementId ?? 'native-paragraph'}:${useId()}`
  const { customCss } = readPresentation.style
  const lengthScale = projection?.lengthScale
  const compiled = useMemo(
    () => compileVisualUIParagraphReadCustomCss(key, customCss, { lengthScale }),
    [key, customCss, lengthScale],
  )
  // Logged in an effect, so a warning follows a new compilation and not each render.
  useEffect(() => {
    if (compiled.errors.length > 0) log.warn('ignored unsafe read custom CSS:', compiled.errors.join('; '))
  }, [compiled])
  return { css: compiled.css, scopeId: visualUIParagraphReadCssScopeId(key) }
}

function backdropStyle({ projection, resolveAssetUrl }: PageLook): CSSProperties | undefined {
  // Without a projection the stylesheet alone draws the backdrop.
  if (!projection) return undefined
  const { appearance, hidden } = projection
  const { backdropImage, backdropImageFit, backdropImagePosition, backdropImageRepeat } = appearance
  return {
    display: hidden ? 'none' : undefined,
    backgroundColor: appearance.backdropColor,
    opacity: appearance.backdropOpacity,
    ...visualUIBackgroundImageStyle(
      { image: backdropImage, fit: backdropImageFit, position: backdropImagePosition, repeat: backdropImageRepeat },
      resolveAssetUrl,
    ),
  }
}

function layoutStyle({ projection, hasOverride }: PageLook): CSSProperties | undefined {
  // A style without a paragraph element has taken the built-in look away, too.
  if (!projection) return hasOverride ? { display: 'none' } : undefined
  const { layout, appearance, zIndex, hidden } = projection
  const { opacity, transform } = appearance
  // The inset is reset first, so that the projected layout can set its own position over the
  // stylesheet's.
  return { inset: 'auto', ...layout, opacity, transform, zIndex, display: hidden ? 'none' : undefined }
}

function surfaceStyle({ projection, resolveAssetUrl }: PageLook): CSSProperties | undefined {
  return projection ? visualUIParagraphSurfaceStyle(projection.appearance.surface, resolveAssetUrl) : undefined
}

/** Ends at the text padding above and below, but leaves shadows and shifted rows their room at the sides. */
function viewportStyle({ projection }: PageLook): CSSProperties | undefined {
  if (!projection) return undefined
  const { left, right } = projection.appearance.surface.textPadding
  // With a padding of 40 left and 60 right, the margins of -40 and -60 widen the clipping box, and
  // the equal padding moves the text back to where it was.
  return { margin: `0 ${-right}px 0 ${-left}px`, padding: `0 ${right}px 0 ${left}px` }
}

function contentStyle({ projection }: PageLook): CSSProperties | undefined {
  // The gap separates the rows, whose own margins are 0 under a projection.
  return projection ? { display: 'flex', flexDirection: 'column', gap: projection.appearance.gap } : undefined
}
