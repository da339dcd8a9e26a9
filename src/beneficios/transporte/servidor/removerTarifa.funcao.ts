/*
 * Removes a fare from the environment's table, unless somebody's route uses it. The users are
 * counted first, across the whole environment; a transaction then reads the table, refuses or
 * rewrites it, and records the change.
 */
import { recusarSe } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { umId } from '@/data/servidor/umId'
import { atorPode } from '@/sessao/permissoes/ator'
import { recusaDeRemoverTarifa } from '../usoDaTarifa'
import { registrosDe } from '../valeTransporte'
import { contarQuemUsa } from './contarQuemUsa'

/** Sem a tarifa, cada trecho voltaria ao preço do dia em que foi escolhido. */
export default funcao({
  entrada: z.object({ tarifaId: umId }),
  quem: ator => atorPode(ator, 'dpParametros'),
  async executar({ tarifaId }, { banco, ator }) {
    const pessoas = await contarQuemUsa(banco, ator.orgId, tarifaId)
    const caminho = `orgs/${ator.orgId}/config/dp` as const
    return banco.transacao(async t => {
      const antes = registrosDe((await t.ler<ParametrosDoDp>(caminho))?.tarifasVT)
      const tarifa = antes.find(({ id }) => id === tarifaId)
      // A fare that is already gone is not an error, so repeating the request does no harm.
      if (!tarifa) return { removida: false }
      recusarSe(pessoas > 0 && recusaDeRemoverTarifa(tarifa.nome, pessoas))
      const tarifasVT = antes.filter(({ id }) => id !== tarifaId)
      // The list is written whole, without the removed fare; the merge leaves the other settings
      // in the document alone.
      t.mesclar(caminho, { tarifasVT })
      // Recorded through the same transaction, so the change and its trail entry stand or fall
      // together.
      anotarNaTrilha(t, ator, {
        acao: 'alteracao',
        colecao: 'config',
        docId: 'dp',
        antes: { tarifasVT: antes },
        depois: { tarifasVT },
      })
      return { removida: true }
    })
  },
})
