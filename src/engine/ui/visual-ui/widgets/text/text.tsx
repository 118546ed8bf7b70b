import { readOneOf, readRecord, readText } from '@engine/content/read'
import type { VisualUIElement } from '@engine/types/visual-ui'
import type { WidgetProps } from '../widget'
import { PaintedText } from './painted-text'

export function TextBody({ el, services }: WidgetProps) {
  const { props = {}, style } = el
  const authored = readText(readRecord(props.textByGridMode)[services.gridMode], readText(props.text))
  const text = useVisualUIGalleryProgressText(el, services.useResolvedText(authored))
  const align = readOneOf(style?.textAlign, ['center', 'right'], 'left')
  return (
    <div className="vui-fill" style={{ display: 'flex', alignItems: 'center', justifyContent: align }}>
      <PaintedText style={style} resolveAssetUrl={services.resolveAssetUrl} align={align}>
        {text}
      </PaintedText>
    </div>
  )
}

/** A gallery's counter shows the live counts in place of its own numbers. No text is one until the galleries exist. */
function useVisualUIGalleryProgressText(_el: VisualUIElement, text: string): string {
  return text
}
