import { readText } from '@engine/content/read'

/** A player setting that a control's `bind` prop can name. Every "number" is stored from 0 to 100. */
export type VisualUIBinding =
  | { key: string; kind: 'number' | 'boolean' }
  | { key: string; kind: 'enum'; options: readonly { value: string; label: string }[] }

const BINDINGS: readonly VisualUIBinding[] = [
  { key: 'masterVolume', kind: 'number' },
  { key: 'bgmVolume', kind: 'number' },
  { key: 'seVolume', kind: 'number' },
  { key: 'voiceVolume', kind: 'number' },
  { key: 'textSpeed', kind: 'number' },
  { key: 'autoModeTextSpeed', kind: 'number' },
  { key: 'fullscreen', kind: 'boolean' },
  { key: 'stopVoiceOnNextDialogue', kind: 'boolean' },
  {
    key: 'skipMode',
    kind: 'enum',
    options: [
      { value: 'read', label: '仅已读' },
      { value: 'all', label: '全部' },
    ],
  },
]

/** A hook cannot be skipped, so a control without a binding reads this setting and ignores the value. */
export const UNBOUND_SETTING_KEY = 'masterVolume'

export function visualUIBindingByKey(bind: unknown): VisualUIBinding | undefined {
  return BINDINGS.find(({ key }) => key === readText(bind))
}
