/*
 * Runs one search on demand for a single connection, after checking that the caller reaches its
 * accounts, and returns the summary that sincronizar builds for the screen.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import { lancaDespesas } from '../../direitos'
import { conexaoAoAlcance, exigirAgregador } from './conexoes'
import { sincronizar } from './sincronizar'

export default funcao({
  entrada: z.object({ conexaoId: umId }),
  quem: lancaDespesas,
  async executar({ conexaoId }, contexto) {
    const { orgId } = contexto.ator
    const { conexao } = await conexaoAoAlcance(contexto, conexaoId)
    return sincronizar(contexto.banco, orgId, exigirAgregador(orgId), conexao)
  },
})
