const STATUS_LABELS = new Map([
  ['ready', '已连接'],
  ['unavailable', '不可用'],
  ['disabled', '未启用'],
  ['synced', '已同步'],
  ['conflict', '存在存档冲突'],
  ['failed', '操作失败'],
])

/** For the connection and the cloud alike. What the host does not say is still to come. */
export function statusLabel(status: string): string {
  return STATUS_LABELS.get(status) ?? '等待同步'
}
