import { FetchedModule } from '@engine/base/fetched-module'

/** Walks a graph of chapters, or of one chapter's fragments. */
export const graphSourceCode = new FetchedModule(() => import('./graph-source'))
