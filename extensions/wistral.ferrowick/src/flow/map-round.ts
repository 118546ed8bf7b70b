/*
 * Runs one stay on the town map, whoever opened the HUD. The host shows the map, and the round
 * waits until the picture is ready before it asks for the HUD, binds it and waits for a choice.
 * Clicks on the map and the HUD's studio button both go through one gate, which settles a single
 * deferred; an abort, a closed panel or a closed HUD settles it with null. The first to settle it
 * decides the round, and the clean-up runs on success and failure alike.
 */
import type { EngineSDKContext, VisualUIHandle } from '@qev-studio/sdk'
import { INITIAL_CAMERA } from '../map/camera/camera'
import type { 镜头指令 } from '../map/gestures/map-gestures'
import type { MapScreenProps } from '../map/map-screen'
import { createDeferred } from '../page/deferred'
import { onAbort } from '../page/signals'
import type { DaySchedule, RoundAction, TownVisit } from '../schedule/records'
import { 今日可访问事件, 剩余剧情行动 } from '../schedule/state'
import { STUDIO } from '../schedule/tables'
import { 可视化界面, 扩展界面名称 } from '../screens/documents'
import { type MapHUD, 绑定地图HUD } from '../screens/map-hud'
import { readStudioName } from '../screens/studio-name'
import { Round, type RoundResult, readRoles } from './round'
import type { ScheduleStore } from './schedule-module'

export const MAP_HUD = 扩展界面名称(可视化界面.地图)

export interface TownMap extends MapScreenProps {
  /** Called when the panel that shows the map closes. */
  地图关闭?(): void
}

/**
 * Who shows the map and its HUD. The HUD is a modal document over the map. Either a method opens both, or a chapter has
 * opened the HUD and the map goes under it.
 */
export interface MapRoundHost {
  readonly signal: AbortSignal
  showMap(map: TownMap): void | Promise<void>
  /** Resolves to null when there will be no HUD. */
  openHUD(): Promise<VisualUIHandle | null>
  /** The HUD has closed before the player chose. */
  onHUDClosed?(schedule: DaySchedule): void
  /** Leaves for the chosen place. `playOutro` covers the map. */
  leave(playOutro: () => Promise<void>, result: RoundResult): Promise<void>
  /** Called however the round ends. */
  close?(): Promise<void>
}

interface MapRoundStart {
  schedule: DaySchedule
  store: ScheduleStore
  host: MapRoundHost
}

export async function playMapRound(
  context: EngineSDKContext,
  { schedule, store, host }: MapRoundStart,
): Promise<RoundResult> {
  const { signal } = host
  if (signal.aborted) return { action: null, state: schedule }
  const round = new Round(context, { signal, schedule, store })
  const mapRound = new MapRound(context, round, host)
  try {
    // The schedule is read after play has finished, so changes made in the sub-screens during the
    // round are in the result.
    return round.end(await mapRound.play())
  } finally {
    round.leave()
    // Listeners go before the host closes, so a HUD that closes there no longer reports to this
    // round.
    mapRound.stopListening()
    await host.close?.()
  }
}

export const packageImage = (context: EngineSDKContext) => (fileName: string) =>
  context.extensionResource.url(`assets/${fileName}`)

class MapRound {
  private readonly picture = createDeferred()
  /** Null when the round ends without a choice. */
  private readonly choice = createDeferred<RoundAction | null>()
  private readonly events: ReadonlyMap<string, TownVisit>
  private readonly removers: (() => void)[]
  private hud?: MapHUD
  /**
   * Kept here because the map can report its zoom before there is a HUD; bindHUD passes on the
   * latest value.
   */
  private zoom = INITIAL_CAMERA.zoom
  private moveCamera?: (command: 镜头指令) => void
  private playOutro?: () => Promise<void>

  constructor(
    private readonly context: EngineSDKContext,
    private readonly round: Round,
    private readonly host: MapRoundHost,
  ) {
    this.events = firstByPlace(今日可访问事件(round.schedule()))
    this.removers = [onAbort(host.signal, this.endWithoutChoice)]
  }

