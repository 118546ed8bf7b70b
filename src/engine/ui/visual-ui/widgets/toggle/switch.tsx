import { usePageLook } from '../../contexts'
import { KEYBOARD_CLICK_PROPS } from '../../keyboard-controls'
import { ControlText, Picture } from '../controls'
import { SOUND_TARGET } from '../sound-targets'
import type { ControlProps } from '../widget'
import { readSwitch, type Switch } from './read-switch'
import { StatePictures } from './state-pictures'
import { type Toggle, useToggle, visualUIConfigHookBoundaryKey } from './use-toggle'
import './toggle.css'

export function VisualUISwitch(control: ControlProps) {
  return <VisualUISwitchInner key={visualUIConfigHookBoundaryKey(control)} {...control} />
}

function VisualUISwitchInner({ el, services }: ControlProps) {
  const look = readSwitch(el, usePageLook(), services.resolveAssetUrl)
  const { isOn, toggle } = useToggle({ el, services })
  const { onUrl, offUrl, transitionMs, options, track } = look
  if (options) return <SwitchOptions {...look} {...{ options, isOn, toggle }} />

  const control = {
    className: toggle ? 'vui-fill vui-toggle vui-toggle-live' : 'vui-fill vui-toggle',
    ...SOUND_TARGET,
    role: 'switch',
    'aria-checked': isOn,
    onClick: toggle,
    ...(toggle && KEYBOARD_CLICK_PROPS),
  }
  if (onUrl || offUrl) {
    return (
      <div {...control}>
        <StatePictures {...{ isOn, onUrl, offUrl }} fadeMs={transitionMs} />
      </div>
    )
  }

  const { fill, borderColor, thumbFill, thumbLeftPercent } = isOn ? track.on : track.off
  const transitionDuration = `${transitionMs}ms`
  const border = `${track.borderWidth}px solid ${borderColor}`
  return (
    <div
      {...control}
      data-visual-ui-switch-track=""
      style={{ border, borderRadius: track.borderRadius, background: fill, transitionDuration }}
    >
      <div
        className="vui-switch-thumb"
        data-visual-ui-switch-thumb=""
        style={{
          left: `${thumbLeftPercent}%`,
          width: `${track.thumbWidthPercent}%`,
          height: `${track.thumbHeightPercent}%`,
          background: thumbFill,
          transitionDuration,
        }}
      />
    </div>
  )
}

type OptionsProps = Switch & Toggle & { options: NonNullable<Switch['options']> }

function SwitchOptions({ options, onUrl, offUrl, transitionMs, isOn, toggle }: OptionsProps) {
  const transition = `color ${transitionMs}ms ease, opacity ${transitionMs}ms ease`
  return (
    <div className="vui-fill vui-switch-options" data-visual-ui-switch-options="" style={{ gap: options.gap }}>
      {options.buttons.map(({ turnsOn, label }) => {
        const isSelected = turnsOn === isOn
        const onClick = isSelected ? undefined : toggle
        return (
          <button
            key={String(turnsOn)}
            type="button"
            className={onClick && 'vui-toggle-live'}
            {...SOUND_TARGET}
            aria-pressed={isSelected}
            tabIndex={toggle ? 0 : -1}
            onClick={onClick}
            style={{ borderRadius: options.borderRadius }}
          >
            <Picture
              src={offUrl}
              data-visual-ui-switch-image-layer="off"
              style={{ objectFit: 'contain', opacity: isSelected ? 0 : 1, transition }}
            />
            <Picture
              src={onUrl}
              data-visual-ui-switch-image-layer="on"
              style={{ transform: 'scale(1.04)', opacity: isSelected ? 1 : 0, transition }}
            />
            <ControlText
              part="switch-option"
              paint={isSelected ? options.selectedPaint : options.otherPaint}
              style={{ ...options.typography, transition }}
            >
              {label}
            </ControlText>
          </button>
        )
      })}
    </div>
  )
}
