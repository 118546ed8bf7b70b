import type { VisualUIToolbarAction } from '@engine/types/visual-ui-runtime'

const DISK = 'M5.5 4H17l3 3v11.5a1.5 1.5 0 0 1-1.5 1.5h-13A1.5 1.5 0 0 1 4 18.5v-13A1.5 1.5 0 0 1 5.5 4Z'
const GEAR_TEETH = 8

/** Outlines in a box of 24 by 24 units. */
const PATHS: Readonly<Record<VisualUIToolbarAction, string>> = {
  skip: 'M4 6.5 11 12 4 17.5ZM11 6.5 18 12 11 17.5ZM20 6v12',
  jumpToChoice: 'M3 6.5 10 12 3 17.5ZM10 6.5 17 12 10 17.5ZM20 6v12',
  auto: 'M8 5 19 12 8 19Z',
  save: `${DISK}M8 4v4.5h7V4M8 20v-6.5h8V20`,
  load: `${DISK}M12 16.5v-8M9 11.5l3-3 3 3`,
  quickSave: 'M13.5 3 5.5 13.5h6L10.5 21l8-10.5h-6Z',
  quickLoad: 'M12 15V4M8 8l4-4 4 4M4.5 14v5.5h15V14',
  history: 'M4 12a8 8 0 1 0 2.4-5.7L4 8.7M4 4.2v4.5h4.5M12 8v4.3l3 1.8',
  settings: `${gearOutline()}M9.2 12a2.8 2.8 0 1 0 5.6 0 2.8 2.8 0 1 0-5.6 0`,
  mute: 'M3.5 9.5H7l4.5-4v13l-4.5-4H3.5ZM15 9.2a4 4 0 0 1 0 5.6M17.8 6.4a8 8 0 0 1 0 11.2',
  hide: 'M2.5 12Q6 6 12 6t9.5 6Q18 18 12 18t-9.5-6ZM9.4 12a2.6 2.6 0 1 0 5.2 0 2.6 2.6 0 1 0-5.2 0M4.5 4.5l15 15',
}

function gearOutline(): string {
  // The corners of one tooth: its angle from the tooth's middle in turns of one pitch, and its distance from the centre.
  const tooth = [
    [-0.3, 6.8],
    [-0.17, 9.2],
    [0.17, 9.2],
    [0.3, 6.8],
  ] as const
  const points = Array.from({ length: GEAR_TEETH }, (_, index) =>
    tooth.map(([offset, radius]) => {
      const angle = (2 * Math.PI * (index + offset)) / GEAR_TEETH
      return `${(12 + radius * Math.cos(angle)).toFixed(2)} ${(12 + radius * Math.sin(angle)).toFixed(2)}`
    }),
  )
  return `M${points.flat().join(' ')}Z`
}

/** Fills its box, in the current text colour. A dot stands in for the icon while the action runs. */
export function SpringBookToolbarIcon({ action, busy }: { action: VisualUIToolbarAction; busy: boolean }) {
  return (
    <svg className="vui-toolbar-line-icon" viewBox="0 0 24 24" aria-hidden="true">
      {busy ? <circle cx={12} cy={12} r={2.2} fill="currentColor" stroke="none" /> : <path d={PATHS[action]} />}
    </svg>
  )
}
