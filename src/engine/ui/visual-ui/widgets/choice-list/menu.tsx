/*
 * Renders the options of a choice as a menu and coordinates what concerns more than one of them:
 * focus, arrow keys, scrolling, sounds and the selection. Each option reports its events here, and
 * the focused index that results decides which option is in the tab order and where the next arrow
 * key starts. At runtime the focus drives the active option, while the editor preview takes it
 * from the list's props. How the options look comes from `look` alone.
 */
import { focusEngineElement } from '@engine/application/input/focus'
import { readNumeric, readTrimmed } from '@engine/content/read'
import { KEEPS_INPUT_ATTRIBUTE } from '@engine/types/input'
import { type ReactNode, use, useEffect, useEffectEvent, useRef, useState } from 'react'
import type { InlineStyle } from '../../../text/paint/css-values'
import { VisualUIShellThemeContext } from '../../contexts'
import { isRuntimeChoiceInvocation } from '../../pointer-passthrough'
import { playVisualUICompoundSound } from '../../renderer/element-handlers'
import { scrollSideways } from '../scroll-sideways'
import { useInitialFocus } from '../use-initial-focus'
import { useVisualUIInterfaceTranslator } from '../use-interface-translator'
import type { ControlProps } from '../widget'
import { type ChoiceListEntry, firstEnabledIndex, lastEnabledIndex, nextEnabledIndex } from './entries'
import { type ChoiceFlow, FLOW_PADDING_PX, readLength, revealOption } from './flow'
import type { ChoiceLook } from './look'
import { ChoiceOption } from './option'
import { useHiddenOptions } from './use-hidden-options'
import { useChoiceSelection } from './use-selection'

/**
 * The order matters: `targetOf` takes the first key as a step back and the second as a step
 * forward.
 */
const ARROWS = { vertical: ['ArrowUp', 'ArrowDown'], horizontal: ['ArrowLeft', 'ArrowRight'] } as const

interface Props extends ControlProps {
  entries: readonly ChoiceListEntry[]
  look: ChoiceLook
  images: ReactNode
}

