/*
 * Gathers filters from several sources into one list and puts it on the display object currently
 * shown. Adding, replacing or removing a filter changes the stored collections first, then runs
 * updateFilters, which rebuilds the whole list and swaps it for the one placed before. Filters
 * that leave for good are destroyed or cleaned up only after that swap, so the display never holds
 * a dead one. Alpha takes part too, because a display with a dynamic alpha filter fades through
 * the list and not through its own alpha.
 */
import { filtersOf, replaceFilters } from '@engine/application/render/filter-list'
import type { QEVSpriteFilterType } from '@engine/types/kinds'
import type { SpriteFilter, SpriteFiltering } from '@engine/types/sprite'
import { AlphaFilter, type Container, type Filter } from 'pixi.js'
import type { PortraitRevealFilter } from '../filter/portrait-reveal-filter'
import { usableResolution } from '../filter/sprite-filter'
import type { SpriteImageSampling } from './image-sampling'
import { PlacedSprite } from './placed-sprite'

/** The part of `QEVSprite` that composes the filters of several owners into one list. */
export abstract class FilteredSprite extends PlacedSprite implements SpriteFiltering {
  protected readonly filterResolution: number
  protected filters: readonly SpriteFilter[] = []
  protected revealFilter?: PortraitRevealFilter
  /** Fades a display of overlapping parts as one picture. It is in the list only while its alpha is below 1. */
  protected dynamicAlphaFilter?: AlphaFilter
  private readonly externalFilters = new Map<string, Filter>()
  private readonly ownedFilters = new Map<string, Filter>()
  /** What was last put on a display object, as opposed to what others put there. */
  private placed?: { object: Container; filters: readonly Filter[] }

  constructor(imageSampling: SpriteImageSampling, filterResolution: number) {
    super(imageSampling)
    this.filterResolution = usableResolution(filterResolution)
  }

  get alpha(): number {
    return (this.activeAlphaFilter ?? this.activeDisplayObject).alpha
  }

  /**
   * With a dynamic alpha filter, 0.5 goes into the filter and the display stays at 1, otherwise
   * the fade would be applied twice. Back at 1 the filter becomes inactive and both hold 1.
   */
  set alpha(alpha: number) {
    const wasActive = this.activeAlphaFilter
    if (this.dynamicAlphaFilter) this.dynamicAlphaFilter.alpha = alpha
    this.activeDisplayObject.alpha = this.activeAlphaFilter ? 1 : alpha
    // The list is rebuilt only when the filter enters or leaves it, as from 1 to 0.5. A step from
    // 0.5 to 0.4 just changes the filter's value.
    if (this.activeAlphaFilter !== wasActive) this.updateFilters()
    this.invalidateRender()
  }

  hasFilter(type: QEVSpriteFilterType): boolean {
    return this.getFilter(type) !== undefined
  }

  getFilter(type: QEVSpriteFilterType): SpriteFilter | undefined {
    return this.filters.find((filter) => filter.filterType() === type)
  }

  addFilter(filter: SpriteFilter): void {
    filter.setResolution(this.filterResolution)
    this.filters = [...this.filters, filter]
    this.updateFilters()
  }

  removeFilter(type: QEVSpriteFilterType): void {
    this.dropFilters(this.filters.filter((filter) => filter.filterType() === type))
  }

  clearFilters(): void {
    this.dropFilters(this.filters)
  }

  /**
   * The filter stays the caller's: its resolution is left alone and it is not destroyed here. The
   * early return also asks whether the display still carries it, so setting it again restores one
   * that was lost.
   */
  setExternalFilter(key: string, filter: Filter): void {
    if (this.externalFilters.get(key) === filter && filtersOf(this.activeDisplayObject).includes(filter)) return
    this.externalFilters.set(key, filter)
    this.updateFilters()
  }

  removeExternalFilter(key: string, filter?: Filter): void {
    this.takeOut(this.externalFilters, key, filter)
  }

  /**
   * The sprite takes ownership. Setting the same filter again must return early, or the last line
   * would destroy the one in use.
   */
  setOwnedPersistentFilter(key: string, filter: Filter): void {
    const previous = this.ownedFilters.get(key)
    if (previous === filter) return
    filter.resolution = this.filterResolution
    this.ownedFilters.set(key, filter)
    this.updateFilters()
    previous?.destroy()
  }

  removeOwnedPersistentFilter(key: string, filter?: Filter): void {
    this.takeOut(this.ownedFilters, key, filter)?.destroy()
  }

  /** The filters follow the active display object: a picture that was replaced keeps none of them. */
  protected updateFilters(): void {
    const object = this.activeDisplayObject
    // Pixi applies filters in list order, so the alpha filter fades the result of the sprite's own
    // filters and the reveal, and external filters work on the faded picture.
    const filters = [
      ...this.ownedFilters.values(),
      ...this.filters.map((filter) => filter.rawFilter()),
      ...[this.revealFilter, this.activeAlphaFilter].filter((filter) => filter !== undefined),
      ...this.externalFilters.values(),
    ]
    // The earlier list tells replaceFilters which entries are ours to take out.
    const previous = this.placed
    this.placed = { object, filters }
    if (previous && previous.object !== object) replaceFilters(previous.object, previous.filters, [])
    if (replaceFilters(object, previous?.filters ?? [], filters)) this.invalidateRender()
  }

  protected createAlphaFilter(alpha: number): AlphaFilter {
    return new AlphaFilter({ alpha, resolution: this.filterResolution })
  }

  /** Forgets the owned filters and hands them to the caller, who recomposes and destroys them. */
  protected takeOwnedFilters(): Filter[] {
    const filters = [...this.ownedFilters.values()]
    this.ownedFilters.clear()
    return filters
  }

  private get activeAlphaFilter(): AlphaFilter | undefined {
    return this.dynamicAlphaFilter && this.dynamicAlphaFilter.alpha < 1 ? this.dynamicAlphaFilter : undefined
  }

  private dropFilters(dropped: readonly SpriteFilter[]): void {
    if (dropped.length === 0) return
    // Builds a new array, so a `dropped` that is the current list, as from clearFilters, stays
    // intact for the cleanup loop.
    this.filters = this.filters.filter((filter) => !dropped.includes(filter))
    this.updateFilters()
    for (const filter of dropped) filter.cleanup()
  }

  /**
   * A caller that names a filter removes only that one: if the key has since been given to
   * another, nothing happens and undefined comes back, so the successor is not destroyed.
   */
  private takeOut(filters: Map<string, Filter>, key: string, expected: Filter | undefined): Filter | undefined {
    const stored = filters.get(key)
    if (!stored || (expected && expected !== stored)) return undefined
    filters.delete(key)
    this.updateFilters()
    return stored
  }
}
