import { type CSSProperties, type ReactNode, useState } from 'react'
import { resolveSafeAssetUrl } from '../../../text/paint/css-values'
import { Picture } from '../controls'
import type { ControlProps } from '../widget'

interface Props {
  of: Pick<ControlProps, 'services'>
  /** An asset reference; "" for none. */
  image: string
  style?: CSSProperties
  /** Shown without a picture, and when it cannot be loaded. */
  fallback: ReactNode
}

/** The picture of a record, over the nearest positioned box. */
export function RecordImage({ of, image, style, fallback }: Props) {
  const [failedImage, setFailedImage] = useState('')
  const src = image.startsWith('data:') ? image : resolveSafeAssetUrl(image, of.services.resolveAssetUrl)
  if (!src || image === failedImage) return fallback
  return <Picture src={src} loading="lazy" style={style} onError={() => setFailedImage(image)} />
}
