/*
 * Draws one visual UI document as a page, from the patched document down to its elements and their
 * motions. On each render the controller's patches are applied first, then the open save tab is
 * marked. Conditions and tab state then decide which entries are wanted, and those are drawn once
 * the page scope exists. Asset readiness gates the enter transition and makes the root inert while
 * loading. Once an exit begins, input stops and the entries are frozen, so the page leaves with
 * the elements it had. The exit itself is planned from data that each commit leaves in a ref.
 */
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { fetchedComponent } from '@engine/ui/components/fetched-component'
import {
  type CSSProperties,
  Fragment,
  type ReactNode,
  useId,
  useLayoutEffect,
  useMemo,
  useReducer,
  useRef,
  useState,
} from 'react'
import { useVisualUIAssetReadiness } from '../../assets/use-visual-ui-asset-readiness'
import { isHudPassthroughDocument, isRuntimeChoiceInvocation, letsPointerThrough } from '../pointer-passthrough'
import type { VisualUITemplateMotionEntry } from '../presence/template-motion'
import { log } from '../runtime/log'
import { useShellLayouts } from '../shell-layouts/page-layouts'
import { VisualUIBackgroundMask } from '../widgets/background-mask/background-mask'
import { splitChoiceNeedsLayeredMotion } from '../widgets/choice-list/templates'
import { AssetsError } from './assets-error'
import type { VisualUIRuntimeController } from './controller'
import { pageMotionStyle } from './motion-style'
import { PageContexts } from './page-contexts'
import { PageElement } from './page-element'
import type { ElementPreview } from './presence-frame'
import type { VisualUIRendererProps } from './renderer-props'
import { saveTabsOf, withOpenSaveTab } from './save-tabs'
import { loadingWash, pageLookOf, shadowSuppressionCss, textHaloCss } from './style-preset'
import { usePageTemplateMotion } from './template-element-motion'
import { useCloseInput } from './use-close-input'
import { useConditions } from './use-conditions'
import { usePageEntries } from './use-page-entries'
import { planPageExit, usePageExit } from './use-page-exit'
import { usePageLayout } from './use-page-layout'
import { usePageScope } from './use-page-scope'
import { usePressSelection } from './use-press-selection'
import { isInInactiveTab, useEmptyTabs, useTabsState } from './use-tabs-state'
import './page.css'

/**
 * Loaded by a dynamic import, as only a page with a gallery in an inactive tab needs it. It draws
 * nothing in its fallback `Component`, and a failure is only logged, because preloading is not
 * needed to show the page.
 */
const VisualUICGGalleryHiddenTabPreloaders = fetchedComponent(
  async () => (await import('../widgets/cg-gallery/preloaders')).VisualUICGGalleryHiddenTabPreloaders,
  {
    Component: () => null,
    onFailure: (error) => log.warn('the pictures of hidden galleries are not loaded ahead', error),
  },
)

/** Where the editor steps into the drawing of a page. */
export interface PageEditor {
  /**
   * Handed to the tab state as `fixed`, so the editor decides which tab is open.
   */
  tabsActive?: Readonly<Record<string, number>>
  /**
   * Asked for each drawn element on each render. Undefined leaves the element to its ordinary
   * motion.
   */
  elementPreview(el: VisualUIElement): ElementPreview | undefined
  /** Replaces the page's own transition. */
  pageMotion(scale: number): CSSProperties | undefined
  /** Drawn beneath all elements, inside the page's contexts. */
  underlay(shown: readonly VisualUIElement[], hasMask: boolean): ReactNode
  /**
   * Runs after each commit of the page, not just the first, so the work done here should be cheap
   * or guarded.
   */
  onCommit(root: HTMLElement): void
}

