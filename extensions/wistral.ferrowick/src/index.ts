export { Ferrowick } from './flow/ferrowick'
export { TownPanel } from './flow/town-panel'
