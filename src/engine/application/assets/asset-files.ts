import { fromLocalUrl, isLocalUrl } from '@engine/base/local-url'
import { type DesktopFiles, tryGetDesktopShell } from '../host/desktop-shell'
import { getAssetMimeType } from './asset-paths'

/** A failing response fails the read: its body is the server's error page, not the file. */
export async function openAsset(url: string, failure = '资源请求失败'): Promise<Response> {
  if (isLocalUrl(url)) {
    const bytes = await desktopFiles().readFile(fromLocalUrl(url))
    // The host's bytes may be a view into a larger buffer.
    return new Response(new Uint8Array(bytes), { headers: { 'Content-Type': getAssetMimeType(url) } })
  }
  const response = await fetch(url)
  if (!response.ok) throw new Error(`${failure}: ${response.status} ${response.statusText}`)
  return response
}

export async function readImageBlob(url: string): Promise<Blob> {
  return (await openAsset(url, '纹理请求失败')).blob()
}

/** Whether the file exists. Blocks the page, which is the price of returning addresses at once. */
export function sendHTTPHead(url: string): boolean {
  try {
    if (isLocalUrl(url)) return desktopFiles().existsSync?.(fromLocalUrl(url)) ?? false
    const request = new XMLHttpRequest()
    request.open('HEAD', url, false)
    request.send()
    return request.status === 200
  } catch {
    return false
  }
}

function desktopFiles(): DesktopFiles {
  const shell = tryGetDesktopShell()
  if (!shell) throw new Error('本地文件只能在桌面环境中读取')
  return shell.fs
}
