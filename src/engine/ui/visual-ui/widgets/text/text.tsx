import { readOneOf } from '@engine/content/read'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { useRef } from 'react'
import { useVisualUIGalleryProgressSource, useVisualUIGalleryProgressText } from '../gallery/progress'
import type { ControlProps, WidgetProps } from '../widget'
import { authoredText } from './authored-text'
import { PaintedText } from './painted-text'
import { useTextInBox } from './text-in-box'

export function TextBody({ el, services }: WidgetProps) {
  const text = services.useResolvedText(authoredText(el, services.gridMode))
  const gallery = useVisualUIGalleryProgressSource(el)
  if (!gallery) return <TextBlock el={el} services={services} text={text} />
  return <GalleryProgressBlock el={el} services={services} text={text} gallery={gallery} />
}

interface BlockProps extends ControlProps {
  text: string
}

function GalleryProgressBlock({ gallery, ...block }: BlockProps & { gallery: VisualUIElement }) {
  return <TextBlock {...block} text={useVisualUIGalleryProgressText(gallery, block.text, block.services)} />
}

function TextBlock({ el: { style }, services, text }: BlockProps) {
  const align = readOneOf(style?.textAlign, ['center', 'right'], 'left')
  const boxRef = useRef<HTMLDivElement>(null)
  const styleInBox = useTextInBox(boxRef, text)
  return (
    <div ref={boxRef} className="vui-fill" style={{ display: 'flex', alignItems: 'center', justifyContent: align }}>
      <PaintedText style={style} resolveAssetUrl={services.resolveAssetUrl} align={align} layout={styleInBox}>
        {text}
      </PaintedText>
    </div>
  )
}
