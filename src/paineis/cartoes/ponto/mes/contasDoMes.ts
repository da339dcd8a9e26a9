/*
 * Holds the calculations behind the three month cards, each in two stages: an outer function takes
 * the month's data, and the function it returns handles one employee at a time. That shape lets a
 * caller redo one person without going through the others. Results are plain values, and null
 * means the person does not enter the calculation, which is different from a result of zero.
 * Pending issues and absences need only DadosDoMes, while overtime and night work also need the
 * money data in DadosDoDinheiro.
 */
import { empresaNoMes } from '@/cadastro/contrato/empresaDeOrigem'
import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import { fichaNaData } from '@/cadastro/contrato/vigenciaContratual'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { dataDaSaida, estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { ehEmpregado } from '@/cadastro/vinculo'
import { type adicionaisPelaRegua, baseDosAdicionais, comAHoraDaPessoa } from '@/convencoes/regua/adicionais'
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import type { Dia, Mes } from '@/data/calendario/dias'
import { diaDeReferencia } from '@/data/calendario/periodoDeApuracao'
import type { RegistrosDoPonto } from '@/escalas/batidas/registrosDoPonto'
import { jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import { horasPorSemanaDaPessoa, lotacaoDoMes } from '@/escalas/jornada/lotacaoNoPeriodo'
import type { Lotacao, Posto, RiscoDoPosto } from '@/escalas/tipos'
import type { Contrato } from '@/faturamento/tipos'
import { remuneracaoContratual } from '@/folha/adicionais/remuneracaoContratual'
import { leitorDoRisco } from '@/folha/adicionais/riscoDaPessoa'
import { jornadaDoTrabalho, turnosDaFolha } from '@/folha/calculo/trabalhoDoMes'
import { extrasDoMes, noturnoDoMes } from '@/folha/calculo/variaveis'
import { gratificacaoNoMes, horasDosLancamentos } from '@/folha/lancamentos/lancamentosDoMes'
import type { LancamentoDaPrevia } from '@/folha/lancamentos/tipos'
import { salarioDaCompetencia } from '@/folha/salario/salarioDaCompetencia'
import { montadorDeLinhas } from '@/ponto/frequencia/apurarFaltasDoMes'
import type { DiariasPorPessoa } from '@/ponto/frequencia/diariasReunidas'
import { type ExcecaoDeJornada, excecoesJornada, pessoaDasExcecoes } from '@/ponto/frequencia/excecoes'
import { type FaltaEmAberto, faltasEmAberto } from '@/ponto/frequencia/faltas'
import { frequenciaDaPessoa } from '@/ponto/frequencia/frequenciaDaPessoa'

/** O que os três cartões do mês leem, de todas as pessoas. */
export interface DadosDoMes {
  /**
   * The first seven characters of a day, as in 2026-03; adding -01 gives the start of the period.
   */
  mes: Mes
  hoje: Dia
  /** A hora cheia: por minuto, uma televisão ligada apuraria todo mundo sem parar. */
  agora: number
  escalas: ReadonlyMap<string, readonly Lotacao[]>
  postos: ReadonlyMap<string, Posto>
  contratosDoCliente: ReadonlyMap<string, readonly Contrato[]>
  calendarios: ReturnType<typeof calendariosDosPostos>
  config: ParametrosDoDp
  ponto: RegistrosDoPonto
}

/**
 * Shared by the absences and the money calculation, so both judge lateness and absence by the same
 * limits.
 */
const toleranciasDe = ({ toleranciaAtrasoMin, minutosParaFalta }: ParametrosDoDp) => ({
  toleranciaAtrasoMin,
  minutosParaFalta,
})

/** O que a jornada de cada um tem fora da lei, do dia 1º até hoje. */
export function contarPendencias({ mes, hoje, escalas, postos, contratosDoCliente, ponto }: DadosDoMes) {
  return (ficha: Funcionario): ExcecaoDeJornada[] => {
    // Someone without assignments is passed on with an empty list, and lotacao may come back
    // undefined; the lookups that follow allow for that.
    const lotacao = lotacaoDoMes(escalas.get(ficha.id) ?? [], ficha, mes)
    const posto = postos.get(lotacao?.postoId ?? '')
    const pessoas = [pessoaDasExcecoes(ficha, lotacao, posto, contratosDoCliente.get(posto?.clienteId ?? ''))]
    // The function works on a list of people, so it gets a list of one. The period ends at hoje,
    // which leaves the days still to come out of it.
    return excecoesJornada({ pontos: ponto.pontos, pessoas, de: `${mes}-01`, ate: hoje, hoje })
  }
}

export interface FaltasDeAlguem {
  /**
   * When false, faltas is empty because nothing could be assessed, not because nobody was absent.
   * Check this before reading an empty list as good news.
   */
  apurada: boolean
  faltas: FaltaEmAberto[]
  /** De quem não se consegue apurar. */
  nome: string
}

/** Nula para quem o ponto não julga. */
export function contarFaltas({ mes, hoje, agora, escalas, calendarios, config, ponto }: DadosDoMes) {
  // Built once for all the people. funcionarios stays empty because each record is handed to
  // linhaDe directly below.
  const linhaDe = montadorDeLinhas<Funcionario>({
    ...ponto,
    competencia: mes,
    funcionarios: [],
    escalas,
    calendarios,
    agora: new Date(agora),
    tolerancias: toleranciasDe(config),
    feriadosExtras: config.feriadosExtras,
  })
  return (ficha: Funcionario): FaltasDeAlguem | null => {
    const linha = linhaDe(ficha)
    if (!linha) return null
    // A line carries 'dias' only when the days could be assessed; this check also narrows the type
    // for faltasEmAberto.
    const apurada = 'dias' in linha
    return { apurada, nome: linha.funcionarioNome, faltas: apurada ? faltasEmAberto([linha], hoje) : [] }
  }
}

export interface VariaveisDeAlguem {
  /**
   * Minutes on the clock for extraMin and noturnoMin, but horasNoturnas is in hours as paid, so it
   * must not be derived from noturnoMin by dividing by 60.
   */
  extraMin: number
  noturnoMin: number
  horasNoturnas: number
  centavos: { extra: number; noturno: number }
  temSalario: boolean
  /** Falso: a extra se mediu contra oito horas por dia. */
  temHorario: boolean
}

interface DadosDoDinheiro extends DadosDoMes {
  riscos: ReadonlyMap<string, RiscoDoPosto>
  diarias: DiariasPorPessoa
  /** De cada pessoa, os que repetem: as gratificações de todo mês são salário. */
  recorrentes: ReadonlyMap<string, readonly LancamentoDaPrevia[]>
  baseLegal: BaseParaCalculo
  /** Nulo quando as convenções não mandam na folha. */
  adicionaisDe: ReturnType<typeof adicionaisPelaRegua>
}

/**
 * Overtime and night hours entered by hand are left out on purpose: the same empty value serves
 * everyone, and only punched work counts.
 */
const SEM_LANCAMENTOS = horasDosLancamentos([])

/** O contrato pelo qual a folha paga o mês: o aumento dado a meio dele só vale pelos dias em que valeu. */
const contratoDoMes = (ficha: Funcionario, mes: Mes): Funcionario => ({
  ...fichaNaData(ficha, diaDeReferencia(mes)),
  salarioCentavos: salarioDaCompetencia(ficha, mes, { desligamento: dataDaSaida(ficha) }).centavos ?? undefined,
})

/** As extras e o noturno como a folha os conta, só com o que foi batido. Nulos para quem ela não paga ou não trabalhou. */
export function contarVariaveis(dados: DadosDoDinheiro) {
  const { mes, hoje, agora, postos, contratosDoCliente, config, ponto, riscos, baseLegal, adicionaisDe } = dados
  // One reference day serves the contract, risk, pay, working pattern and weekly hours. Mixing
  // days could join the salary of one contract to the schedule of another.
  const dia = diaDeReferencia(mes)
  return (ficha: Funcionario): VariaveisDeAlguem | null => {
    const { id } = ficha
    // A missing list and an empty list of punches both stop here, before the heavier work below.
    // The employment test looks at the contract of the month, while the activity test looks at
    // hoje.
    if (!ponto.pontos.get(id)?.length || !ehEmpregado(noContratoDoMes(ficha, mes)) || !estaAtivaEm(ficha, hoje))
      return null
    const lotacoes = dados.escalas.get(id) ?? []
    const lotacao = lotacaoDoMes(lotacoes, ficha, mes)
    const posto = postos.get(lotacao?.postoId ?? '')
    const frequencia = frequenciaDaPessoa(
      {
        ...ponto,
        mes,
        escalas: dados.escalas,
        calendarios: dados.calendarios,
        config,
        tolerancias: toleranciasDe(config),
        postos: posto && [posto],
        contratos: posto && contratosDoCliente.get(posto.clienteId),
      },
      ficha,
      new Date(agora),
    )
    const turnos = turnosDaFolha(ficha, mes, frequencia, dados.diarias.get(id))
    // Punches may exist and still produce no shift for payroll; such a person is null, not a row
    // of zeros.
    if (!turnos.length) return null
    const risco = leitorDoRisco({ riscos, postos, config, baseLegal }, ficha, lotacoes)(dia, posto?.id)
    const contrato = contratoDoMes(ficha, mes)
    const { centavos, temSalario } = remuneracaoContratual(contrato, config, risco, dia, baseLegal)
    const gratificacao = gratificacaoNoMes(dados.recorrentes.get(id) ?? [], mes, empresaNoMes(ficha, mes))
    const trabalho = { ...jornadaDoTrabalho(mes, frequencia), turnos }
    // Undefined when the conventions do not rule payroll or give nothing for this person; the
    // company's own base from config then takes over below.
    const daConvencao = adicionaisDe?.(contrato, lotacao?.postoId, lotacao && jornadaNaData(lotacao, dia).tipoJornada)
    const { horarioPrevisto } = frequencia.escalaInfo
    const horasPorSemana = horasPorSemanaDaPessoa(contrato, lotacoes, dia, horarioPrevisto)
    const dela = comAHoraDaPessoa(daConvencao ?? baseDosAdicionais(config), horasPorSemana)
    // Both calculations read this same request, so they share pay, shifts and rules. Without a
    // salary the pay is 0 even if there is a bonus: the minutes are still counted, and somar
    // leaves the money out by temSalario. The night and overtime rules in config are replaced by
    // the person's own.
    const pedido = {
      competencia: mes,
      remuneracao: temSalario ? centavos + gratificacao : 0,
      trabalho,
      lancadas: SEM_LANCAMENTOS,
      config: { ...config, noturno: dela.noturno, horaExtra: dela.extra },
    }
    const extras = extrasDoMes(pedido)
    const noturno = noturnoDoMes(pedido)
    // Ordinary overtime and that of Sundays and holidays become one number: 90 and 480 minutes
    // give 570.
    return {
      extraMin: extras.minutosComuns + extras.minutosDomingoFeriado,
      noturnoMin: noturno.minutosRelogio,
      horasNoturnas: noturno.horasDePagamento,
      centavos: { extra: extras.totalCentavos, noturno: noturno.valorCentavos },
      temSalario,
      temHorario: trabalho.jornada.origem !== 'padrao',
    }
  }
}
