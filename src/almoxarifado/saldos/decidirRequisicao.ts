/*
 * Checks a decision on a material request: who may take it, whether a refusal is explained and
 * which quantities are let out. Checks return a sentence for the user, or null when nothing stands
 * in the way. The approval check reads the `aprovada` that comAsAprovadas fills in, and counts a
 * missing one as zero.
 */
import type { LinhaDaRequisicao, RequisicaoDoAlmoxarifado } from '../tiposDoMaterial'
import { emMilesimos } from './quantidades'
import { chaveDaLinha } from './saldo'

const MENOR_MOTIVO = 5
/** Quem pediu 2 caixas pode receber 20 unidades; mais do que isso é engano. */
export const MAIOR_APROVACAO = 10

interface QuemDecide {
  uid: string
  admin: boolean
}

/** Nulo para quem pode aprovar ou recusar. */
export function motivoParaNaoDecidir(
  { estado, numero, solicitante }: Pick<RequisicaoDoAlmoxarifado, 'estado' | 'numero' | 'solicitante'>,
  { uid, admin }: QuemDecide,
): string | null {
  // The state comes first, so not even an administrator decides twice.
  if (estado !== 'aguardando') return `A requisição ${numero} já foi decidida.`
  return solicitante?.uid === uid && !admin ? 'Quem pede não aprova o próprio pedido. Peça a outra pessoa.' : null
}

/**
 * Spaces do not count towards the minimum: "a b c" has three characters and is refused.
 */
export const problemaDaRecusa = (observacao: string | null): string | null =>
  (observacao ?? '').replace(/\s/g, '').length < MENOR_MOTIVO
    ? `Diga o motivo da recusa (pelo menos ${MENOR_MOTIVO} letras).`
    : null

type Aprovada = Pick<LinhaDaRequisicao, 'itemId' | 'tamanho' | 'quantidade'>

/** As linhas com o que se deixou sair; sem quantidade dita, sai o que se pediu. */
export const comAsAprovadas = (
  linhas: readonly LinhaDaRequisicao[],
  aprovadas: readonly Aprovada[] = [],
): LinhaDaRequisicao[] => {
  const ditas = new Map(aprovadas.map(linha => [chaveDaLinha(linha), emMilesimos(linha.quantidade)]))
  // `??` keeps an explicit zero, which denies that line; only an unmentioned line falls back to
  // the requested quantity.
  return linhas.map(linha => ({ ...linha, aprovada: ditas.get(chaveDaLinha(linha)) ?? linha.quantidade, atendida: 0 }))
}

export function problemaDaAprovacao(linhas: readonly LinhaDaRequisicao[]): string | null {
  // For 3 requested, 30 passes and 31 does not.
  const demais = linhas.find(({ aprovada = 0, quantidade }) => aprovada < 0 || aprovada > quantidade * MAIOR_APROVACAO)
  if (demais) return `${demais.nome}: a quantidade aprovada não combina com a pedida.`
  return linhas.some(({ aprovada }) => aprovada) ? null : 'Aprove ao menos um item, ou recuse a requisição.'
}
