const COUNTER_LIMIT = 10_000

/** Shared by every engine of the page: it only tells apart the ids made within one millisecond. */
let counter = 0

export function createVisualUIElementId(type: string): string {
  counter = (counter + 1) % COUNTER_LIMIT
  return `${type}-${Date.now().toString(36)}-${counter}`
}
