import type { LinhaGuardada } from '@nuvem/comum/linhas'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Mes } from '@/data/calendario/dias'
import { origemDaComplementar } from '../../calculo/outrosPagamentos'
import type { LancamentoDaPrevia } from '../../lancamentos/tipos'
import { COMPLEMENTAR_COM_LINHAS } from '../folhaComplementar'
import type { CabecalhoDaComplementar } from '../tipos'
import { deixarRecado, recadoEmQuemSomou } from './deixarRecado'

/**
 * A diferença volta a dever-se, e outro acerto do mesmo mês, que continue valendo, calaria o recado que já havia. A cancelada que o
 * acerto da saída afinal pagou também o deixa: entretanto pode ter-se pago numa complementar.
 */
export default gatilho<Partial<LancamentoDaPrevia & CabecalhoDaComplementar>>({
  colecao: ['lancamentos_previa', COMPLEMENTAR_COM_LINHAS.colecao],
  quando: ({ antes, depois }) =>
    antes?.origem === 'diferenca'
      ? !!depois && antes.situacao !== depois.situacao
      : !!antes && !antes.canceladaEm && !!depois?.canceladaEm,
  async executar({ ambiente, id, antes, em }, { banco }) {
    const { competencia, referencia, funcionarioId } = antes!
    const recado = (mes: Mes, quem: string) =>
      deixarRecado(banco, ambiente, { competencia: mes, funcionarioId: quem, ultimaMudancaEm: em.toISOString() })
    if (referencia && funcionarioId) return recado(referencia, funcionarioId)
    const linhas = await banco.buscar<LinhaGuardada & { funcionarioId: string }>(
      `orgs/${ambiente}/${COMPLEMENTAR_COM_LINHAS.linhas}`,
      { filtros: [['registroId', '==', id]] },
    )
    const { numero, pagamentoEm } = antes as CabecalhoDaComplementar
    const origem = origemDaComplementar({ numero, pagamentoEm, competencia: competencia! })
    for (const { funcionarioId } of linhas) {
      await recado(competencia!, funcionarioId)
      await recadoEmQuemSomou(banco, ambiente, { funcionarioId, mesDoPagamento: pagamentoEm.slice(0, 7), origem, em })
    }
  },
})
