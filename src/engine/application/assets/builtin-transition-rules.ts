const BUILTIN_TRANSITION_RULE_PREFIX = 'builtin-transition-rules/'

const RULE_NUMBERS = [...Array.from({ length: 40 }, (_, number) => String(number).padStart(2, '0')), '50']

/** Rules that are the same picture as another one, and so have no file of their own. */
const SHARED_PICTURES: Record<string, string> = { '29': '08' }

/** Drawn by scripts/transition-rules.mjs. Inlined, every player would download all of them with the script. */
const ruleModules = import.meta.glob<string>('./transition-rules/mask-*.png', {
  eager: true,
  import: 'default',
  query: '?url&no-inline',
})

const urlsByUri = new Map(
  RULE_NUMBERS.map((number) => [
    `${BUILTIN_TRANSITION_RULE_PREFIX}mask-${number}.png`,
    ruleModules[`./transition-rules/mask-${SHARED_PICTURES[number] ?? number}.png`],
  ]),
)

/** @public For an editor that offers these images. */
export const BUILTIN_TRANSITION_RULE_URIS: readonly string[] = [...urlsByUri.keys()]

/** The address of a rule image that ships with the player rather than with the project. */
export function resolveBuiltinTransitionRuleUrl(uri: string): string | undefined {
  return urlsByUri.get(uri)
}
