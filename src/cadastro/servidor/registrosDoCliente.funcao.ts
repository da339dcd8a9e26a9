/*
 * Tells how many records in each collection carry this client's id in `clienteId`, once the limits
 * for that client have been checked.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import { atorPode } from '@/sessao/permissoes/ator'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { conferirLimites } from '@/sessao/servidor/limites'
import { registrosLigados } from './registrosLigados'

/** O que ficaria sem cliente se este fosse excluído. */
export default funcao({
  entrada: z.object({ clienteId: umId }),
  quem: ator => leColecaoInteira('clientes', ator) && atorPode(ator, 'excluir'),
  async executar({ clienteId }, contexto) {
    await conferirLimites(contexto, { cliente: clienteId })
    // An empty `resumo` means that none of the collections searched had a record for the client.
    return { resumo: await registrosLigados(contexto, 'clienteId', clienteId) }
  },
})
