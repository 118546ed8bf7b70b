import type { EngineSDKContext, VisualUIHandle } from '@qev-studio/sdk'
import { finishEncounter } from '../schedule/encounter'
import type { StoryRef } from '../schedule/records'
import { 合上场景帷幕, 打开场景帷幕 } from '../screens/curtain'
import { setDestination } from './destination'
import { mustPassOn } from './failures'
import { TOWN_PANEL } from './hud-first'
import { 记录地图选择 } from './map-choice'
import { MAP_HUD, type MapRoundHost, playMapRound } from './map-round'
import { 准备界面日程 } from './prepare'
import type { ScheduleStore } from './schedule-module'

/** Plays the event that the player has begun. Returns false when there is none. */
export async function playPendingEvent(context: EngineSDKContext, store: ScheduleStore): Promise<boolean> {
  const story = store.current().encounter?.story
  if (story) await playEvent(context, store, story)
  return story !== undefined
}

/** Shows the map until the player chooses, and plays the event that was chosen. */
export async function showMap(context: EngineSDKContext, store: ScheduleStore): Promise<void> {
  const { signal } = context.flow
  const stored = store.current()
  const prepared = await 准备界面日程(context, stored.encounter?.story ? stored : { ...stored, encounter: null })
  if (signal.aborted) return
  store.保存日程(prepared)
  const host = new OwnMap(context)
  const { action, state: schedule } = await playMapRound(context, { schedule: prepared, store, host })
  if (signal.aborted) return
  const story = 记录地图选择(context, { action, schedule, store })
  if (story) await playEvent(context, store, story)
  else if (action?.type === 'encounter') await 打开场景帷幕(context)
}

/** An event that cannot be played counts as visited. It would stay pending for ever, and no other could begin. */
async function playEvent(context: EngineSDKContext, store: ScheduleStore, story: StoryRef): Promise<void> {
  const { fragmentId, chapterId } = story
  const { signal } = context.flow
  try {
    await context.flow.callFragment(fragmentId, { chapterId })
  } catch (error) {
    if (signal.aborted || mustPassOn(error)) throw error
    console.error('[ferrowick] 事件片段无法播放', story, error)
    store.保存日程(finishEncounter(store.current()))
    setDestination(context, 'map')
  }
}

/** Shows the map in the panel, and opens the HUD over it. */
class OwnMap implements MapRoundHost {
  readonly signal: AbortSignal
  private hud?: VisualUIHandle

  constructor(private readonly context: EngineSDKContext) {
    this.signal = context.flow.signal
  }

  showMap: MapRoundHost['showMap'] = (地图) => this.context.ui.show(TOWN_PANEL, { 地图 })

  async openHUD(): Promise<VisualUIHandle> {
    const hud = await this.context.visualUI.open(MAP_HUD, { modal: true, closeOnContextMenu: false })
    hud.onClose(() => {
      this.hud = undefined
    })
    this.hud = hud
    return hud
  }

  async leave(playOutro: () => Promise<void>): Promise<void> {
    await Promise.all([this.hud?.close(), playOutro()])
    if (!this.signal.aborted) await 合上场景帷幕(this.context)
  }

  async close(): Promise<void> {
    void this.hud?.close()
    if (!this.signal.aborted && this.context.ui.isVisible(TOWN_PANEL)) await this.context.ui.hide(TOWN_PANEL)
  }
}
