import { cdp } from 'vitest/browser'

/** Bytes that the page's scripts hold on to, garbage left out. */
export async function retainedBytes(): Promise<number> {
  await cdp().send('HeapProfiler.collectGarbage')
  const { usedSize } = await cdp().send('Runtime.getHeapUsage')
  return usedSize
}
