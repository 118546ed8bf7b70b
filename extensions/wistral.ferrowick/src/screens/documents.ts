/** The screen documents by purpose. All but the guide lie in this package; the guide is the project's own. */
export const 可视化界面 = {
  翻页: 'varnel-day-turn',
  地图: 'varnel-map-hud',
  工作室: 'varnel-workshop',
  工作结算: 'varnel-work-result',
  事件奖励: 'varnel-event-toast',
  试玩评测: 'varnel-playtest-report',
  背包: 'varnel-inventory',
  制作手册: 'varnel-ledger',
  游玩指南: 'varnel-guide',
} as const

/** The name under which the host finds a document of this package. */
export const 扩展界面名称 = (name: string) => `@wistral.ferrowick/${name}`
