import { readTrimmed } from '@engine/content/read'
import { KEEPS_INPUT_ATTRIBUTE } from '@engine/types/input'
import type { VisualUIElement } from '@engine/types/visual-ui'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { type DOMAttributes, type KeyboardEvent, type MouseEvent, useId, useMemo, useRef, useState } from 'react'
import { resolveSafeAssetUrl } from '../../../../text/paint/css-values'
import {
  DEFAULT_TOOLBAR_ACCENT_COLOR,
  type ToolbarState,
  toolbarStateImage,
} from '../../../elements/toolbar-composition'
import { leaveFocusWithContainer } from '../../../keyboard-controls'
import { VisualUISmartTemplateProjection } from '../../../projection/projection'
import { attributeSelector, ScopedCss } from '../../../projection/scoped-css'
import type { TemplateCanvas } from '../../../templates/trees/part'
import { SOUND_TARGET } from '../../sound-targets'
import type { WidgetProps } from '../../widget'
import { toolbarButtonParts } from './button-parts'
import { readToolbarButton, toolbarButtonStyle } from './read-button'

interface Props {
  /** As laid out in `canvas`. */
  button: VisualUIElement
  /** As authored. Its size is the canvas of its children, which stretch with the button. */
  source: VisualUIElement
  /** The toolbar. */
  host: VisualUIElement
  services: VisualUIRuntimeServices
  canvas: TemplateCanvas
  render: WidgetProps['renderTemplateElement']
  conditionVisible: WidgetProps['conditionVisible']
  /** Undefined for a button that toggles no mode. */
  active: boolean | undefined
  busy: boolean
  disabled: boolean
  preview: ToolbarState | undefined
  onRun(): void
}

export function ToolbarComposedButton(props: Props) {
  const { button, source, host, services, canvas, conditionVisible, active, busy, disabled } = props
  const read = useMemo(() => readToolbarButton(source), [source])
  const isRuntime = services.mode === 'runtime'
  const isUsable = isRuntime && read.canRun
  const { hovered, pressed, handlers } = usePressState(disabled)
  const acceptedAtMs = useRef(-Infinity)
  const instance = useId()

  function currentState(): ToolbarState {
    if (busy && read.hasBusyLook) return 'busy'
    if (read.isSwitchedOff) return 'disabled'
    if (pressed) return 'pressed'
    if (active) return 'active'
    return hovered ? 'hover' : 'normal'
  }

  function onClick(event: MouseEvent): void {
    // The frame of a lone button would run its `onClick` event a second time.
    event.stopPropagation()
    const nowMs = performance.now()
    if (!isUsable || disabled || nowMs - acceptedAtMs.current < read.debounceMs) return
    acceptedAtMs.current = nowMs
    props.onRun()
  }

  const state = props.preview ?? currentState()
  const accentColor = readTrimmed(host.props?.accentColor, DEFAULT_TOOLBAR_ACCENT_COLOR)
  const showLabels = host.props?.showLabels !== false
  const shownImage = toolbarStateImage(source.props, state)
  // Open pages repeat element ids, so the selector names this very button too, without adding weight.
  const scope = `:where(${attributeSelector('data-toolbar-instance', instance)})${attributeSelector('data-toolbar-button', source.id)}`
  return (
    <>
      <ScopedCss element={source} scope={scope} />
      <button
        type="button"
        className="vui-composed-button"
        data-toolbar-instance={instance}
        data-toolbar-button={source.id}
        data-toolbar-state={state}
        data-visual-ui-toolbar-action={read.action}
        {...{ [KEEPS_INPUT_ATTRIBUTE]: 'press' }}
        {...SOUND_TARGET}
        aria-label={read.label}
        aria-busy={busy}
        aria-pressed={active}
        disabled={isRuntime && (disabled || !read.canRun)}
        tabIndex={isUsable ? 0 : -1}
        {...handlers}
        onClick={onClick}
        style={{
          ...toolbarButtonStyle(button, { canvas, state, accentColor }),
          pointerEvents: isUsable ? 'auto' : 'none',
        }}
      >
        {/* All pictures are in place from the start, so that a change of state waits for no download. */}
        {read.imageLayers.map((layer) => (
          <img
            key={layer.image}
            className="vui-picture"
            data-toolbar-image-state={layer.state}
            src={resolveSafeAssetUrl(layer.image, services.resolveAssetUrl)}
            alt=""
            draggable={false}
            style={{ opacity: layer.image === shownImage ? 1 : 0 }}
          />
        ))}
        <VisualUISmartTemplateProjection
          canvas={{ width: Math.max(1, source.rect.w), height: Math.max(1, source.rect.h) }}
          elements={toolbarButtonParts(source, { state, accentColor, showLabels, conditionVisible })}
          renderTemplateElement={props.render}
        />
      </button>
    </>
  )
}

function usePressState(disabled: boolean) {
  const [hovered, setHovered] = useState(false)
  const [pressed, setPressed] = useState(false)
  // Enter clicks on its way down. The button is disabled by then, and hears neither the release nor the loss of focus.
  if (pressed && disabled) setPressed(false)

  const release = () => setPressed(false)
  const onActivationKey = (isDown: boolean) => (event: KeyboardEvent) => {
    if (event.key !== ' ' && event.key !== 'Enter') return
    event.stopPropagation()
    setPressed(isDown)
  }
  const handlers: DOMAttributes<HTMLButtonElement> = {
    onPointerEnter: () => setHovered(true),
    onPointerLeave() {
      setHovered(false)
      release()
    },
    onPointerDown: () => setPressed(true),
    onMouseDown: leaveFocusWithContainer,
    onPointerUp: release,
    onPointerCancel: release,
    onBlur: release,
    onKeyDown: onActivationKey(true),
    onKeyUp: onActivationKey(false),
  }
  return { hovered, pressed, handlers }
}
