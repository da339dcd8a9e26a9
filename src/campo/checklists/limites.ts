import { UM_MEGA } from '@nuvem/comum/arquivos'

/** Em bytes. Um vídeo deste tamanho já não sobe. */
export const TAMANHO_MAXIMO_DO_VIDEO = 15 * UM_MEGA

/** Por item conferido, e por correção. */
export const MAXIMO_DE_VIDEOS_POR_ITEM = 2

/** Por item conferido, e por correção. */
export const MAXIMO_DE_FOTOS_POR_ITEM = 6
