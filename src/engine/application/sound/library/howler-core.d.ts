/** The library without its sounds in space. */
declare module 'howler/dist/howler.core.min.js' {
  export { Howl, Howler } from 'howler'
}
