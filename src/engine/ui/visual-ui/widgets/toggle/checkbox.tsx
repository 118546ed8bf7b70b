import { isFiniteNumber } from '@engine/base/numbers'
import { readStrictNumber, readText, readTrimmed } from '@engine/content/read'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { type AssetUrlResolver, resolveSafeAssetUrl } from '../../../text/paint/css-values'
import { KEYBOARD_CLICK_PROPS } from '../../keyboard-controls'
import { CONTROL_RADIUS_PX, ControlText, controlAccentColor, controlPaint, controlTypography } from '../controls'
import { SOUND_TARGET } from '../sound-targets'
import type { ControlProps } from '../widget'
import { StatePictures } from './state-pictures'
import { useToggle, visualUIConfigHookBoundaryKey } from './use-toggle'
import './toggle.css'

const PICTURE_FADE_MS = 120

function readCheckbox({ props = {}, style = {} }: VisualUIElement, isOn: boolean, resolveAssetUrl: AssetUrlResolver) {
  const accent = controlAccentColor(style)
  const ownBorderColor = readTrimmed(props.boxBorderColor)
  const borderColor = ownBorderColor || (isOn ? accent : 'rgba(245,245,240,0.4)')
  return {
    onUrl: resolveSafeAssetUrl(props.imageChecked, resolveAssetUrl),
    offUrl: resolveSafeAssetUrl(props.imageUnchecked, resolveAssetUrl),
    outline: {
      border: `${readStrictNumber(props.boxBorderWidth, 2, 0)}px solid ${borderColor}`,
      borderRadius: readStrictNumber(style.radius, CONTROL_RADIUS_PX),
    },
    outlinesPictures: ownBorderColor !== '' || isFiniteNumber(props.boxBorderWidth),
    fill: isOn ? accent : 'rgba(16,20,32,0.55)',
    label: readText(props.label),
    paint: controlPaint(style, resolveAssetUrl),
    typography: controlTypography(style),
  }
}

export function VisualUICheckbox(control: ControlProps) {
  return <VisualUICheckboxInner key={visualUIConfigHookBoundaryKey(control)} {...control} />
}

function VisualUICheckboxInner({ el, services }: ControlProps) {
  const { isOn, toggle } = useToggle({ el, services })
  const { onUrl, offUrl, outline, label, ...look } = readCheckbox(el, isOn, services.resolveAssetUrl)
  const control = {
    ...SOUND_TARGET,
    role: 'checkbox',
    'aria-checked': isOn,
    onClick: toggle,
    ...(toggle && KEYBOARD_CLICK_PROPS),
  }
  return (
    <div className={toggle ? 'vui-fill vui-checkbox vui-toggle-live' : 'vui-fill vui-checkbox'} {...control}>
      {onUrl || offUrl ? (
        <div
          className="vui-toggle vui-checkbox-box"
          data-visual-ui-checkbox-image-box=""
          style={look.outlinesPictures ? outline : undefined}
        >
          <StatePictures {...{ isOn, onUrl, offUrl }} fadeMs={PICTURE_FADE_MS} />
        </div>
      ) : (
        <div
          className="vui-toggle vui-checkbox-box"
          data-visual-ui-checkbox-box=""
          style={{ ...outline, background: look.fill }}
        >
          {isOn && <div className="vui-checkbox-tick" />}
        </div>
      )}
      {label && (
        <ControlText part="checkbox-label" paint={look.paint} style={look.typography}>
          {label}
        </ControlText>
      )}
    </div>
  )
}
