// What the authoring studio loads of this package. The player never does.
import { GrantItemInspector } from './grant-item-inspector'

/** The parameter editors, by the id of the method that each edits. */
export const inspectors = { 'grant-item': GrantItemInspector }
