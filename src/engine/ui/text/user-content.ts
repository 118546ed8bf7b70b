/** Marks an element that holds the game's own words, which a translation of the interface leaves alone. */
export const USER_CONTENT = { 'data-studio-user-content': '' }
