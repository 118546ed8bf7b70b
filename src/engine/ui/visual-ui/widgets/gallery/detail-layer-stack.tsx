import { GalleryLayerStack, type GalleryPictureProps } from './layer-stack'

interface Props extends GalleryPictureProps {
  /** "legacy" draws plain image elements; "auto" does so for entries without small copies. */
  optimization?: 'auto' | 'bitmap' | 'legacy'
}

/** The full-size picture of an entry. */
export function GalleryDetailLayerStack({ optimization: _, ...picture }: Props) {
  return (
    <div
      className="vui-fill"
      data-visual-ui-gallery-detail-media=""
      data-visual-ui-gallery-detail-ready="true"
      data-visual-ui-gallery-detail-mode="legacy"
    >
      <GalleryLayerStack {...picture} quality="detail" />
    </div>
  )
}
