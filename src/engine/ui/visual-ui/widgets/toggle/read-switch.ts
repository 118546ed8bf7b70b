import { readStrictNumber, readTrimmed } from '@engine/content/read'
import type { PageLook } from '@engine/themes/data/page-looks'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { type AssetUrlResolver, resolveSafeAssetUrl } from '../../../text/paint/css-values'
import { controlAccentColor, controlPaint, controlTypography, readLabels } from '../controls'

export type Switch = ReturnType<typeof readSwitch>

/** Lengths are design pixels, and pictures are page addresses. */
export function readSwitch(el: VisualUIElement, look: PageLook, resolveAssetUrl: AssetUrlResolver) {
  return {
    onUrl: resolveSafeAssetUrl(el.props?.imageOn, resolveAssetUrl),
    offUrl: resolveSafeAssetUrl(el.props?.imageOff, resolveAssetUrl),
    transitionMs: readStrictNumber(el.props?.transitionMs, 150, 0),
    options: el.props?.presentation === 'options' ? readOptions(el, resolveAssetUrl) : undefined,
    track: readTrack(el, look.switch),
  }
}

/** The form with two buttons. Labels follow the order in which the buttons stand. */
function readOptions({ props = {}, style = {} }: VisualUIElement, resolveAssetUrl: AssetUrlResolver) {
  const labels = Array.isArray(props.optionLabels) ? readLabels(props.optionLabels) : ['OFF', 'ON']
  const states = props.reverseOptions === true ? [true, false] : [false, true]
  return {
    buttons: states.map((turnsOn, index) => ({ turnsOn, label: labels[index] ?? '' })),
    gap: readStrictNumber(props.optionGap, 0),
    borderRadius: readStrictNumber(style.radius, 0),
    typography: controlTypography(style),
    selectedPaint: controlPaint(style, resolveAssetUrl),
    otherPaint: controlPaint({ ...style, color: readTrimmed(props.inactiveColor) || style.color }, resolveAssetUrl),
  }
}

function readTrack({ props = {}, style = {} }: VisualUIElement, look: PageLook['switch']) {
  const accent = controlAccentColor(style)
  const thumbWidthPercent = readStrictNumber(props.thumbWidthPercent, 42, 1, 100)
  const insetPercent = readStrictNumber(props.thumbInsetPercent, 4, 0, 50)
  return {
    borderRadius: readStrictNumber(props.trackRadius, 9999, 0),
    borderWidth: readStrictNumber(props.trackBorderWidth, 1, 0),
    thumbWidthPercent,
    thumbHeightPercent: readStrictNumber(props.thumbHeightPercent, 84, 1, 100),
    on: {
      fill: readTrimmed(props.trackOnFill, accent),
      borderColor: readTrimmed(props.trackOnBorderColor, accent),
      thumbFill: readTrimmed(props.thumbOnFill, look.thumbOn),
      thumbLeftPercent: Math.max(insetPercent, 100 - thumbWidthPercent - insetPercent),
    },
    off: {
      fill: readTrimmed(props.trackOffFill, look.trackOff),
      borderColor: readTrimmed(props.trackOffBorderColor, look.borderOff),
      thumbFill: readTrimmed(props.thumbOffFill, look.thumbOff),
      thumbLeftPercent: insetPercent,
    },
  }
}
