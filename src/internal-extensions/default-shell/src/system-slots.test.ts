/*
 * Pins down which rejections `awaitIgnoringEngineAbort` swallows and which it rethrows unchanged.
 */
import { expect, test } from 'vitest'
import { awaitIgnoringEngineAbort } from './system-slots'

const abort = (message: string) => new DOMException(message, 'AbortError')

test.each(['Engine 已销毁', 'Engine 已销毁，已取消系统 modal'])('the abort "%s" is dropped', async (message) => {
  await expect(awaitIgnoringEngineAbort(Promise.reject(abort(message)))).resolves.toBeUndefined()
})

// Near misses: an ASCII comma or a space instead of the full-width comma, another message, and
// reasons that are no `AbortError`.
test.each([
  abort('Engine 已销毁, x'),
  abort('Engine 已销毁 x'),
  abort('other'),
  new Error('Engine 已销毁'),
  'Engine 已销毁',
  null,
])('%s is passed on', async (reason) => {
  await expect(awaitIgnoringEngineAbort(Promise.reject(reason))).rejects.toBe(reason)
})
