/*
 * Adds the person's letters, imported on demand, to the documents part.
 */
import type { PartesNaFicha } from '@/cadastro/ficha/tipos'
import { tela } from '@/shell/inicio/salas'

export const naFicha: PartesNaFicha = {
  documentos: [tela(() => import('./cartas/CartasDaPessoa'), 'CartasDaPessoa')],
}