/** The options of one offer. All interaction state lives here, so a new offer takes a new key. */
export function ChoiceMenu({ el, services, entries, look, images }: Props) {
  const { direction, gap } = look.flow
  const isRuntime = services.mode === 'runtime'
  const translate = useVisualUIInterfaceTranslator(services)
  const menuRef = useRef<HTMLDivElement>(null)
  const hidden = useHiddenOptions(menuRef)
  // Authors design their own lists for the options that they have.
  const isThemed = use(VisualUIShellThemeContext) !== undefined
  // This is -1 when no option is enabled. Then no option gets the initial focus ref, and none is
  // active until one is focused.
  const firstIndex = firstEnabledIndex(entries)
  const firstRef = useInitialFocus<HTMLButtonElement>({ enabled: isRuntime })
  const [focusedIndex, setFocusedIndex] = useState(firstIndex)
  const previewIndex = readNumeric(el.props?.previewSelectedIndex) ?? -1
  // A preview index that is missing, out of range or on a disabled entry falls back to the first
  // enabled option.
  const previewActiveIndex = entries[previewIndex]?.enabled ? previewIndex : firstIndex

  function playVisualUIChoiceMouseSound(kind: 'hover' | 'click'): void {
    // The kind selects the prop, `hoverSound` or `clickSound`. Playback is not awaited, so it
    // holds up neither the hover nor the selection.
    const sound = readTrimmed(look.itemProps[`${kind}Sound`])
    if (sound) void playVisualUICompoundSound(services, el, kind, sound)
  }

  const selection = useChoiceSelection({
    services,
    confirmDelayMs: readLength(el.props?.confirmDelayMs, 0),
    playClickSound: () => playVisualUIChoiceMouseSound('click'),
  })

  function targetOf(key: string, from: number): number {
    const [previous, next] = ARROWS[direction]
    // Arrow keys of the other axis match neither name and end up as -1 below, which means no
    // target.
    if (key === previous || key === next) return nextEnabledIndex(entries, from, key === next ? 1 : -1)
    if (key === 'Home') return firstIndex
    return key === 'End' ? lastEnabledIndex(entries) : -1
  }

  function moveByKey(event: KeyboardEvent, from: number): void {
    const menu = menuRef.current
    // Positions in the DOM must equal positions in `entries`, so the menu element may hold nothing
    // but the options. The signs for hidden options are therefore its siblings. A target of -1
    // finds no child.
    const option = menu?.children[targetOf(event.key, from)]
    if (!menu || !(option instanceof HTMLElement)) return
    // Reached just when there is a target, so other keys keep their default action. For the keys
    // handled here it stops the browser from scrolling as well.
    event.preventDefault()
    focusEngineElement(option)
    revealOption(menu, option)
  }

  // A press beside the options, or on a disabled one, leaves the focus with a container around the list.
  const onKeyAround = useEffectEvent((event: KeyboardEvent) => {
    const menu = menuRef.current
    // An option that has the focus does not contain the menu, so a key it already handled is not
    // handled again here. `contains` is also true for the menu itself. Inside an inert subtree the
    // list must not react.
    if (menu && document.activeElement?.contains(menu) && !menu.closest('[inert]')) moveByKey(event, focusedIndex)
  })
  const isAsking = isRuntime && isRuntimeChoiceInvocation(services)
  // The listener lives on the window just while the choice is being asked. The effect event reads
  // the latest focused index, so a move of the focus does not need a new subscription.
  useEffect(() => {
    if (!isAsking) return
    const listener = (event: KeyboardEvent) => onKeyAround(event)
    window.addEventListener('keydown', listener)
    return () => window.removeEventListener('keydown', listener)
  }, [isAsking])

  const menuStyle: InlineStyle = { gap, '--vui-choice-padding': `${FLOW_PADDING_PX}px` }
  return (
    <>
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: the handler only keeps a pick from counting as a click on the list. */}
      <div
        ref={menuRef}
        className="vui-choice-menu"
        role="menu"
        aria-label={translate('剧情选项')}
        aria-orientation={direction}
        {...{ [KEEPS_INPUT_ATTRIBUTE]: '' }}
        style={menuStyle}
        onScroll={hidden.measure}
        onWheel={direction === 'horizontal' ? scrollSideways : undefined}
        onClick={(event) => event.stopPropagation()}
      >
        {entries.map((entry, index) => (
          <ChoiceOption
            // biome-ignore lint/suspicious/noArrayIndexKey: the entries never change while the menu is mounted.
            key={index}
            {...{ entry, index, look, images, services }}
            ref={index === firstIndex ? firstRef : undefined}
            isActive={index === (isRuntime ? focusedIndex : previewActiveIndex)}
            isConfirmed={index === selection.confirmedIndex}
            onHover={() => isRuntime && !selection.isSubmitting() && playVisualUIChoiceMouseSound('hover')}
            onFocus={() => setFocusedIndex(index)}
            onSelect={() => selection.selectChoice(entry, index)}
            onOtherKey={(event) => moveByKey(event.nativeEvent, index)}
          />
        ))}
      </div>
      {isThemed && hidden.before && <MoreSign edge="start" direction={direction} />}
      {isThemed && hidden.after && <MoreSign edge="end" direction={direction} />}
    </>
  )
}

/** In most themes the options fill the list exactly, so that nothing of the next one peeks out. */
function MoreSign({ edge, direction }: { edge: 'start' | 'end'; direction: ChoiceFlow['direction'] }) {
  // The sign is decoration, hidden from assistive technology. Its data value joins axis and edge,
  // as in "vertical-end", so that a style sheet can place it.
  return (
    <span
      className="vui-choice-more"
      aria-hidden="true"
      data-visual-ui-choice-presence-layer=""
      data-choice-more={`${direction}-${edge}`}
    />
  )
}
