import { UM_MEGA } from '@nuvem/comum/arquivos'

/** Em bytes. Um vídeo deste tamanho já não sobe. */
export const TAMANHO_MAXIMO_DO_VIDEO = 15 * UM_MEGA
