/*
 * Puts transport benefit records into one stored shape, prices a leg of a route, and words where
 * the daily value came from. Normalising rebuilds each record field by field, so missing values
 * get a fixed default and fields not named here are not carried over. registrosDe guards the lists
 * on the way in, so a missing list or a stray null entry does not break the mapping. The functions
 * return new objects and leave the given record as it was.
 */
import type { CartaoDeVt, MudancaDoVale, PropostaDeRota, TrechoDeVt, ValeTransporteDaFicha } from '@/cadastro/tipos'
import { agoraEmISO } from '@/data/calendario/fuso'
import { inteiroPositivo } from '@/data/texto/numeros'
import type { TarifaVt } from '../tipos'

export type OrigemDoVt = 'rota' | 'perfil' | 'nenhum'

/** O que numa lista guardada é mesmo um registro. */
export const registrosDe = <T extends object>(lista: readonly T[] | null | undefined): T[] =>
  Array.isArray(lista) ? lista.filter(item => item && typeof item === 'object') : []

/** Mudar a tabela muda todas as rotas que a usam; o valor no trecho é só uma cópia do dia em que foi escolhido. */
export function valorDoTrecho(
  { tarifaId, tarifaCentavos }: Pick<TrechoDeVt, 'tarifaId' | 'tarifaCentavos'>,
  tabela: readonly TarifaVt[],
): number {
  // The table wins over the copy kept in the leg: with 470 in the table and 430 in the leg, 470 is
  // used. The copy serves only when the leg has no tarifaId or the table lacks that fare; a fare
  // found at 0 does not fall back to it.
  const daTabela = tarifaId ? tabela.find(tarifa => tarifa?.id === tarifaId) : undefined
  return inteiroPositivo(daTabela ? daTabela.valorCentavos : tarifaCentavos)
}

const MAXIMO_DO_HISTORICO = 20

/**
 * The cartao key is written only when there is a card, so a leg without one has no such key
 * instead of a null.
 */
const normalizarTrecho = (trecho: TrechoDeVt): TrechoDeVt => ({
  id: trecho.id,
  descricao: trecho.descricao ?? '',
  modo: trecho.modo || 'onibus',
  tarifaId: trecho.tarifaId || null,
  tarifaCentavos: inteiroPositivo(trecho.tarifaCentavos),
  viagensDia: inteiroPositivo(trecho.viagensDia),
  ...(trecho.cartao && { cartao: trecho.cartao }),
})

/**
 * Typed as unknown so that has accepts whatever value a stored card holds; anything outside the
 * set is kept as 'outra'.
 */
const OPERADORAS = new Set<unknown>(['riocard', 'jae'])

/**
 * The number keeps only letters and digits, so "12.34-5 A" becomes "12345A" and the same card
 * typed in two ways is stored alike. A declared income of 0 is stored as null, the same as none
 * declared.
 */
const normalizarCartao = (cartao: CartaoDeVt): CartaoDeVt => ({
  id: cartao.id,
  operadora: OPERADORAS.has(cartao.operadora) ? cartao.operadora : 'outra',
  operadoraNome: cartao.operadoraNome ?? '',
  numero: String(cartao.numero ?? '').replace(/[^\p{L}\p{N}]/gu, ''),
  inativo: cartao.inativo === true,
  bui: cartao.bui === true,
  rendaDeclaradaCentavos: inteiroPositivo(cartao.rendaDeclaradaCentavos) || null,
})

/**
 * Used for proposed routes and routes by post. Setting cartao to null first makes normalizarTrecho
 * leave the key out; the legs of the main route keep their card.
 */
const semCartao = (trechos: TrechoDeVt[] | undefined): TrechoDeVt[] =>
  registrosDe(trechos).map(trecho => normalizarTrecho({ ...trecho, cartao: null }))

const normalizarMudanca = ({ em, porNome, valorDiaCentavos, resumo }: MudancaDoVale): MudancaDoVale => ({
  em: em ?? '',
  porNome: porNome ?? '',
  valorDiaCentavos: inteiroPositivo(valorDiaCentavos),
  resumo: resumo ?? '',
})

