/*
 * Decides which of two preloaders serves the runtime. While no strategy is installed, the
 * look-ahead calls go to the texture preloader; an installed strategy silences them and does its
 * own loading through `preloadUsingStrategy`. Disposing of a session does not uninstall its
 * strategy, so textures stay silent until `forgetLoadingStrategy`. Lenses are prepared
 * independently of both.
 */
import { attempt } from '@engine/base/errors'
import type { OPNode } from '@engine/types/operation'
import type { AuthoredLoadingStrategy } from '@engine/types/scripting'
import type { ScriptPreloader } from '../runtime/preloader'
import type { RuntimeState } from '../runtime/state'
import { normalizeLoadingStrategy } from './loading-strategy'
import { logPreloadFailure } from './log'
import { nodesAhead } from './look-ahead'
import { StrategyPreload } from './strategy-preload'
import { TexturePreload } from './texture-preload'

const LENS_LOOKAHEAD_NODES = 12

/** Loads ahead of the cursor: by the chapter's loading strategy when one is installed, else textures only. */
export class ResourcePreloader implements ScriptPreloader {
  private readonly textures: TexturePreload
  /**
   * Held weakly, so remembering a node does not keep a discarded script in memory.
   */
  private readonly askedForLenses = new WeakSet<OPNode>()
  private installed: StrategyPreload | undefined

  constructor(private readonly state: RuntimeState) {
    this.textures = new TexturePreload(state)
  }

  async setLoadingStrategy(strategy: AuthoredLoadingStrategy, installOnly: boolean): Promise<void> {
    // Both steps come before the replacement: the texture window is emptied, and the old session
    // is aborted while it can still be reached through `installed`.
    this.invalidateResourcePreload()
    this.disposeLoadingSession()
    this.installed = new StrategyPreload(this.state, normalizeLoadingStrategy(strategy))
    if (installOnly) return
    // Starts behind the node now running. Without a position this becomes an empty list from index
    // 0.
    const { list = [], index = -1 } = this.state.running.position ?? {}
    await this.installed.preload(list, index + 1)
  }

  hasAutoStrategy(): boolean {
    return this.installed?.strategy.mode === 'auto'
  }

  async preloadUsingStrategy(list: readonly OPNode[], startIndex: number): Promise<void> {
    await this.installed?.preload(list, startIndex)
  }

  isHoldingScript(): boolean {
    return this.installed?.isHoldingScript === true
  }

  disposeLoadingSession(): void {
    this.installed?.dispose()
  }

  forgetLoadingStrategy(): void {
    this.disposeLoadingSession()
    this.installed = undefined
  }

  preloadResources(list: readonly OPNode[], startIndex = 0): void {
    if (!this.installed) this.textures.follow(list, startIndex)
  }

  preloadArmResources(arm: readonly OPNode[], startIndex: number): void {
    if (!this.installed) this.textures.followArm(arm, startIndex)
  }

  preloadNodeResources(): void {
    this.preloadResources(this.state.mainList.nodes, this.state.mainList.cursor)
  }

  preloadCurrentExecutionResources(): void {
    const { frames } = this.state
    // The innermost called fragment has precedence; without one, or without a list for it, the
    // main list is used.
    const frame = frames.fragments.at(-1)
    const nodes = frame && frames.listOf(frame)
    if (nodes) this.preloadResources(nodes, frame.cursorIndex)
    else this.preloadNodeResources()
  }

  invalidateResourcePreload(): void {
    this.textures.invalidate()
  }

  prepareLenses(list: readonly OPNode[], startIndex: number): void {
    for (const node of nodesAhead(list, startIndex, LENS_LOOKAHEAD_NODES)) {
      if (this.askedForLenses.has(node)) continue
      // Marked before the attempt, so a node whose preparation fails is not tried again on every
      // later look ahead.
      this.askedForLenses.add(node)
      attempt(() => {
        for (const values of node.getCameraValues()) this.state.engine.getLensEffects().prepare(values)
      }, logPreloadFailure)
    }
  }
}
