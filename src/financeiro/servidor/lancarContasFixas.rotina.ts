import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { mesesEntre, somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { DESPESAS_POR_CHAMADA, type EscritaDeDespesa } from '@/data/lancamentos/despesa'
import { despesaDaContaFixa, idDaContaFixaNoMes, mesesDaContaFixa } from '../recorrentes/mesesDaContaFixa'
import type { ContaFixa } from '../recorrentes/tipos'
import { gravarDespesas } from './gravarDespesas'

/**
 * Todo dia, e não só no primeiro: um modelo criado ou religado no meio do mês também lança o dele. No dia 1º lança-se ainda o
 * mês que acabou, pelos modelos da véspera; e, na volta de um servidor parado, o que tiver passado entretanto.
 */
export default rotinaPorAmbiente({
  quando: '30 5 * * *',
  async executar({ ambiente, marcada, ultimaFeita }, { banco }) {
    const hoje = diaNoFuso(marcada.toISOString())
    const vespera = somarDias(hoje, -1)
    const feita = diaNoFuso((await ultimaFeita()) ?? marcada)
    const meses = mesesEntre([feita, vespera].sort()[0]!.slice(0, 7), hoje.slice(0, 7))
    const contas = await banco.buscar<ContaFixa>(`orgs/${ambiente}/contas_fixas`)
    const dp = await banco.ler<ParametrosDoDp>(`orgs/${ambiente}/config/dp`)
    const operacoes = contas.flatMap(conta =>
      mesesDaContaFixa(conta, meses[0]!, meses.at(-1)!).map(
        (mes): EscritaDeDespesa => ({
          op: 'criar',
          id: idDaContaFixaNoMes(conta.id, mes),
          campos: despesaDaContaFixa(conta, mes, dp ?? {}, 'rotina'),
          criadoPorUid: conta.criadoPorUid,
        }),
      ),
    )
    // O mês que já está lançado é recusado pelo id, e fica como está.
    for (let i = 0; i < operacoes.length; i += DESPESAS_POR_CHAMADA)
      await banco.transacao(t => gravarDespesas(t, { orgId: ambiente }, operacoes.slice(i, i + DESPESAS_POR_CHAMADA)))
  },
})
