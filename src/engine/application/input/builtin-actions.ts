import { BuiltinInputAction, type InputAction } from '@engine/types/input'

function whileReading(id: BuiltinInputAction, label: string, keys: readonly string[]): InputAction {
  return { id, channels: ['dialogue', 'paragraph'], label, default_keys: keys, multi_bind: true }
}

export const BUILTIN_ACTIONS: readonly InputAction[] = [
  whileReading(BuiltinInputAction.Advance, '推进对话', ['mousedown', ' ', 'Enter', 'wheeldown']),
  whileReading(BuiltinInputAction.Skip, '跳过到段尾', ['Control']),
  whileReading(BuiltinInputAction.AutoToggle, '切换自动播放', ['a']),
  whileReading(BuiltinInputAction.HideDialogue, '临时隐藏对话框', ['contextmenu', 'Delete']),
  whileReading(BuiltinInputAction.ReplayVoice, '重播角色语音', ['r']),
]
