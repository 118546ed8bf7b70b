import { PENDING_WRITES_KEY, type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { stop } from './interruptions'
import { log } from './log'
import type { RuntimeState } from './state'

/** A game starts anew by loading its page again. A preview must keep its page, which its host is talking to. */
export async function restart(state: RuntimeState, startFromMenu = true): Promise<void> {
  const { engine } = state
  log.debug('🔄 [脚本系统] 重启游戏', { startFromMenu })
  if (!engine.isPreview()) {
    if (startFromMenu) addMenuFlag()
    await reloadPage(engine)
  } else if (engine.getPreviewOptions().restartBehavior === 'suppress') {
    log.debug('🔄 [脚本系统] 局部实时预览：停止脚本，由 Preview 宿主处理返回入口')
    stop(state)
    state.events.emit('restart-suppressed', { startFromMenu })
  } else {
    log.debug('🔄 [脚本系统] 预览/调试环境：走 engine.reload 硬重启（不刷新页面）')
    engine
      .reload([...state.mainList.ownNodes], 0, { hard: true })
      .catch((error) => log.error('❌ [脚本系统] 重启失败', error))
  }
}

function addMenuFlag(): void {
  const address = new URL(location.href)
  address.searchParams.set('restartFromMenu', 'true')
  history.pushState(null, '', address)
}

/**
 * Ends the story first, which would go on until the server has answered. A save that is under way, or an ending won a
 * moment ago, would go with the page.
 */
export async function reloadPage(engine: QEVEngine): Promise<void> {
  const scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
  if (scripting.isRunning()) scripting.stop()
  await engine.getExtension(PENDING_WRITES_KEY)?.()
  location.reload()
}
