import { FloatingTextUI } from '@engine/components/floating-text/floating-text-ui'
import { extensionRecord } from '@engine/testing/fixtures/extensions'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { defineSave, type EngineSDKContext, Extension, method } from '../../../src/sdk/sdk'
import type { Statement } from './writer'

const SCREENS = ['town/map', 'town/clock']

const addToLedger = ({ database }: EngineSDKContext) =>
  database.collection('ledger').updateOne({ id: 'total' }, { $inc: { visits: 1 } })

class Town extends Extension.withSave(defineSave({ gold: { type: 'number', persistence: 'slot', default: 0 } })) {
  static override meta = { id: 'map' }

  /** A load runs it again, and the save holds the sum already. */
  static earn = Town.method({
    title: 'Earn',
    schema: { amount: { type: 'number', default: 1 } },
    run({ flow }, { amount }) {
      if (!flow.isRestoring) this.save.set('gold', this.save.get('gold') + amount)
    },
  })

  static isRich = Town.method({
    title: 'Is rich',
    returns: { type: 'boolean' },
    run() {
      return this.save.get('gold') >= 2
    },
  })

  /** These two leave it to the table not to count a load. */
  static note = method({ title: 'Note', run: addToLedger })

  static visit = method({
    title: 'Visit',
    schema: { fragmentId: { type: 'string' } },
    async run(context, { fragmentId }) {
      await addToLedger(context)
      if (fragmentId) await context.flow.callFragment(fragmentId)
      await addToLedger(context)
    },
  })

  override render() {
    return { component: () => null, props: {} }
  }
}

class Clock extends Extension {
  override render() {
    return { component: () => null, props: {} }
  }
}

const dataDependencies = { ledger: { contract: 'town.ledger', version: '^1.0.0', access: 'runtime-write' } }

export const EXTENSIONS = [extensionRecord('town', { Town, Clock }, { dataDependencies })]

export const EXTENSION_META = {
  projectDatabase: {
    bindings: { town: { ledger: 'ledger' } },
    collections: { ledger: { runtimePolicy: 'archive', documents: [{ id: 'total', visits: 0 }] } },
  },
}

export const EXTENSION_STATEMENTS: Statement[] = [
  {
    weight: 4,
    write({ dice, block, visitable }) {
      const [name, params] = dice.pick([
        ['earn', { amount: dice.pick([undefined, 2]) }],
        ['note', {}],
        ['visit', { fragmentId: dice.pick(visitable) }],
      ])
      return [block('callExtensionFunction', { target: `town/${name}`, paramsJson: JSON.stringify(params) })]
    },
  },
  {
    weight: 1,
    nests: true,
    write({ block, body }) {
      const asked = { sourceKind: 'extension-method', extensionMethod: 'town/is-rich', extensionReturnType: 'boolean' }
      const conditions = JSON.stringify([{ ...asked, op: '==', rightLiteral: 'true' }])
      return [
        block('conditionStart', { conditions }),
        ...body(),
        block('conditionElse'),
        ...body(),
        block('conditionEnd'),
      ]
    },
  },
  {
    weight: 3,
    // By default a replay passes over a screen, and a load would differ by design.
    write: ({ dice, block }) => [block('showExtensionUI', { target: dice.pick(SCREENS), seekBehavior: 'restore' })],
  },
  { weight: 2, write: ({ dice, block }) => [block('hideExtensionUI', { target: dice.pick(SCREENS) })] },
]

/** From the back to the front. Floating texts are left out: neither skipping nor loading shows them. */
export function listScreens(engine: QEVEngine): string[] {
  return engine
    .getSubSystem(QEVEngineSubSystem.UISystem)
    .getAllNormalUI()
    .flatMap(({ id, ui }) => {
      if (!(ui instanceof FloatingTextUI)) return id
      // The others pass by, and a replay leaves them out.
      return ui.data.look.animation.infinite ? ui.data.text : []
    })
}
