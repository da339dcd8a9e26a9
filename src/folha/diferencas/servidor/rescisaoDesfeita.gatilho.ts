import type { LinhaGuardada } from '@nuvem/comum/linhas'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { mesDoPagamentoDaRescisao } from '@/afastamentos/rescisao/prazos'
import { COLECAO_RESCISOES, type Rescisao } from '@/afastamentos/rescisao/rescisaoConfirmada'
import { type Mes, mesAnterior } from '@/data/calendario/dias'
import { origemDaRescisao } from '../../calculo/outrosPagamentos'
import { FOLHA_COM_LINHAS, type LinhaDaFolhaFechada } from '../../folhaFechada'
import { deixarRecado } from './deixarRecado'

const mesDoPagamento = ({ dtDeslig, origem }: Rescisao): Mes =>
  mesDoPagamentoDaRescisao(dtDeslig, origem.calculo.pagamentoEm)

/** A folha paga no mesmo mês que o acerto reteve imposto por ele: desfeito, o DP fica sabendo que há o que devolver. */
export default gatilho<Rescisao>({
  colecao: COLECAO_RESCISOES,
  quando: ({ antes, depois }) => antes?.situacao === 'confirmada' && depois?.situacao !== 'confirmada',
  async executar({ ambiente, antes, em }, { banco }) {
    const { funcionarioId } = antes!
    const doPagamento = mesDoPagamento(antes!)
    const dela = await banco.buscar<Rescisao>(`orgs/${ambiente}/${COLECAO_RESCISOES}`, {
      filtros: [['funcionarioId', '==', funcionarioId]],
    })
    // O termo refeito já abate o que a folha reteve.
    if (dela.some(outra => outra.situacao === 'confirmada' && mesDoPagamento(outra) === doPagamento)) return
    const linhas = await banco.buscar<LinhaGuardada<LinhaDaFolhaFechada> & { competencia: Mes }>(
      `orgs/${ambiente}/${FOLHA_COM_LINHAS.linhas}`,
      {
        filtros: [
          ['funcionarioId', '==', funcionarioId],
          ['competencia', 'in', [mesAnterior(doPagamento), doPagamento]],
        ],
      },
    )
    for (const { competencia, linha } of linhas)
      if (linha.r.outrosPagamentos?.some(pagamento => pagamento.origem === origemDaRescisao(antes!)))
        await deixarRecado(banco, ambiente, { competencia, funcionarioId, ultimaMudancaEm: em.toISOString() })
  },
})
