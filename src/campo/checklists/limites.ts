/** Por item conferido, e por correção. */
export const MAXIMO_DE_VIDEOS_POR_ITEM = 2

/** Por item conferido, e por correção. */
export const MAXIMO_DE_FOTOS_POR_ITEM = 6
