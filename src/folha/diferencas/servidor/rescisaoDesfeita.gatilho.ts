/*
 * When a confirmed rescisão is deleted or loses that status, leaves a recado through
 * recadoEmQuemSomou for the month it was paid in, unless the same person has another confirmed one
 * paid in that month.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Mes } from '@/data/calendario/dias'
import { origemDaRescisao } from '../../calculo/outrosPagamentos'
import { mesDoPagamentoDaRescisao } from '../../rescisao/prazos'
import { COLECAO_RESCISOES, type Rescisao } from '../../rescisao/rescisaoConfirmada'
import { recadoEmQuemSomou } from './deixarRecado'

const mesDoPagamento = ({ dtDeslig, origem }: Rescisao): Mes =>
  mesDoPagamentoDaRescisao(dtDeslig, origem.calculo.pagamentoEm)

export default gatilho<Rescisao>({
  colecao: COLECAO_RESCISOES,
  quando: ({ antes, depois }) => antes?.situacao === 'confirmada' && depois?.situacao !== 'confirmada',
  async executar({ ambiente, antes, em }, { banco }) {
    // `quando` only lets through changes whose `antes` was confirmada, so it cannot be null here,
    // while `depois` can.
    const { funcionarioId } = antes!
    const doPagamento = mesDoPagamento(antes!)
    const dela = await banco.buscar<Rescisao>(`orgs/${ambiente}/${COLECAO_RESCISOES}`, {
      filtros: [['funcionarioId', '==', funcionarioId]],
    })
    // O termo refeito já abate o que a folha reteve.
    if (dela.some(outra => outra.situacao === 'confirmada' && mesDoPagamento(outra) === doPagamento)) return
    const origem = origemDaRescisao(antes!)
    await recadoEmQuemSomou(banco, ambiente, { funcionarioId, mesDoPagamento: doPagamento, origem, em })
  },
})
