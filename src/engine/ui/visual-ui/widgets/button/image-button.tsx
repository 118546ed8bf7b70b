import { readStrictNumber, readText } from '@engine/content/read'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { useState } from 'react'
import { type AssetUrlResolver, resolveSafeAssetUrl } from '../../../text/paint/css-values'
import { Picture } from '../controls'
import { NoPicture } from '../image/image'
import { PaintedText } from '../text/painted-text'
import type { ControlProps } from '../widget'
import { readButtonBorders } from './button-border'
import './button.css'

type PointerState = 'normal' | 'hover' | 'pressed'

function readImageButton(el: VisualUIElement, resolveAssetUrl: AssetUrlResolver) {
  const { props = {}, style = {} } = el
  const share = (percent: unknown) => readStrictNumber(percent, 100) / 100
  const normal = resolveSafeAssetUrl(props.image, resolveAssetUrl)
  const hover = resolveSafeAssetUrl(props.imageHover, resolveAssetUrl) ?? normal
  const pressed = resolveSafeAssetUrl(props.imagePressed, resolveAssetUrl) ?? hover
  return {
    urls: { normal, hover, pressed },
    scales: { normal: 1, hover: share(props.hoverScale), pressed: share(props.pressedScale) },
    hoverOpacity: share(props.hoverOpacity),
    transitionMs: readStrictNumber(props.transitionMs, 120, 0),
    borderRadius: readStrictNumber(style.radius, 0),
    borders: props.imageBorderEnabled === true ? readButtonBorders(el) : undefined,
    caption: props.showText === true ? readText(props.text) : '',
  }
}

/** Only the look: the element's frame runs the click. */
export function VisualUIImageButton({ el, services }: ControlProps) {
  const button = readImageButton(el, services.resolveAssetUrl)
  const { urls, borderRadius, transitionMs } = button
  const caption = services.useResolvedText(button.caption)
  const [state, setState] = useState<PointerState>('normal')
  const [failedUrl, setFailedUrl] = useState<string>()
  if (failedUrl && failedUrl !== urls.normal) setFailedUrl(undefined)
  if (!urls.normal || failedUrl) {
    return <NoPicture {...{ services, borderRadius }} text={urls.normal ? '图片加载失败' : '未选择按钮图片'} />
  }

  const isRuntime = services.mode === 'runtime'
  const border = button.borders?.[state]
  return (
    <div
      className="vui-fill vui-text-button vui-image-button"
      data-visual-ui-button-body=""
      {...(isRuntime && {
        onPointerEnter: () => setState('hover'),
        onPointerLeave: () => setState('normal'),
        onPointerDown: () => setState('pressed'),
        onPointerUp: () => setState('hover'),
      })}
      style={{
        borderRadius,
        cursor: isRuntime ? 'pointer' : undefined,
        transform: `scale(${button.scales[state]})`,
        opacity: state === 'hover' ? button.hoverOpacity : 1,
        transition: `transform ${transitionMs}ms ease, opacity ${transitionMs}ms ease`,
      }}
    >
      {/* All are mounted from the start, so that the first hover waits for no file. */}
      {[...new Set(Object.values(urls))].map((url) => (
        <Picture
          key={url}
          src={url}
          style={{ opacity: url === urls[state] ? 1 : 0 }}
          onError={url === urls.normal ? () => setFailedUrl(url) : undefined}
        />
      ))}
      {border && <div className="vui-fill vui-picture" style={{ border: `${border.width}px solid ${border.color}` }} />}
      {caption && (
        <div className="vui-image-button-caption">
          <PaintedText style={el.style} resolveAssetUrl={services.resolveAssetUrl} align="center">
            {caption}
          </PaintedText>
        </div>
      )}
    </div>
  )
}
