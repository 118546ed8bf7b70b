import { oldInvoice, silentBargain } from './events/ena.mjs'
import { quietMode, seventhLaunch } from './events/kagenui.mjs'
import { borrowedWind, namelessBlue } from './events/mafuyu.mjs'
import { returnedEndings, secondCup } from './events/makoto.mjs'
import { doNotPress, punctualTrain } from './events/yiye.mjs'

/** @typedef {{ fragment: import('../../story/blocks.mjs').Fragment, location: string, startDay: number, endDay: number }} TownEvent */

/** @type {(location: string, fragment: TownEvent['fragment']) => TownEvent} One of each heroine's, before anybody is met twice. */
const early = (location, fragment) => ({ fragment, location, startDay: 1, endDay: 5 })
/** @type {(location: string, fragment: TownEvent['fragment']) => TownEvent} */
const late = (location, fragment) => ({ fragment, location, startDay: 4, endDay: 8 })

/** Each day draws from these. */
export const EVENTS = [
  early('archive', returnedEndings),
  early('atelier', namelessBlue),
  early('market', silentBargain),
  early('arcade', seventhLaunch),
  early('company', doNotPress),
  late('coffee', secondCup),
  late('riverside', borrowedWind),
  late('archive', oldInvoice),
  late('coffee', quietMode),
  late('arcade', punctualTrain),
]

/** @type {import('../../story/blocks.mjs').Chapter} Never played as a whole. */
export const events = { id: 'town-events', name: '小镇事件', fragments: EVENTS.map(({ fragment }) => fragment) }
