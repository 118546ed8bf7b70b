import { isTouch } from '@engine/base/gestures'
import { useStore } from '@engine/base/reactive-store'
import { KEEPS_INPUT_ATTRIBUTE } from '@engine/types/input'
import type { VisualUIRuntimeServices, VisualUIToolbarAction } from '@engine/types/visual-ui-runtime'
import { type PointerEvent, useState } from 'react'
import { leaveFocusWithContainer } from '../../../keyboard-controls'
import { log } from '../../../runtime/log'
import { modeOf } from '../modes'
import { ToolbarTransaction } from '../transaction'

export type ToolbarControls = ReturnType<typeof useToolbarControls>

/** The state and input of one toolbar's buttons, whether a template draws them or they are built in. */
export function useToolbarControls(services: VisualUIRuntimeServices) {
  const modes = services.useToolbarModes()
  const [hovered, setHovered] = useState<VisualUIToolbarAction>()
  const [transaction] = useState(() => new ToolbarTransaction())
  const running = useStore(transaction.store, ({ busy }) => busy)

  const run = (action: VisualUIToolbarAction) =>
    transaction.run(action, () =>
      services.triggerToolbarAction(action).catch((error) => log.error(`工具栏动作 ${action} 失败`, error)),
    )

  return {
    stateOf: (action: VisualUIToolbarAction) => ({
      active: modeOf(action, modes) === true,
      hovered: hovered === action,
      busy: running === action,
    }),

    bindingOf(action: VisualUIToolbarAction) {
      const mode = modeOf(action, modes)
      return {
        disabled: services.mode !== 'runtime' || running !== undefined,
        ariaPressed: mode,
        dataAttributes: {
          'data-visual-ui-toolbar-action': action,
          // The game ends skip and auto on a press that reaches it, and the click would then switch the mode on again.
          [KEEPS_INPUT_ATTRIBUTE]: mode === undefined ? undefined : 'press',
        },
        onClick: () => void run(action),
        onMouseDown: leaveFocusWithContainer,
        // A finger never leaves, and the button would stay lit.
        onPointerEnter: ({ nativeEvent }: PointerEvent) => !isTouch(nativeEvent) && setHovered(action),
        onPointerLeave: () => setHovered((now) => (now === action ? undefined : now)),
      }
    },
  }
}
