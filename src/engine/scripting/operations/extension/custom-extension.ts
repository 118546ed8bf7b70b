import { createLogger } from '@engine/base/log'
import type { QEVEngine } from '@engine/types/engine'
import {
  EXTENSION_BLOCK_HOST_KEY,
  type ExtensionMethodCall,
  type ExtensionMethodMode,
  UnknownExtensionMethodError,
} from '@engine/types/extension'
import { OPType } from '@engine/types/operation'
import { resolveRuntimeExtensionParams } from '../../expressions/extension-params'
import { describePlace } from '../describe-place'
import { OPNodeBase } from '../node-base'

const log = createLogger('[OPCustomExtension]')

/** Calls a method of an extension, which is told whether it is played, replayed or skipped. */
export class OPCustomExtension extends OPNodeBase<ExtensionMethodCall> {
  /** Truly private, so that it never becomes a part of the data that a save compares. */
  readonly #chapterId: string | undefined

  constructor(data: ExtensionMethodCall, chapterId?: string) {
    super(OPType.OP_Custom, data)
    this.#chapterId = chapterId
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

  override callsFragments(): boolean {
    return true
  }

  private async dispatch(engine: QEVEngine, mode: ExtensionMethodMode): Promise<void> {
    const host = engine.getExtension(EXTENSION_BLOCK_HOST_KEY)
    if (!host) return log.warn('ExtensionBlockHost 未注册，跳过自定义 block')
    try {
      await host.run(this.data.extensionBlockType, resolveRuntimeExtensionParams(engine, this.data.params), mode)
    } catch (error) {
      throw error instanceof UnknownExtensionMethodError ? this.withPlace(error) : error
    }
  }

  /** The story ends here, and whoever wrote the call has to find it. */
  private withPlace(cause: UnknownExtensionMethodError): Error {
    const place = describePlace({ chapterId: this.#chapterId, ...this.blockSource })
    return place ? new Error(cause.message + place, { cause }) : cause
  }
}
