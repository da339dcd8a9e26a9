import type { FichaComEmpresas } from '@/cadastro/contrato/empresaDeOrigem'
import { ehMes, type Mes, mesAnterior, mesesEntre, proximaCompetencia, somarMeses } from '@/data/calendario/dias'
import { calendarioDoMes } from '@/data/calendario/feriados'
import { diaNoFuso } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { folgasDadas } from '@/escalas/agenda/dia/folgaNoDia'
import { daPessoa } from '@/escalas/batidas/registrosDoPonto'
import { diaDaBatida, type TurnoDeBatidas } from '@/escalas/batidas/turnosDeBatidas'
import {
  type JornadaDaFrequencia,
  jornadaParaFrequencia,
  type PessoaDaFrequencia,
} from '@/escalas/jornada/jornadaParaFrequencia'
import { lotacaoNoPeriodo } from '@/escalas/jornada/lotacaoNoPeriodo'
import type { Lotacao } from '@/escalas/tipos'
import type { Batida } from '../tipos'
import { type ApuracaoDoMes, apurarTurnosDoMes, type MesPorApurar, turnosDaCompetencia } from './apurarMes'
import type { DiariasPorPessoa } from './diariasReunidas'
import { diasSemLotacao } from './diasSemLotacao'
import type { FolhasPagas } from './folhasPagas'
import { type ContextoDaFrequencia, type FrequenciaDaPessoa, frequenciaDaPessoa } from './frequenciaDaPessoa'
import { type SaldoComFolgas, saldoSemOPago, semAsHorasGastas } from './pagoNaFolha'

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

interface MesDoBanco {
  mes: Mes
  freq: ApuracaoDoMes
  turnosBatidos: TurnoDeBatidas[]
}

interface MesesPorApurar extends Omit<MesPorApurar, 'mes' | 'turnosBatidos' | 'turnosPublicados'> {
  batidas: readonly Batida[]
  primeiro: string
  agora: Date
}

/** Até ao mês de `agora`. */
export function apurarMeses({ batidas, primeiro, ...pessoa }: MesesPorApurar): MesDoBanco[] {
  const atual = diaNoFuso(pessoa.agora).slice(0, 7)
  const porMes = agruparPor(batidas, batida => diaDaBatida(batida).slice(0, 7))
  const meses: MesDoBanco[] = []
  for (let mes = primeiroMesDosSaldos(primeiro, atual); mes <= atual; mes = proximaCompetencia(mes)) {
    const emVolta = [mesAnterior(mes), mes, proximaCompetencia(mes)].flatMap(vizinho => porMes.get(vizinho) ?? [])
    const turnosBatidos = turnosDaCompetencia(emVolta, mes, pessoa.jornada)
    meses.push({ mes, freq: apurarTurnosDoMes({ ...pessoa, mes, turnosBatidos }), turnosBatidos })
  }
  return meses
}

interface ContextoDosSaldos extends Omit<ContextoDaFrequencia, 'mes' | 'turnos' | 'diarias'> {
  diarias: DiariasPorPessoa
  folhas: FolhasPagas
  /** De um mês de que já se sabe o que fica, no lugar do que as batidas dele dariam. */
  saldosSabidos?: ReadonlyMap<Mes, number>
}

/**
 * Quantas horas do mês se deixaram de dever por serem folga dada, na agenda, na Frequência ou em Ausências: o saldo de cada dia, menos o
 * que ele teria sem ela. No feriado, nas férias, com o posto fechado ou com outro dia trabalhado em troca, a folga não gasta horas.
 */