  async play(): Promise<RoundAction | null> {
    const { context, round, host, choice } = this
    const { signal } = host
    const 角色 = await readRoles(context)
    // An abort while the roles were loading has already settled the choice, and the map must not
    // be shown any more.
    if (signal.aborted) return null
    await host.showMap(this.mapProps(角色))
    // The picture resolves to undefined and the choice to true. A true value therefore means that
    // the round ended before the map was ready, and no HUD is asked for.
    const isEarlyEnd = await Promise.race([this.picture.promise, choice.promise.then(() => true)])
    if (isEarlyEnd || signal.aborted) return null

    // At once, because the keyboard goes to the first button that can be pressed when the HUD appears.
    this.removers.push(context.visualUI.onOpen(MAP_HUD, (document) => void this.bindHUD(document)))
    const document = await host.openHUD()
    if (!document || signal.aborted) return null
    // A listener's failure is only logged. Here it ends the round.
    const hud = this.hud ?? this.bindHUD(document)
    await context.curtain.fadeIn({ duration: 0 })
    if (!round.schedule().mapGuideSeen && !context.flow.isRestoring) await hud.打开游玩指南()

    const action = await choice.promise
    if (!action || signal.aborted) return action
    // The result is built before the host starts to leave. A restoring run skips the outro, and so
    // does a map that has disconnected its own.
    await host.leave(async () => {
      if (!context.flow.isRestoring) await this.playOutro?.()
    }, round.end(action))
    return action
  }

  stopListening(): void {
    for (const remove of this.removers) remove()
  }

  private mapProps(角色: TownMap['角色']): TownMap {
    return {
      state: this.round.schedule(),
      events: this.events,
      角色,
      工作室名称: readStudioName(this.context),
      image: packageImage(this.context),
      进入地点: (placeId) => this.enter(placeId),
      连接镜头: (moveCamera) => {
        this.moveCamera = moveCamera
        // The map calls this to disconnect. Later camera commands from the HUD then do nothing,
        // instead of reaching a view that is gone.
        return () => {
          this.moveCamera = undefined
        }
      },
      连接离场: (playOutro) => {
        this.playOutro = playOutro
        return () => {
          this.playOutro = undefined
        }
      },
      更新缩放: (zoom) => {
        this.zoom = zoom
        this.hud?.更新缩放(zoom)
      },
      地图就绪: () => this.picture.resolve(),
      地图关闭: this.endWithoutChoice,
    }
  }

  /**
   * Runs from the open listener, or from play when that listener has left no HUD behind.
   */
  private bindHUD(document: VisualUIHandle): MapHUD {
    const { round, host } = this
    const stopFollowing = document.onClose(() => {
      // A choice marks the round as left before the HUD closes, so the host hears only of a HUD
      // that closed without one. The null that follows cannot replace an action already chosen.
      if (!round.isLeaving()) host.onHUDClosed?.(round.schedule())
      this.endWithoutChoice()
    })
    this.removers.push(stopFollowing)
    this.hud = 绑定地图HUD(document, {
      schedule: round.schedule,
      subScreens: round.subScreens,
      isLeaving: round.isLeaving,
      moveCamera: (command) => this.moveCamera?.(command),
      goToStudio: () => this.enter(STUDIO.id),
    })
    this.hud.更新缩放(this.zoom)
    return this.hud
  }

  private enter(placeId: string): void {
    const { round, hud } = this
    // Refuses a click once the round is over, before the HUD is bound, or while a sub-screen
    // covers the map.
    if (round.isLeaving() || !hud || hud.子界面打开()) return
    const action = this.actionFor(placeId)
    if (!action) return
    // Marked as left first, so that a second click is refused and the sub-screens can no longer
    // change the schedule.
    round.leave()
    this.choice.resolve(action)
  }

  private actionFor(placeId: string): RoundAction | undefined {
    if (placeId === STUDIO.id) {
      // The studio opens only when no story actions remain: with 1 left the click is ignored and
      // the round goes on, with 0 it ends with the studio view.
      return 剩余剧情行动(this.round.schedule()) > 0 ? undefined : { type: 'view', view: 'studio' }
    }
    const encounter = this.events.get(placeId)
    // A place without an event gives undefined, which enter ignores.
    return encounter && { type: 'encounter', location: placeId, encounter }
  }

  private readonly endWithoutChoice = (): void => this.choice.resolve(null)
}

function firstByPlace(visits: readonly TownVisit[]): ReadonlyMap<string, TownVisit> {
  const events = new Map<string, TownVisit>()
  // The first visit at a place wins. Visits at A, B and A again give two entries, and the second
  // one at A cannot be chosen in this round.
  for (const visit of visits) if (!events.has(visit.location)) events.set(visit.location, visit)
  return events
}
