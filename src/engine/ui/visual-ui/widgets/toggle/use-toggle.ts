import type { VisualUIElement } from '@engine/types/visual-ui'
import { useState } from 'react'
import { UNBOUND_SETTING_KEY, type VisualUIBinding, visualUIBindingByKey } from '../bindings'
import type { ControlProps } from '../widget'

export interface Toggle {
  isOn: boolean
  /** Absent in a preview. */
  toggle?: () => void
}

function toggleBinding({ props }: VisualUIElement): VisualUIBinding | undefined {
  const binding = visualUIBindingByKey(props?.bind)
  return binding?.kind === 'number' ? undefined : binding
}

/** The React key of a component that calls `useToggle`: the hooks behind a setting differ by its key and by the mode. */
export function visualUIConfigHookBoundaryKey({ el, services }: ControlProps): string {
  return `${services.mode}:${toggleBinding(el)?.key ?? ''}`
}

/** The state of a switch or a checkbox: its own, or that of the setting it is bound to. */
export function useToggle({ el, services }: ControlProps): Toggle {
  const binding = toggleBinding(el)
  const [ownValue, setOwnValue] = useState<unknown>(el.props?.value === true)
  const setting = services.useConfigValue(binding?.key ?? UNBOUND_SETTING_KEY)
  const [value, setValue] = binding ? setting : [ownValue, setOwnValue]

  const [on, off] = binding?.kind === 'enum' ? binding.options.map((option) => option.value) : [true, false]
  const isOn = value === on || value === String(on)
  return { isOn, toggle: services.mode === 'runtime' ? () => setValue(isOn ? off : on) : undefined }
}
