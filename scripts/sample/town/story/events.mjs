import { beanBudget, oldInvoice, silentBargain } from './events/ena.mjs'
import { quietMode, rooftopSignal, seventhLaunch } from './events/kagenui.mjs'
import { borrowedWind, namelessBlue, posterTooHigh } from './events/mafuyu.mjs'
import { ducksAsAudience, returnedEndings, secondCup } from './events/makoto.mjs'
import { doNotPress, priceOfAButton, punctualTrain, waterproofTest } from './events/yiye.mjs'

/** @typedef {{ fragment: import('../../story/blocks.mjs').Fragment, location: string, startDay: number, endDay: number }} TownEvent */

/** @type {(location: string, fragment: TownEvent['fragment']) => TownEvent} Eight of these fill the first days. */
const early = (location, fragment) => ({ fragment, location, startDay: 1, endDay: 5 })
/** @type {(location: string, fragment: TownEvent['fragment']) => TownEvent} */
const late = (location, fragment) => ({ fragment, location, startDay: 4, endDay: 8 })

/** Two for each of the eight days. */
export const EVENTS = [
  early('archive', returnedEndings),
  early('atelier', namelessBlue),
  early('market', silentBargain),
  early('arcade', seventhLaunch),
  early('company', doNotPress),
  early('riverside', ducksAsAudience),
  early('coffee', beanBudget),
  early('company', rooftopSignal),
  late('coffee', secondCup),
  late('riverside', borrowedWind),
  late('archive', oldInvoice),
  late('coffee', quietMode),
  late('arcade', punctualTrain),
  late('market', posterTooHigh),
  late('riverside', waterproofTest),
  late('company', priceOfAButton),
]

/** @type {import('../../story/blocks.mjs').Chapter} Never played as a whole. */
export const events = { id: 'town-events', name: '小镇事件', fragments: EVENTS.map(({ fragment }) => fragment) }