/**
 * A proposal without a time takes the present one, and later passes keep it because em is then
 * filled.
 */
const normalizarProposta = (proposta: PropostaDeRota): PropostaDeRota => ({
  trechos: semCartao(proposta.trechos),
  resumo: proposta.resumo ?? '',
  duracaoMin: proposta.duracaoMin ?? null,
  origem: proposta.origem ?? '',
  destino: proposta.destino ?? '',
  motivo: proposta.motivo || 'manual',
  em: proposta.em ?? agoraEmISO(),
})

/** A forma em que todo o vale se guarda, venha de que tela vier. */
export function normalizarValeTransporte(vale: ValeTransporteDaFicha): ValeTransporteDaFicha
export function normalizarValeTransporte(vale: ValeTransporteDaFicha | null | undefined): ValeTransporteDaFicha | null
export function normalizarValeTransporte(vale: ValeTransporteDaFicha | null | undefined): ValeTransporteDaFicha | null {
  if (!vale) return null
  // Routes without a postoId are dropped. If none remain, the spread below adds nothing and
  // rotasPorPosto is absent from the result, not an empty list.
  const rotasPorPosto = registrosDe(vale.rotasPorPosto)
    .filter(({ postoId }) => postoId)
    .map(({ postoId, trechos, resumo, em }) => ({
      postoId,
      trechos: semCartao(trechos),
      resumo: resumo ?? null,
      em: em ?? null,
    }))
  return {
    trechos: registrosDe(vale.trechos).map(normalizarTrecho),
    diasMesOverride: vale.diasMesOverride ?? null,
    rotaResumo: vale.rotaResumo ?? null,
    rotaOrigem: vale.rotaOrigem ?? null,
    rotaDestino: vale.rotaDestino ?? null,
    rotaDuracaoMin: vale.rotaDuracaoMin ?? null,
    rotaCalculadaEm: vale.rotaCalculadaEm ?? null,
    rotaDesatualizada: vale.rotaDesatualizada === true,
    rotaProposta: vale.rotaProposta ? normalizarProposta(vale.rotaProposta) : null,
    historico: registrosDe(vale.historico).slice(0, MAXIMO_DO_HISTORICO).map(normalizarMudanca),
    cartoes: registrosDe(vale.cartoes).map(normalizarCartao),
    ...(rotasPorPosto.length && { rotasPorPosto }),
  }
}

/**
 * The newest change goes first, which is what lets slice cut from the old end: with 20 entries
 * already there, adding one drops the last. Normalising cuts the same way, so it relies on this
 * order.
 */
export const registrarMudancaDoVale = (vale: ValeTransporteDaFicha, mudanca: MudancaDoVale): ValeTransporteDaFicha => ({
  ...vale,
  historico: [mudanca, ...(vale.historico ?? [])].slice(0, MAXIMO_DO_HISTORICO),
})

/** De onde saiu o valor do dia, como se mostra ao lado dele. */
export function origemDoValorDoVt(
  vale: ValeTransporteDaFicha | null | undefined,
  origem: OrigemDoVt = 'rota',
): { deRota: boolean; texto: string } {
  // Only the number of valid legs matters here, not their prices. With legs and origem 'rota' the
  // saved summary is shown, or "3 trecho(s)" if there is none; with any other origem, the legs are
  // there but did not give the value.
  const trechos = registrosDe(vale?.trechos).length
  if (!trechos)
    return { deRota: false, texto: origem === 'nenhum' ? 'sem rota e sem valor no perfil' : 'perfil de benefício' }
  if (origem === 'rota') return { deRota: true, texto: vale?.rotaResumo?.trim() || `${trechos} trecho(s)` }
  return {
    deRota: false,
    texto: origem === 'perfil' ? 'perfil de benefício (a rota está sem tarifa)' : 'rota sem tarifa',
  }
}
