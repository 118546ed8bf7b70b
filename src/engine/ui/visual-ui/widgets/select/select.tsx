/*
 * Chooses where a select gets its options and where a pick goes, then leaves the drawing to
 * `VisualUISelectView`. Language bindings come from a service and enum settings from the binding
 * table; otherwise the widget keeps an index into the element's own labels. The view is given
 * indexes in each case, and `boundChoice` turns them into stored values and back.
 */
import { isOneOf, readStrictNumber } from '@engine/content/read'
import { useState } from 'react'
import { UNBOUND_SETTING_KEY, visualUIBindingByKey } from '../bindings'
import { readLabels } from '../controls'
import type { ControlProps } from '../widget'
import { VisualUISelectView } from './select-view'

type Options = readonly { value: string; label: string }[]

/** A drop-down list of the game's languages, of a setting's values, or of the element's own texts. */
export function VisualUISelect({ el, services }: ControlProps) {
  const bind = el.props?.bind
  // The key remounts the select when the mode or the language binding changes, so no state is
  // carried over.
  return isOneOf(bind, ['gameLanguage', 'voiceLanguage']) ? (
    <VisualUILanguageSelect key={`${services.mode}:${bind}`} {...{ el, services }} bindKey={bind} />
  ) : (
    <VisualUIConfigSelect key={services.mode} {...{ el, services }} />
  )
}

function VisualUILanguageSelect({ bindKey, ...control }: ControlProps & { bindKey: string }) {
  const { options, value, set } = control.services.useLanguageBinding(bindKey)
  return <VisualUISelectView {...control} {...boundChoice(options, value, set)} canOpen={options.length > 1} />
}

function VisualUIConfigSelect(control: ControlProps) {
  const { props = {} } = control.el
  const named = visualUIBindingByKey(props.bind)
  const binding = named?.kind === 'enum' ? named : undefined
  // Hooks must run on each render, so a select without an enum binding reads the unbound key and
  // ignores the result.
  const [setting, setSetting] = control.services.useConfigValue(binding?.key ?? UNBOUND_SETTING_KEY)
  // Only the first render uses `props.value` as the choice; a later change to it has no effect
  // until a remount.
  const [ownIndex, setOwnIndex] = useState(Math.round(readStrictNumber(props.value, 0, 0)))
  if (binding) return <VisualUISelectView {...control} {...boundChoice(binding.options, setting, setSetting)} canOpen />

  // The index serves as the value, so two equal labels stay separate choices.
  const options = readLabels(props.options).map((label, index) => ({ value: String(index), label }))
  // Index 7 with three labels gives 2, and no labels at all give -1.
  const selectedIndex = Math.min(ownIndex, options.length - 1)
  return <VisualUISelectView {...control} {...{ options, selectedIndex }} onPick={setOwnIndex} canOpen />
}

/** A value that no option has shows as the first. */
function boundChoice(options: Options, current: unknown, set: (value: string) => void) {
  const selectedIndex = options.findIndex(({ value }) => value === current)
  function onPick(index: number): void {
    const picked = options[index]
    if (picked) set(picked.value)
  }
  return { options, selectedIndex: Math.max(0, selectedIndex), onPick }
}
