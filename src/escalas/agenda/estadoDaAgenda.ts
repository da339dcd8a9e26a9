/*
 * Converts the agenda's view state from URL parameters and back. estadoDaAgenda accepts whatever
 * the address holds and replaces each invalid value with a default or an empty string;
 * urlDoEstadoDaAgenda writes only what differs from those defaults. Both sides must agree on the
 * defaults, or an omitted parameter would be read back as something else.
 */
import { type Dia, diaDaSemana, ehDiaIso, somarDias } from '@/data/calendario/dias'
import type { VinculoDoTurno } from '../tipos'
import { chaveDoDia } from './celulas'
import { SITUACOES_DA_AGENDA } from './filtroDaAgenda'

export const PERIODOS_DA_AGENDA: readonly number[] = [7, 14, 30]
const PERIODO_PADRAO = 7
const PERIODO_DO_RADAR = 30
/**
 * These names are both URL parameters and keys of EstadoDaAgenda. Clearing and writing follow this
 * list, but reading is spelled out field by field in estadoDaAgenda.
 */
const FILTROS = ['busca', 'cliente', 'posto', 'funcao', 'jornada', 'vinculo', 'situacao'] as const

export interface EstadoDaAgenda {
  inicio: Dia
  periodo: number
  ver: 'posto' | 'pessoa'
  busca: string
  cliente: string
  posto: string
  funcao: string
  jornada: string
  vinculo: VinculoDoTurno | ''
  situacao: string
  /** O painel aberto. */
  dia: { postoId: string; data: Dia } | null
}

export const SEM_FILTROS: Partial<EstadoDaAgenda> = Object.fromEntries(FILTROS.map(filtro => [filtro, '']))

/** Semanas começam na segunda, como na conta das horas; os trinta dias, no dia pedido. */
export const inicioDoPeriodo = (dia: Dia, periodo: number): Dia =>
  periodo % 7 ? dia : somarDias(dia, -((diaDaSemana(dia) + 6) % 7))

const comoId = (texto: string | null | undefined): string => (/^[\w-]{1,128}$/.test(texto ?? '') ? texto! : '')

export function estadoDaAgenda(url: URLSearchParams, hoje: Dia): EstadoDaAgenda {
  const texto = (nome: string) => (url.get(nome) ?? '').replace(/\p{Cc}/gu, '').slice(0, 80)
  // A missing parameter becomes 0 and text becomes NaN; neither is in the list, so the default
  // applies.
  const pedido = Number(url.get('periodo'))
  const padrao = url.get('modo') === 'radar' ? PERIODO_DO_RADAR : PERIODO_PADRAO
  const periodo = PERIODOS_DA_AGENDA.includes(pedido) ? pedido : padrao
  const [postoId, data] = (url.get('dia') ?? '').split('|')
  const dia = comoId(postoId) && ehDiaIso(data) ? { postoId: postoId!, data } : null
  const vinculo = url.get('vinculo')
  // The first valid date wins, in the order de, semana, open panel, today. With 7 days, a
  // Wednesday (3) goes back (3 + 6) % 7 = 2 days to Monday, and a Sunday (0) goes back 6.
  return {
    inicio: inicioDoPeriodo([url.get('de'), url.get('semana'), dia?.data].find(ehDiaIso) ?? hoje, periodo),
    periodo,
    ver: url.get('ver') === 'pessoa' ? 'pessoa' : 'posto',
    busca: texto('busca'),
    cliente: comoId(url.get('cliente')),
    posto: comoId(url.get('posto')),
    funcao: texto('funcao').trim(),
    jornada: texto('jornada').trim(),
    vinculo: vinculo === 'clt' || vinculo === 'freelancer' ? vinculo : '',
    situacao: SITUACOES_DA_AGENDA.has(texto('situacao')) ? texto('situacao') : '',
    dia,
  }
}

/** Só o que difere do padrão. */
export function urlDoEstadoDaAgenda(estado: EstadoDaAgenda, hoje: Dia): URLSearchParams {
  const { inicio, periodo, ver, dia } = estado
  // The start is compared with what the reader would deduce from the open panel or from today, so
  // it is written only when it cannot be deduced.
  const parametros = [
    ['de', inicio === inicioDoPeriodo(dia?.data ?? hoje, periodo) ? '' : inicio],
    ['periodo', periodo === PERIODO_PADRAO ? '' : String(periodo)],
    ['ver', ver === 'pessoa' ? ver : ''],
    ...FILTROS.map(filtro => [filtro, estado[filtro]]),
    ['dia', dia ? chaveDoDia(dia.postoId, dia.data) : ''],
  ]
  return new URLSearchParams(parametros.filter(([, valor]) => valor))
}
