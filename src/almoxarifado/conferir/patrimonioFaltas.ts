/*
 * Crosses what a place lacks with the open promises about it, and turns the result into counts, an
 * order and a sentence. cruzarFaltasComPromessas groups promises by type, splits each line's
 * shortage and sorts the lines by urgency; textoDaFalta and totaisDasFaltas then read those
 * crossed lines. A promise and a line meet only through the normalised type or the promise's own
 * key. The functions keep no state: today or the current instant comes in as an argument.
 */
import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { compararTexto } from '@/data/texto/basico'
import { normalizarTipo } from '../bens/nomesDeTipo'
import type { PromessaDeFalta } from '../tipos'

const MS_POR_DIA = 86_400_000

export interface MotivoDeFalta {
  id: string
  rotulo: string
  diasSugeridos: number
  explica: string
}

const motivo = (id: string, rotulo: string, diasSugeridos: number, explica: string): MotivoDeFalta => ({
  id,
  rotulo,
  diasSugeridos,
  explica,
})

/**
 * The ids are what prazoDoMotivoDeFalta searches for and what the label map is keyed by, so a
 * renamed id is no longer found under its old name.
 */
export const motivosDeFalta: readonly MotivoDeFalta[] = [
  motivo('compra-aprovada', 'Compra aprovada', 15, 'já foi comprado e está a caminho'),
  motivo('fornecedor-atrasou', 'Fornecedor atrasou', 7, 'estava para chegar e não chegou'),
  motivo('extraviado-em-apuracao', 'Extravio em apuração', 30, 'sumiu e está sendo apurado'),
  motivo('remanejado', 'Remanejado para outro posto', 15, 'foi cobrir buraco em outro lugar'),
  motivo('cliente-nao-liberou', 'Cliente não liberou', 20, 'depende de autorização ou espaço do contratante'),
  motivo(
    'previsto-em-revisao',
    'Previsto errado / contrato em revisão',
    30,
    'o contrato mudou e a lista do posto ainda não',
  ),
  motivo('outro', 'Outro', 15, 'explique em uma linha'),
]

export const rotulosDosMotivosDeFalta: Readonly<Record<string, string>> = Object.fromEntries(
  motivosDeFalta.map(({ id, rotulo }) => [id, rotulo]),
)

const diaNoFusoDoNegocio = (instante: unknown): Dia => diaNoFuso(instante)

/**
 * The days are added to the instant as 24-hour blocks, and only the result is turned into a
 * calendar day in the business zone.
 */
export const diaDaquiA = (agoraMs: number, dias = 60): Dia => diaNoFusoDoNegocio(agoraMs + dias * MS_POR_DIA)

/**
 * An id that is not in the list gets 15 days, the same as 'outro'.
 */
export const prazoDoMotivoDeFalta = (motivoId: string, agoraMs: number): Dia =>
  diaDaquiA(agoraMs, motivosDeFalta.find(({ id }) => id === motivoId)?.diasSugeridos ?? 15)

type Promessa = Pick<PromessaDeFalta, 'categoria' | 'chave' | 'quantidade' | 'prazo' | 'situacao'>

const estaAberta = ({ situacao }: Promessa): boolean => situacao === 'aberta'

/**
 * Days written as YYYY-MM-DD compare correctly as text. A promise due today is still in time, and
 * an open one without a deadline counts as overdue, because '' sorts before a date.
 */
export const promessaVencida = (promessa: Pick<PromessaDeFalta, 'prazo' | 'situacao'>, hoje: Dia): boolean =>
  promessa.situacao === 'aberta' && String(promessa.prazo ?? '') < hoje

/**
 * Whole units only: '2.7' gives 2, while a negative number, undefined or '2,5' gives 0.
 */
const unidades = ({ quantidade }: Promessa): number => Math.max(0, Math.trunc(Number(quantidade)) || 0)
const soma = (promessas: readonly Promessa[]): number => somaDe(promessas, unidades)

/**
 * A stored key wins over the category, so it must have the form normalizarTipo produces or it will
 * match no line.
 */
const chaveDaPromessa = ({ chave, categoria }: Promessa): string => chave || normalizarTipo(categoria)

/** O que o cruzamento lê da linha de um posto. */
export interface LinhaPrevista {
  categoria: string
  previsto: number
  real: number
}

/**
 * The three counts add up to the line's shortage. The nearest deadline is present only when
 * something is justified, and the promises kept are the open ones.
 */
export interface FaltasDaLinha<P extends Promessa = PromessaDeFalta> {
  vencidos: number
  justificados: number
  semJustificativa: number
  prazoMaisProximo?: Dia
  promessas: P[]
}

/**
 * A surplus counts as no shortage: 4 expected and 5 present gives 0.
 */
export const faltaDaLinha = ({ previsto, real }: Pick<LinhaPrevista, 'previsto' | 'real'>): number =>
  Math.max(0, previsto - real)

