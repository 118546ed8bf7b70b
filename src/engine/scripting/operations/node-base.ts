import { createLogger } from '@engine/base/log'
import { uuid } from '@engine/base/uuid'
import type { CameraPatch } from '@engine/types/camera'
import type { QEVEngine } from '@engine/types/engine'
import type {
  OPCompletion,
  OPNode,
  OPNodeData,
  OPTypeId,
  OpBlockSource,
  PreloadResource,
} from '@engine/types/operation'
import { nodeSignature } from './content-ids'

const log = createLogger()

/** What every operation starts from: a subclass provides `run` and overrides what differs. */
export abstract class OPNodeBase<Data extends OPNodeData = OPNodeData> implements OPNode<Data> {
  type: OPTypeId
  data: Data
  readonly uuid = uuid()
  blockSource?: OpBlockSource
  isRestated?: boolean
  /** Truly private, so that it stays out of the signature of a node that holds this one. */
  #signed: { data: Data; signature: string } | undefined

  constructor(type: OPTypeId, data: Data) {
    this.type = type
    this.data = data
  }

  /** Computed when first asked and kept for as long as `data` is the same object. */
  get signature(): string {
    const { type, data } = this
    if (this.#signed?.data !== data) {
      this.#signed = { data, signature: nodeSignature(JSON.stringify({ type, data }, nestedNodeAsUuid)) }
    }
    return this.#signed.signature
  }

  getType(): OPTypeId {
    return this.type
  }

  getData(): Data {
    return this.data
  }

  abstract run(engine: QEVEngine): OPCompletion

  runImmediately(engine: QEVEngine): OPCompletion {
    log.debug(`[${this.type}] runImmediately method is not overridden. Running the regular run method instead.`)
    return this.run(engine)
  }

  skip(engine: QEVEngine): OPCompletion {
    log.debug(`[${this.type}] skip method is not overridden. Running the regular runImmediately method instead.`)
    return this.runImmediately(engine)
  }

  isSkippable(_engine: QEVEngine): boolean {
    return true
  }

  shouldBreakSkipMode(_engine: QEVEngine): boolean {
    return false
  }

  shouldBreakAutoMode(_engine: QEVEngine): boolean {
    return false
  }

  blocksIncrementalSeek(_engine: QEVEngine): boolean {
    return false
  }

  callsFragments(): boolean {
    return false
  }

  requiresSceneMaterialization(_engine: QEVEngine): boolean {
    return false
  }

  requiresCharacterMaterialization(_engine: QEVEngine): boolean {
    return false
  }

  getPreloadResources(_engine: QEVEngine): PreloadResource[] {
    return this.getPreloadURIs().map((uri) => ({ kind: 'texture', uri }))
  }

  getPreloadURIs(): string[] {
    return []
  }

  getCameraValues(): CameraPatch[] {
    return []
  }
}

/** Ways that meet again share their lists: written out in full, the text would double with every choice. */
function nestedNodeAsUuid(_key: string, value: unknown): unknown {
  return value instanceof OPNodeBase ? value.uuid : value
}
