const NUMBERS = String.raw`(\d+)(?:\.(\d+)(?:\.(\d+))?)?`
const TAGS = String.raw`(?:-[\dA-Za-z-]+(?:\.[\dA-Za-z-]+)*)?(?:\+[\dA-Za-z-]+(?:\.[\dA-Za-z-]+)*)?`
const FIRST_VERSION = new RegExp(NUMBERS)
const WHOLE_VERSION = new RegExp(`^${NUMBERS}${TAGS}$`)
const SDK_RANGE = /^(>=|≥|\^|~)?\s*(.*)$/s

interface Version {
  major: number
  minor: number
  patch: number
  /** How many of the three numbers the text had. */
  written: number
}

/** Pre-release and build tags take no part in any comparison. */
function readVersion(text: string, pattern: RegExp): Version | undefined {
  const numbers = pattern.exec(text.trim())?.slice(1).filter(Boolean).map(Number)
  if (!numbers) return undefined
  const [major = 0, minor = 0, patch = 0] = numbers
  return { major, minor, patch, written: numbers.length }
}

function reaches(version: Version, base: Version): boolean {
  return (version.major - base.major || version.minor - base.minor || version.patch - base.patch) >= 0
}

export function containsVersion(text: string): boolean {
  return FIRST_VERSION.test(text)
}

export function isCompleteVersion(text: string): boolean {
  return readVersion(text, WHOLE_VERSION)?.written === 3
}

/** A bare version means that one or any later. */
export function isSdkCompatible(range: string, currentVersion: string): boolean {
  const current = readVersion(currentVersion, WHOLE_VERSION)
  if (!current) return false
  if (range.trim() === '*') return true
  const [, operator, baseText = ''] = SDK_RANGE.exec(range.trim()) ?? []
  const base = readVersion(baseText, WHOLE_VERSION)
  if (!base || !reaches(current, base)) return false
  if (operator === '~') return current.major === base.major && (base.written < 2 || current.minor === base.minor)
  // The second major version still runs what was written for the first.
  if (operator === '^') return (current.major === 2 && base.major === 1) || sharesCaretRange(current, base)
  return true
}

/** Unlike an SDK range, a bare version means exactly that one. */
export function isDatabaseContractVersionCompatible(range: string, contractVersion: string): boolean {
  const base = readVersion(range, FIRST_VERSION)
  const version = readVersion(contractVersion, FIRST_VERSION)
  if (!base || !version || !reaches(version, base)) return false
  const trimmed = range.trim()
  if (trimmed.startsWith('~')) return version.major === base.major && version.minor === base.minor
  if (trimmed.startsWith('^')) return sharesCaretRange(version, { ...base, written: 3 })
  return trimmed.startsWith('>=') || reaches(base, version)
}

/** Equal up to the base's first number that is not zero, as far as it was written. */
function sharesCaretRange(version: Version, base: Version): boolean {
  if (version.major !== base.major) return false
  if (base.major > 0 || base.written < 2) return true
  if (version.minor !== base.minor) return false
  return base.minor > 0 || base.written < 3 || version.patch === base.patch
}
