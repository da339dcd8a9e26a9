import { UM_MEGA } from '@nuvem/comum/arquivos'

/** Em bytes. Uma foto deste tamanho já não sobe: a tela a recusa antes de a guardar. */
export const tamanhoMaximoDaFoto = 3 * UM_MEGA

/** Em bytes. Um vídeo deste tamanho já não sobe. */
export const TAMANHO_MAXIMO_DO_VIDEO = 15 * UM_MEGA
