import { finiteOr, lerp } from '@engine/base/numbers'
import type { UnknownRecord } from '@engine/base/records'
import type { TweenGroup } from '@engine/base/tweens'
import { readRecord } from '@engine/content/read'
import type { SlotAnimation } from './slot-animator'

/** Puts the element on the first frame and returns what is left to play, or undefined when it is over at once. */
export function beginCSSAnimation(
  { style }: HTMLElement,
  data: unknown,
  animated: boolean,
  group: TweenGroup,
): SlotAnimation | undefined {
  const record = readRecord(data)
  const duration = finiteOr(record.duration, 0)
  const end = readRecord(record.end)
  if (!animated || duration <= 0) {
    writeStyle(style, end)
    return undefined
  }
  writeStyle(style, readRecord(record.start))
  // Any other value, such as a length with its unit, changes at the end.
  const channels = Object.entries(end)
    .map(([name, to]) => ({ name, from: Number.parseFloat(readProperty(style, name)) || 0, to: Number(to) }))
    .filter(({ to }) => Number.isFinite(to))
  return {
    group,
    duration,
    update(progress) {
      for (const { name, from, to } of channels) writeProperty(style, name, lerp(from, to, progress))
    },
    complete: () => writeStyle(style, end),
  }
}

function writeStyle(style: CSSStyleDeclaration, values: Readonly<UnknownRecord>): void {
  for (const [name, value] of Object.entries(values)) writeProperty(style, name, value)
}

function writeProperty(style: CSSStyleDeclaration, name: string, value: unknown): void {
  if (name.startsWith('--')) style.setProperty(name, String(value ?? ''))
  else Reflect.set(style, name, String(value ?? ''))
}

function readProperty(style: CSSStyleDeclaration, name: string): string {
  return name.startsWith('--') ? style.getPropertyValue(name) : String(Reflect.get(style, name))
}
