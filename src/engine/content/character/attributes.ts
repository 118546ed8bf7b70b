/*
 * Prefers the character's own value and falls back to the template's default only on undefined, so
 * an own 0 or false stands.
 */
import { ownValue } from '@engine/base/records'
import type { CharacterRecord } from '@engine/types/character-record'

export function resolveCharacterAttributeValue(
  character: Pick<CharacterRecord, 'attributeValues'> | undefined,
  name: string,
  template: readonly { name: string; defaultValue?: unknown }[] = [],
): unknown {
  const own = ownValue(character?.attributeValues, name)
  return own === undefined ? template.find((attribute) => attribute.name === name)?.defaultValue : own
}
