import { isObject, isRecord, type UnknownRecord } from '@engine/base/records'
import { mapValues } from '@engine/content/members'
import { readTrimmed } from '@engine/content/read'
import type { VisualUIAction } from '@engine/types/visual-ui'
import { log } from '../../runtime/log'
import { valueAtPath, valueText } from '../../templates/lists/list-values'

const TOKEN = /\{\{item(?:\.([^{}]*))?\}\}/g
const WHOLE_TOKEN = new RegExp(`^${TOKEN.source}$`)

/** Whether the action could do something for an item. */
export function isItemActionUsable(action: VisualUIAction): boolean {
  return action.type !== 'ext.call' || readTrimmed(action.target) !== ''
}

/**
 * The action for one item, with the item's values filled into the parameters of an extension call; undefined when it
 * cannot be run. `index` is the item's place in the whole list, from 0.
 */
export function resolveDataListItemAction(
  action: VisualUIAction | undefined,
  item: Readonly<UnknownRecord>,
  index: number,
): VisualUIAction | undefined {
  if (!action || !isItemActionUsable(action)) return undefined
  const json = readTrimmed(action.paramsJson)
  if (action.type !== 'ext.call' || !json) return action

  const parameters = parseJson(json)
  if (!isRecord(parameters)) return undefined
  const read = (path: string | undefined): unknown => {
    const name = path?.trim()
    if (name === undefined) return item
    return name === 'index' ? index + 1 : valueAtPath(item, name, isObject)
  }
  return { ...action, paramsJson: JSON.stringify(fill(parameters, read)) }
}

function parseJson(json: string): unknown {
  try {
    return JSON.parse(json)
  } catch (error) {
    log.warn('数据列表点击参数 JSON 无效，已忽略动作', error)
    return undefined
  }
}

/** A text that is one token becomes the value itself, of whatever type. */
function fill(value: unknown, read: (path: string | undefined) => unknown): unknown {
  if (Array.isArray(value)) return value.map((entry) => fill(entry, read))
  if (isRecord(value)) return mapValues(value, (member) => fill(member, read))
  if (typeof value !== 'string') return value
  const whole = WHOLE_TOKEN.exec(value)
  if (whole) return read(whole[1]) ?? null
  return value.replace(TOKEN, (_, path?: string) => valueText(read(path)))
}
