/*
 * Draws a tab strip from the object that `readTabs` makes, and reports the chosen tab to the state
 * in `VisualUITabsStateContext`. A click or key calls `choose`, and the active index is then
 * resolved again from that state when the strip renders; only the hovered tab is kept locally.
 * Tabs named in the empty-tabs context are not drawn. The rest keep their original index for
 * state, labels and icons, while keyboard movement counts positions among the drawn tabs.
 */
import { type KeyboardEvent, use, useMemo, useState } from 'react'
import type { InlineStyle } from '../../../text/paint/css-values'
import {
  emptyTabKey,
  resolveTabsActiveIndex,
  usePageLook,
  VisualUIEmptyTabsContext,
  VisualUITabsStateContext,
} from '../../contexts'
import { consumeKey, leaveFocusWithContainer } from '../../keyboard-controls'
import { ControlText, Picture } from '../controls'
import { SOUND_TARGET } from '../sound-targets'
import { useVisualUIInterfaceTranslator } from '../use-interface-translator'
import type { ControlProps } from '../widget'
import { readTabs, type TabState, type Tabs } from './read-tabs'
import './tabs.css'

/** A tab strip. The page shows and hides the elements of each tab. */
export function VisualUITabs({ el, services, ariaLabel }: ControlProps & { ariaLabel?: string }) {
  const look = usePageLook()
  const tabs = useMemo(() => readTabs(el, look, services.resolveAssetUrl), [el, look, services])
  const translate = useVisualUIInterfaceTranslator(services)
  const tabsState = use(VisualUITabsStateContext)
  const emptyTabs = use(VisualUIEmptyTabsContext)
  const [hovered, setHovered] = useState<number>()
  const { labels, panel } = tabs
  // This return has to stay below the hooks above, since React needs the same hooks to run in
  // every render.
  if (labels.length === 0) {
    const light = { borderColor: 'rgba(91,110,121,0.34)', color: 'rgba(91,110,121,0.58)' }
    return (
      <div className="vui-fill vui-no-entries" style={look.isDark ? undefined : light}>
        {translate('没有页签')}
      </div>
    )
  }

  const isRuntime = services.mode === 'runtime'
  // Holds original indexes, not positions. If tab 1 of four is empty, this is `[0, 2, 3]`.
  const offered = [...labels.keys()].filter((index) => !emptyTabs.has(emptyTabKey(el.id, index)))
  const activeIndex = resolveTabsActiveIndex(el, tabsState)
  // Without a provider for the tabs state this does nothing.
  const choose = (index: number) => tabsState?.set(el.id, index)

  function onKeyDown(event: KeyboardEvent<HTMLElement>, index: number): void {
    // Converts the index to a position before moving and back afterwards. With `[0, 2, 3]`
    // offered, ArrowRight on index 0 goes from position 0 to 1, which is index 2, so the empty tab
    // is skipped.
    const position = tabAfterKey(event, offered.indexOf(index), offered.length) ?? -1
    const next = offered[position]
    // Keys that do not concern the tabs end here, before `consumeKey`, and stay available to
    // others.
    if (next === undefined) return
    consumeKey(event)
    choose(next)
    // Relies on the bar having exactly one child for each offered tab, in the same order. Another
    // element among them would send the focus to the wrong tab.
    const tab = event.currentTarget.parentElement?.children[position]
    if (tab instanceof HTMLElement) tab.focus()
  }

  function attributesOf(index: number) {
    // Outside the runtime this is `false`, which spreads to nothing, so the tabs take no input
    // there.
    const input = isRuntime && {
      onClick: () => choose(index),
      onMouseDown: ariaLabel ? undefined : leaveFocusWithContainer,
      onKeyDownCapture: (event: KeyboardEvent<HTMLElement>) => onKeyDown(event, index),
      onPointerEnter: () => setHovered(index),
      onPointerLeave: () => setHovered(undefined),
    }
    // Only one tab can be reached with the Tab key, and the arrow keys lead to the others. A
    // negative active index counts as 0 here, though no tab is then marked as selected.
    const keyboard = (isRuntime || ariaLabel) && {
      role: 'tab',
      'aria-selected': index === activeIndex,
      tabIndex: index === Math.max(0, activeIndex) ? 0 : -1,
    }
    return { ...input, ...keyboard }
  }

  // Active wins over hover, so the active tab does not change under the pointer.
  const stateOf = (index: number): TabState => {
    if (index === activeIndex) return 'active'
    return index === hovered ? 'hover' : 'inactive'
  }
  // The custom properties hand the focus colour and the transition time to the stylesheet.
  const frameStyle: InlineStyle = {
    ...panel?.frame,
    '--vui-tabs-focus': tabs.focusColor,
    '--vui-tabs-transition': `${tabs.transitionMs}ms`,
  }
  return (
    <div
      className="vui-fill vui-tabs"
      data-visual-ui-tabs-variant={tabs.isPill ? 'pill' : undefined}
      style={frameStyle}
    >
      <div
        className="vui-tabs-bar"
        data-visual-ui-tabs-bar=""
        {...((isRuntime || ariaLabel) && { role: 'tablist', 'aria-label': ariaLabel })}
        style={{ ...tabs.bar, ...(isRuntime && { pointerEvents: 'auto', cursor: 'pointer' }) }}
      >
        {offered.map((index) => {
          const label = labels[index] ?? ''
          const state = stateOf(index)
          // The pill's fill and border are used only when the state has no skin picture.
          const { color, skinUrl, pill } = tabs.states[state]
          return (
            <div
              key={index}
              className="vui-tab"
              data-visual-ui-tabs-item=""
              data-visual-ui-tabs-active={state === 'active' || undefined}
              {...SOUND_TARGET}
              {...attributesOf(index)}
              title={tabs.isPill ? label : undefined}
              style={{
                color,
                flex: tabs.stretch ? 1 : 'none',
                overflow: tabs.marker?.overflows ? 'visible' : 'hidden',
                borderRadius: tabs.pillRadius,
                ...(!skinUrl && pill),
              }}
            >
              <TabContent {...{ tabs, state, index, label }} />
            </div>
          )
        })}
      </div>
      {panel && <div className="vui-tabs-content" data-visual-ui-tabs-content="" style={panel.content} />}
    </div>
  )
}

