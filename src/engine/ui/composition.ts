/** Some browsers end the composition before the key that ended it goes down, and mark that key only by this code. */
const INPUT_METHOD_KEY_CODE = 229

/** The key belongs to an input method: it picks or cancels a candidate. */
export function isComposingKey(event: KeyboardEvent): boolean {
  return event.isComposing || event.keyCode === INPUT_METHOD_KEY_CODE
}
