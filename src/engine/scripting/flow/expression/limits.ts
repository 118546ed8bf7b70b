export const MAX_LENGTH = 8192
/** Bounds the tokens of the text and the nodes of its tree. */
export const MAX_TOKENS = 2048
/** Bounds open brackets, the depth of the tree and the parts of a dotted name. */
export const MAX_DEPTH = 64

/** Refused as bare names and as parts of dotted ones. `var('…')` may still read a variable of such a name. */
export const FORBIDDEN_NAMES: ReadonlySet<string> = new Set([
  '__proto__',
  'prototype',
  'constructor',
  'globalThis',
  'window',
  'self',
  'global',
  'document',
  'process',
  'require',
  'module',
  'exports',
  'eval',
  'Function',
  'Date',
  'Math',
  'random',
  'Object',
  'Array',
  'Reflect',
  'Proxy',
  'Promise',
  'Symbol',
  'RegExp',
  'fetch',
  'localStorage',
  'sessionStorage',
  'setTimeout',
  'setInterval',
  'performance',
  'crypto',
  'undefined',
  'NaN',
  'Infinity',
  'arguments',
])
