import { unlessFailing } from './errors'

/** Returns undefined for broken percent-encoding. */
export function decodeSegment(segment: string): string | undefined {
  return unlessFailing(() => decodeURIComponent(segment))
}

/** Hand-written text such as "100%" does not decode, and means itself. */
export function decodeOrKeep(text: string): string {
  return decodeSegment(text) ?? text
}
