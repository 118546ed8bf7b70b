/** The text of anything that was thrown. */
export function errorMessage(error: unknown): string {
  return error instanceof Error ? error.message : String(error)
}

/** Runs a step whose failure must not stop the steps after it, such as one of a teardown. */
export function attempt(step: () => void, onFailure?: (error: unknown) => void): void {
  try {
    step()
  } catch (error) {
    onFailure?.(error)
  }
}

/** What `read` returns; `undefined` when it throws. */
export function unlessFailing<Value>(read: () => Value): Value | undefined {
  try {
    return read()
  } catch {
    return undefined
  }
}
