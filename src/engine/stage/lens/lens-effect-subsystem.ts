/*
 * Turns camera states into mounted filters. There is one scope for the stage, fed by bus
 * snapshots, and one for each object with patches of its own; all share the list of effects, the
 * clock and the batch counter. Every change ends in a sync, which walks the effects in order, asks
 * whether each is active and on which containers, and mounts, updates or destroys it accordingly.
 * A lens value also requests the effects' code, and its arrival triggers the same sync. Targets
 * have to be registered before a sync can find containers for them.
 */
import { getOrCreate } from '@engine/base/maps'
import { positiveOr } from '@engine/base/numbers'
import { DEFAULT_CAMERA, hasLensValues } from '@engine/content/stage/camera'
import type { CameraPatch, CameraState, CameraTarget } from '@engine/types/camera'
import type { LensEffectEntry } from '@engine/types/lens'
import type { LensContainerResolver, LensEffectsApi, LensObjectResolver, SnapshotBusApi } from '@engine/types/stage'
import type { Container } from 'pixi.js'
import { FilterClock, type FrameSource } from './filter-clock'
import { LensCode } from './lens-code'
import { LensWarmUp } from './lens-warm-up'
import { MountedEffect } from './mounted-effect'

export interface LensEffectOptions {
  bus: Pick<SnapshotBusApi, 'get' | 'subscribe'>
  frames: FrameSource
  resolveFilterResolution?(): number
  /** Fetches the effects, in chain order. Not called before a camera state holds a lens value. */
  loadEffects?(): Promise<readonly LensEffectEntry[]>
  /** Draws the object in every rendering context, where nobody sees it. */
  drawUnseen?(object: Container): void
}

/** A camera state and what it covers: the whole stage, or one animated object. */
interface LensEffectScope {
  state: CameraState
  containersOf(target: CameraTarget, entry: LensEffectEntry): readonly (Container | undefined)[]
  /**
   * Holds only effects that are active and have a container. It must outlive a change of state,
   * since the running filters hang on it.
   */
  readonly mounted: Map<LensEffectEntry, MountedEffect>
}

/**
 * Keeps the stage's lens filters in step with the camera. The filters follow from the current states alone, so it
 * makes no difference to the picture by which way a state was reached, or when the effects' code arrived.
 */
export class LensEffectSubsystem implements LensEffectsApi {
  private readonly effects: LensEffectEntry[] = []
  private readonly targets = new Map<CameraTarget, readonly LensContainerResolver[]>()
  private readonly objectTargets = new Map<CameraTarget, LensObjectResolver>()
  private readonly scopedEffects = new Map<string, LensEffectScope>()
  private readonly stage: LensEffectScope
  private readonly clock: FilterClock
  private readonly warmUp: LensWarmUp
  /**
   * While this is above 0, states are still recorded and code is still requested, but no filter is
   * touched.
   */
  private seekPresentationBatchDepth = 0
  private readonly code: LensCode<readonly LensEffectEntry[]>
  private unsubscribe?: () => void
  private destroyed = false

  constructor(private readonly options: LensEffectOptions) {
    this.clock = new FilterClock(options.frames)
    this.warmUp = new LensWarmUp((object) => options.drawUnseen?.(object))
    this.code = new LensCode({
      fetch: async () => (await options.loadEffects?.()) ?? [],
      onArrival: (entries) => this.addEffects(entries),
      failureMessage: '镜头效果加载失败',
    })
    this.stage = {
      state: options.bus.get().camera,
      // Resolved anew at each sync, so a target may be registered or its containers swapped later.
      // An unregistered target yields an empty list.
      containersOf: (target, entry) =>
        (entry.coordinateSpace === 'object'
          ? this.objectTargets.get(target)?.()
          : this.targets.get(target)?.map((resolve) => resolve())) ?? [],
      mounted: new Map(),
    }
  }

  initialize(): void {
    const { bus } = this.options
    this.unsubscribe = bus.subscribe((snapshot) => this.onSnapshot(snapshot.camera))
    // The state that was there before the subscription counts too, and a lens value in it starts
    // the fetch.
    this.onSnapshot(bus.get().camera)
  }

  /**
   * The flag comes first, because a fetch that is under way cannot be stopped and may still
   * deliver its effects. Entries are disposed of last, when no filter of theirs is mounted any
   * more.
   */
  destroy(): void {
    this.destroyed = true
    this.unsubscribe?.()
    this.warmUp.cancel()
    unmountAll(this.stage)
    this.clearScopedEffects()
    // Emptying the list in the same step keeps a second call from disposing twice and leaves later
    // syncs nothing to mount.
    for (const entry of this.effects.splice(0)) entry.dispose?.()
  }

  registerTarget(target: CameraTarget, containers: readonly LensContainerResolver[]): void {
    this.targets.set(target, [...containers])
  }

  registerObjectTarget(target: CameraTarget, objects: LensObjectResolver): void {
    this.objectTargets.set(target, objects)
  }

