import type { EngineSDKContext } from '@qev-studio/sdk'
import type { EmptyVisit } from '../schedule/records'

export async function 读取空场事件(_context: EngineSDKContext): Promise<EmptyVisit[]> {
  return []
}
