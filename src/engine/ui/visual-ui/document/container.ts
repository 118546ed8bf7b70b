import { QEVPoint, QEVSize, type QEVUnits } from '@engine/base/coordinates'
import { isRecord } from '@engine/base/records'
import { optionalBoolean } from '@engine/content/optional-fields'
import { readTrimmed } from '@engine/content/read'
import type { VisualUIContainer } from '@engine/types/visual-ui'
import { nonEmptyFields, optionalField, skipped } from './fields'

/** An explicit null is kept: it says that the document wants no container settings, not even legacy ones. */
export function parseContainer(value: unknown, warnings: string[]): VisualUIContainer | null | undefined {
  if (value === undefined || value === null) return value
  if (!isRecord(value)) return skipped(warnings, 'container 不是对象，已忽略')
  const flag = (key: string) =>
    optionalField(value[key], optionalBoolean, `container.${key} 不是布尔值，已忽略`, warnings)
  return nonEmptyFields({
    size: parseCoordinates(value.size, QEVSize, 'container.size', warnings),
    position: parseCoordinates(value.position, QEVPoint, 'container.position', warnings),
    interactable: flag('interactable'),
    pointerEventsPassthrough: flag('pointerEventsPassthrough'),
  })
}

function parseCoordinates(
  value: unknown,
  Units: new (text: string) => QEVUnits,
  label: string,
  warnings: string[],
): string | undefined {
  if (value === undefined) return undefined
  const text = readTrimmed(value)
  if (!text) return skipped(warnings, `${label} 不是有效字符串，已忽略`)
  try {
    new Units(text)
    return text
  } catch {
    return skipped(warnings, `${label} "${value}" 格式无效，已忽略`)
  }
}
