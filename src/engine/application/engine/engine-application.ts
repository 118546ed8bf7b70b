import { attempt } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import { NanoEvent } from '@engine/base/nano-event'
import { isFiniteNumber } from '@engine/base/numbers'
import { PerformanceAnimationClock, PerformanceClock } from '@engine/base/performance-clock'
import { keysOf } from '@engine/base/records'
import { TweenGroup } from '@engine/base/tweens'
import { cloneGameCursorSettings, normalizeGameCursorSettings } from '@engine/content/display/cursor'
import { DESIGN_HEIGHT_PX, DESIGN_WIDTH_PX } from '@engine/content/stage/design-scale'
import { MAIN_LIST_OWNER } from '@engine/scripting/operations/content-ids'
import type { ArchiveRecord } from '@engine/types/archive'
import {
  type EngineAdapters,
  type EngineEvents,
  type EngineExtensions,
  type PreviewOptions,
  type QEVEngine,
  QEVEngineSubSystem,
  QEVRenderLayers,
  type ReloadOptions,
  type RenderLayersByKey,
  type SubSystem,
  type SubSystemsByNumber,
  type UIViewport,
} from '@engine/types/engine'
import type { EngineConfig } from '@engine/types/engine-config'
import { numbered, type OPNode } from '@engine/types/operation'
import type { RenderLayerApi } from '@engine/types/render'
import type { FragmentRef, ScriptRunOptions } from '@engine/types/scripting'
import type { UIObject } from '@engine/types/ui'
import { type EngineFactories, INITIALIZE_ORDER, MADE_ON_FIRST_USE, PartRegistry } from './engine-parts'
import { EngineView } from './engine-view'
import { claimWindowQEV, releaseWindowQEV } from './page-global'
import { Reloader } from './reloader'
import { wireStage } from './stage-wiring'
import { Startup } from './startup'
import { destroyStage, destroySubSystems, tearDownStep } from './teardown'
import { computeUILayerLayout } from './ui-layout'

const log = createLogger('[Engine]')
const paragraphLog = createLogger('[Paragraph]')

const DefaultEngineConfig = {
  title: '',
  width: DESIGN_WIDTH_PX,
  height: DESIGN_HEIGHT_PX,
  assets_server: '',
  background_color: '#000',
} satisfies Partial<EngineConfig>

const SUB_SYSTEM_NAMES = new Map(keysOf(QEVEngineSubSystem).map((name) => [QEVEngineSubSystem[name], name]))
const ABSOLUTE_ADDRESS = /^(data|blob|https?|file|local):/i

export interface EngineOptions {
  holderSelector: string
  config: Partial<EngineConfig>
  adapters?: EngineAdapters
  /** Makes a preview engine: only the scene canvas, and nothing that the page has only once. */
  preview?: boolean
  /** Where the performance clock takes its milliseconds from; by default the page's time. */
  timeSource?: () => number
}

/** The one object that a running game is: it owns every part and is how they reach each other. */
export class QEVEngineApplication implements QEVEngine {
  readonly isPreviewEngine: boolean
  readonly sceneTweenGroup = new TweenGroup()
  readonly uiTweenGroup = new TweenGroup()
  restoreDialogueStyleBaseline?: () => void

  private readonly config: EngineConfig
  private readonly adapters: EngineAdapters
  private readonly extensions: Partial<EngineExtensions> = Object.create(null)
  private readonly event = new NanoEvent<EngineEvents>()
  private readonly destroyDisposers = new Set<() => void>()
  private readonly cursorScopeId = `qev-engine-cursor-${Math.random().toString(36).slice(2)}`
  private readonly performanceClock: PerformanceClock
  private readonly performanceAnimationClock: PerformanceAnimationClock
  private readonly parts: PartRegistry
  private readonly view: EngineView
  private readonly startup: Startup
  private readonly reloader: Reloader
  private renderLayers?: readonly RenderLayerApi[]
  private previewOptions: PreviewOptions = {}
  private initialization?: Promise<void>
  private renderPaused = false
  private hasSeekOffscreenSubscribed = false
  private destroyed = false

