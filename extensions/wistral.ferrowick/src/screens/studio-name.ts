import type { EngineSDKContext } from '@qev-studio/sdk'
import { STUDIO, STUDIO_NAME_VARIABLE } from '../schedule/tables'

/** The name that the player gave the studio, or its own. */
export function readStudioName(context: EngineSDKContext): string {
  const name = context.variables.get(STUDIO_NAME_VARIABLE)
  return (typeof name === 'string' && name.trim()) || STUDIO.name
}