function leitorDasFolgasDadas(
  lotacoes: readonly Lotacao[],
  { minhasOcorr, meusAjustes, opcoes }: Pick<FrequenciaDaPessoa, 'minhasOcorr' | 'meusAjustes' | 'opcoes'>,
  jornadaCom: (lotacoes: readonly Lotacao[]) => JornadaDaFrequencia,
  agora: Date,
): (mes: MesDoBanco) => number {
  const ajustes = [...meusAjustes]
  const lancadasPeloDp = [
    ...ajustes.flatMap(([dia, situacao]) => (situacao === 'folga' ? dia : [])),
    ...minhasOcorr.flatMap(({ data, folga }) => (folga ? data : [])),
  ]
  const dadas = folgasDadas([
    ...lotacoes.flatMap(({ diasAjustados = [] }) => diasAjustados),
    ...lancadasPeloDp.map(data => ({ data, trabalha: false, por: 'DP' })),
  ])
  if (!dadas.size) return () => 0
  const meses = new Set([...dadas].map(dia => dia.slice(0, 7)))
  const semAsDadas = (lotacao: Lotacao): Lotacao => ({
    ...lotacao,
    diasAjustados: lotacao.diasAjustados?.filter(({ data, por }) => !por || !dadas.has(data)),
  })
  const jornada = jornadaCom(lotacoes.map(semAsDadas))
  const ausencias = minhasOcorr.filter(({ data, folga }) => !folga || !dadas.has(data))
  const lancadas = new Map(ajustes.filter(([dia, situacao]) => situacao !== 'folga' || !dadas.has(dia)))
  return ({ mes, freq, turnosBatidos }) => {
    if (!meses.has(mes)) return 0
    const semElas = apurarTurnosDoMes({ mes, turnosBatidos, ausencias, jornada, opcoes, lancadas, agora })
    const saldoSemElas = new Map(semElas.dias.map(({ data, saldoMin }) => [data, saldoMin]))
    return somaDe(freq.dias, ({ data, saldoMin }) => Math.max(0, saldoMin - saldoSemElas.get(data)!))
  }
}

/**
 * Os saldos de alguém desde `primeiro`, cada dia pela escala que valia nele, sem o que as folhas fechadas já pagaram ou descontaram, nem as
 * horas que já se folgaram.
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
  const pontos = daPessoa(contexto.pontos, pessoa.id)
  const jornadaCom = (delas: readonly Lotacao[]) => {
    const lotacao = lotacaoNoPeriodo(delas, pessoa, { de: `${primeiro}-01`, ate: hoje })
    return jornadaParaFrequencia(lotacao, pessoa, atual.escalaInfo.horarioPrevisto)
  }
  const jornada = jornadaCom(lotacoes)
  const semLotacao = mesesEntre(primeiro, hoje).flatMap(mes =>
    diasSemLotacao(lotacoes, mes, () => turnosDaCompetencia(pontos, mes, jornada).map(({ dia }) => dia)),
  )
  const escalaInfo = { ...jornada, semLotacao }
  const folgadasEm = leitorDasFolgasDadas(lotacoes, atual, delas => ({ ...jornadaCom(delas), semLotacao }), agora)
  const meses = apurarMeses({
    batidas: pontos,
    ausencias: minhasOcorr,
    lancadas: meusAjustes,
    jornada: escalaInfo,
    opcoes,
    primeiro,
    agora,
  })
  const saldos = meses.map((doMes): SaldoComFolgas => {
    const { mes, freq, turnosBatidos } = doMes
    // De quem foi readmitido, as horas do contrato anterior acabaram com ele.
    const doAnterior = !!pessoa.contratosAnteriores && mes < (pessoa.admissao ?? '').slice(0, 7)
    if (!freq.apuravel || doAnterior) return { competencia: mes, saldoMin: 0, folgadasMin: 0 }
    const calendario = calendarioDoMes(mes, opcoes.calendario)
    const apurado = { ...atual, freq, turnosBatidos, calendario, escalaInfo }
    return {
      competencia: mes,
      saldoMin: contexto.saldosSabidos?.get(mes) ?? saldoSemOPago(contexto.folhas, pessoa, mes, apurado),
      folgadasMin: folgadasEm(doMes),
    }
  })
  return semAsHorasGastas(saldos, contexto.folhas, pessoa)
}
