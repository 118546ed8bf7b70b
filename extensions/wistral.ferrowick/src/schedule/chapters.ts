import { ENDING_CHAPTER, LOCATIONS, MAP_CHAPTER, STUDIO, type TownPlace } from './tables'

/** The name of the chapter that a value of `ROUTE_VARIABLE` leads to. */
export function chapterForDestination(destination: string | undefined): string | undefined {
  if (!destination || destination === 'map') return MAP_CHAPTER
  if (destination === STUDIO.id) return STUDIO.name
  if (destination === 'ending') return ENDING_CHAPTER
  return LOCATIONS.some(({ id }) => id === destination) ? MAP_CHAPTER : undefined
}

/** The name of the fragment that plays a place's empty visit. */
export function 空场片段名({ name }: Pick<TownPlace, 'name'>, ordinal = 1): string {
  const first = `空场 · ${name}`
  return ordinal === 1 ? first : `${first} · ${ordinal}`
}
