/**
 * CSS of an element, applied to something inside the element instead. An element's rules may nest only one level deep,
 * so that its `&` rules are written out.
 */
export function partCss(selector: string, css: string): string {
  const states: string[] = []
  const resting = css.replace(/([^;{}]*&[^{}]*)(\{[^}]*\})/g, (_rule, selectors: string, block: string) => {
    states.push(`${selectors.trim().replaceAll('&', `& ${selector}`)} ${block}`)
    return ''
  })
  return [`& ${selector} { ${resting.trim()} }`, ...states].join(' ')
}
