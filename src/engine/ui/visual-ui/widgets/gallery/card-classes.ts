import './cards.css'

/** The card of every gallery. */
export const galleryCardClass = 'vui-gallery-card'
/** CG cards in the spring-book look, which the gallery's hover props adjust through custom properties. */
export const springBookGalleryCardClass = 'vui-gallery-card-spring-book'
/** The opened picture, when the gallery gives its panel a shadow. */
export const galleryDetailOverlayClass = 'vui-gallery-detail-overlay'
export const springBookFragmentCardClass = 'vui-fragment-card-spring-book'
export const paperArchiveFragmentCardClass = 'vui-fragment-card-paper-archive'
