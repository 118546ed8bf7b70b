// Writing into the elements of an open document. An id that the document lacks is no error and has no effect.
import type { VisualUIHandle } from '@qev-studio/sdk'

export const INK = '#141414'
export const RED = '#c51926'

export const 写文字 = (document: VisualUIHandle, id: string, text: string) => document.get(id)?.setProps({ text })

/** A full bar is 100. Values beyond that are the caller's to limit. */
export function 写进度条(document: VisualUIHandle, id: string, percent: number): void {
  const bar = document.get(id)
  bar?.setHidden(percent === 0)
  if (percent > 0) bar?.setStyle({ fill: `linear-gradient(to right, ${RED} ${percent}%, transparent ${percent}%)` })
}

export const limitPercent = (value: number) => Math.min(100, Math.max(0, value))

export const setHidden = (document: VisualUIHandle, id: string, hidden: boolean) => document.get(id)?.setHidden(hidden)

export const onClick = (document: VisualUIHandle, id: string, listener: () => void) =>
  document.get(id)?.on('click', listener)

export const closeOnClick = (document: VisualUIHandle, id: string) => onClick(document, id, () => void document.close())
