import { untilAborted } from '@engine/base/signals'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { OPTypeId, OpBlockSource } from '@engine/types/operation'
import type { ManifestDataSource } from '@engine/types/project'
import type { SeekDeferredTransaction } from '@engine/types/seek'
import { describePlace } from '../describe-place'
import { OPNodeBase } from '../node-base'

interface StyleSwitchData {
  /** Empty for a switch that only changes values of the style in force. */
  source: string
  targetId: string
}

/** The project that a switch takes its style from, and its place in the story. */
export class StyleOrigin {
  constructor(
    readonly dataSource: ManifestDataSource | undefined,
    private readonly blockSource: OpBlockSource | undefined,
  ) {}

  /** Ends a warning. */
  get place(): string {
    return describePlace(this.blockSource)
  }
}

/** What switching the dialogue box and switching the paragraph page do differently. */
interface StyleKind<Data extends StyleSwitchData, Change> {
  transactionKey: string
  /** The members of the data that lie over the style. */
  overrideKeys: readonly (keyof Data)[]
  /** Returns nothing, after a warning, where the game keeps the style it has. */
  prepare(engine: QEVEngine, data: Data, origin: StyleOrigin): Promise<Change | undefined>
  /** `passedAt` is the revision at which a replay came past the switch. */
  apply(engine: QEVEngine, change: Change, passedAt?: number): void
  getRevision?(engine: QEVEngine): number
}

interface PassedSwitch<Data> {
  data: Data
  origin: StyleOrigin
  passedAt: number | undefined
}

/** One engine's switches of one kind. A seek only records them, and puts on what they come to at its commit. */
export class StyleSwitches<Data extends StyleSwitchData, Change> implements SeekDeferredTransaction {
  private passed: PassedSwitch<Data>[] = []
  private prepared: { change: Change; passedAt: number | undefined } | undefined

  constructor(
    private readonly engine: QEVEngine,
    private readonly kind: StyleKind<Data, Change>,
  ) {}

  async apply(data: Data, origin: StyleOrigin): Promise<void> {
    const { engine, kind, scripting } = this
    const signal = scripting.getRunSignal()
    if (signal.aborted) return
    const change = await untilAborted(kind.prepare(engine, data, origin), scripting.getRunOverSignal())
    if (change && !signal.aborted && signal === scripting.getRunSignal()) kind.apply(engine, change)
  }

  /** False outside a seek: the caller then acts at once. */
  record(data: Data, origin: StyleOrigin): boolean {
    const { engine, kind, scripting } = this
    if (!scripting.registerSeekDeferredTransaction(kind.transactionKey, this)) return false
    this.passed.push({ data, origin, passedAt: kind.getRevision?.(engine) })
    return true
  }

  async preflight(signal: AbortSignal): Promise<void> {
    const prepared = await this.resolve(signal)
    signal.throwIfAborted()
    this.prepared = prepared
  }

  async commit(signal: AbortSignal): Promise<void> {
    signal.throwIfAborted()
    const { prepared } = this
    this.discard()
    if (prepared) this.kind.apply(this.engine, prepared.change, prepared.passedAt)
  }

  discard(): void {
    this.passed = []
    this.prepared = undefined
  }

  private get scripting() {
    return this.engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
  }

  /**
   * The last style that can be found, under the values that were changed after it. The search runs backwards, so a
   * replay past a hundred switches reads one document.
   */
  private async resolve(signal: AbortSignal): Promise<typeof this.prepared> {
    const { engine, kind } = this
    let patch: PassedSwitch<Data> | undefined
    for (const passed of [...this.passed].reverse()) {
      signal.throwIfAborted()
      const { data, origin, passedAt } = passed
      if (data.source) {
        const change = await kind.prepare(engine, { ...data, ...this.overridesOf(patch?.data) }, origin)
        if (change) return { change, passedAt }
      } else patch = { ...passed, data: { ...data, ...patch?.data } }
    }
    const change = patch && (await kind.prepare(engine, patch.data, patch.origin))
    return change && { change, passedAt: undefined }
  }

  private overridesOf(data: Data | undefined): Partial<Data> {
    const overrides: Partial<Data> = {}
    for (const key of this.kind.overrideKeys) if (data?.[key] !== undefined) overrides[key] = data[key]
    return overrides
  }
}

export abstract class StyleSwitchNode<Data extends StyleSwitchData> extends OPNodeBase<Data> {
  /** Truly private, so that the project is never serialised with the node. */
  readonly #dataSource: ManifestDataSource | undefined

  constructor(type: OPTypeId, data: Data, dataSource?: ManifestDataSource) {
    super(type, data)
    this.#dataSource = dataSource
  }

  protected abstract switchesOf(engine: QEVEngine): Pick<StyleSwitches<Data, unknown>, 'apply' | 'record'>

  run(engine: QEVEngine): Promise<void> {
    return this.switchesOf(engine).apply(this.data, this.origin)
  }

  override async runImmediately(engine: QEVEngine): Promise<void> {
    if (!this.switchesOf(engine).record(this.data, this.origin)) await this.run(engine)
  }

  private get origin(): StyleOrigin {
    return new StyleOrigin(this.#dataSource, this.blockSource)
  }
}
