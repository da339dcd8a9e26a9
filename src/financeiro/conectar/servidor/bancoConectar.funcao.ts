/*
 * Asks the aggregator for the password that opens the bank's window, for a new authorization or to
 * renew an existing one. An environment without an aggregator gets configurado: false instead of
 * an error, so the screen can explain it.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import { lancaDespesas } from '../../direitos'
import { agregadorDo, conexaoAoAlcance } from './conexoes'

export default funcao({
  entrada: z.object({ conexaoId: umId.optional() }),
  quem: lancaDespesas,
  async executar({ conexaoId }, contexto) {
    const { orgId } = contexto.ator
    const agregador = agregadorDo(orgId)
    if (!agregador) return { configurado: false as const }
    // Renewal goes through the reach check first; without conexaoId there is no itemId and a new
    // authorization begins.
    const itemId = conexaoId && (await conexaoAoAlcance(contexto, conexaoId)).conexao.itemId
    const accessToken = await agregador.abrirJanela(orgId, itemId)
    return { configurado: true as const, accessToken, ambiente: agregador.ambiente, ensaio: agregador.ensaio }
  },
})
