import { createLogger } from '@engine/base/log'
import type { QEVEngine } from '@engine/types/engine'
import { EXTENSION_BLOCK_HOST_KEY, type ExtensionMethodCall, type ExtensionMethodMode } from '@engine/types/extension'
import { OPType } from '@engine/types/operation'
import { resolveRuntimeExtensionParams } from '../../expressions/extension-params'
import { OPNodeBase } from '../node-base'

const log = createLogger('[OPCustomExtension]')

/** Calls a method of an extension, which is told whether it is played, replayed or skipped. */
export class OPCustomExtension extends OPNodeBase<ExtensionMethodCall> {
  constructor(data: ExtensionMethodCall) {
    super(OPType.OP_Custom, data)
  }

  run(engine: QEVEngine): Promise<void> {
    return this.dispatch(engine, 'run')
  }

  override runImmediately(engine: QEVEngine): Promise<void> {
    return this.dispatch(engine, 'runImmediately')
  }

  override skip(engine: QEVEngine): Promise<void> {
    return this.dispatch(engine, 'skip')
  }

  private async dispatch(engine: QEVEngine, mode: ExtensionMethodMode): Promise<void> {
    const host = engine.getExtension(EXTENSION_BLOCK_HOST_KEY)
    if (!host) return log.warn('ExtensionBlockHost 未注册，跳过自定义 block')
    await host.run(this.data.extensionBlockType, resolveRuntimeExtensionParams(engine, this.data.params), mode)
  }
}
