import { FetchedModule } from '@engine/base/fetched-module'

/** Plays and samples stage animation clips. A story that has any fetches it before it is compiled. */
export const stageClipCode = new FetchedModule(() => import('./stage-clips/stage-clips'))
