import type { UnknownRecord } from '@engine/base/records'
import type { QEVEngine } from '@engine/types/engine'
import type {
  ExtensionModuleResolverApi,
  ExtensionRecord,
  UIHostContainerOptions,
  UIHostOpenOptions,
  VisualUILoader,
} from '@engine/types/extension'
import type { FragmentFlowHost } from '@engine/types/story'
import type { SaveAccessor } from '../../../sdk/declarations/save'
import type { SharedSDKContext } from '../context/scope'

/** With the flag set, variable writes in the synchronous part of `run` count as part of restoring a save. */
export type RestoreReplayRunner = <Result>(restoreReplay: boolean, run: () => Result) => Result

interface ScreenRenderFailure {
  error: unknown
  extensionId: string
  uiId: string
  componentStack: string
}

export interface UIExtensionHostOptions {
  engine: QEVEngine
  resolver: ExtensionModuleResolverApi
  /** First called by the constructor. */
  contextProvider(): SharedSDKContext
  resolveRecord(extensionId: string): ExtensionRecord | null | undefined
  /** Makes the `save` of a screen's instance. `restoreReplay` is to be asked at every write. */
  saveProxyFactory(extensionId: string, saveSchema: unknown, options: { restoreReplay: () => boolean }): SaveAccessor
  /** Serves disabled extensions too. */
  forceLoad?: boolean
  visualUILoader?: VisualUILoader
  /** With this, a screen that fails to render stays open and empty. Without it, its container logs and closes it. */
  onRuntimeError?(failure: ScreenRenderFailure): void
  fragmentFlowHost?: Partial<Pick<FragmentFlowHost, 'prepareGalleryReplay'>>
  /** Receives the inspector panel of the extension screen that was shown last. */
  inspectorTarget?: HTMLElement
  restoreReplayVariableSetter?(name: string, value: unknown): void
  restoreReplayLifecycleRunner?: RestoreReplayRunner
}

/** The arguments of one call of `open`. */
export interface OpenRequest extends UIHostOpenOptions {
  props: UnknownRecord
  containerOptions: UIHostContainerOptions
  modal: boolean
  /** Gives up the input that is held for a modal screen while it opens. */
  giveUpInput?(): void
}
