import {
  FieldRow,
  ParamField,
  Select,
  useDataCollection,
  useInspectorEnvironment,
  useParam,
  useStudioLocale,
} from '@qev-studio/studio-ui'
import { useMemo } from 'react'
import { 可用物品记录 } from '../data/items'
import { inspectorTexts } from './wording'

/** Edits the parameters of "grant-item": the author picks an item that the method will find. */
export function GrantItemInspector() {
  const { documents, error } = useDataCollection('items')
  const [stored, setItem, { variable, isInvalid = false }] = useParam('物品标识')
  const { readOnly } = useInspectorEnvironment()
  const texts = inspectorTexts(useStudioLocale())
  const items = useMemo(() => 可用物品记录(documents), [documents])
  const options = useMemo(() => optionsFor(items), [items])

  const itemId = typeof stored === 'string' ? stored.trim() : ''
  const isUnknown = itemId !== '' && !items.has(itemId)
  const isMissing = !error && !variable && (isInvalid || isUnknown)
  const prompt = options.length > 0 ? texts.prompt : texts.empty
  return (
    <>
      <FieldRow label={texts.label} description={isMissing ? texts.missing : undefined}>
        <Select
          ariaLabel={texts.label}
          value={variable || isUnknown ? '' : itemId}
          options={options}
          placeholder={variable ? `$${variable}` : error ? texts.unavailable : prompt}
          disabled={readOnly || Boolean(error) || options.length === 0}
          onChange={(id) => {
            if (items.has(id)) setItem(id)
          }}
        />
      </FieldRow>
      <ParamField name="数量" />
    </>
  )
}

/** Items that share a name are told apart by their ids. */
function optionsFor(items: ReturnType<typeof 可用物品记录>) {
  const names = Array.from(items.values(), ({ name }) => name)
  const isShared = (name: string) => names.indexOf(name) !== names.lastIndexOf(name)
  return Array.from(items, ([value, { name }]) => ({ value, label: isShared(name) ? `${name} · ${value}` : name }))
}
