import { emptyRecord } from '@engine/base/records'
import { BuiltinInputAction, type InputAction, type InputChannelType, type KeyBindings } from '@engine/types/input'
import { log } from './log'

function whileReading(id: BuiltinInputAction, label: string, keys: readonly string[]): InputAction {
  return { id, channels: ['dialogue', 'paragraph'], label, default_keys: keys, multi_bind: true }
}

const BUILTIN_ACTIONS: readonly InputAction[] = [
  whileReading(BuiltinInputAction.Advance, '推进对话', ['mousedown', ' ', 'Enter', 'wheeldown']),
  whileReading(BuiltinInputAction.Skip, '跳过到段尾', ['Control']),
  whileReading(BuiltinInputAction.AutoToggle, '切换自动播放', ['a']),
  whileReading(BuiltinInputAction.HideDialogue, '临时隐藏对话框', ['contextmenu', 'Delete']),
  whileReading(BuiltinInputAction.ReplayVoice, '重播角色语音', ['r']),
]

/** The named actions and the keys of each: the player's choice, else the author's, else the action's own. */
export class ActionBindings {
  private readonly actionRegistry = new Map<string, InputAction>()
  private readonly authorBindings = new Map<string, string[]>()
  private readonly userBindings = new Map<string, string[]>()

  constructor() {
    this.registerBuiltins()
  }

  registerBuiltins(): void {
    for (const action of BUILTIN_ACTIONS) this.register(action)
  }

  register(action: InputAction): void {
    this.actionRegistry.set(action.id, action)
  }

  unregister(id: string): void {
    this.actionRegistry.delete(id)
    this.userBindings.delete(id)
  }

  has(id: string): boolean {
    return this.actionRegistry.has(id)
  }

  list(): InputAction[] {
    return [...this.actionRegistry.values()]
  }

  activeKeys(id: string): readonly string[] {
    return this.userBindings.get(id) ?? this.authorBindings.get(id) ?? this.actionRegistry.get(id)?.default_keys ?? []
  }

  /** Without a channel, the actions of every channel. */
  boundTo(keyName: string, channel?: InputChannelType): InputAction[] {
    return this.list().filter(
      ({ id, channels }) => (!channel || channels.includes(channel)) && this.activeKeys(id).includes(keyName),
    )
  }

  rebind(id: string, keys: readonly string[]): void {
    if (this.has(id)) this.userBindings.set(id, [...keys])
    else log.warn(`重绑了未注册的动作: ${id}`)
  }

  reset(id?: string): void {
    if (id === undefined) this.userBindings.clear()
    else this.userBindings.delete(id)
  }

  /** Keeps the keys of unknown actions too: the settings are read before any extension has registered its own. */
  loadUserBindings(bindings: KeyBindings): void {
    this.userBindings.clear()
    for (const [id, keys] of keyLists(bindings)) this.userBindings.set(id, keys)
  }

  loadAuthorBindings(bindings: Record<string, unknown>): void {
    this.authorBindings.clear()
    this.addAuthorBindings(bindings)
  }

  addAuthorBindings(bindings: Record<string, unknown>): void {
    for (const [id, keys] of keyLists(bindings)) this.authorBindings.set(id, keys)
  }

  serializeUserBindings(): KeyBindings {
    return serialize(this.userBindings)
  }

  serializeAuthorBindings(): KeyBindings {
    return serialize(this.authorBindings)
  }
}

/** An empty list leaves the action without keys, but one that holds nothing except damage does not count. */
function keyLists(bindings: Record<string, unknown>): [id: string, keys: string[]][] {
  return Object.entries(bindings).flatMap(([id, stored]) => {
    if (!Array.isArray(stored)) return []
    const keys = stored.filter((key) => typeof key === 'string' && key !== '')
    return keys.length > 0 || stored.length === 0 ? [[id, keys]] : []
  })
}

function serialize(bindings: ReadonlyMap<string, readonly string[]>): KeyBindings {
  const record = emptyRecord<string[]>()
  for (const [id, keys] of bindings) record[id] = [...keys]
  return record
}