  registerEffect(entry: LensEffectEntry): void {
    this.effects.push(entry)
    this.syncAll()
  }

  prepare(values: CameraPatch): void {
    if (!hasLensValues(values)) return
    this.code.request()
    // The stage state is read when the code has arrived, not when the call was made. Shortly after
    // a failed fetch there is no promise, and this preparation is dropped.
    void this.code.whenLoaded()?.then(() => this.warmUp.add(this.effects, { ...this.stage.state, ...values }))
  }

  whenLoaded(): Promise<void> | undefined {
    // The code has to be there first, as only then are the entries known whose own files are
    // waited for.
    return this.code.whenLoaded()?.then(async () => {
      await Promise.all(this.effects.map((entry) => entry.whenLoaded?.()))
    })
  }

  refreshObjectTargets(): void {
    this.syncAll()
  }

  beginSeekPresentationBatch(): void {
    this.seekPresentationBatchDepth += 1
  }

  /**
   * A surplus completion is ignored. With two batches open, the first completion lowers the depth
   * from 2 to 1 and the sync still returns early; the second one shows the end state.
   */
  completeSeekPresentationBatch(): void {
    if (this.seekPresentationBatchDepth === 0) return
    this.seekPresentationBatchDepth -= 1
    this.onSnapshot(this.options.bus.get().camera)
  }

  applyScopedPatch(
    scopeId: string,
    domain: CameraTarget,
    resolver: LensContainerResolver,
    patch: CameraPatch,
    objectResolver?: LensObjectResolver,
  ): void {
    // Patches add up on the earlier state, and the mounted effects are carried over so that
    // running filters are kept. The domain is written last and overrides any targets in the patch.
    const scope: LensEffectScope = {
      state: { ...this.getScopedState(scopeId), ...patch, targets: [domain] },
      containersOf: (_, entry) =>
        entry.coordinateSpace === 'object' && objectResolver ? objectResolver() : [resolver()],
      mounted: this.scopedEffects.get(scopeId)?.mounted ?? new Map(),
    }
    this.scopedEffects.set(scopeId, scope)
    if (hasLensValues(patch)) this.code.request()
    this.sync(scope)
  }

  getScopedState(scopeId: string): CameraState {
    return this.scopedEffects.get(scopeId)?.state ?? DEFAULT_CAMERA
  }

  clearScopedEffects(scopeId?: string): void {
    for (const [id, scope] of this.scopedEffects) {
      if (scopeId !== undefined && id !== scopeId) continue
      unmountAll(scope)
      this.scopedEffects.delete(id)
    }
  }

  private onSnapshot(camera: CameraState): void {
    this.stage.state = camera
    if (hasLensValues(camera)) this.code.request()
    // Runs even when the camera record is unchanged, because containers may have been replaced or
    // have lost their filters since.
    this.syncAll()
  }

  private addEffects(entries: readonly LensEffectEntry[]): void {
    if (this.destroyed) return
    this.effects.push(...entries)
    this.syncAll()
  }

  private syncAll(): void {
    this.sync(this.stage)
    for (const scope of this.scopedEffects.values()) this.sync(scope)
  }

  private sync(scope: LensEffectScope): void {
    if (this.seekPresentationBatchDepth > 0) return
    let chainPlace = 0
    // Inactive effects are counted as well, so blur keeps place 1 whether or not the vignette
    // before it is mounted. The place is fixed at mounting, so new effects may only be appended.
    for (const entry of this.effects) this.syncEffect(scope, entry, chainPlace++)
  }

  private syncEffect(scope: LensEffectScope, entry: LensEffectEntry, chainPlace: number): void {
    const containers = entry.isActive(scope.state) ? wantedContainers(scope, entry) : undefined
    if (containers?.size) {
      const effect = getOrCreate(scope.mounted, entry, () => new MountedEffect(entry, chainPlace, this.clock))
      // A missing, zero or NaN resolution becomes 1.
      effect.sync(containers, scope.state, positiveOr(this.options.resolveFilterResolution?.(), 1))
    } else {
      // Reached when the effect is inactive and also when it is active but has no living
      // container.
      scope.mounted.get(entry)?.destroy()
      scope.mounted.delete(entry)
    }
  }
}

/**
 * A set, because several targets or resolvers may lead to the same container, which must get the
 * filter once.
 */
function wantedContainers(scope: LensEffectScope, entry: LensEffectEntry): Set<Container> {
  const containers = new Set<Container>()
  for (const target of scope.state.targets ?? []) {
    // An entry without targets of its own follows the camera's; otherwise only targets named by
    // both count.
    if (entry.targets && !entry.targets.includes(target)) continue
    for (const container of scope.containersOf(target, entry)) {
      if (container && !container.destroyed) containers.add(container)
    }
  }
  return containers
}

function unmountAll({ mounted }: LensEffectScope): void {
  for (const effect of mounted.values()) effect.destroy()
  mounted.clear()
}