/**
 * Returns a position, or `undefined` for a key that is not handled. Moving back adds `count - 1`
 * rather than subtracting 1, so the remainder is not negative: from 0 of 4 it gives 3. Enter and
 * space return the same position, which chooses the focused tab.
 */
function tabAfterKey({ key, currentTarget }: KeyboardEvent, index: number, count: number): number | undefined {
  if (key === 'Home') return 0
  if (key === 'End') return count - 1
  if (key === 'Enter' || key === ' ') return index
  if (key !== 'ArrowLeft' && key !== 'ArrowRight') return undefined
  // The nearest ancestor with a `dir` attribute decides which arrow leads forward. Without one, it
  // is the right arrow.
  const forwardKey = currentTarget.closest('[dir]')?.getAttribute('dir') === 'rtl' ? 'ArrowLeft' : 'ArrowRight'
  return (index + (key === forwardKey ? 1 : count - 1)) % count
}

function TabContent({ tabs, state, index, label }: { tabs: Tabs; state: TabState; index: number; label: string }) {
  const { skinUrl, paint, forceLayer, labelStyle } = tabs.states[state]
  const { visuals, marker } = tabs
  // Hover counts as highlighted, so it shares the active icon filter and the active divider.
  const isHighlighted = state !== 'inactive'
  // An icon belongs to one tab by its index; one without a `tabIndex` reads as -1 and matches
  // none. Dividers are not matched by index, so the first of each kind is repeated in every tab.
  // Both kinds stay rendered and trade places by opacity.
  const icon = visuals.find(({ role, tabIndex }) => role === 'icon' && tabIndex === index)
  const divider = visuals.find(({ role }) => role === 'divider')
  const activeDivider = visuals.find(({ role }) => role === 'active-divider')
  const filter = isHighlighted ? icon?.activeFilter : icon?.inactiveFilter
  return (
    <>
      <Picture src={skinUrl} />
      <Picture src={icon?.url} style={{ ...icon?.box, filter }} />
      <Picture src={divider?.url} style={{ ...divider?.box, ...(isHighlighted && activeDivider && { opacity: 0 }) }} />
      <Picture src={activeDivider?.url} style={{ ...activeDivider?.box, ...(!isHighlighted && { opacity: 0 }) }} />
      <ControlText part="tabs-label" {...{ paint, forceLayer }} style={labelStyle}>
        {label}
      </ControlText>
      {marker && state === 'active' && !skinUrl && (
        <>
          <div className="vui-tab-glow" data-visual-ui-tabs-glow="" style={marker.glow} />
          <div className="vui-tab-indicator" data-visual-ui-tabs-indicator="" style={marker.indicator} />
          {marker.flowerText && (
            <div className="vui-tab-flower" data-visual-ui-tabs-flower="" aria-hidden style={marker.flower}>
              {marker.flowerText}
            </div>
          )}
        </>
      )}
    </>
  )
}
