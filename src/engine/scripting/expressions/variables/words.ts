function words(list: string): ReadonlySet<string> {
  return new Set(list.trim().split(/\s+/))
}

/** More than the evaluator allows: the others are recognised so that using them as globals is refused. */
export const EXPRESSION_GLOBALS = words(`
  Array BigInt Boolean Date Error Infinity JSON Map Math NaN Number Object Promise RegExp Set String Symbol WeakMap
  WeakSet decodeURI decodeURIComponent encodeURI encodeURIComponent globalThis isFinite isNaN parseFloat parseInt
`)

/** Globals even where they stand as a plain value. */
export const EXPRESSION_ALWAYS_GLOBALS = words('Infinity NaN globalThis undefined')

export const LEGACY_BRANCH_BARE_GLOBALS = words('Array Boolean Date Math Number Object String')

export const EXPRESSION_KEYWORDS = words(`
  await async break case catch class const continue debugger default delete do else enum export extends false finally
  for function if import in instanceof let new null of return static super switch this throw true try typeof undefined
  var void while with yield
`)

/** Reserved only in some places of the grammar, so projects have variables of these names. */
export const LEGACY_IF_CONTEXTUAL_VARIABLE_ROOTS = words(`
  arguments async await implements interface let of package private protected public static undefined yield
`)

/** After these a slash begins a regular expression, not a division. */
export const REGEX_PREFIX_KEYWORDS = words('await case delete in instanceof new return throw typeof void yield')

export const WORD_OPERATORS: ReadonlyMap<string, string> = new Map([
  ['and', '&&'],
  ['or', '||'],
  ['not', '!'],
])
