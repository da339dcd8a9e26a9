import type { NoDia } from '@nuvem/comum/colecoes'
import { ehFreelancer } from '@/cadastro/vinculo'
import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import type { Jornada, JornadaAnterior, Lotacao } from '../tipos'
import { cargaDaEscala, folgaPelaEscala, intervaloDeclarado, type JornadaComExcecoes } from './escala'
import { familiaDaEscala, numeroDoDia } from './familiaDaEscala'
import { limiteDiarioDaEscala } from './jornadaLegal'

export type JornadaComHistorico = Jornada & Pick<Lotacao, 'jornadasAnteriores'>

export const CAMPOS_DA_JORNADA = [
  'tipoJornada',
  'horaEntrada',
  'horaSaida',
  'intervaloMin',
  'diaBase',
  'diasFolga',
] as const satisfies readonly (keyof Jornada)[]

export const MAXIMO_DE_JORNADAS_ANTERIORES = 36

/** Da mais antiga para a mais nova. */
export const jornadasAnterioresValidas = (anteriores: unknown): JornadaAnterior[] =>
  Array.isArray(anteriores)
    ? anteriores.filter(anterior => numeroDoDia(anterior?.ate) !== null).sort((a, b) => (a.ate < b.ate ? -1 : 1))
    : []

/**
 * O dia em que já tinha acabado o contrato de antes, se a lotação traz a jornada dele; vazio nas outras. Quem só vê este posto não o sabe
 * de outro modo.
 */
export const livreDoOutroContrato = ({ jornadasAnteriores }: Pick<Lotacao, 'jornadasAnteriores'>): Dia =>
  jornadasAnteriores?.flatMap(({ ate, acabouOContrato }) => (acabouOContrato ? somarDias(ate, 1) : [])).at(-1) ?? ''

/** Também a que hoje é de diária pode guardar meses de empregado. */
export const guardaDiasDeEmpregado = ({ tipoJornada, jornadasAnteriores }: JornadaComHistorico): boolean =>
  [{ tipoJornada }, ...jornadasAnterioresValidas(jornadasAnteriores)].some(
    jornada => !!jornada.tipoJornada && !ehFreelancer({ tipoJornada: jornada.tipoJornada }),
  )

/** A lotação com a jornada que valia no dia; o resto dela é o de hoje. */
export function jornadaNaData<L extends JornadaComHistorico>(lotacao: L, dia: Dia): NoDia<L> {
  if (!lotacao.jornadasAnteriores?.length || numeroDoDia(dia) === null) return lotacao
  const anterior = jornadasAnterioresValidas(lotacao.jornadasAnteriores).find(({ ate }) => ate >= dia)
  if (!anterior) return lotacao
  return { ...lotacao, ...Object.fromEntries(CAMPOS_DA_JORNADA.map(campo => [campo, anterior[campo] ?? undefined])) }
}

export function folgaNaData(lotacao: JornadaComHistorico & JornadaComExcecoes, dia: Dia, contarZerada = true): boolean {
  const doDia = jornadaNaData(lotacao, dia)
  return folgaPelaEscala(dia, contarZerada || !doDia.escalaZerada ? doDia : { ...doDia, escalaZerada: undefined })
}

/** Os minutos de um dia da jornada recebida (passe `jornadaNaData`); sem horário, nunca mais do que a lei deixa. */
export function cargaDiariaNaData(jornada: Jornada, dia: Dia): number {
  const { minutos, origem } = cargaDaEscala(jornada)
  if (origem !== 'tipo-de-jornada') return minutos
  return Math.min(minutos, limiteDiarioDaEscala(familiaDaEscala(jornada.tipoJornada).tipo, dia) ?? minutos)
}

export function retratoDaJornada(jornada: Jornada): Required<Omit<JornadaAnterior, 'ate' | 'acabouOContrato'>> {
  const aparado = (texto: unknown) => String(texto ?? '').trim() || null
  return {
    tipoJornada: aparado(jornada.tipoJornada),
    horaEntrada: aparado(jornada.horaEntrada),
    horaSaida: aparado(jornada.horaSaida),
    intervaloMin: intervaloDeclarado(jornada.intervaloMin),
    diaBase: aparado(jornada.diaBase),
    diasFolga: Array.isArray(jornada.diasFolga) ? jornada.diasFolga.filter(Number.isInteger) : null,
  }
}

/** O histórico de quem muda de jornada neste dia: o que valia na véspera acaba nela, e o que vinha depois some. */
export function registrarJornadaAnterior(lotacao: JornadaComHistorico, aPartirDe: Dia): JornadaAnterior[] | null {
  if (!ehDiaIso(aPartirDe)) return null
  const vespera = somarDias(aPartirDe, -1)
  const anteriores = jornadasAnterioresValidas(lotacao.jornadasAnteriores)
  const daVespera = anteriores.find(({ ate }) => ate >= vespera) ?? retratoDaJornada(lotacao)
  const maisAntigas = anteriores.filter(({ ate }) => ate < vespera)
  return [...maisAntigas, { ...daVespera, ate: vespera }].slice(-MAXIMO_DE_JORNADAS_ANTERIORES)
}

const paraComparar = (valor: string | number | number[] | null): string =>
  Array.isArray(valor) ? [...new Set(valor)].sort((a, b) => a - b).join() : String(valor ?? '')

/** Se algum campo da jornada que a mudança traz é diferente do atual. */
export function mudaAJornada(atual: Jornada, mudanca: Jornada): boolean {
  const antes = retratoDaJornada(atual)
  const depois = retratoDaJornada(mudanca)
  return CAMPOS_DA_JORNADA.some(
    campo => mudanca[campo] !== undefined && paraComparar(antes[campo]) !== paraComparar(depois[campo]),
  )
}

export const saoOutra = (de: Jornada, para: Jornada): boolean => mudaAJornada(de, para) || mudaAJornada(para, de)

/** As que não se acham entre as outras. */
export const jornadasQueFaltam = (estas: readonly Jornada[], nasOutras: readonly Jornada[]): Jornada[] =>
  estas.filter(esta => nasOutras.every(outra => saoOutra(esta, outra)))

/** O que se junta à gravação da mudança para que os dias de antes fiquem como eram. */
export function historicoDaJornada(
  atual: JornadaComHistorico | null | undefined,
  mudanca: Jornada,
  aPartirDe: Dia,
): Pick<Lotacao, 'jornadasAnteriores'> {
  const jornadasAnteriores = atual && mudaAJornada(atual, mudanca) && registrarJornadaAnterior(atual, aPartirDe)
  return jornadasAnteriores ? { jornadasAnteriores } : {}
}
