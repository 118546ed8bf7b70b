import type { OPNode } from '@engine/types/operation'
import type { AuthoredLoadingStrategy } from '@engine/types/scripting'

/** What the runtime tells whoever loads resources ahead of the cursor. It keeps its strategy and session to itself. */
export interface ScriptPreloader {
  setLoadingStrategy(strategy: AuthoredLoadingStrategy, installOnly: boolean): Promise<void>
  /** Whether the installed strategy wants to look ahead before every live node. */
  hasAutoStrategy(): boolean
  preloadUsingStrategy(list: readonly OPNode[], startIndex: number): Promise<void>
  /** A loading strategy has the script wait for its files; seeks are refused meanwhile. */
  isHoldingScript(): boolean
  /** Ends the loading session and any wait for it. The strategy stays installed. */
  disposeLoadingSession(): void
  forgetLoadingStrategy(): void

  /** Preloads what the list needs from this node on, the first if none is given. */
  preloadResources(list: readonly OPNode[], startIndex?: number): void
  /** The same for the arm of a condition or a choice that is being played, and for what follows it. */
  preloadArmResources(arm: readonly OPNode[], startIndex: number): void
  /** Preloads for the main list, from its cursor on. */
  preloadNodeResources(): void
  /** Preloads for the innermost fragment, or the main list outside any. */
  preloadCurrentExecutionResources(): void
  invalidateResourcePreload(): void
  /** Has the lens effects of the next few nodes made ready. */
  prepareLenses(list: readonly OPNode[], startIndex: number): void
}

/** Loads nothing ahead: every node fetches what it needs when it runs. */
export const NO_PRELOADING: ScriptPreloader = {
  async setLoadingStrategy() {},
  hasAutoStrategy: () => false,
  async preloadUsingStrategy() {},
  isHoldingScript: () => false,
  disposeLoadingSession() {},
  forgetLoadingStrategy() {},
  preloadResources() {},
  preloadArmResources() {},
  preloadNodeResources() {},
  preloadCurrentExecutionResources() {},
  invalidateResourcePreload() {},
  prepareLenses() {},
}
