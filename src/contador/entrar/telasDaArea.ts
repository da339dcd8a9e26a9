import type { Tela } from '@/shell/inicio/salas'
import type { ChaveDaTela } from '../catalogo'

/** Quem desenha cada tela do catálogo. */
export const telasDaArea: Partial<Record<ChaveDaTela, Tela>> = {}
