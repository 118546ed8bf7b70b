import { FetchedModule } from '@engine/base/fetched-module'

/** The grammar and its evaluator, which weigh as much as a small sub-system. A story with conditions fetches them. */
export const expressionLanguage = new FetchedModule(() => import('./compiler'))