  constructor(options: EngineOptions, factories: EngineFactories) {
    this.isPreviewEngine = options.preview ?? false
    this.config = {
      ...DefaultEngineConfig,
      ...options.config,
      cursor: normalizeGameCursorSettings(options.config.cursor),
    }
    this.adapters = { ...options.adapters }
    this.performanceClock = new PerformanceClock(options.timeSource)
    this.performanceAnimationClock = new PerformanceAnimationClock(this.performanceClock)
    this.parts = new PartRegistry(this, factories)
    this.view = new EngineView(this, this.parts, options.holderSelector)
    this.startup = new Startup(this, this.parts, () => this.reloader.rememberNewGame())
    this.reloader = new Reloader(this, this.parts)
    for (const key of keysOf(factories)) {
      if (!MADE_ON_FIRST_USE.includes(key)) this.parts.get(key)
    }
    wireStage(this, this.parts)
  }

  getSubSystem<Number extends QEVEngineSubSystem>(number: Number): SubSystemsByNumber[Number]
  getSubSystem(number: QEVEngineSubSystem): SubSystem {
    const name = SUB_SYSTEM_NAMES.get(number)
    if (!name) throw new Error(`Invalid system type: ${number}`)
    return this.parts.get(name)
  }

  getRenderLayer<Key extends QEVRenderLayers>(key: Key): RenderLayersByKey[Key] {
    return this.parts.get(key)
  }

  getRenderLayers(): readonly RenderLayerApi[] {
    this.renderLayers ??= Object.values(QEVRenderLayers).map((key) => this.parts.get(key))
    return this.renderLayers
  }

  getAdapter<Key extends keyof EngineAdapters>(key: Key): EngineAdapters[Key] {
    return this.adapters[key]
  }

  setAdapter<Key extends keyof EngineAdapters>(key: Key, adapter: EngineAdapters[Key]): void {
    this.adapters[key] = adapter
  }

  registerExtension<Key extends keyof EngineExtensions>(key: Key, host: EngineExtensions[Key]): void {
    this.extensions[key] = host
  }

  getExtension<Key extends keyof EngineExtensions>(key: Key): EngineExtensions[Key] | null {
    return this.extensions[key] ?? null
  }

  hasExtension(key: keyof EngineExtensions): boolean {
    return key in this.extensions
  }

  getLensEffects() {
    return this.parts.get('lensEffects')
  }

  getInternalSystemSlotHost() {
    return this.parts.get('systemSlotHost')
  }

  getFloatingTexts() {
    return this.parts.get('floatingTexts')
  }

  getRealCameraController() {
    return this.parts.get('realCamera')
  }

  getStageBreath() {
    return this.parts.get('stageBreath')
  }

  peekRealCameraController() {
    return this.parts.peek('realCamera')
  }

  peekStageBreath() {
    return this.parts.peek('stageBreath')
  }

  getConfig(): EngineConfig {
    return this.config
  }

  getPerformanceClock(): PerformanceClock {
    return this.performanceClock
  }

  getPerformanceAnimationClock(): PerformanceAnimationClock {
    return this.performanceAnimationClock
  }

  getSystemVariableValue(name: string): unknown {
    return this.parts.get('VariableSystem').getValue(name)
  }

  getPreviewOptions(): PreviewOptions {
    return this.previewOptions
  }

  setPreviewOptions(patch: PreviewOptions): void {
    this.previewOptions = { ...this.previewOptions, ...patch }
  }

  isPreview(): boolean {
    return this.previewOptions.isPreview === true
  }

  getRenderTicker() {
    return this.parts.get('renderTicker').getTicker()
  }

  onBeforeRenderFrame(listener: (frameTimeMs: number) => void) {
    return this.parts.get('renderTicker').addBeforeRenderListener(listener)
  }

  getParticleCameraFrame() {
    return this.parts.get('stageRender').getParticleCameraFrame()
  }

  getRenderResolution(): number | null {
    const known = this.measureLayers((layer) => layer.getRenderResolution())
    return known.length > 0 ? Math.max(...known) : null
  }

  getMaximumTextureSize(): number | undefined {
    const known = this.measureLayers((layer) => layer.getMaximumTextureSize())
    return known.length > 0 ? Math.min(...known) : undefined
  }