/**
 * Shares out the shortage in order: overdue units first, then those in time, and the rest is
 * unexplained. With 3 missing, 2 overdue and 5 in time, the split is 2, 1 and 0, so promising too
 * much never pushes a count past the shortage.
 */
function cruzarLinha<P extends Promessa>(linha: LinhaPrevista, promessas: readonly P[], hoje: Dia): FaltasDaLinha<P> {
  const abertas = promessas.filter(estaAberta)
  const falta = faltaDaLinha(linha)
  const noPrazo = abertas.filter(promessa => !promessaVencida(promessa, hoje))
  const vencidos = Math.min(falta, soma(abertas) - soma(noPrazo))
  const justificados = Math.min(falta - vencidos, soma(noPrazo))
  // Text order is date order here, so the first entry is the earliest deadline among the promises
  // in time.
  const [prazoMaisProximo] = noPrazo.flatMap(({ prazo }) => prazo || []).sort()
  return {
    vencidos,
    justificados,
    semJustificativa: falta - vencidos - justificados,
    ...(justificados > 0 && prazoMaisProximo && { prazoMaisProximo }),
    promessas: abertas,
  }
}

/** Primeiro o que venceu, depois o que ninguém explicou, o que está explicado e o que está completo. */
function urgencia(linha: LinhaPrevista & FaltasDaLinha<Promessa>): number {
  if (linha.vencidos) return 0
  if (linha.semJustificativa) return 1
  return linha.justificados ? 2 : 3
}

/** Cada linha do posto com o que se prometeu sobre o que falta nela. */
export function cruzarFaltasComPromessas<L extends LinhaPrevista, P extends Promessa>(
  linhas: readonly L[],
  promessas: readonly P[],
  hoje: Dia,
): (L & FaltasDaLinha<P>)[] {
  // Expects one line per type, since lines sharing a normalised type would each be given the whole
  // group.
  const porTipo = agruparPor(promessas, chaveDaPromessa)
  // map builds a new array, so the sort leaves the caller's list alone. Equal urgency goes by
  // larger shortage, then by name.
  return linhas
    .map(linha => ({ ...linha, ...cruzarLinha(linha, porTipo.get(normalizarTipo(linha.categoria)) ?? [], hoje) }))
    .sort(
      (a, b) =>
        urgencia(a) - urgencia(b) || faltaDaLinha(b) - faltaDaLinha(a) || compararTexto(a.categoria, b.categoria),
    )
}

/** "31/03", ou "31/03/28" noutro ano. */
export function dataCurtaDaFalta(dia: string | null | undefined, hoje: Dia): string {
  const [ano, mes, noMes, ...resto] = (dia ?? '').split('-')
  // Anything that is not three filled parts comes back as it was, so 'em breve' stays 'em breve'
  // and null gives an empty string.
  if (!ano || !mes || !noMes || resto.length) return dia ?? ''
  return `${noMes}/${mes}${ano === hoje.slice(0, 4) ? '' : `/${ano.slice(-2)}`}`
}

export function textoDaFalta(linha: LinhaPrevista & FaltasDaLinha<Promessa>, hoje: Dia): string {
  const { vencidos, justificados, semJustificativa, prazoMaisProximo } = linha
  const falta = faltaDaLinha(linha)
  if (!falta) return ''
  // Parts with a zero count become false and are filtered out before joining, so no stray
  // separator remains.
  return [
    `faltam ${falta}`,
    vencidos > 0 && `${vencidos} com prazo VENCIDO`,
    justificados > 0 &&
      `${justificados} justificado${justificados > 1 ? 's' : ''} até ${dataCurtaDaFalta(prazoMaisProximo, hoje)}`,
    semJustificativa > 0 && `${semJustificativa} sem justificativa`,
  ]
    .filter(Boolean)
    .join(' · ')
}

export interface TotaisDasFaltas<P extends Promessa = PromessaDeFalta> {
  vencidos: number
  justificados: number
  semJustificativa: number
  /** Promessas de um tipo que o posto já não espera. */
  orfas: P[]
}

export function totaisDasFaltas<P extends Promessa>(
  linhas: readonly (LinhaPrevista & FaltasDaLinha<Promessa>)[],
  promessas: readonly P[],
): TotaisDasFaltas<P> {
  // Needs the place's full set of lines: an open promise whose type is not among them is reported
  // as an orphan. A line that expects 0 still counts as a known type.
  const tipos = new Set(linhas.map(({ categoria }) => normalizarTipo(categoria)))
  const total = (campo: 'vencidos' | 'justificados' | 'semJustificativa') => somaDe(linhas, linha => linha[campo])
  return {
    vencidos: total('vencidos'),
    justificados: total('justificados'),
    semJustificativa: total('semJustificativa'),
    orfas: promessas.filter(promessa => estaAberta(promessa) && !tipos.has(chaveDaPromessa(promessa))),
  }
}
