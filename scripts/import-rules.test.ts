import { expect, test } from 'vitest'
import { importViolations } from './import-rules.mjs'

test.each([
  ['src/engine/themes/a.ts', "import { a } from '../../studio/player/main'", 'LAYERS'],
  ['src/sdk/a.ts', "export { createEngine } from '@engine/create-engine.ts'", 'LAYERS'],
  ['extensions/town/src/a.ts', "import type { A } from '@engine/types/engine'", 'An extension'],
  ['extensions/town/src/a.ts', "import { a } from '../../other/src/a'", 'An extension'],
  ['src/internal-extensions/shell/src/a.ts', "import { Sprite } from 'pixi.js'", 'An extension'],
  ['extensions/town/src/a.ts', "import { Button } from '@qev-studio/studio-ui'", 'An extension'],
  ['src/engine/ui/a.ts', "import { Button } from '@qev-studio/studio-ui'", 'wrapper'],
  ['src/engine/themes/a.ts', "import '../../internal-extensions/default-shell/src/documents'", 'at run time'],
  ['src/studio/a.ts', "import a from '../internal-extensions/default-shell/ui/toolbar.json'", 'at run time'],
  ['src/studio/player/a.ts', "import { fake } from '@engine/testing/fakes/fake'", 'no test code'],
  ['src/engine/base/a.ts', "import {\n  a,\n} from '../types/engine'", 'LAYERS'],
  ['src/engine/types/a.ts', "import type { A } from '../content/read'", 'LAYERS'],
  ['src/engine/content/stage/a.ts', "import '../../i18n/format'", 'LAYERS'],
  ['src/engine/scripting/a.ts', "const a = () => import('../ui/built-in/a')", 'getSubSystem'],
  ['src/engine/ui/text/a.ts', "import { a } from '../../components/ui/a'", 'LAYERS'],
  ['src/engine/ui/assets/a.ts', "import { a } from '../components/a'", 'LAYERS'],
  ['src/engine/ui/visual-ui/widgets/a.ts', "import { a } from '@engine/themes/apply/a'", 'LAYERS'],
  ['src/engine/components/a.ts', "import { a } from '../extension-host/screens/a'", 'LAYERS'],
  ['src/engine/application/archive/a.ts', "import { a } from '../engine/reloader'", 'LAYERS'],
  ['src/engine/scripting/a.ts', "import '../../../bench/a'", 'LAYERS'],
  ['src/engine/portraits/a.ts', "import { a } from '../scripting/a'", 'LAYERS'],
  ['src/engine/a-new-folder/a.ts', "import { a } from '../base/a'", 'a place'],
  ['src/engine/components/a.ts', "import type { RuntimeState } from '../scripting/runtime/state'", 'RuntimeState'],
  ['src/engine/components/a.ts', "import { animate } from 'animejs/timer'", 'wrapper'],
  ['src/engine/base/tweens.ts', "import pad from 'a-new-library'", 'wrapper'],
])('%s may not: %s', (file, source, message) => {
  expect(importViolations(file, source)).toEqual([expect.stringContaining(message)])
})

test.each([
  ['extensions/town/src/a.tsx', "import '@qev-studio/sdk'\nimport 'react/jsx-runtime'\nimport '../ui/a.css?inline'"],
  ['extensions/town/src/studio/a.tsx', "import { Button } from '@qev-studio/studio-ui'"],
  ['src/engine/scripting/operations/a.ts', "import { a } from '../../ui/text/markup'\nimport { b } from './ui/b'"],
  ['src/engine/base/tweens.ts', "import { Tween } from '@tweenjs/tween.js'"],
  ['src/engine/ui/visual-ui/widgets/a.ts', "import { a } from '@engine/themes/data/a'"],
  ['src/engine/application/engine/a.ts', "import { a } from '@engine/scripting/runtime/a'"],
  ['src/engine/create-engine.ts', "import { a } from './extension-host/a'"],
  ['src/engine/themes/a.ts', "import a from '../../internal-extensions/default-shell/ui/toolbar.json'"],
  ['src/engine/base/a.test.ts', "import { createEngine } from '../create-engine'"],
  ['src/engine/testing/rigs/a.ts', "import { createEngine } from '../../create-engine'"],
])('%s may: %s', (file, source) => expect(importViolations(file, source)).toEqual([]))
