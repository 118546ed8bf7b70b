import type { EngineSDKContext } from '@qev-studio/sdk'
import type { TownRole } from './records'

export async function 读取出场角色(_context: EngineSDKContext): Promise<TownRole[]> {
  return []
}
