import { expect, test } from 'vitest'
import { fromLocalUrl } from './local-url'

test.each([
  ['local:///C:/games/a%20b.png', 'C:/games/a b.png'],
  ['local:///games/%E9%9B%AA.png', '/games/雪.png'],
])('%s', (url, path) => expect(fromLocalUrl(url)).toBe(path))
