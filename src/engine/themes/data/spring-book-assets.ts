/** The project folder of the spring-book pictures. The project supplies them. */
export const SPRING_BOOK_PROJECT_PRESET_DIR = 'ui/presets/spring-book'

export const SPRING_BOOK_INPUT_BACKGROUND = `${SPRING_BOOK_PROJECT_PRESET_DIR}/player-input-shell.png`
export const SPRING_BOOK_MESSAGE_BACKGROUND = `${SPRING_BOOK_PROJECT_PRESET_DIR}/confirmation-dialog-shell.png`
