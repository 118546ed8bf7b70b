import { clamp } from '@engine/base/numbers'
import { readNumeric, readOneOf, readTrimmed } from '@engine/content/read'
import { RESOURCE_LOADING_PERCENTAGE_VARIABLE } from '@engine/types/variables'
import { textStyles } from '../../styles/text-style'
import { useVisualUIInterfaceTranslator } from '../use-interface-translator'
import type { ControlProps } from '../widget'
import './loading-progress.css'

const PERCENTAGE_REFERENCE = `{{${RESOURCE_LOADING_PERCENTAGE_VARIABLE}}}`

function percentageOf(value: unknown): number {
  return clamp(Math.round(readNumeric(value) ?? 0), 0, 100)
}

/** How far the resources that the story waits for have loaded. */
export function VisualUILoadingProgress({ el, services }: ControlProps) {
  const { props = {}, style = {} } = el
  const translate = useVisualUIInterfaceTranslator(services)
  const loaded = services.useResolvedText(PERCENTAGE_REFERENCE)
  const percentage = percentageOf(services.mode === 'editor' ? (props.previewPercentage ?? 50) : loaded)
  return (
    <div className="vui-fill vui-loading-progress" data-visual-ui-smart-component="loading-progress">
      {props.showPercentage !== false && (
        <div
          className="vui-loading-percentage"
          style={{
            ...textStyles({ ...style, fontSize: style.fontSize ?? 20, fontWeight: style.fontWeight ?? 500 }),
            color: readTrimmed(style.color, '#e8f1f0'),
            textAlign: readOneOf(style.textAlign, ['left', 'center'], 'right'),
          }}
        >
          {percentage}%
        </div>
      )}
      <div
        className="vui-loading-track"
        role="progressbar"
        aria-label={translate('资源加载进度')}
        aria-valuemin={0}
        aria-valuemax={100}
        aria-valuenow={percentage}
        style={{
          height: Math.max(1, readNumeric(props.trackHeight) ?? 4),
          borderRadius: readNumeric(style.radius) ?? 2,
          background: readTrimmed(props.trackColor, 'rgba(127,212,200,0.2)'),
        }}
      >
        <div
          className="vui-fill"
          data-loading-progress-fill=""
          style={{ background: readTrimmed(props.fillColor, '#7fd4c8'), transform: `scaleX(${percentage / 100})` }}
        />
      </div>
    </div>
  )
}
