/** The asset folder of the spring-book pictures. They come with the player; a file of the project wins. */
export const SPRING_BOOK_PROJECT_PRESET_DIR = 'ui/presets/spring-book'

export const SPRING_BOOK_INPUT_BACKGROUND = `${SPRING_BOOK_PROJECT_PRESET_DIR}/player-input-shell.png`
export const SPRING_BOOK_MESSAGE_BACKGROUND = `${SPRING_BOOK_PROJECT_PRESET_DIR}/confirmation-dialog-shell.png`
