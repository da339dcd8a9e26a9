import type { ParametrosDoDp } from '@/cadastro/parametros'
import { dataDaSaida } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer } from '@/cadastro/vinculo'
import { type Dia, type Mes, mesAnterior } from '@/data/calendario/dias'
import { diaDeReferencia } from '@/data/calendario/periodoDeApuracao'
import type { SituacaoDoDia } from '@/data/calendario/situacaoDoDia'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { situacaoLancadaSemTrabalho } from '@/escalas/batidas/tiposDeBatida'
import { type AlmocoDaPessoa, opcoesDoResumo } from '@/escalas/batidas/turnosDeBatidas'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import { cargaDaEscala } from '@/escalas/jornada/escala'
import { escalaDe12Horas } from '@/escalas/jornada/familiaDaEscala'
import { cargaDoDia, jornadaComHorario } from '@/escalas/jornada/jornadaParaFrequencia'
import { jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import { diaEmQueFoiCriada, diaEmQueFoiEncerrada, lotacaoEmVigor } from '@/escalas/jornada/lotacao'
import { lotacaoDoMes } from '@/escalas/jornada/lotacaoNoPeriodo'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { apurarTurnosDoMes, type DiaApurado, tetoDoTurno } from '@/ponto/frequencia/apurarMes'
import { type DiaTrabalhado, turnosDasBatidas } from '@/ponto/frequencia/diasTrabalhados'
import { type FrequenciaDaPessoa, frequenciaDaPessoa } from '@/ponto/frequencia/frequenciaDaPessoa'
import { calcularAdicionalNoturno, normalizarParametrosNoturno } from '../adicionais/adicionalNoturno'
import { type Diaria, horasDaJornada, semAsDiarias } from '../adicionais/semAsDiarias'
import { type ContextoDaFolha, fechamentoGuardado, primeiroDiaJulgado } from './contexto'
import type { TrabalhoDoMes } from './variaveis'

/** Com o motivo de cada uma, para quem o pode ler. */
export function ausenciasDaPessoa({ ponto, motivos }: ContextoDaFolha, funcionarioId: string): Ausencia[] {
  const detalhes = mapaPorId(motivos.get(funcionarioId) ?? [])
  return (ponto.ocorrencias.get(funcionarioId) ?? []).map(ausencia => ({ ...detalhes.get(ausencia.id), ...ausencia }))
}

/** A que valia no mês, ainda que encerrada depois: sem ela, o plantão de quem saiu viraria quatro horas extras. */
export const lotacaoDaFolha = ({ escalas, competencia }: ContextoDaFolha, func: Funcionario): Lotacao | null =>
  lotacaoDoMes(escalas.get(func.id) ?? [], func, competencia) ?? null

function frequenciaNoMes(contexto: ContextoDaFolha, func: Funcionario, posto: Posto | null, mes: Mes) {
  const { ponto, escalas, zeradas, calendarios, config, agora, contratosDoCliente } = contexto
  const doPosto = posto && { postos: [posto], contratos: contratosDoCliente.get(posto.clienteId) }
  const { toleranciaAtrasoMin, minutosParaFalta } = config
  return frequenciaDaPessoa(
    {
      ...ponto,
      ...doPosto,
      mes,
      escalas,
      zeradas,
      calendarios,
      config,
      tolerancias: { toleranciaAtrasoMin, minutosParaFalta },
    },
    func,
    agora,
  )
}

type MesApurado = Pick<FrequenciaDaPessoa, 'freq' | 'escalaInfo' | 'turnosBatidos' | 'meusAjustes'>

function turnosTrabalhados(func: AlmocoDaPessoa, mes: Mes, frequencia: MesApurado): DiaTrabalhado[] {
  const teto = tetoDoTurno(frequencia.escalaInfo, mes)
  const foraDoVinculo = new Set(frequencia.freq.dias.flatMap(dia => (dia.foraDoVinculo ? dia.data : [])))
  return turnosDasBatidas(frequencia.turnosBatidos, opcoesDoResumo(func, teto), frequencia.escalaInfo).filter(
    ({ dia }) => !foraDoVinculo.has(dia) && !situacaoLancadaSemTrabalho(frequencia.meusAjustes.get(dia)),
  )
}

export function turnosDaFolha(
  func: AlmocoDaPessoa,
  mes: Mes,
  frequencia: MesApurado,
  diarias: readonly Diaria[] = [],
): DiaTrabalhado[] {
  const folgas = new Set(frequencia.freq.dias.flatMap(({ data, status }) => (status === 'extra' ? data : [])))
  const turnos = turnosTrabalhados(func, mes, frequencia)
  return semAsDiarias(turnos, diarias, dia => folgas.has(dia), frequencia.escalaInfo)
}

/** A jornada contra a qual a folha mede os turnos do mês. */
export function jornadaDoTrabalho(
  mes: Mes,
  { escalaInfo, calendario }: Pick<FrequenciaDaPessoa, 'escalaInfo' | 'calendario'>,
) {
  const jornada = jornadaComHorario(escalaInfo, diaDeReferencia(mes))
  return {
    jornada: cargaDaEscala(jornada),
    jornada12x36: escalaDe12Horas(jornada.tipoJornada),
    doze36NoDia: (dia: Dia) => escalaDe12Horas(jornadaNaData(escalaInfo, dia).tipoJornada),
    previstoDoDia: (dia: Dia) => cargaDoDia(escalaInfo, dia),
    feriados: calendario.feriados,
    diasDeRepouso: calendario.diasDeRepouso,
  }
}

export interface ApuracaoDaFolha {
  frequencia: FrequenciaDaPessoa
  /** Os dias que esta folha julga: até o corte, mais os que o fechamento antecipado do mês anterior deixou. */
  dias: DiaApurado[]
  /** Lançadas em dias com um turno inteiro batido. */
  faltasComBatidas: Dia[]
  /** Os de trabalho, de antes de a pessoa usar este relógio, de que não há batidas. */
  semBatidasAntesDoRelogio: Dia[]
  /** As que o DP deu por trabalhadas sem dizer a que horas. */
  noitesSemBatidas: Dia[]
  trabalho: TrabalhoDoMes
}

/** Num dia de escala zerada, é o período que diz se ele se paga: descontá-lo também como falta tiraria dois. */
export const faltasDaFolha = (dias: readonly DiaApurado[]): Dia[] =>
  dias.flatMap(({ data, status, escalaZerada }) => (status === 'falta' && !escalaZerada ? data : []))

function faltasComBatidas({ turnosBatidos }: FrequenciaDaPessoa, dias: readonly DiaApurado[]): Dia[] {
  const faltas = faltasDaFolha(dias)
  if (!faltas.length) return faltas
  const batidos = new Set(turnosDasBatidas(turnosBatidos).map(({ dia }) => dia))
  return faltas.filter(dia => batidos.has(dia))
}

const ERA_DE_TRABALHO: ReadonlySet<SituacaoDoDia> = new Set(['presente', 'atraso', 'falta', 'externo'])

/**
 * O dia da primeira lotação de um contrato acabado de começar: quem se registra tarde já lá trabalhava. Quem está há muito sem
 * nenhuma é do escritório.
 */
function primeiraLotacao(lotacoes: readonly Lotacao[], admissao = '', mes: Mes): Dia {
  if (admissao.slice(0, 7) < mesAnterior(mes)) return ''
  const doContrato = lotacoes.filter(
    lotacao => !ehFreelancer(lotacao) && (lotacaoEmVigor(lotacao) || diaEmQueFoiEncerrada(lotacao) > admissao),
  )
  return doContrato.map(diaEmQueFoiCriada).sort()[0] ?? ''
}

/** Antes do relógio não se julga ninguém: só apurando sem ele se sabe em que dias a escala pedia trabalho. */
function semBatidasAntesDoRelogio(
  { escalaInfo, turnosBatidos, minhasOcorr, meusAjustes, opcoes }: FrequenciaDaPessoa,
  lotacoes: readonly Lotacao[],
  mes: Mes,
  dias: readonly DiaApurado[],
  agora: Date,
): Dia[] {
  const { pontoDesde = '', admissao } = escalaInfo
  const lotadaDesde = primeiraLotacao(lotacoes, admissao, mes)
  const deAntes = dias.filter(
    ({ data, status }) => (data < pontoDesde && status !== 'falta') || (data < lotadaDesde && status === 'neutro'),
  )
  if (!deAntes.length) return []
  const freq = apurarTurnosDoMes({
    mes,
    turnosBatidos,
    ausencias: minhasOcorr,
    jornada: { ...escalaInfo, pontoDesde: undefined, semLotacao: undefined },
    opcoes,
    lancadas: meusAjustes,
    agora,
  })
  const deTrabalho = new Set(freq.dias.flatMap(({ data, status }) => (ERA_DE_TRABALHO.has(status) ? data : [])))
  for (const { dia } of turnosBatidos) deTrabalho.delete(dia)
  return deAntes.flatMap(({ data }) => (deTrabalho.has(data) ? data : []))
}

function noitesSemBatidas(
  { escalaInfo, turnosBatidos }: FrequenciaDaPessoa,
  dias: readonly DiaApurado[],
  noturno: ParametrosDoDp['noturno'],
): Dia[] {
  const { pontoDesde = '' } = escalaInfo
  const batidos = new Set(turnosBatidos.map(({ dia }) => dia))
  return dias.flatMap(({ data, trabalhadoMin }) => {
    if (!trabalhadoMin || data < pontoDesde || batidos.has(data)) return []
    const horas = horasDaJornada(escalaInfo, data)
    return horas && calcularAdicionalNoturno([horas], 0, normalizarParametrosNoturno(noturno)).minutosRelogio
      ? data
      : []
  })
}

/** O último dia que esta folha apura, da que fecha antes do fim do mês. */
export function corteDaApuracao(contexto: ContextoDaFolha, func: Funcionario): Dia | null | undefined {
  const { competencia, fechadas, apuradoAte } = contexto
  // Quem sai no mês não tem uma folha seguinte que pague os dias depois do corte.
  if (dataDaSaida(func)?.startsWith(competencia)) return null
  return apuradoAte ?? fechamentoGuardado(fechadas, competencia, contexto.empresaDe(func))?.apuradoAte
}

export function apurarParaAFolha(contexto: ContextoDaFolha, func: Funcionario, posto: Posto | null): ApuracaoDaFolha {
  const { competencia, hoje } = contexto
  const corte = corteDaApuracao(contexto, func)
  const desde = primeiroDiaJulgado(contexto, func)
  const lotacoes = contexto.escalas.get(func.id) ?? []

  const trecho = (mes: Mes, conta: (dia: Dia) => boolean) => {
    const frequencia = frequenciaNoMes(contexto, func, posto, mes)
    const dias = frequencia.freq.dias.filter(({ data }) => conta(data) && data < hoje)
    return {
      frequencia,
      dias,
      faltasComBatidas: faltasComBatidas(frequencia, dias),
      semBatidasAntesDoRelogio: semBatidasAntesDoRelogio(frequencia, lotacoes, mes, dias, contexto.agora),
      noitesSemBatidas: noitesSemBatidas(frequencia, dias, contexto.config.noturno),
      turnos: turnosDaFolha(func, mes, frequencia, contexto.diarias.get(func.id)).filter(({ dia }) => conta(dia)),
    }
  }
  const doMes = trecho(competencia, dia => !corte || dia <= corte)
  const anterior = mesAnterior(competencia)
  const sobrou = desde < `${competencia}-01` ? trecho(anterior, dia => dia >= desde) : null
  const trechos = sobrou ? [sobrou, doMes] : [doMes]
  const jornada = jornadaDoTrabalho(competencia, doMes.frequencia)
  // Os dias que sobraram do mês anterior medem-se pela jornada de então.
  const deAntes = sobrou && jornadaDoTrabalho(anterior, sobrou.frequencia)
  const noDia = (dia: Dia) => (deAntes && dia.startsWith(anterior) ? deAntes : jornada)

  return {
    frequencia: doMes.frequencia,
    dias: trechos.flatMap(({ dias }) => dias),
    faltasComBatidas: trechos.flatMap(({ faltasComBatidas }) => faltasComBatidas),
    semBatidasAntesDoRelogio: trechos.flatMap(({ semBatidasAntesDoRelogio }) => semBatidasAntesDoRelogio),
    noitesSemBatidas: trechos.flatMap(({ noitesSemBatidas }) => noitesSemBatidas),
    trabalho: {
      ...jornada,
      doze36NoDia: dia => noDia(dia).doze36NoDia(dia),
      previstoDoDia: dia => noDia(dia).previstoDoDia(dia),
      turnos: trechos.flatMap(({ turnos }) => turnos),
      feriados: new Set(trechos.flatMap(({ frequencia }) => [...frequencia.calendario.feriados])),
    },
  }
}
