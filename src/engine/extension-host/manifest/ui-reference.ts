interface UIReference {
  extensionId: string
  uiId: string
}

/** Also admits an id derived from a class name in any script. */
const UI_ID = /^[\p{L}\p{N}_$.-]+$/u

/** Reads "extension id/ui id", or a bare ui id of the default extension. Throws on anything else. */
export function resolveUIRef(path: unknown, defaultExtensionId: string): UIReference {
  if (typeof path !== 'string' || !path) throw new Error('ui-ref path 不能为空')
  const segments = path.split('/')
  if (segments.length > 2) throw new Error(`ui-ref path 含多个 "/": "${path}"`)
  const [extensionId, uiId] = segments.length === 1 ? [defaultExtensionId, path] : segments
  if (extensionId === undefined || path.startsWith('/')) throw new Error(`ui-ref extensionId 段为空: "${path}"`)
  if (!uiId) throw new Error(`ui-ref uiId 段为空: "${path}"`)
  if (!UI_ID.test(uiId)) throw new Error(`ui-ref uiId 含非法字符: "${uiId}"`)
  return { extensionId, uiId }
}
