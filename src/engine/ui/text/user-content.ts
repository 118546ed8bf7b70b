/**
 * Marks an element that holds the game's own words: a translation of the interface leaves them alone, and they run in
 * the direction of their own script, whatever the page around them does.
 */
export const USER_CONTENT = { 'data-studio-user-content': '', dir: 'auto' }
