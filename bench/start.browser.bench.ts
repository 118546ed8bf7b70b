import { rewriteBareImports } from '@engine/extension-host/loader/static-imports'
import { expect, test } from 'vitest'
import { median, msPerCall, report } from './figures'

const RUNS = 7
const MEGABYTE = 1e6

const CODE = `// A line of the notebook.
function 条目(props) {
  const [count, setCount] = useState(props.start / 2);
  const label = \`\${props.name.replace(/["'/]+/g, "")} (\${count})\`;
  return /* @__PURE__ */ jsx("button", { onClick: () => setCount(count + 0x1), children: [label] });
}
`

function rewriteMs(length: number): number {
  // The import comes last, so that it is found only by a scanner that kept its place.
  const program = `${CODE.repeat(length / CODE.length)}import { useState } from "react";\n`
  expect(rewriteBareImports(program).includes('__qevRuntime.React')).toBe(true)
  return median(Array.from({ length: RUNS }, () => msPerCall(1, () => rewriteBareImports(program))))
}

test("an extension's program, scanned and rewritten", () => {
  const shortMs = rewriteMs(MEGABYTE)
  report('start: scan and rewrite a program of 1 MB', 'ms', shortMs)
  report('start: scan and rewrite, growth over 4 times the length', 'x', rewriteMs(4 * MEGABYTE) / shortMs)
})
