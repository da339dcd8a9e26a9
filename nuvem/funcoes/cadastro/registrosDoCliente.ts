/*
 * Returns the summary that registrosLigados builds for one clienteId, deleting nothing itself.
 */
import { z } from 'zod'
import { atorPode } from '../../../src/shell/permissoes/ator'
import { leColecaoInteira } from '../../../src/shell/permissoes/dados'
import { funcao } from '../../servidor/funcoes/funcao'
import { registrosLigados } from './apoio/registrosLigados'

/** O que ficaria sem cliente se este fosse excluído. */
export default funcao({
  entrada: z.object({ clienteId: z.string().min(1).max(200) }),
  // Both must hold: the right to delete is not enough for someone who cannot read the whole
  // clientes collection.
  quem: ator => leColecaoInteira('clientes', ator) && atorPode(ator, 'excluir'),
  executar: async ({ clienteId }, contexto) => ({ resumo: await registrosLigados(contexto, 'clienteId', clienteId) }),
})
