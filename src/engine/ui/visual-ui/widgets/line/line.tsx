import { readOneOf, readStrictNumber, readTrimmed } from '@engine/content/read'
import type { WidgetProps } from '../widget'

export function LineBody({ el: { rect, props = {}, style = {} } }: WidgetProps) {
  const thickness = readStrictNumber(props.thickness, 2, 1)
  const pattern = readOneOf(props.lineStyle, ['dashed', 'dotted'], 'solid')
  const stroke = `${thickness}px ${pattern} ${readTrimmed(style.color, '#f5f5f0')}`
  return (
    <div className="vui-fill" style={{ display: 'flex', alignItems: 'center', justifyContent: 'center' }}>
      <div style={rect.w >= rect.h ? { width: '100%', borderTop: stroke } : { height: '100%', borderLeft: stroke }} />
    </div>
  )
}
