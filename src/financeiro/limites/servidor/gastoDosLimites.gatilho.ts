import { iguais } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { pagamentos } from '../../aprovar/servidor/fontesComAlcada'
import { reverOsQueEsperam } from '../../aprovar/servidor/manterCaixa'
import { pedeAprovacao } from '../tipos'
import { lerLimites } from './lerAvisosDosLimites'

/** Os campos que mudam quanto um alvo gastou, ou o teto dele; o passado, porque cada mês é do cliente que o posto tinha. */
const DO_GASTO: Readonly<Record<string, readonly string[]>> = {
  despesas: [
    'valorCentavos',
    'dataCompetencia',
    'categoriaId',
    'postoId',
    'centroCustoId',
    'rateio',
    'beneficioPedido',
    'usoDaProvisao',
  ],
  compras: ['estado', 'recebimentos'],
  faturas: ['status', 'valorCentavos', 'competencia', 'clienteId'],
  contratos: ['valorMensalCentavos', 'vigenciaInicio', 'vigenciaFim', 'clienteId', 'anteriores'],
  postos: ['clienteId', 'anteriores'],
}

/** Entre a hora de uma gravação e o instante em que ela aparece a quem lê. */
const FOLGA_MS = 2_000

// Uma folha grava milhares de contas de uma vez: a revisão que começou depois delas vale por todas.
const revisoes = new WeakMap<Banco, Map<string, number>>()

export default gatilho<Record<string, unknown>>({
  colecao: Object.keys(DO_GASTO),
  quando: ({ colecao, antes, depois }) =>
    (antes?.status === 'Cancelada') !== (depois?.status === 'Cancelada') ||
    DO_GASTO[colecao]!.some(campo => !iguais(antes?.[campo] ?? null, depois?.[campo] ?? null)),
  async executar({ ambiente, em }, { banco }) {
    const ultimas = revisoes.get(banco) ?? new Map<string, number>()
    if (+em + FOLGA_MS < (ultimas.get(ambiente) ?? 0)) return
    const inicio = Date.now()
    if ((await lerLimites(banco, ambiente)).some(pedeAprovacao)) await reverOsQueEsperam(banco, ambiente, pagamentos)
    revisoes.set(banco, ultimas.set(ambiente, inicio))
  },
})