export function VisualUIPage(props: VisualUIRendererProps & { editor?: PageEditor }) {
  const { services, controller, externalMotion, editor } = props
  const isRuntime = services.mode === 'runtime'
  const pageId = useId()
  const rootRef = useRef<HTMLDivElement>(null)
  // Patches come before the tab exchange below, so the exchange works on the styles and marks that
  // the patches left.
  const patched = usePatchedDocument(props.document, controller)
  const { gridMode } = services
  // The stored look may belong to the wrong tab. With no tab marked, "load" counts as the open
  // one, so a `gridMode` of "save" swaps the two styles and "load" returns the document untouched.
  // The memo keeps the document's identity between renders in which neither input changed.
  const document = useMemo(() => withOpenSaveTab(patched, gridMode), [patched, gridMode])
  const { elements } = document
  const layout = usePageLayout(rootRef, document.canvas, props.fixedScale)
  // Keyed by the unpatched elements, so that a patch never sends a ready page back to loading.
  const readinessKey = controller && props.document.elements
  // By the unpatched elements too: a patch must not hide a page that the player sees.
  const shellLayouts = useShellLayouts(props.document, services)
  // Both must be there: the measured box gives the scale, and the shell layouts are fetched
  // separately.
  const isDrawable = layout !== undefined && shellLayouts !== 'loading'
  const { isPartOfGame } = props
  const assets = useVisualUIAssetReadiness(document, services, rootRef, isDrawable, readinessKey, isPartOfGame)

  const { exit, isClosing, planRef } = usePageExit(props.bindExitHandler)
  const exiting = exit !== undefined
  // One map for the life of the page, created once by the lazy initializer. The template motion is
  // given it, and the exit plan reads its entries when the exit starts.
  const [registry] = useState(() => new Map<string, VisualUITemplateMotionEntry>())
  const templateMotion = usePageTemplateMotion(rootRef, { enabled: isRuntime, exiting, registry })

  const pressSelection = usePressSelection(elements, isClosing)
  // The draw loop looks up `revisions` by an entry's position, so entries and revisions must keep
  // the same order.
  const { conditions, revisions } = useConditions(document, services, controller)
  // Empty on pages other than the save page. It is used twice: to hide the save tab over the
  // title, and to show as selected the tab whose mode equals `gridMode`.
  const saveTabs = useMemo(() => saveTabsOf(document), [document])
  // Over the title there is no game to save, so the tab would do nothing.
  const isDeadTab = ({ id }: VisualUIElement) =>
    saveTabs.get(id) === 'save' && services.invocationProps.source === 'title'
  // Leaves the tab state out on purpose. Empty tabs are found with this test, and the tab state is
  // built from them, so a test that asked for the active tab would be circular.
  const isVisible = (el: VisualUIElement) => !el.hidden && !isDeadTab(el) && conditions.conditionVisible(el)
  // The editor offers them all, to be filled.
  const lacksFullscreen = isRuntime && services.canFullscreen?.() === false
  // A service without `canFullscreen` counts as able, since only an explicit false makes the list
  // non-empty.
  const emptyTabs = useEmptyTabs(lacksFullscreen ? elements : [], isVisible)
  const tabs = useTabsState({ isClosing, emptyTabs, fixed: editor?.tabsActive })
  const entries = usePageEntries(document, {
    isShown: (el) => !isInInactiveTab(el, elements, tabs) && isVisible(el),
    frozen: exiting || externalMotion?.freezeVisibility === true,
    layout,
  })
  // Elements on their way out are still among the entries but not wanted, so they are left out of
  // the exit plan, the mask and the editor's underlay. Before the first layout nothing is shown.
  const shown = layout ? entries.filter(({ wanted }) => wanted).map(({ el }) => el) : []

  // Has no dependency list, so the plan closes over the `shown` and `document` of the latest
  // commit. With dependencies, an exit could animate elements that have since gone.
  useLayoutEffect(() => {
    const root = rootRef.current
    if (!root) return
    // An outside driver moves the elements by itself.
    const playsExit = isRuntime && !externalMotion
    // A function, not a finished plan: the DOM and the registry are read when the exit begins. It
    // gives undefined in the editor and under an outside driver.
    planRef.current = () =>
      playsExit ? planPageExit(root, shown, registry.values(), document.transition?.exit) : undefined
    editor?.onCommit(root)
  })

  // False in the editor too, so there the root takes no pointer events and gets no close handlers.
  const takesInput = isRuntime && !exiting
  const isRuntimeChoice = isRuntimeChoiceInvocation(services)
  const allElementsTakePointer = letsPointerThrough(document, services, props.pointerEventsPassthrough)
  // If all elements take the pointer, the root lets it through, but not the other way round:
  // `rootPointerEventsPassthrough` alone opens the root without making plain elements catch the
  // pointer.
  const rootPassthrough = allElementsTakePointer || props.rootPointerEventsPassthrough === true
  const closeInput = useCloseInput({
    services,
    ownsInput: !isHudPassthroughDocument(document) && !props.rootPointerEventsPassthrough,
    closes: !isRuntimeChoice && props.closeOnContextMenu !== false,
  })

  // Concerns the page's exit transition only. One wanted split choice is enough to switch the
  // whole page, and both the root's motion and the page scope must get the same answer.
  const exitsInLayers =
    exit?.transition !== undefined &&
    entries.some(({ el, wanted, templates }) => wanted && splitChoiceNeedsLayeredMotion(el, templates))
  const page = usePageScope(props, {
    pageId,
    layout,
    conditions,
    pressInput: pressSelection.input,
    rootPassthrough,
    allElementsTakePointer,
    exiting,
    exitsInLayers,
  })

  // An exit transition wins over everything, including the editor's motion. An exit without one
  // falls through and keeps the enter style. The enter transition waits for the assets, so that it
  // does not play over a page that is still loading.
  function rootMotion(scale: number): CSSProperties | undefined {
    if (exit?.transition) {
      return pageMotionStyle(exit.transition, { direction: 'exit', scale, layered: exitsInLayers }, exit.pageSnapshot)
    }
    const enter = assets.ready && !externalMotion ? document.transition?.enter : undefined
    return editor?.pageMotion(scale) ?? (enter && pageMotionStyle(enter, { direction: 'enter', scale, layered: false }))
  }

  const look = pageLookOf(document)
  const shadowCss = shadowSuppressionCss(document, pageId)
  const haloCss = textHaloCss(document, pageId)
  const wash = loadingWash(document)
  // Takes the first shown mask without a condition and puts it in the backdrop, under all
  // elements. The draw loop skips every mask, so none is drawn twice.
  const mask = shown.find(({ type, visibleIf }) => type === 'background-mask' && !visibleIf)
  const isGalleryInOtherTab = (el: VisualUIElement) =>
    el.type === 'cg-gallery' && isInInactiveTab(el, elements, tabs) && isVisible(el)
  // Only galleries that the tab alone hides. One hidden by a condition or its own flag is not
  // loaded ahead.
  const hiddenGalleries = elements.filter(isGalleryInOtherTab)
  // Only "loading" makes the root inert. In the "error" state it must stay usable, or the retry
  // button inside it could not be pressed.
  const isLoading = assets.status === 'loading'

  // Keyed by the number of retries, so a retry mounts all elements afresh and their pictures are
  // requested again.
  const content = page && (
    <Fragment key={assets.retries}>
      <div className="vui-backdrop">
        {wash && <div className="vui-loading-wash" style={{ background: wash }} />}
        {mask && <VisualUIBackgroundMask el={mask} services={services} />}
        {editor?.underlay(shown, mask !== undefined)}
      </div>
      {entries.map(({ el, key, wanted, isTemplate, templates }, index) =>
        isTemplate || el.type === 'background-mask' ? null : (
          <PageElement
            key={key}
            el={el}
            page={page}
            wanted={wanted}
            revision={revisions[index]}
            selected={saveTabs.has(el.id) ? saveTabs.get(el.id) === gridMode : pressSelection.isSelected(el)}
            pressed={pressSelection.pressedId === el.id}
            zIndex={props.elementZIndexById?.get(el.id)}
            templates={templates}
            exitMotionSnapshot={exit?.snapshots.get(el.id)}
            animationPreview={editor?.elementPreview(el)}
          />
        ),
      )}
      {isRuntime && hiddenGalleries.length > 0 && (
        <VisualUICGGalleryHiddenTabPreloaders elements={hiddenGalleries} services={services} />
      )}
    </Fragment>
  )

  // Rendered even while `content` is empty, because the layout is measured through this ref.
  return (
    <div
      ref={rootRef}
      className="vui-root"
      // Its text keeps the direction of the game, whatever the interface of the page is set to.
      dir="ltr"
      data-visual-ui-root=""
      data-visual-ui-page={pageId}
      data-visual-ui-assets={assets.status}
      data-visual-ui-uniform-cursor=""
      data-visual-ui-style-preset={look.isDark ? undefined : look.id}
      data-visual-ui-intrinsic-motion={isRuntime ? 'running' : 'paused'}
      data-visual-ui-choice-pointer-passthrough={isRuntimeChoice ? '' : undefined}
      data-visual-ui-root-pointer-passthrough={rootPassthrough ? '' : undefined}
      data-visual-ui-exit-state={exiting ? 'playing' : undefined}
      data-visual-ui-page-exit={exit?.transition?.preset}
      aria-busy={isLoading || undefined}
      inert={isLoading}
      style={{ pointerEvents: takesInput && !rootPassthrough ? 'auto' : 'none', ...rootMotion(layout?.scale ?? 1) }}
      {...(takesInput && closeInput.handlers)}
    >
      {shadowCss && <style data-visual-ui-light-shadow-suppression="">{shadowCss}</style>}
      {haloCss && <style>{haloCss}</style>}
      <PageContexts
        document={document}
        assetsReady={assets.ready}
        shellLayouts={shellLayouts}
        scale={layout?.scale ?? 1}
        templateMotion={templateMotion}
        tabs={tabs}
        emptyTabs={emptyTabs}
        escapeStack={closeInput.escapeStack}
      >
        {content}
      </PageContexts>
      {assets.status === 'error' && (
        <AssetsError services={services} pageWidth={layout?.host.width} onRetry={assets.retry} />
      )}
    </div>
  )
}

/** Renders the page again whenever the controller changes. */
function usePatchedDocument(document: VisualUIDocument, controller: VisualUIRuntimeController | undefined) {
  // The count has no meaning; changing it forces a render.
  const [, renderAgain] = useReducer((count: number) => count + 1, 0)
  useLayoutEffect(() => {
    if (!controller) return
    controller.bindInvalidate(renderAgain)
    // The first render may have been interrupted, and missed a change since.
    renderAgain()
    // Unbinds, so a controller that outlives the page does not call into an unmounted one.
    return () => controller.bindInvalidate(undefined)
  }, [controller])
  // Applied on each render without a memo, since the controller can change while `document` stays
  // the same object.
  return controller?.apply(document) ?? document
}