  holdPresentation() {
    return this.parts.get('presentationHold').hold()
  }

  isPresentationHeld(): boolean {
    return this.parts.get('presentationHold').isHeld()
  }

  setMaxFPS(fps: number): void {
    for (const layer of this.getRenderLayers()) layer.setMaxFPS(fps)
  }

  setRenderPaused(paused: boolean): void {
    this.renderPaused = paused
    for (const layer of this.getRenderLayers()) layer.setRenderPaused(paused)
    if (paused) return
    this.peekStageBreath()?.resume()
    this.peekRealCameraController()?.resume()
  }

  isRenderPaused(): boolean {
    return this.renderPaused
  }

  getRootContainerElement(): HTMLElement {
    const element = this.view.rootElement
    if (!element) throw new Error('Container element not found. Engine may not be initialized.')
    return element
  }

  findRootContainerElement(): HTMLElement | null {
    return this.view.rootElement
  }

  getUIViewport(): UIViewport {
    const { layerWidth, layerHeight, scale } = computeUILayerLayout(this.config.width, this.config.height)
    return { width: layerWidth, height: layerHeight, scale }
  }

  setResolution(width: number, height: number): void {
    this.config.width = width
    this.config.height = height
    this.view.gameViewElement?.style.setProperty('width', `${width}px`)
    this.view.gameViewElement?.style.setProperty('height', `${height}px`)
    this.event.emit('resolution_changed', width, height)
    log.debug('Engine Event: resolution_changed')
  }

  getCursorScopeId(): string {
    return this.cursorScopeId
  }

  getCursorRootSelector(): string {
    return `[data-qev-engine-cursor-root="${this.cursorScopeId}"]`
  }

  setCursor(settings: unknown): void {
    this.config.cursor = normalizeGameCursorSettings(settings)
    this.event.emit('cursor_changed', cloneGameCursorSettings(this.config.cursor))
  }

  resolveCursorAssetUrl(path: string): string {
    return ABSOLUTE_ADDRESS.test(path) ? path : this.parts.get('AssetsServerSystem').getURL(path)
  }

  loadCursorAssetDataUrl(path: string): Promise<string> {
    return this.parts.get('AssetsServerSystem').toDataURL(path)
  }

  initSubSystems(): Promise<void> {
    this.initialization ??= this.initializeInOrder()
    return this.initialization
  }

  async whenReady(onRestored?: (archive: ArchiveRecord | null) => void, firstUI?: UIObject, secondUI?: UIObject) {
    await this.initSubSystems()
    if (!this.destroyed) await this.startup.prepare(onRestored, firstUI, secondUI)
  }

  async run(nodes: readonly OPNode[], startIndex = 0, options: ScriptRunOptions = {}): Promise<void> {
    this.reloader.rememberNodes(nodes)
    this.setContentNodeIds(nodes)
    await this.startup.run(nodes, startIndex, options)
  }

  async start(cursor = 0, options?: ScriptRunOptions, isCurrent = () => true): Promise<boolean> {
    const endPreparation = this.reloader.preparationEnder()
    try {
      await this.parts.get('ParagraphSystem').ensurePlaybackBaseline()
    } catch (error) {
      paragraphLog.warn('捕获独立播放基线失败，延迟到首次段落', error)
    }
    if (this.destroyed || !isCurrent()) return false
    if (!this.isPreviewEngine) claimWindowQEV(this)
    this.ensureSeekOffscreenSubscribed()
    log.debug('start scripting engine, seek node index:', cursor)
    endPreparation()
    return this.parts.get('ScriptingSystem').run(cursor, options)
  }

  setContentNodeIds(nodes: readonly OPNode[]): void {
    const scripting = this.parts.get('ScriptingSystem')
    for (const [number, node] of numbered(nodes)) scripting.assignContentNodeId(node, MAIN_LIST_OWNER, number)
  }

  continue(): Promise<void> {
    this.parts.get('CharacterSystem').completePortraitFocusAnimations({ keepFollow: true })
    return this.parts.get('ScriptingSystem').continue()
  }

