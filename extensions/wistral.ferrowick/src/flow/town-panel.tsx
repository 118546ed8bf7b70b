/*
 * Draws the town map in a panel that gets its content in one of three ways. A round played
 * elsewhere passes in a finished map; a HUD entry makes the panel play the round itself, with a
 * black area until the map arrives; with neither, a preview is drawn from a fixed seed. Closing
 * the panel ends whichever round depends on it.
 */
import { type ExtensionView, meta } from '@qev-studio/sdk'
import { useEffect, useState } from 'react'
import { MapScreen } from '../map/map-screen'
import { newGame } from '../schedule/state'
import { type HUDEntry, playRoundUnderHUD } from './hud-first'
import { packageImage, type TownMap } from './map-round'
import { 日程模块 } from './schedule-module'

const PREVIEW_SEED = 42

/** With neither, the panel shows the editor's preview. */
interface TownPanelData extends Record<string, unknown> {
  /** The map of a round that goes on elsewhere. */
  地图?: TownMap
  /** The HUD that a chapter opens over the panel, which then plays the round itself. */
  入口?: HUDEntry
}

export class TownPanel extends 日程模块<TownPanelData> {
  static override meta = meta({ id: 'town-panel', label: 'Wistral 小镇卫星地图', hidden: true })

  private readonly 关闭 = new AbortController()
  private 已启动 = false

  override render(): ExtensionView<TownViewProps> {
    const { 入口, 地图 } = this.data
    if (入口) return { component: TownView, props: { 启动: this.启动 } }
    return { component: TownView, props: { 地图: 地图 ?? this.previewProps() } }
  }

  override onClose(): void {
    this.关闭.abort()
    this.data.地图?.地图关闭?.()
    // Releases a HUD that is still waiting for the picture, which will not come now.
    this.data.入口?.底图就绪()
  }

  private readonly 启动 = (显示底图: (map: TownMap) => void): void => {
    const { 入口 } = this.data
    // The view's effect can run again when the view mounts anew; the flag keeps it to one round
    // for each panel instance.
    if (!入口 || this.已启动) return
    this.已启动 = true
    void playRoundUnderHUD(this.context, { entry: 入口, store: this, panel: this.关闭, 显示底图 })
  }

  private previewProps(): TownMap {
    return { state: newGame(PREVIEW_SEED), image: packageImage(this.context), 进入地点() {} }
  }
}

interface TownViewProps {
  地图?: TownMap
  启动?(显示底图: (map: TownMap) => void): void
}

function TownView({ 地图, 启动 }: TownViewProps) {
  const [shown, 显示底图] = useState(地图)
  // 启动 is a field of the panel and keeps its identity, so drawing again does not repeat the
  // effect.
  useEffect(() => 启动?.(显示底图), [启动])
  return shown ? <MapScreen {...shown} /> : <div style={{ position: 'absolute', inset: 0, background: '#000' }} />
}
