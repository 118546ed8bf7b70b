const COUNTER_LIMIT = 10_000

/** Shared by every engine of the page: it only tells apart the ids made within one millisecond. */
let counter = 0

export function createVisualUIElementId(type: string): string {
  counter = (counter + 1) % COUNTER_LIMIT
  return `${type}-${Date.now().toString(36)}-${counter}`
}

/** Whether an editor made the id up, as it does for every element that an author adds. */
export function isGeneratedElementId(id: string): boolean {
  return /-[\da-z]{8}-\d+(?:-|$)/.test(id)
}