  pause(node?: OPNode): Promise<void> {
    return this.parts.get('ScriptingSystem').pause(node)
  }

  seekTo(cursor: number): boolean {
    this.ensureSeekOffscreenSubscribed()
    return this.parts.get('ScriptingSystem').seekTo(cursor)
  }

  seekRuntimeFragment(cursor: number, fragment: FragmentRef): boolean {
    this.ensureSeekOffscreenSubscribed()
    return this.parts.get('ScriptingSystem').seekRuntimeFragment(cursor, fragment)
  }

  beginReloadRequest(): number | null {
    return this.reloader.beginReloadRequest()
  }

  isPreparingReload(): boolean {
    return this.reloader.isPreparingReload()
  }

  getReloadGeneration(): number {
    return this.reloader.getReloadGeneration()
  }

  reload(nodes: readonly OPNode[], seekNodeIndex?: number, options?: ReloadOptions): Promise<boolean> {
    return this.reloader.reload(nodes, seekNodeIndex, options)
  }

  reloadFromArchive(archive: ArchiveRecord, request?: number | null): Promise<boolean> {
    return this.reloader.reloadFromArchive(archive, request)
  }

  resetPresentationForRuntimeSeek(): Promise<void> {
    return this.reloader.resetPresentationForRuntimeSeek()
  }

  on<Name extends keyof EngineEvents>(event: Name, handler: (...args: EngineEvents[Name]) => void): () => void {
    return this.event.on(event, handler)
  }

  onDestroy(disposer: () => void): () => void {
    if (this.destroyed) tearDownStep('迟到的 destroy disposer 执行', disposer)
    else this.destroyDisposers.add(disposer)
    return () => void this.destroyDisposers.delete(disposer)
  }

  reportRunFailure(error: unknown): void {
    this.event.emit('run_failed', error)
  }

  isDestroyed(): boolean {
    return this.destroyed
  }

  /** A repeated call destroys the sub-systems again, in case one finished initialising after the first. */
  destroy(): void {
    const isFirstCall = !this.destroyed
    this.destroyed = true
    tearDownStep('放开暂停出画', () => this.parts.get('presentationHold').dispose())
    if (isFirstCall) {
      for (const disposer of [...this.destroyDisposers]) tearDownStep('destroy disposer 执行', disposer)
      this.destroyDisposers.clear()
      releaseWindowQEV(this)
      this.view.unmount()
      destroyStage(this.parts)
    }
    destroySubSystems(this.parts)
    if (!isFirstCall) return
    this.view.releaseRoot()
    attempt(
      () => this.event.emit('destroyed'),
      (error) => log.warn('destroyed 事件回调抛错(忽略):', error),
    )
  }

  private async initializeInOrder(): Promise<void> {
    for (const key of INITIALIZE_ORDER) await this.initializeStep(() => this.parts.get(key).initialize())
    log.debug('子系统初始化完成')
    await this.initializeStep(() => this.view.mount())
    log.debug('游戏视图初始化完成')
    await this.initializeStep(() => this.parts.get('EngineDebugSystem').initialize())
  }

  private async initializeStep(step: () => void | Promise<void>): Promise<void> {
    if (!this.destroyed) await step()
    if (this.destroyed) throw new Error('[Engine] init aborted: engine destroyed during initSubSystems')
  }

  /** During a seek the layers draw offscreen, so that the player never sees the replay. */
  private ensureSeekOffscreenSubscribed(): void {
    if (this.hasSeekOffscreenSubscribed) return
    this.hasSeekOffscreenSubscribed = true
    const hide = () => {
      for (const layer of this.getRenderLayers()) layer.startOffscreenRendering()
    }
    const show = () => {
      for (const layer of this.getRenderLayers()) layer.stopOffscreenRendering()
    }
    const scripting = this.parts.get('ScriptingSystem')
    scripting.on('seek-start', { callback: hide })
    scripting.on('seek-end', { callback: show })
    scripting.on('seek-abort', { callback: show })
  }

  private measureLayers(measure: (layer: RenderLayerApi) => number | undefined): number[] {
    return this.getRenderLayers()
      .map(measure)
      .filter(isFiniteNumber)
      .filter((value) => value > 0)
  }
}
