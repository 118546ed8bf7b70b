import { Graphics } from 'pixi.js'
import { addGraphicsToLiveRenderers } from './sync-renderer'

// The library's vector graphics are large, and only some transitions and portraits draw them: those import them from
// here, and are themselves fetched on demand.
addGraphicsToLiveRenderers()

export { Graphics }
