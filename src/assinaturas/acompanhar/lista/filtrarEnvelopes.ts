/*
 * Decides which documents the list shows and in what order. `filtrarEnvelopes` works out the date
 * limits and the words once, then puts each document through the conditions, with the text search
 * last. That search reads texts cached per document, which `prepararBusca` can fill in slices
 * beforehand. The order and the rule for reminders are exported for use outside the filter too.
 */
import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { limitesDoPeriodo } from '@/data/calendario/fuso'
import { normalizarTexto } from '@/data/texto/basico'
import { emFatias } from '@/data/trabalho/emFatias'
import { faltaResponder, situacaoAtual } from '../../envelope/situacao'
import { normalizarPasta, pastaDentroDe, SEM_PASTA } from '../../organizar/pastas'
import type { Envelope, ModoDoEnvelope, SituacaoDoEnvelope } from '../../tipos'

export interface FiltroDosEnvelopes {
  aba: string
  situacao: SituacaoDoEnvelope | 'todas'
  /** Vazia, todas; `SEM_PASTA`, os que não têm nenhuma. */
  pasta: string
  etiqueta: string
  /**
   * Compared with the trimmed `criadoPorNome`, so the value has to come without outer spaces.
   */
  remetente: string
  modo: ModoDoEnvelope | 'todos'
  de?: Dia | ''
  ate?: Dia | ''
  busca: string
}

export const ABA_DOS_ARQUIVADOS = 'arquivados'

/** O instante em que o dia começa, no relógio do negócio. */
export const comecoDoDia = (dia: Dia): string => limitesDoPeriodo({ de: dia, ate: dia }).de

// Tirar os acentos de milhares de documentos a cada tecla faria a lista engasgar.
const textos = new WeakMap<Envelope, string>()

/**
 * The cache goes by object identity: an envelope replaced by a new object gets a new text, but one
 * changed in place would still be found by its old text.
 */
function textoDaBusca(envelope: Envelope): string {
  let texto = textos.get(envelope)
  // Tests for undefined and not for falsy, so an empty text counts as cached too.
  if (texto === undefined) {
    const { titulo, pasta, criadoPorNome, signatarios = [] } = envelope
    // `join` writes an absent field as nothing, and the space keeps the end of one field from
    // fusing with the start of the next.
    texto = normalizarTexto([titulo, pasta, criadoPorNome, ...signatarios.map(({ nome }) => nome)].join(' '))
    textos.set(envelope, texto)
  }
  return texto
}

/** Sem isto, a primeira letra da busca esperaria pelos textos de todos. */
export const prepararBusca = (envelopes: readonly Envelope[], sinal: AbortSignal): Promise<unknown> =>
  emFatias(envelopes, textoDaBusca, { sinal }).catch(() => {})

/**
 * Swapping a and b puts the latest first. A missing `criadoEm` counts as '' and goes to the end.
 */
export const doMaisNovo = (a: Pick<Envelope, 'criadoEm'>, b: Pick<Envelope, 'criadoEm'>): number =>
  (b.criadoEm ?? '').localeCompare(a.criadoEm ?? '')

export function filtrarEnvelopes(
  envelopes: readonly Envelope[],
  { aba, situacao, pasta, etiqueta, remetente, modo, de, ate, busca }: FiltroDosEnvelopes,
  agoraMs: number,
): Envelope[] {
  const agora = new Date(agoraMs).toISOString()
  // O que se escreve num campo de data passa por dias que não há.
  const desde = ehDiaIso(de) ? comecoDoDia(de) : ''
  // The upper limit is the start of the following day and is exclusive, so the whole last day
  // fits: until 2026-12-04 means before 5 December begins.
  const antesDe = ehDiaIso(ate) ? comecoDoDia(somarDias(ate, 1)) : ''
  // Outer spaces leave empty pieces, which `filter(Boolean)` drops: ' joão  admissao ' gives two
  // words. An empty search gives none, and `every` then lets each document through.
  const procuradas = normalizarTexto(busca).split(/\s+/).filter(Boolean)
  const naPasta = (dele: unknown) => (pasta === SEM_PASTA ? !normalizarPasta(dele) : pastaDentroDe(dele, pasta))
  return envelopes
    .filter(envelope => {
      // With '' for a missing date, the document passes when there is no start date and fails when
      // there is one.
      const { arquivadoEm, etiquetas, criadoPorNome, criadoEm = '' } = envelope
      return (
        !!arquivadoEm === (aba === ABA_DOS_ARQUIVADOS) &&
        (situacao === 'todas' || situacaoAtual(envelope, agora) === situacao) &&
        (!pasta || naPasta(envelope.pasta)) &&
        (!etiqueta || !!etiquetas?.includes(etiqueta)) &&
        (!remetente || criadoPorNome?.trim() === remetente) &&
        (modo === 'todos' || (envelope.modo ?? 'assinatura') === modo) &&
        criadoEm >= desde &&
        (!antesDe || criadoEm < antesDe) &&
        procuradas.every(palavra => textoDaBusca(envelope).includes(palavra))
      )
    })
    .sort(doMaisNovo)
}

/**
 * Having people left to answer is not enough: past the deadline the situation is no longer
 * 'em_curso' and no reminder applies.
 */
export const podeLembrar = (envelope: Envelope, agora: string): boolean =>
  situacaoAtual(envelope, agora) === 'em_curso' && faltaResponder(envelope).length > 0
