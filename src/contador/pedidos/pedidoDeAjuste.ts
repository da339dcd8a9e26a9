/*
 * Holds the rules for opening a request and for answering one, as functions that change no outside
 * state. chavesDoAlcance says which keys can be requested, rotuloDoQueSePede looks a key up in
 * those lists, and validarPedidoDeAjuste takes such a lookup to accept or refuse a request. For
 * replies, recusaDaResposta tells whether the act is allowed, and situacaoDepoisDaResposta gives
 * the next situation without checking that again.
 */
import { ehMapa } from '@nuvem/comum/valores'
import { definicoesDasChaves } from '@/data/base/embutida/catalogo'
import { inventarioDaCentral, NOMES_DOS_ALCANCES, type NomeDoAlcance } from '@/data/contador/mapeamentos'
import { compararTexto } from '@/data/texto/basico'
import { chavesPorNome } from '../trava/chavesDaCentral'
import { MINIMO_DO_MOTIVO } from '../valores/lote'
import {
  type AtoDoContador,
  type SituacaoDaSolicitacaoDeAjuste,
  type SolicitacaoDeAjuste,
  vezDaSolicitacao,
} from './solicitacao'

export const MAXIMO_DO_VALOR = 200
export const MAXIMO_DO_TEXTO = 1_000
export const MINIMO_DA_RESPOSTA = 10

/**
 * Letters, digits, underscore and hyphen, up to 150; a slash fails, and so does a name wrapped in
 * double underscores.
 */
const FORMA_DA_EMPRESA = /^(?!__.*__$)[\w-]{1,150}$/
/**
 * The lookahead caps the whole key at 120 characters, and at least one dot is needed:
 * 'retencao.sofre.iss' passes, 'retencao' doesn't.
 */
const FORMA_DA_CHAVE = /^(?=.{1,120}$)[a-z0-9_]+(\.[\w-]+)+$/
/**
 * Punctuation is optional, so 111.222.333-44 and 11122233344 both match; the word boundaries keep
 * 14 digits in a row from matching.
 */
const CPF = /\b\d{3}\.?\d{3}\.?\d{3}-?\d{2}\b/

export const cpfNoTexto = (...textos: string[]): string | null =>
  textos.some(texto => CPF.test(texto))
    ? 'Tire o CPF do texto: o pedido vai para o escritório de contabilidade e não precisa de dado de pessoa.'
    : null

export function chavesDoAlcance(alcance: NomeDoAlcance): { chave: string; rotulo: string }[] {
  const diretas = inventarioDaCentral.flatMap(({ alcance: dela, derivacao }) =>
    dela === alcance && derivacao.tipo === 'direta' ? derivacao.chave : [],
  )
  // A key without a label in either catalogue is dropped, so it can be neither offered here nor
  // found by rotuloDoQueSePede.
  return [...new Set(diretas)]
    .map(chave => ({ chave, rotulo: chavesPorNome[chave]?.rotulo ?? definicoesDasChaves[chave]?.rotulo ?? '' }))
    .filter(({ rotulo }) => rotulo)
    .sort((a, b) => compararTexto(a.rotulo, b.rotulo))
}

export const rotuloDoQueSePede = (chave: string): string | null =>
  NOMES_DOS_ALCANCES.flatMap(chavesDoAlcance).find(uma => uma.chave === chave)?.rotulo ?? null

type PedidoDeAjuste = Pick<SolicitacaoDeAjuste, 'empresaId' | 'chave' | 'tela' | 'valorSugerido' | 'motivo'>

export function validarPedidoDeAjuste(
  entrada: unknown,
  rotuloDaChave: (chave: string) => string | null,
): { ok: false; erro: string } | { ok: true; pedido: PedidoDeAjuste; rotulo: string } {
  const campos = ehMapa(entrada) ? entrada : {}
  // Anything that isn't a string counts as blank, and the lengths below are measured after
  // trimming.
  const texto = (nome: string) => (typeof campos[nome] === 'string' ? campos[nome].trim() : '')
  const empresaId = texto('empresaId')
  const chave = texto('chave')
  const tela = texto('tela')
  const valorSugerido = texto('valorSugerido')
  const motivo = texto('motivo')
  const rotulo = (FORMA_DA_CHAVE.test(chave) && rotuloDaChave(chave)) || ''
  // The order sets which message is shown, as find stops at the first: a blank form reports the
  // company, and a CPF is reported only once the rest passes.
  const erro = [
    !FORMA_DA_EMPRESA.test(empresaId) && 'Escolha a empresa (CNPJ) a que o pedido se refere.',
    !rotulo && 'Esta informação não é cuidada pela Central — o pedido não teria para onde ir.',
    tela.length > 80 && 'O nome da tela está comprido demais.',
    !valorSugerido && 'Diga qual valor você acha que deveria ser (ou "não sei — conferir").',
    valorSugerido.length > MAXIMO_DO_VALOR && `O valor sugerido passa de ${MAXIMO_DO_VALOR} letras — resuma.`,
    motivo.length < MINIMO_DO_MOTIVO &&
      `Explique o motivo (pelo menos ${MINIMO_DO_MOTIVO} letras) — é ele que o contador vai ler.`,
    motivo.length > MAXIMO_DO_TEXTO && `O motivo passa de ${MAXIMO_DO_TEXTO} letras — resuma.`,
    cpfNoTexto(motivo, valorSugerido),
  ].find(Boolean)
  return erro ? { ok: false, erro } : { ok: true, pedido: { empresaId, chave, tela, valorSugerido, motivo }, rotulo }
}

/** Sem `acao`, é a resposta de quem pediu. */
export function recusaDaResposta(
  { situacao }: SolicitacaoDeAjuste,
  acao: AtoDoContador | undefined,
  texto: string,
): string | null {
  // A null result means the reply may go ahead. On the requester's turn, 'perguntar' is turned
  // down with “Agora é a vez de quem pediu.”, while 'recusar' passes the turn test.
  const vez = vezDaSolicitacao(situacao)
  if (!vez) return 'Este pedido já foi encerrado.'
  // Recusa-se a qualquer momento: quem pediu pode ter saído, e o pedido esperaria por ele para sempre.
  if (acao !== 'recusar' && vez !== (acao ? 'contador' : 'quem_pediu'))
    return `Agora é a vez ${acao ? 'de quem pediu' : 'do contador'}.`
  if (acao === 'aceitar' && situacao !== 'aberta') return 'Este pedido já foi aceito.'
  if (!acao && !texto) return 'Escreva a resposta.'
  if (acao && acao !== 'aceitar' && texto.length < MINIMO_DA_RESPOSTA)
    return `Pelo menos ${MINIMO_DA_RESPOSTA} letras para perguntar ou recusar.`
  return texto.length > MAXIMO_DO_TEXTO ? `A resposta passa de ${MAXIMO_DO_TEXTO} letras — resuma.` : cpfNoTexto(texto)
}

const DEPOIS_DO_ATO = { aceitar: 'em_analise', perguntar: 'aguardando_quem_pediu', recusar: 'recusada' } as const

/**
 * A requester's answer leads back to 'em_analise' if a draft exists, else to 'aberta', where
 * accepting is possible again.
 */
export const situacaoDepoisDaResposta = (
  { loteId }: SolicitacaoDeAjuste,
  acao: AtoDoContador | undefined,
): SituacaoDaSolicitacaoDeAjuste => (acao ? DEPOIS_DO_ATO[acao] : loteId ? 'em_analise' : 'aberta')
