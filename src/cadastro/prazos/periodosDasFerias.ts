import type { Ferias } from '@/afastamentos/tipos'
import { type Dia, diasEntre, ehDiaIso, type Mes, somarDias, somarMeses, ultimoDiaDoMes } from '@/data/calendario/dias'
import { ultimoDiaDePagarAte } from '@/data/calendario/diasUteis'
import type { Calendario } from '@/data/calendario/feriados'
import { diaBr } from '@/data/calendario/textos'

export interface PeriodoAquisitivo {
  inicioISO: Dia
  fimISO: Dia
  /** Último dia em que a empresa pode conceder estas férias sem pagar em dobro. */
  concessivoAteISO: Dia
}

export const CANCELADA = 'Cancelada' satisfies Ferias['status']

const MAXIMO_DE_PERIODOS = 60
const MAXIMO_DE_MESES = 24

// 29 de fevereiro mais um ano é 1º de março: o ano de trabalho tem de se completar.
const somarAnos = (dia: Dia, anos: number): Dia => {
  const [ano, mes, doMes] = dia.split('-').map(Number) as [number, number, number]
  return new Date(Date.UTC(ano + anos, mes - 1, doMes)).toISOString().slice(0, 10)
}

export function periodoAquisitivo(admissao: Dia | undefined, indice: number): PeriodoAquisitivo | null {
  if (!ehDiaIso(admissao)) return null
  const inicioISO = somarAnos(admissao, indice)
  const fimISO = somarDias(somarAnos(inicioISO, 1), -1)
  return { inicioISO, fimISO, concessivoAteISO: somarMeses(fimISO, 12) }
}

const DIAS_DO_ANO = 365.25

/**
 * O começo do ano de trabalho a que umas férias pertencem: o mais próximo do que elas dizem, para que uma admissão corrigida
 * não as solte. Vazio se são de antes deste contrato, ou não o dizem.
 */
export function inicioDoAquisitivo(admissao: Dia | undefined, aquisitivoDe: string | undefined): Dia {
  const dias = diasEntre(admissao, aquisitivoDe?.slice(0, 10))
  const indice = dias === null ? -1 : Math.round(dias / DIAS_DO_ANO)
  return indice < 0 ? '' : somarAnos(admissao!, indice)
}

/** CLT, art. 130. */
const DIREITO_POR_FALTAS: readonly [ateFaltas: number, dias: number][] = [
  [5, 30],
  [14, 24],
  [23, 18],
  [32, 12],
]

export const diasDeDireitoPorFaltas = (faltas: number): number =>
  DIREITO_POR_FALTAS.find(([ate]) => faltas <= ate)?.[1] ?? 0

export interface FeriasVencidas {
  vencidos: number
  emDobro: number
  aquisitivoEmCursoDe: Dia
  aquisitivoEmCursoAte: Dia
}

type FeriasComPeriodo = Pick<Ferias, 'aquisitivoDe' | 'status'> & Partial<Pick<Ferias, 'inicio'>>

/** Os anos completos que ninguém marcou ainda, e quantos deles já se pagam em dobro. */
export function feriasVencidas(
  admissao: Dia | undefined,
  hoje: Dia,
  registros: readonly FeriasComPeriodo[],
): FeriasVencidas {
  const contagem: FeriasVencidas = { vencidos: 0, emDobro: 0, aquisitivoEmCursoDe: '', aquisitivoEmCursoAte: '' }
  if (!ehDiaIso(hoje)) return contagem
  const tomados = new Set(
    registros
      .filter(({ status, inicio }) => status !== CANCELADA && (!inicio || inicio >= (admissao ?? '')))
      .map(({ aquisitivoDe }) => inicioDoAquisitivo(admissao, aquisitivoDe)),
  )
  for (let i = 0; i < MAXIMO_DE_PERIODOS; i++) {
    const periodo = periodoAquisitivo(admissao, i)
    if (!periodo) return contagem
    if (periodo.fimISO >= hoje)
      return { ...contagem, aquisitivoEmCursoDe: periodo.inicioISO, aquisitivoEmCursoAte: periodo.fimISO }
    if (tomados.has(periodo.inicioISO)) continue
    contagem.vencidos++
    if (periodo.concessivoAteISO < hoje) contagem.emDobro++
  }
  return contagem
}

export interface DatasDasFerias {
  fimISO: Dia
  /** CLT, art. 145: dois dias antes do início. */
  pagarAteISO: Dia
  retornoISO: Dia
  valida: boolean
}

export function datasDasFerias(inicio: Dia, dias: number): DatasDasFerias {
  const fimISO = somarDias(inicio, Math.max(1, Math.round(dias) || 1) - 1)
  return { fimISO, pagarAteISO: somarDias(inicio, -2), retornoISO: somarDias(fimISO, 1), valida: fimISO !== '' }
}

/** Dois dias antes do início; se o banco não abre nesse dia, o dinheiro tem de sair antes. */
export const prazoLegalDePagamentoDasFerias = (inicio: Dia, feriados?: Calendario): Dia =>
  ultimoDiaDePagarAte(datasDasFerias(inicio, 1).pagarAteISO, { ...feriados, bancario: true })

