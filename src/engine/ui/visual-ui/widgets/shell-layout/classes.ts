// The style sheets of the save and gallery layouts that the shell themes bring. A gallery's root has "data-gallery".
import './curated-layout.css'
import './selected-layout.css'

/** For the root of a scene-focus or axis-grid layout, which also sets the `--shell-…` properties. */
export const layoutClass = 'vui-selected-layout'

/** For the root of a travel or weave layout. The address in its `--ticket-art` must come from `visualUIImageUrl`. */
export const rootClass = 'vui-curated-layout'
