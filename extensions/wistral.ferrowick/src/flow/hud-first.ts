import type { EngineSDKContext, VisualUIAPI, VisualUIHandle } from '@qev-studio/sdk'
import { createDeferred } from '../page/deferred'
import { onAbort } from '../page/signals'
import { 剩余剧情行动 } from '../schedule/state'
import { 合上场景帷幕 } from '../screens/curtain'
import { setDestination } from './destination'
import { pauseAfterFailure } from './failures'
import { 记录地图选择 } from './map-choice'
import { MAP_HUD, type MapRoundHost, playMapRound, type TownMap } from './map-round'
import { 准备界面日程 } from './prepare'
import type { ScheduleStore } from './schedule-module'

export const TOWN_PANEL = 'town-panel'

/** The games whose HUD has opened since `endHUDFirstRound`. An extension has no other place that all its calls share. */
const openedHUDs = new WeakSet<VisualUIAPI>()

/** A chapter that failed to open the HUD ends at once too, and the schedule starts it again. */
export async function endHUDFirstRound({ visualUI, flow }: EngineSDKContext): Promise<void> {
  if (!openedHUDs.delete(visualUI)) await pauseAfterFailure(flow.signal)
}

/** What the panel knows of the HUD that a chapter is opening over it. */
export interface HUDEntry {
  /** Resolves to null when the HUD is given up. */
  readonly HUD: Promise<VisualUIHandle | null>
  /** Lets the HUD open, which waits for the picture below it. Later calls do nothing. */
  底图就绪(): void
  关闭HUD(): Promise<void>
}

/** A chapter may open the map's HUD itself. Then these hooks put the map under it, which plays the round. */
export function registerHUDFirstRounds(context: EngineSDKContext): void {
  const { visualUI, ui, flow } = context
  /** Takes the handle of the HUD that is opening. */
  let receive: ((hud: VisualUIHandle) => void) | undefined

  visualUI.onBeforeOpen(MAP_HUD, async () => {
    // A round that opens the HUD over its own map needs no other.
    if (ui.isVisible(TOWN_PANEL)) return
    const { signal } = flow
    const opening = new HUDOpening()
    receive = opening.receive
    const isGivenUp = () => signal.aborted || !ui.isVisible(TOWN_PANEL)
    const stopListening = onAbort(signal, opening.abandon)
    void opening.HUD.then(stopListening)
    try {
      await ui.show(TOWN_PANEL, { 入口: opening })
      if (!isGivenUp()) await opening.picture
      if (isGivenUp()) opening.abandon()
    } catch (error) {
      opening.abandon()
      throw error
    }
  })
  visualUI.onOpen(MAP_HUD, (hud) => {
    openedHUDs.add(visualUI)
    const receiver = receive
    receive = undefined
    receiver?.(hud)
  })
}

class HUDOpening implements HUDEntry {
  private readonly handle = createDeferred<VisualUIHandle | null>()
  private readonly pictureReady = createDeferred()
  private isAbandoned = false
  private isClosed = false

  readonly HUD = this.handle.promise
  readonly picture = this.pictureReady.promise

  readonly 底图就绪 = (): void => this.pictureReady.resolve()

  readonly 关闭HUD = async (): Promise<void> => {
    const hud = await this.HUD
    if (!this.isClosed) await hud?.close()
  }

  readonly receive = (hud: VisualUIHandle): void => {
    if (this.isAbandoned) return void hud.close()
    hud.onClose(() => {
      this.isClosed = true
    })
    this.handle.resolve(hud)
  }

  readonly abandon = (): void => {
    this.isAbandoned = true
    this.handle.resolve(null)
    this.底图就绪()
  }
}

interface PanelRound {
  entry: HUDEntry
  store: ScheduleStore
  /** Aborts when the panel closes. */
  panel: AbortController
  显示底图(map: TownMap): void
}

/** Plays the round in the panel. The chapter's `show-map`, which follows the HUD, plays the event that was chosen. */
export async function playRoundUnderHUD(
  context: EngineSDKContext,
  { entry, store, panel, 显示底图 }: PanelRound,
): Promise<void> {
  const { signal: run } = context.flow
  const { signal } = panel
  const stopFollowing = onAbort(run, () => panel.abort())
  if (run.aborted) panel.abort()
  const host: MapRoundHost = {
    signal,
    showMap: 显示底图,
    openHUD() {
      entry.底图就绪()
      return entry.HUD
    },
    onHUDClosed: (schedule) => setDestination(context, 剩余剧情行动(schedule) > 0 ? 'map' : 'studio'),
    async leave(playOutro, { action, state }) {
      await playOutro()
      if (!signal.aborted) await 合上场景帷幕(context)
      if (!signal.aborted) 记录地图选择(context, { action, schedule: state, store })
    },
  }
  try {
    const stored = store.current()
    if (stored.encounter?.story) return
    const schedule = await 准备界面日程(context, { ...stored, encounter: null })
    if (signal.aborted) return
    store.保存日程(schedule)
    await playMapRound(context, { schedule, store, host })
  } catch (error) {
    if (run.aborted) return
    console.error('[ferrowick] 小镇地图无法打开', error)
    await pauseAfterFailure(run)
  } finally {
    stopFollowing()
    entry.底图就绪()
    if (!signal.aborted && context.ui.isVisible(TOWN_PANEL)) await context.ui.hide(TOWN_PANEL)
    await entry.关闭HUD()
  }
}
