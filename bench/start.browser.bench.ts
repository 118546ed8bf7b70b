import { rewriteBareImports } from '@engine/extension-host/loader/static-imports'
import { expect, test } from 'vitest'
import { msPerCall, report } from './figures'

const RUNS = 15
const MEGABYTE = 1e6

const CODE = `// A line of the notebook.
function 条目(props) {
  const [count, setCount] = useState(props.start / 2);
  const label = \`\${props.name.replace(/["'/]+/g, "")} (\${count})\`;
  return /* @__PURE__ */ jsx("button", { onClick: () => setCount(count + 0x1), children: [label] });
}
`

/** The import comes last, so that it is found only by a scanner that kept its place. */
const programOf = (length: number) => `${CODE.repeat(length / CODE.length)}import { useState } from "react";\n`

function rewriteMs(program: string): number {
  let rewritten = ''
  const ms = msPerCall(1, () => {
    rewritten = rewriteBareImports(program)
  })
  expect(rewritten.includes('__qevRuntime.React')).toBe(true)
  return ms
}

test("an extension's program, scanned and rewritten", () => {
  const short = programOf(MEGABYTE)
  const long = programOf(4 * MEGABYTE)
  // In turns, so that warming up and a busy machine weigh on both alike.
  const runs = Array.from({ length: RUNS }, () => ({ shortMs: rewriteMs(short), longMs: rewriteMs(long) }))
  report('start: scan and rewrite a program of 1 MB', 'ms', ...runs.map(({ shortMs }) => shortMs))
  report(
    'start: scan and rewrite, growth over 4 times the length',
    'x',
    ...runs.map(({ shortMs, longMs }) => longMs / shortMs),
  )
})
