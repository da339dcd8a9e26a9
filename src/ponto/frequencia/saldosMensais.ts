import {
  type Dia,
  ehMes,
  type Mes,
  mesAnterior,
  mesesEntre,
  proximaCompetencia,
  somarMeses,
} from '@/data/calendario/dias'
import { calendarioDoMes } from '@/data/calendario/feriados'
import { diaNoFuso } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import { lotacaoNoPeriodo } from '@/escalas/jornada/lotacaoNoPeriodo'
import type { FichaComEmpresas } from '@/folha/contrato/empresaDeOrigem'
import type { Batida, SituacaoLancada } from '../tipos'
import { type ApuracaoDoMes, apurarTurnosDoMes, type OpcoesDaApuracao, turnosDaCompetencia } from './apurarMes'
import type { DiariasPorPessoa } from './diariasReunidas'
import { diasSemLotacao } from './diasSemLotacao'
import type { FolhasPagas } from './folhasPagas'
import { type ContextoDaFrequencia, frequenciaDaPessoa } from './frequenciaDaPessoa'
import { type JornadaDaFrequencia, jornadaParaFrequencia, type PessoaDaFrequencia } from './jornada'
import { saldoSemOPago, semAsExtrasLancadas } from './pagoNaFolha'
import { daPessoa } from './registrosDoPonto'
import { diaDaBatida, type TurnoDeBatidas } from './turnosDeBatidas'

export interface SaldoDoMes {
  competencia: Mes
  saldoMin: number
}

const MESES_NO_MAXIMO = 120
const MESES_POR_PADRAO = 12

/** Desde quando se somam os saldos, e portanto desde quando é preciso ler as batidas. */
export function primeiroMesDosSaldos(pedido: string | undefined, atual: Mes): Mes {
  const dosUltimos = (meses: number) => somarMeses(`${atual}-01`, 1 - meses).slice(0, 7)
  if (!ehMes(pedido) || pedido > atual) return dosUltimos(MESES_POR_PADRAO)
  return pedido < dosUltimos(MESES_NO_MAXIMO) ? dosUltimos(MESES_NO_MAXIMO) : pedido
}

export function saldosMensais(
  batidas: readonly Batida[],
  ausencias: readonly Ausencia[],
  lancadas: ReadonlyMap<Dia, SituacaoLancada>,
  jornada: JornadaDaFrequencia,
  opcoes: OpcoesDaApuracao,
  primeira?: string,
  agora: Date = new Date(),
  saldoDe: (mes: Mes, freq: ApuracaoDoMes, turnos: TurnoDeBatidas[]) => number = (_, freq) => freq.saldoMin,
): SaldoDoMes[] {
  const atual = diaNoFuso(agora).slice(0, 7)
  const porMes = agruparPor(batidas, batida => diaDaBatida(batida).slice(0, 7))
  const saldos: SaldoDoMes[] = []
  for (let mes = primeiroMesDosSaldos(primeira, atual); mes <= atual; mes = proximaCompetencia(mes)) {
    const emVolta = [mesAnterior(mes), mes, proximaCompetencia(mes)].flatMap(vizinho => porMes.get(vizinho) ?? [])
    const doMes = turnosDaCompetencia(emVolta, mes, jornada)
    const [ano, numero] = mes.split('-').map(Number) as [number, number]
    const apurado = apurarTurnosDoMes(doMes, ausencias, ano, numero, jornada, opcoes, lancadas, undefined, agora)
    saldos.push({ competencia: mes, saldoMin: apurado.apuravel ? saldoDe(mes, apurado, doMes) : 0 })
  }
  return saldos
}

interface ContextoDosSaldos extends Omit<ContextoDaFrequencia, 'mes' | 'turnos' | 'diarias'> {
  diarias: DiariasPorPessoa
  folhas: FolhasPagas
}

/**
 * Os saldos de alguém desde `primeiro`, cada dia pela escala que valia nele, e sem o que as folhas fechadas já pagaram ou
 * descontaram.
 */
export function saldosDaPessoa(
  contexto: ContextoDosSaldos,
  pessoa: PessoaDaFrequencia & FichaComEmpresas,
  primeiro: Mes,
  agora: Date,
): SaldoDoMes[] {
  const hoje = diaNoFuso(agora)
  const atual = frequenciaDaPessoa({ ...contexto, mes: hoje.slice(0, 7) }, pessoa, agora)
  const { minhasOcorr, meusAjustes, opcoes } = atual
  const lotacoes = daPessoa(contexto.escalas, pessoa.id)
  const lotacao = lotacaoNoPeriodo(lotacoes, pessoa, { de: `${primeiro}-01`, ate: hoje })
  const pontos = daPessoa(contexto.pontos, pessoa.id)
  const jornada = jornadaParaFrequencia(lotacao, pessoa, atual.escalaInfo.horarioPrevisto)
  const semLotacao = mesesEntre(primeiro, hoje).flatMap(mes =>
    diasSemLotacao(lotacoes, mes, () => turnosDaCompetencia(pontos, mes, jornada).map(({ dia }) => dia)),
  )
  const escalaInfo = { ...jornada, semLotacao }
  const saldoDe = (mes: Mes, freq: ApuracaoDoMes, turnosBatidos: TurnoDeBatidas[]) => {
    const calendario = calendarioDoMes(mes, opcoes.calendario)
    return saldoSemOPago(contexto.folhas, pessoa, mes, { ...atual, freq, turnosBatidos, calendario, escalaInfo })
  }
  const saldos = saldosMensais(pontos, minhasOcorr, meusAjustes, escalaInfo, opcoes, primeiro, agora, saldoDe)
  // De quem foi readmitido, as horas do contrato anterior acabaram com ele.
  const doAnterior = ({ competencia }: SaldoDoMes) =>
    !!pessoa.contratosAnteriores && competencia < (pessoa.admissao ?? '').slice(0, 7)
  const doContrato = saldos.map(saldo => (doAnterior(saldo) ? { ...saldo, saldoMin: 0 } : saldo))
  return semAsExtrasLancadas(doContrato, contexto.folhas, pessoa)
}
