const DEFAULT_TEXT_SPEED = 50

/** Returns a whole number from 0 to 100, by the rule with which the engine stores text speeds. */
export function normalizeTextSpeedValue(value: unknown): number {
  const speed = typeof value === 'string' && value.trim() !== '' ? Number(value) : value
  if (typeof speed !== 'number' || !Number.isFinite(speed)) return DEFAULT_TEXT_SPEED
  return Math.round(Math.min(100, Math.max(0, speed)))
}
