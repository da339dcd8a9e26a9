import type {
  CartaoDeTransporte,
  MudancaDoVale,
  PropostaDeRota,
  TrechoDoTransporte,
  ValeTransporteDaFicha,
} from '@/cadastro/tipos'
import { centavosInteiros } from '@/folha/tabelas/tabelaDoMes'
import type { TarifaVt } from '../tipos'

/** Mudar a tabela muda todas as rotas que a usam; o valor no trecho é só uma cópia do dia em que foi escolhido. */
export function valorDoTrecho(
  { tarifaId, tarifaCentavos }: Pick<TrechoDoTransporte, 'tarifaId' | 'tarifaCentavos'>,
  tabela: readonly TarifaVt[],
): number {
  const daTabela = tarifaId ? tabela.find(({ id }) => id === tarifaId) : undefined
  return centavosInteiros(daTabela ? daTabela.valorCentavos : tarifaCentavos)
}

const MAXIMO_DO_HISTORICO = 20

const normalizarTrecho = (trecho: TrechoDoTransporte): TrechoDoTransporte => ({
  id: trecho.id,
  descricao: trecho.descricao ?? '',
  modo: trecho.modo || 'onibus',
  tarifaId: trecho.tarifaId || null,
  tarifaCentavos: centavosInteiros(trecho.tarifaCentavos),
  viagensDia: centavosInteiros(trecho.viagensDia),
  ...(trecho.cartao && { cartao: trecho.cartao }),
})

const OPERADORAS = new Set<unknown>(['riocard', 'jae'])

const normalizarCartao = (cartao: CartaoDeTransporte): CartaoDeTransporte => ({
  id: cartao.id,
  operadora: OPERADORAS.has(cartao.operadora) ? cartao.operadora : 'outra',
  operadoraNome: cartao.operadoraNome ?? '',
  numero: (cartao.numero ?? '').replace(/[^\p{L}\p{N}]/gu, ''),
  inativo: cartao.inativo === true,
  bui: cartao.bui === true,
  rendaDeclaradaCentavos: cartao.rendaDeclaradaCentavos || null,
})

const normalizarProposta = (proposta: PropostaDeRota): PropostaDeRota => ({
  trechos: (proposta.trechos ?? []).map(({ cartao: _, ...trecho }) => normalizarTrecho(trecho)),
  resumo: proposta.resumo ?? '',
  duracaoMin: proposta.duracaoMin ?? null,
  origem: proposta.origem ?? '',
  destino: proposta.destino ?? '',
  motivo: proposta.motivo || 'manual',
  em: proposta.em,
})

/** A forma em que todo o vale se guarda, venha de que tela vier. */
export function normalizarValeTransporte(vale: ValeTransporteDaFicha): ValeTransporteDaFicha {
  const { rotasPorPosto = [] } = vale
  return {
    trechos: (vale.trechos ?? []).map(normalizarTrecho),
    diasMesOverride: vale.diasMesOverride ?? null,
    rotaResumo: vale.rotaResumo ?? null,
    rotaOrigem: vale.rotaOrigem ?? null,
    rotaDestino: vale.rotaDestino ?? null,
    rotaDuracaoMin: vale.rotaDuracaoMin ?? null,
    rotaCalculadaEm: vale.rotaCalculadaEm ?? null,
    rotaDesatualizada: vale.rotaDesatualizada === true,
    rotaProposta: vale.rotaProposta ? normalizarProposta(vale.rotaProposta) : null,
    historico: (vale.historico ?? []).slice(0, MAXIMO_DO_HISTORICO),
    cartoes: (vale.cartoes ?? []).map(normalizarCartao),
    ...(rotasPorPosto.length && { rotasPorPosto: rotasPorPosto.filter(({ postoId }) => postoId) }),
  }
}

export const registrarMudancaDoVale = (vale: ValeTransporteDaFicha, mudanca: MudancaDoVale): ValeTransporteDaFicha => ({
  ...vale,
  historico: [mudanca, ...(vale.historico ?? [])].slice(0, MAXIMO_DO_HISTORICO),
})
