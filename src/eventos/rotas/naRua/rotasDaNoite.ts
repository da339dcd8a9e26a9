import { type Dia, diaDaSemana } from '@/data/calendario/dias'
import { diaNoFuso, paraMs } from '@/data/calendario/fuso'
import type { RotaDaNoite } from '../../tipos'
import type { ExecucaoDaRota } from '../../tiposDaNoite'

const HORA_MS = 3_600_000
/** Até esta hora da manhã, a noite ainda é a de ontem. */
const FIM_DA_MADRUGADA = 6
/** Quem ainda está na rua de manhã não perde a rota. */
const HORAS_DE_UMA_ROTA = 12

export const noiteDeAgora = (agora: number): Dia => diaNoFuso(agora - FIM_DA_MADRUGADA * HORA_MS)

const rodaNaNoite = ({ data, diasSemana, status }: RotaDaNoite, noite: Dia): boolean => {
  if (status && status !== 'Ativa') return false
  return diasSemana?.length ? data <= noite && diasSemana.includes(diaDaSemana(noite)) : data === noite
}

const comecouHaPouco = ({ iniciadaEm }: ExecucaoDaRota, agora: number): boolean =>
  agora - (paraMs(iniciadaEm) ?? 0) < HORAS_DE_UMA_ROTA * HORA_MS

/** A que começa depois da meia-noite vem no fim. */
const ordemNaNoite = ({ horaInicio }: RotaDaNoite): string => {
  const hora = horaInicio ?? ''
  return hora && Number(hora.slice(0, 2)) < FIM_DA_MADRUGADA ? `9${hora}` : hora
}

export interface RotaDeHoje {
  rota: RotaDaNoite
  execucao: ExecucaoDaRota | null
}

/** As rotas de um supervisor nesta noite, cada uma com a última vez em que a fez. */
export function rotasDaNoite(
  rotas: readonly RotaDaNoite[],
  execucoes: readonly ExecucaoDaRota[],
  agora: number,
): RotaDeHoje[] {
  const noite = noiteDeAgora(agora)
  const deAgora = execucoes
    .filter(e => e.data === noite || (!e.finalizadaEm && comecouHaPouco(e, agora)))
    .sort((a, b) => b.iniciadaEm.localeCompare(a.iniciadaEm))
  return rotas
    .map(rota => ({ rota, execucao: deAgora.find(({ rotaId }) => rotaId === rota.id) ?? null }))
    .filter(({ rota, execucao }) => execucao || rodaNaNoite(rota, noite))
    .sort((a, b) => ordemNaNoite(a.rota).localeCompare(ordemNaNoite(b.rota)))
}