/** Os dias de descanso que passam do prazo de concessão: esses se pagam em dobro. */
export function diasForaDoPrazo(ferias: Pick<Ferias, 'inicio' | 'diasGozados' | 'concessivoAte'>): number {
  const { fimISO } = datasDasFerias(ferias.inicio, ferias.diasGozados)
  return Math.max(0, Math.min(ferias.diasGozados, diasEntre(ferias.concessivoAte, fimISO) ?? 0))
}

export interface DiasNaCompetencia {
  competencia: Mes
  dias: number
}

export function diasPorCompetencia(de: Dia, ate: Dia): DiasNaCompetencia[] {
  if (!ehDiaIso(de) || !ehDiaIso(ate)) return []
  const partes: DiasNaCompetencia[] = []
  for (let dia = de; dia <= ate && partes.length < MAXIMO_DE_MESES; ) {
    const competencia = dia.slice(0, 7)
    const ultimo = ultimoDiaDoMes(competencia)
    const fim = ultimo < ate ? ultimo : ate
    partes.push({ competencia, dias: Number(fim.slice(8)) - Number(dia.slice(8)) + 1 })
    dia = somarDias(fim, 1)
  }
  return partes
}

const MES_INTEIRO = 30

/** Os que as férias tomam inteiros: não há salário de que descontar. */
export const mesesSemSalario = (de: Dia, ate: Dia): Mes[] =>
  diasPorCompetencia(de, ate).flatMap(({ competencia, dias }) => (dias >= MES_INTEIRO ? competencia : []))

export interface PeriodoDasFerias {
  inicio: Dia
  fim: Dia
  /** O que o registro tem de errado, quando só parte dele serviu. */
  aviso?: string
}

type FeriasComDatas = Pick<Ferias, 'inicio' | 'status'> & Partial<Pick<Ferias, 'fim' | 'diasGozados'>>

/** As férias que já trazem a 1ª parcela do 13º do ano: a lei só adianta uma (Lei 4.749, art. 2º). */
export const feriasQueAdiantamODecimo = <
  T extends Pick<Ferias, 'status' | 'inicio'> & Partial<Pick<Ferias, 'adiantar13'>>,
>(
  registros: readonly T[],
  ano: string,
  admissao: Dia | null | undefined,
): T | undefined =>
  registros.find(
    ({ inicio, status, adiantar13 }) =>
      adiantar13 && status !== CANCELADA && inicio.startsWith(ano) && inicio >= (admissao ?? ''),
  )

/** Os dias que as férias ocupam; nada para as canceladas. */
export function periodoDasFerias(ferias: FeriasComDatas | null | undefined): PeriodoDasFerias | null {
  const inicio = ferias?.inicio?.slice(0, 10)
  if (!ferias || ferias.status === CANCELADA || !ehDiaIso(inicio)) return null
  const fim = ferias.fim?.slice(0, 10)
  const de = diaBr(inicio)
  const corrija = `só o ${ehDiaIso(fim) ? `dia ${de}` : 'primeiro dia'} foi considerado; corrija o registro`
  if (ehDiaIso(fim))
    return fim >= inicio
      ? { inicio, fim }
      : { inicio, fim: inicio, aviso: `férias com o fim (${diaBr(fim)}) antes do início (${de}) — ${corrija}` }
  const dias = Math.round(Number(ferias.diasGozados))
  return dias >= 1
    ? { inicio, fim: somarDias(inicio, dias - 1) }
    : { inicio, fim: inicio, aviso: `férias a partir de ${de} sem data de fim e sem dias gozados — ${corrija}` }
}

export interface PessoaDeFerias {
  funcionarioId: string
  nome: string
  inicio: Dia
  fim: Dia
}

type FeriasDeAlguem = FeriasComDatas & Pick<Ferias, 'funcionarioId'> & Partial<Pick<Ferias, 'funcionarioNome'>>

/** Quem está de férias hoje, pela ordem da volta, e quem sai nos próximos dias, pela ordem da saída. */
export function feriasAgoraESaindo(registros: readonly FeriasDeAlguem[], hoje: Dia, diasAFrente = 7) {
  const limite = somarDias(hoje, diasAFrente)
  const pessoas = (limite ? registros : []).flatMap((ferias): PessoaDeFerias[] => {
    const periodo = periodoDasFerias(ferias)
    if (!periodo || !(ferias.fim || Number.isFinite(ferias.diasGozados))) return []
    const { funcionarioId, funcionarioNome } = ferias
    return [{ funcionarioId, nome: funcionarioNome || 'sem nome', inicio: periodo.inicio, fim: periodo.fim }]
  })
  return {
    agora: pessoas
      .filter(({ inicio, fim }) => inicio <= hoje && hoje <= fim)
      .sort((a, b) => a.fim.localeCompare(b.fim)),
    saindo: pessoas
      .filter(({ inicio }) => hoje < inicio && inicio <= limite)
      .sort((a, b) => a.inicio.localeCompare(b.inicio)),
  }
}
