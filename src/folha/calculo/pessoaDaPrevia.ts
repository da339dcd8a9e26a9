import { afastamentosParaOInss, passadosTardeAoInss } from '@/afastamentos/afastamentosParaOInss'
import { situacaoPelosRegistros } from '@/afastamentos/ausencias/situacaoDoDia'
import { empresaDeOrigem, empresaNoDia } from '@/cadastro/contrato/empresaDeOrigem'
import type { MudancaDeContrato } from '@/cadastro/contrato/tipos'
import { contratoNaData, mudancasOrdenadas } from '@/cadastro/contrato/vigenciaContratual'
import { mesmoEmpregador } from '@/cadastro/empresas/mesmoEmpregador'
import { dataDaSaida } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { ehTempoParcial } from '@/cadastro/vinculo'
import { type BaseDosAdicionais, baseDosAdicionais, comAHoraDaPessoa } from '@/convencoes/regua/adicionais'
import { type Dia, diasEntre, type Mes, mesAnterior, ultimoDiaDoMes } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaDeReferencia } from '@/data/calendario/periodoDeApuracao'
import { agruparPor } from '@/data/empresa/agruparPor'
import { criarMemoria } from '@/data/empresa/criarMemoria'
import { somaDe } from '@/data/empresa/somaDe'
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import { naData } from '@/data/passado/passado'
import { repartirProporcional } from '@/data/texto/numeros'
import { BatidasPorAbrir } from '@/escalas/batidas/batidasReunidas'
import { situacaoLancadaSemTrabalho } from '@/escalas/batidas/tiposDeBatida'
import { DESCANSO_ENTRE_JORNADAS_MIN } from '@/escalas/conferir/conflitoDaNoite'
import { diasAjustadosValidos } from '@/escalas/jornada/escala'
import type { HorarioDoContrato } from '@/escalas/jornada/horarioDoPosto'
import { divisorDeHorasNaData } from '@/escalas/jornada/jornadaLegal'
import { jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import { horasPorSemanaDaPessoa, postoPorDia, postosDoDia, semanaEmCadaPosto } from '@/escalas/jornada/lotacaoNoPeriodo'
import { postoDeCadaDia } from '@/escalas/jornada/postoDeCadaDia'
import { seNaoTemPosto } from '@/escalas/jornada/semPosto'
import type { RiscoComNome } from '@/escalas/postos/riscoDoPosto'
import { DIAS_PARA_TROCAR } from '@/escalas/trocar/troca'
import type { DiaApurado } from '@/ponto/frequencia/apurarMes'
import { diasEntrePostos, diasSemLotacao } from '@/ponto/frequencia/diasSemLotacao'
import {
  type DiaTrabalhado,
  juntarTurnosDoDia,
  minutosDoIntervalo,
  naTolerancia,
} from '@/ponto/frequencia/diasTrabalhados'
import { periodosDeFeriasDe } from '@/ponto/frequencia/frequenciaDaPessoa'
import type { Batida } from '@/ponto/tipos'
import { diaPropostoDoAdiantamento, recebeTudoNoSalario } from '../adiantamento/planoDoAdiantamento'
import { extrasDosDias, normalizarParametrosHoraExtra } from '../adicionais/horaExtra'
import { remuneracaoMensal } from '../adicionais/remuneracaoContratual'
import { leitorDoRisco } from '../adicionais/riscoDaPessoa'
import type { Diaria } from '../adicionais/semAsDiarias'
import { saldoDoContrato } from '../decimo/saldosDoDecimo'
import { recibosDeFeriasDoMes } from '../ferias/recibosDoMes'
import type { DiasNoPosto } from '../folhaFechada'
import { deixadosEmOutraEmpresa, lancamentosPorPessoa } from '../lancamentos/lancamentosDoMes'
import { mediaDaLicenca } from '../maternidade/mediaDaLicenca'
import { lancamentosNoTermo } from '../rescisao/verbasDoMes'
import { AVOS_DO_MES, avoDoDia, avosDoVinculo, diaDoAvo } from '../salario/avosDoMes'
import { efeitoDaEscalaZeradaNoSalario } from '../salario/escalaZeradaSalario'
import { fatosDeAfastamento } from '../salario/fatosDeAfastamento'
import { type SalarioDesde, salariosDoMes } from '../salario/salarioDaCompetencia'
import type { OutroPagamentoNoMes } from '../tabelas/irrf'
import { contaDaPessoa } from './calcularFolhaDaPessoa'
import { type ContextoDaFolha, primeiroDiaJulgado } from './contexto'
import { mesDoPagamento } from './descontos'
import { contratoCobreOMes, depoisDaSaida, semContrato } from './diaSemContrato'
import type { AdicionaisNaFicha, OpcoesDoCalculo } from './opcoesDoCalculo'
import { jaComplementado, outrosPagamentosNoMes } from './outrosPagamentos'
import { pensaoAdiada } from './resultado'
import {
  type ApuracaoDaFolha,
  apurarParaAFolha,
  ausenciasDaPessoa,
  corteDaApuracao,
  faltasDaFolha,
  lotacaoDaFolha,
} from './trabalhoDoMes'

export const SEM_ALOCACAO = 'Sem alocação'

const NADA: readonly never[] = []

/** A ficha com este salário em qualquer mês: as mudanças datadas de salário deixam de valer, as outras ficam. */
export const comSalario = (func: Funcionario, salarioCentavos: number): Funcionario => ({
  ...func,
  salarioCentavos,
  vigenciasContratuais: func.vigenciasContratuais?.map(({ muda: { salarioCentavos: _, ...muda }, ...mudanca }) => ({
    ...mudanca,
    muda,
  })),
})

/** A ficha com o que se conhecia do salário quando o mês se pagou. */
export function comSalarioPago(func: Funcionario, salarioCentavos: number, salarios: readonly SalarioDesde[] = []) {
  const ficha = comSalario(func, salarioCentavos)
  if (salarios.length < 2) return ficha
  const outras = mudancasOrdenadas(ficha.vigenciasContratuais)
  const deSalario = salarios.map(({ desde, centavos }): MudancaDeContrato => {
    const doDia = outras.find(({ aPartirDe }) => aPartirDe === desde)
    const muda = { ...doDia?.muda, salarioCentavos: centavos }
    return { motivo: 'outro', antes: {}, em: '', ...doDia, aPartirDe: desde, dtEf: null, muda }
  })
  return { ...ficha, vigenciasContratuais: [...outras, ...deSalario] }
}

export function lugarDaPessoa(contexto: ContextoDaFolha, func: Funcionario) {
  const { id } = func
  const { calendarios, postos } = contexto
  const escala = lotacaoDaFolha(contexto, func)
  const posto = (escala && postos.get(escala.postoId)) ?? null
  const lotacoes = contexto.escalas.get(id) ?? NADA
  const postoNoDia = postoPorDia(lotacoes, func, ultimoDiaDoMes(contexto.competencia))
  const postosQuePedem = postosDoDia(lotacoes, func)
  return {
    escala,
    semLotacao: diasSemLotacao(lotacoes, contexto.competencia, () => []),
    zeradas: contexto.zeradas.get(id),
    posto,
    /** Nulo para quem ficou no mesmo o mês todo. */
    postoNoDia,
    postoEm: postoDeCadaDia({ calendarios, postos, postoId: escala?.postoId, postoNoDia, postosQuePedem }),
    regua: contexto.reguaDe(id).regua,
    calendario: calendarios.vivido(postoNoDia ?? escala?.postoId, postosQuePedem),
    ferias: contexto.ponto.ferias.get(id) ?? NADA,
    ocorrencias: ausenciasDaPessoa(contexto, id),
    efeitos: contexto.efeitosNosVales.get(id),
  }
}

type Lugar = ReturnType<typeof lugarDaPessoa>

const riscoNoDia = (contexto: ContextoDaFolha, func: Funcionario, { ocorrencias }: Lugar) =>
  leitorDoRisco(contexto, func, contexto.escalas.get(func.id) ?? NADA, ocorrencias)

/** O do posto da pessoa em cada dia. */
export function riscoDoPostoDela(contexto: ContextoDaFolha, func: Funcionario) {
  const lugar = lugarDaPessoa(contexto, func)
  const { postoNoDia, escala } = lugar
  const riscoEm = riscoNoDia(contexto, func, lugar)
  return (dia: Dia) => riscoEm(dia, postoNoDia ? postoNoDia(dia) : escala?.postoId)
}

/** O que a pessoa ganha por mês, como no dia: com os adicionais do posto, se não se disser outro, e as gratificações de então. */
export function remuneracaoNoDia(
  contexto: ContextoDaFolha,
  func: Funcionario,
  dia: Dia,
  riscoDoPosto = riscoDoPostoDela(contexto, func)(dia),
): number {
  const { config: ajustes, baseLegal } = contexto
  const lancamentos = lancamentosDoContrato(contexto, func)
  const quem = { ficha: func, ajustes, riscoDoPosto, lancamentos, empresaId: contexto.empresaDe(func) }
  return remuneracaoMensal(quem, dia, baseLegal).centavos
}

const MUDAM_O_RISCO: ReadonlySet<string> = new Set<keyof AdicionaisNaFicha>([
  'insalubridadePct',
  'adicionalPericulosidade',
  'opcaoAdicional',
])

function riscosDoMes(contexto: ContextoDaFolha, func: Funcionario, lugar: Lugar): OpcoesDoCalculo['riscosDoMes'] {
  const { escala, postoNoDia } = lugar
  const { competencia, escalas } = contexto
  const mudouNaFicha = func.anteriores?.some(
    ({ campo, ate }) => MUDAM_O_RISCO.has(campo) && ate.startsWith(competencia),
  )
  const teveVarias = (escalas.get(func.id) ?? NADA).length > 1
  if (!postoNoDia && !mudouNaFicha && !teveVarias) return undefined
  const riscoEm = riscoNoDia(contexto, func, lugar)
  const saida = dataDaSaida(func)
  const dias = avosDoVinculo(competencia, func.admissao, saida).map(avo => {
    const dia = diaDoAvo(competencia, avo, saida)
    const { insalubridadePct, adicionalPericulosidade, opcaoAdicional } = naData(func, dia)
    const naFicha = { insalubridadePct, adicionalPericulosidade, opcaoAdicional }
    return { avo, naFicha, risco: riscoEm(dia, postoNoDia ? postoNoDia(dia) : escala?.postoId) }
  })
  const trechos = agruparPor(dias, ({ risco, naFicha }) => [risco?.id, ...Object.values(naFicha)].join())
  return [...trechos.values()].map(doTrecho => {
    const { risco, naFicha } = doTrecho[0]!
    return { risco, naFicha, avos: doTrecho.map(({ avo }) => avo) }
  })
}

/** Um dia dividido por vários postos reparte-se sem perder quase nada. */
const PARTES_DO_DIA = 1000

/** Os dias do mês em cada posto, de quem mudou ou trabalha em vários; nada para quem os passou todos no da linha dele. */
function diasEmCadaPosto(
  { competencia, escalas }: ContextoDaFolha,
  func: Funcionario,
  { escala, postoNoDia }: Lugar,
): DiasNoPosto[] | undefined {
  const semanaEm = postoNoDia ? undefined : semanaEmCadaPosto(escalas.get(func.id) ?? NADA, func)
  if (!escala || !(postoNoDia || semanaEm)) return undefined
  const saida = dataDaSaida(func)
  const avos = avosDoVinculo(competencia, func.admissao, saida)
  const partes: Record<string, number> = {}
  for (const avo of avos) {
    const dia = diaDoAvo(competencia, avo, saida)
    const semana = semanaEm?.(dia) ?? { [postoNoDia?.(dia) ?? escala.postoId]: 1 }
    const doDia = repartirProporcional(PARTES_DO_DIA, semana) ?? { [escala.postoId]: PARTES_DO_DIA }
    for (const [postoId, parte] of Object.entries(doDia)) partes[postoId] = (partes[postoId] ?? 0) + parte
  }
  const postos = Object.entries(repartirProporcional(avos.length, partes) ?? {})
  if (postos.every(([postoId]) => postoId === escala.postoId)) return undefined
  return postos.map(([postoId, dias]) => ({ postoId, dias }))
}

/** Fechado, desconta-se o que foi pago; reaberto, nada; sem registro, vale o percentual da ficha, de quem o podia receber nesse dia. */
function quinzenalPago(
  contexto: ContextoDaFolha,
  func: Funcionario,
  { ferias, zeradas = [] }: Lugar,
): OpcoesDoCalculo['quinzenalPago'] {
  const { adiantados, adiantamentos, competencia, config } = contexto
  const pago = adiantados.get(func.id)
  if (pago) return { centavos: pago.centavos, pct: pago.pct }
  const empresaId = contexto.empresaDe(func)
  const nadaRecebeu =
    adiantamentos.some(registro => registro.empresaId === empresaId) ||
    recebeTudoNoSalario(func, competencia, config.adiantamento?.corteAdmissao) ||
    (ferias.length + zeradas.length > 0 &&
      !!situacaoPelosRegistros(ferias, zeradas, diaPropostoDoAdiantamento(config, empresaId, competencia)))
  return nadaRecebeu ? { centavos: 0, pct: 0 } : undefined
}

/** O que a pessoa recebe do mesmo empregador no mesmo mês que esta folha, como está agora. */
export function pagosComEstaFolha(
  contexto: ContextoDaFolha,
  func: Funcionario,
  mesDoPagamento: Mes,
  doMesmoEmpregador = mesmoEmpregador(contexto.empresas, contexto.empresaDe(func)),
): OutroPagamentoNoMes[] {
  const { id } = func
  const rescisoes = contexto.rescisoes.get(id) ?? NADA
  return outrosPagamentosNoMes({
    mesDoPagamento,
    funcionarioId: id,
    func,
    doMesmoEmpregador,
    ficha: rescisoes.length ? contexto.registros.funcionarios.find(ficha => ficha.id === id) : undefined,
    fechadas: [...contexto.fechadasDoMesAnterior, ...contexto.pagasComAsDesteMes],
    complementares: contexto.complementares,
    rescisoes,
  })
}

/** Quem já foi pago fica com o que se somou então: um pagamento posterior não muda o mês fechado. */
function oQueMaisSePagou(contexto: ContextoDaFolha, func: Funcionario, empresaId: string) {
  const { linhasPagas, complementaresDoMes, config, competencia } = contexto
  const paga = linhasPagas.get(func.id)
  if (paga) return { outrosPagamentos: paga.r.outrosPagamentos, jaComplementado: paga.r.jaComplementado }
  return {
    outrosPagamentos: pagosComEstaFolha(contexto, func, mesDoPagamento(config, empresaId, competencia)),
    jaComplementado: jaComplementado(complementaresDoMes, func.id),
  }
}

function pagaComAAnterior({ config, competencia }: ContextoDaFolha, func: Funcionario, empresaId: string): boolean {
  const anterior = mesAnterior(competencia)
  const pagoEm = mesDoPagamento(config, empresaDeOrigem(func, anterior) ?? empresaId, anterior)
  return pagoEm === mesDoPagamento(config, empresaId, competencia)
}

function afastamentoNoMes(
  contexto: ContextoDaFolha,
  func: Funcionario,
  lugar: Lugar,
  diasComPonto: Dia[],
  competencia = contexto.competencia,
) {
  const periodos = contexto.zeradas.get(func.id)
  if (!periodos) return undefined
  const { ocorrencias: ausencias, ferias } = lugar
  return efeitoDaEscalaZeradaNoSalario({
    competencia,
    periodos,
    fatos: fatosDeAfastamento({ ausencias, periodos, ferias, contagens: contexto.contagens.get(func.id) }),
    diasComPonto,
    admissao: func.admissao,
    desligamento: dataDaSaida(func),
    ferias: periodosDeFeriasDe(ferias).map(({ inicio, fim }) => ({ de: inicio, ate: fim })),
  })
}

/** Se, num mês que vem depois do que se apura, o afastamento não deixa salário nenhum. */
export const ficaSemSalario = (contexto: ContextoDaFolha, func: Funcionario, mes: Mes): boolean =>
  afastamentoNoMes(contexto, func, lugarDaPessoa(contexto, func), [], mes)?.avosNaoPagos === AVOS_DO_MES

/** Só a escala zerada tira dias do salário: sem ela, a empresa pagaria também os que já são do INSS. */
function inssSemEscalaZerada({ competencia, zeradas }: ContextoDaFolha, func: Funcionario, lugar: Lugar): Dia | null {
  if (!lugar.ocorrencias.length) return null
  const periodos = zeradas.get(func.id) ?? NADA
  const { ocorrencias: ausencias, ferias } = lugar
  const pedido = { ausencias, periodos, ferias, desde: `${competencia}-01` }
  const primeiros = [...afastamentosParaOInss(pedido), ...passadosTardeAoInss(pedido)].map(um => um.primeiroDoInss)
  const primeiro = primeiros.sort()[0]
  return primeiro && primeiro <= ultimoDiaDoMes(competencia) ? primeiro : null
}

function feriasNoMes(contexto: ContextoDaFolha, func: Funcionario, lugar: Lugar, risco: RiscoComNome | null) {
  const { competencia, config, baseLegal } = contexto
  if (!lugar.ferias.length) return NADA
  const daPessoa = {
    remuneracaoBaseCentavos: remuneracaoNoDia(contexto, func, diaDeReferencia(competencia), risco),
    funcionario: func,
    perfis: config.perfis,
    patPorEmpresa: config.patPorEmpresa,
    ...lugar.calendario,
  }
  return recibosDeFeriasDoMes(lugar.ferias, competencia, daPessoa, baseLegal).recibos
}

const diasSemTrabalho = (dias: readonly DiaApurado[]) =>
  dias.flatMap(({ data, status }) => (status !== 'falta' && situacaoLancadaSemTrabalho(status) ? { data, status } : []))

/** Os trabalhados que eram de folga, e passaram a dias como os outros por se folgar noutro, com os minutos de cada um. */
function folgasTrocadas(diasAjustados: unknown, dias: readonly DiaApurado[]) {
  const trocados = diasAjustadosValidos(diasAjustados)
  const emTroca = (dia: Dia) =>
    trocados.some(({ data, trabalha }) => !trabalha && Math.abs(diasEntre(data, dia) ?? Infinity) <= DIAS_PARA_TROCAR)
  return trocados.flatMap(({ data, trabalha }) => {
    const minutos = (trabalha && dias.find(dia => dia.data === data)?.trabalhadoMin) || 0
    return minutos && emTroca(data) ? { data, minutos } : []
  })
}

/** Sair uns minutos depois da hora não dá uma linha na conferência do mês. */
const MENOR_FALTA_DE_DESCANSO_MIN = 15

/** O que falta para as 11 horas entre o turno de um dia e o de outro, no dia em que se voltou: é devido como hora extra. */
function descansosEmFalta(turnos: readonly DiaTrabalhado[]) {
  const dias = juntarTurnosDoDia(turnos)
  return dias.slice(1).flatMap((volta, i) => {
    const saida = dias[i]!
    // A hora extra já paga a dobra inteira.
    if (saida.dobra || volta.dobra) return []
    const minutos = DESCANSO_ENTRE_JORNADAS_MIN - minutosDoIntervalo({ inicioMs: saida.fimMs, fimMs: volta.inicioMs })
    return minutos >= MENOR_FALTA_DE_DESCANSO_MIN ? { data: volta.dia, minutos } : []
  })
}

/** Guarda-se no aparelho, de milhares de pessoas: sem o que só a conta precisa, como as folgas. */
function resumoDaApuracao(
  { frequencia: { freq, escala }, dias, trabalho, ...apurada }: ApuracaoDaFolha,
  feriadoDevido: (dia: Dia) => boolean,
  diarias: readonly Diaria[] = NADA,
) {
  const turnosDoDia = agruparPor(trabalho.turnos, ({ dia }) => dia)
  const foraDaJornada = ({ data, trabalhadoMin, emFolga }: DiaApurado) =>
    emFolga || (trabalhadoMin > 0 && feriadoDevido(data))
  // Nem a dobra, que a hora extra já paga inteira, nem a diária. A que ainda está sem a saída não se sabe se passou dela.
  const faltaPagar = (dia: DiaApurado) =>
    turnosDoDia.get(dia.data)?.every(({ dobra }) => !dobra) ??
    !((dia.trabalhadoMin && !foraDaJornada(dia)) || diarias.some(({ data }) => data === dia.data))
  const porPagar = (data: Dia) =>
    somaDe(
      extrasDosDias(turnosDoDia.get(data) ?? [], trabalho.jornada, trabalho),
      ({ minutosTrabalhados, minutosExtras }) => minutosTrabalhados - minutosExtras,
    )
  return {
    temJornada: !!escala?.tipoJornada,
    apuravel: !!escala?.tipoJornada && freq.apuravel,
    diasDeFalta: faltasDaFolha(dias),
    diasAbonados: diasSemTrabalho(dias).flatMap(({ data, status }) => (status === 'folga' ? [] : data)),
    faltasComBatidas: apurada.faltasComBatidas,
    semBatidasAntesDoRelogio: apurada.semBatidasAntesDoRelogio,
    noitesSemBatidas: apurada.noitesSemBatidas,
    diasTrabalhados: turnosDoDia.size,
    /** Com os minutos que a folha não paga: zero, se ninguém disse a que horas foi. */
    folgasTrabalhadas: dias.flatMap(dia => {
      if (!(dia.status === 'extra' || foraDaJornada(dia)) || !faltaPagar(dia)) return []
      const minutos = porPagar(dia.data)
      return turnosDoDia.has(dia.data) && naTolerancia(minutos) ? [] : { data: dia.data, minutos }
    }),
    descansosEmFalta: descansosEmFalta(trabalho.turnos),
    diasDeDiaria: dias.flatMap(({ data }) => (diarias.some(diaria => diaria.data === data) ? data : [])),
    folgasTrocadas: escala?.diasAjustados?.length ? folgasTrocadas(escala.diasAjustados, dias) : NADA,
    diasSemHorario: dias.filter(({ status }) => status === 'externo').length,
    diasComBatidaFaltando: freq.diasComBatidaFaltando.map(({ data }) => data),
    diasDeMeioIntervalo: freq.diasDeMeioIntervalo,
  }
}

/** As horas por semana da pessoa no fim do mês; se mudaram nele, também as de cada dia cujas horas extras esta folha paga. */
function horasDaPessoa(contexto: ContextoDaFolha, func: Funcionario, previsto?: HorarioDoContrato) {
  const { competencia, escalas } = contexto
  const lotacoes = escalas.get(func.id) ?? NADA
  const horasEm = (dia: Dia) => horasPorSemanaDaPessoa(contratoNaData(func, dia), lotacoes, dia, previsto)
  const saida = dataDaSaida(func)
  const dias = avosDoVinculo(competencia, func.admissao, saida).map(avo => diaDoAvo(competencia, avo, saida))
  const noFim = horasEm(dias.at(-1) ?? diaDeReferencia(competencia))
  const corte = corteDaApuracao(contexto, func)
  const apurados = dias.filter(dia => !corte || dia <= corte)
  return { noFim, deCadaDia: apurados.length && horasEm(apurados[0]!) !== noFim ? apurados.map(horasEm) : [noFim] }
}

/** Dois postos que pagam o mesmo são um só: as horas deles somam-se antes de se arredondar. Nada, para os que são os da última. */
function soOsOutros<Parametros>(daUltima: Parametros) {
  const umDeCada = criarMemoria<Parametros | undefined>()
  umDeCada(JSON.stringify(daUltima), () => undefined)
  return (parametros: Parametros) => umDeCada(JSON.stringify(parametros), () => parametros)
}

interface OndeEsta {
  postoId: string | null | undefined
  empresaId: string | undefined
}

/** O posto e a empresa da pessoa em cada dia; nada, para quem nunca teve outros. */
export function ondeEstaEm(func: Funcionario, { escala, postoEm }: Lugar): ((dia: Dia) => OndeEsta) | undefined {
  if (!(postoEm || func.empresasAnteriores)) return undefined
  return dia => ({ postoId: postoEm?.(dia)?.id ?? escala?.postoId, empresaId: empresaNoDia(func, dia) })
}

/**
 * Os parâmetros do DP, com o noturno e a hora extra da convenção da pessoa, pela hora dela. De quem no mês passou de uma convenção a
 * outra são os da última, e `deAntes` diz os dos dias em que ainda valia outra.
 */
function adicionaisDaPessoa(
  contexto: ContextoDaFolha,
  func: Funcionario,
  lugar: Lugar,
  horasDeCadaDia: readonly (number | null)[],
) {
  const { config, reguaDe, competencia } = contexto
  const { escala } = lugar
  const { adicionaisDe, enquadramentoSindical } = reguaDe(func.id)
  // Os da empresa, tal e qual: milhares de cópias custariam outras tantas contas.
  if (!adicionaisDe && !horasDeCadaDia.some(ehTempoParcial)) return { parametros: config }
  const dia = diaDeReferencia(competencia)
  const contrato = contratoNaData(func, dia)
  const jornadaEm = (quando: Dia) => escala && jornadaNaData(escala, quando).tipoJornada
  const adicionaisEm = ({ postoId, empresaId }: OndeEsta, tipoJornada = jornadaEm(dia)): BaseDosAdicionais => {
    const daConvencao = adicionaisDe?.({ ...contrato, empresaId }, postoId, tipoJornada)
    const { noturno, extra } = comAHoraDaPessoa(daConvencao ?? baseDosAdicionais(config), ...horasDeCadaDia)
    return { noturno, extra }
  }
  const { noturno, extra: horaExtra } = adicionaisEm({ postoId: escala?.postoId, empresaId: func.empresaId })
  const parametros = { ...config, ...(adicionaisDe && { enquadramentoSindical }), noturno, horaExtra }
  const ondeEsta = adicionaisDe && ondeEstaEm(func, lugar)
  if (!ondeEsta) return { parametros }

  const [outroNoturno, outraExtra] = [soOsOutros(noturno), soOsOutros(horaExtra)]
  const lembrar = criarMemoria<Partial<BaseDosAdicionais>>()
  const deAntes = (quando: Dia) => {
    const [onde, tipoJornada] = [ondeEsta(quando), jornadaEm(quando)]
    return lembrar([onde.postoId, onde.empresaId, tipoJornada].join('\n'), () => {
      // A quem só mudou de jornada, a convenção paga o mês todo pela mesma.
      const [noMes, noDia] = [adicionaisEm(onde), adicionaisEm(onde, tipoJornada)]
      return {
        noturno: outroNoturno(noMes.noturno) && outroNoturno(noDia.noturno),
        extra: outraExtra(noMes.extra) && outraExtra(noDia.extra),
      }
    })
  }
  return { parametros, deAntes }
}

/** As que chegaram ao servidor dias depois, dos dias que esta folha paga. */
function batidasTardias(contexto: ContextoDaFolha, func: Funcionario): readonly Batida[] {
  const { ponto, competencia } = contexto
  const tardias = ponto.pontos.get(func.id)?.filter(batida => batida.chegouTarde && !batida.desconsiderada)
  if (!tardias?.length) return NADA
  const desde = primeiroDiaJulgado(contexto, func)
  return tardias.filter(({ data }) => {
    const dia = diaNoFuso(data)
    return dia >= desde && dia.slice(0, 7) <= competencia
  })
}

/** Sem isto, a conferência do mês teria de abrir as batidas de todos os que entraram ou saíram. */
function soBateuNoContrato({ ponto, competencia }: ContextoDaFolha, func: Funcionario): boolean {
  if (contratoCobreOMes(func, competencia)) return true
  const batidas = ponto.pontos.get(func.id) ?? NADA
  return batidas.every(({ data, desconsiderada }) => {
    const dia = diaNoFuso(data)
    return desconsiderada || !dia.startsWith(competencia) || !(depoisDaSaida(func, dia) || semContrato(func, dia))
  })
}

/**
 * Os lançamentos que já vão noutro termo: no do contrato anterior, ou no de quem sai no mês seguinte e o confirmou antes de se
 * fechar este, que leva o saldo do 13º.
 */
function levadosPorOutroTermo(
  { rescisoes, competencia }: ContextoDaFolha,
  { id, admissao = '' }: Funcionario,
): readonly string[] {
  const outros = rescisoes.get(id)?.filter(um => um.dtDeslig < admissao || um.dtDeslig.slice(0, 7) > competencia)
  return outros?.flatMap(lancamentosNoTermo) ?? NADA
}

/** Sem os que outro termo já levou. O que se repetia acabou com o contrato dele. */
function lancamentosDoContrato(contexto: ContextoDaFolha, func: Funcionario) {
  const gravados = contexto.lancamentos.get(func.id) ?? NADA
  const levados = levadosPorOutroTermo(contexto, func)
  return levados.length ? gravados.filter(lancado => lancado.recorrente || !levados.includes(lancado.id)) : gravados
}

function saldosDoDecimo(contexto: ContextoDaFolha, func: Funcionario) {
  const saldos = contexto.saldosDoDecimo.get(func.id) ?? NADA
  if (!saldos.length) return saldos
  const { contratosAnteriores } = contexto.registros.funcionarios.find(({ id }) => id === func.id) ?? {}
  const levados = levadosPorOutroTermo(contexto, func)
  return saldos.filter(
    saldo => saldoDoContrato(saldo, { admissao: func.admissao, contratosAnteriores }) && !levados.includes(saldo.id),
  )
}

/** Uma linha da prévia: junta o mês da pessoa e faz a conta dela. */
export function calcularPessoaDaPrevia(contexto: ContextoDaFolha, func: Funcionario) {
  const { competencia, baseLegal } = contexto
  const empresaId = contexto.empresaDe(func)
  const lugar = lugarDaPessoa(contexto, func)
  const postoRisco = riscoNoDia(contexto, func, lugar)(diaDeReferencia(competencia), lugar.posto?.id)
  const apurada = apurarParaAFolha(contexto, func, lugar.posto)
  const { feriados, doze36NoDia, turnos } = apurada.trabalho
  const diasComPonto = turnos.map(({ dia }) => dia)
  const afastamento = afastamentoNoMes(contexto, func, lugar, diasComPonto)
  // O que um contrato anterior ficou a dever se descontou no acerto dele.
  const novo = !!func.admissao?.startsWith(competencia)
  const { lancamentos: daLicenca, soDe: mediaDaLicencaSoDe } = mediaDaLicenca(contexto.zeradas.get(func.id) ?? NADA, {
    competencia,
    avos: afastamento ? afastamento.avosDeMaternidade + afastamento.avosDeProrrogacao : 0,
    admissao: func.admissao,
  })
  const anterior = novo ? undefined : contexto.linhasDoMesAnterior.get(func.id)?.r
  const adiadoDoMesAnteriorCentavos = anterior?.descontoAdiado ?? 0
  const gravados = lancamentosDoContrato(contexto, func)
  const horas = horasDaPessoa(contexto, func, apurada.frequencia.escalaInfo.horarioPrevisto)
  const { parametros, deAntes } = adicionaisDaPessoa(contexto, func, lugar, horas.deCadaDia)
  const horaExtra = normalizarParametrosHoraExtra(parametros.horaExtra)
  // No 12x36 a lei dá o feriado por compensado, e só o deve a convenção que o paga.
  const feriadoDevido = (dia: Dia) =>
    feriados.has(dia) && !!doze36NoDia?.(dia) && !(deAntes?.(dia).extra ?? horaExtra).regra12x36
  const apuracao = resumoDaApuracao(apurada, feriadoDevido, contexto.diarias.get(func.id))
  const faltas = apuracao.diasDeFalta.length
  const opcoes: OpcoesDoCalculo = {
    competencia,
    postoRisco,
    riscosDoMes: riscosDoMes(contexto, func, lugar),
    faltas,
    afastamento,
    lugar,
    adiadoDoMesAnteriorCentavos,
    // As folhas mais antigas não dizem de que descontos é o que não coube.
    ...(anterior?.descontosQueNaoCouberam && {
      pensaoAtrasadaCentavos: pensaoAdiada(anterior) + (anterior.pensaoAtrasada ?? 0),
    }),
    diasDeFalta: apuracao.diasDeFalta,
    diasSemTrabalho: [
      ...diasSemTrabalho(apurada.dias),
      ...diasEntrePostos(apurada.frequencia, contexto.escalas.get(func.id)).map(data => ({ data, status: 'folga' })),
    ],
    encargos: contexto.encargosDe(empresaId),
    trabalho: { ...apurada.trabalho, adicionaisDeAntes: deAntes },
    feriasDaCompetencia: feriasNoMes(contexto, func, lugar, postoRisco),
    lancamentos: [
      ...(lancamentosPorPessoa(gravados, competencia, empresaId).get(func.id) ?? []),
      ...saldosDoDecimo(contexto, func),
      ...daLicenca,
    ],
    quinzenalPago: quinzenalPago(contexto, func, lugar),
    descontoDosAcertos: contexto.descontosDosAcertos.get(func.id),
    ...oQueMaisSePagou(contexto, func, empresaId),
    pagaComAAnterior: pagaComAAnterior(contexto, func, empresaId),
  }
  const conta = contaDaPessoa(func, parametros, opcoes, baseLegal)
  const saida = dataDaSaida(func)
  return {
    ...conta,
    func,
    empresaId,
    postoRisco,
    faltas,
    apuracao,
    adiadoDoMesAnteriorCentavos,
    salariosDoMes: salariosDoMes(func, competencia),
    horasPorSemana: horas.noFim,
    /** Por que regra e divisor valem as horas que se lançam à mão. */
    regra12x36: horaExtra.regra12x36,
    divisorHoras: divisorDeHorasNaData(horaExtra.divisorHoras, ultimoDiaDoMes(competencia)),
    interruptores: contexto.reguaDe(func.id).interruptores,
    postoId: lugar.escala?.postoId || null,
    postos: diasEmCadaPosto(contexto, func, lugar),
    // Quem é do escritório, ou da reserva técnica, tem horário e não tem posto.
    postoNome: lugar.escala?.postoId
      ? (lugar.posto?.nome ?? lugar.escala.postoNome ?? seNaoVeio('postos', 'posto removido'))
      : seNaoTemPosto(SEM_ALOCACAO),
    clienteId: lugar.posto?.clienteId ?? null,
    vaForaDaFichaCentavos: conta.beneficios.vaForaDaFichaCentavos,
    /** Os de afastamento que a empresa não paga, caibam ou não no vínculo. */
    avosSemSalario: afastamento?.avosNaoPagos ?? 0,
    /** Descontado pelo percentual da ficha: ninguém registrou que foi pago. */
    adiantamentoPresumido: !opcoes.quinzenalPago && conta.r.adiantamentoQuinzenal > 0,
    pendenciaDoAfastamento: afastamento?.pendencia ?? null,
    diasComPontoSemSalario: afastamento
      ? afastamento.diasComPonto.filter(dia => afastamento.semSalario.includes(avoDoDia(dia)))
      : NADA,
    mediaDaLicencaSoDe,
    doInssSemZerarDesde: inssSemEscalaZerada(contexto, func, lugar),
    lancamentosDeOutraEmpresa: deixadosEmOutraEmpresa(gravados, competencia, empresaId).length,
    batidasTardias: batidasTardias(contexto, func),
    soBateuNoContrato: soBateuNoContrato(contexto, func),
    diaDaSaida: saida?.startsWith(competencia) ? saida : null,
  }
}

export type PessoaDaPrevia = ReturnType<typeof calcularPessoaDaPrevia>

/** Tudo de que a linha de uma pessoa depende: enquanto nada disto muda, a conta guardada vale. */
export function entradasDaPessoa(contexto: ContextoDaFolha): (func: Funcionario) => unknown[] {
  const { competencia, hoje, apuradoAte, baseLegal, config, empresas, ponto } = contexto
  const deTodos = [
    [competencia, hoje, apuradoAte, baseLegal, config, empresas, contexto.fechadas, contexto.adiantamentos],
    [contexto.postos, contexto.riscos, contexto.contratosDoCliente, contexto.linhasDoMesAnterior],
    [contexto.reguaDe, contexto.entradasDosSaldos],
    [contexto.complementares, contexto.complementaresDoMes, contexto.pagasComAsDesteMes],
  ]
  const { pontos, ...outrosDoPonto } = ponto
  const porPessoa = [
    // Para saber se as batidas mudaram, não é preciso abri-las.
    pontos instanceof BatidasPorAbrir ? pontos.fechadas : pontos,
    ...Object.values(outrosDoPonto),
    contexto.escalas,
    contexto.zeradas,
    contexto.motivos,
    contexto.efeitosNosVales,
    contexto.contagens,
    contexto.descontosDosAcertos,
    contexto.lancamentos,
    contexto.rescisoes,
    contexto.diarias,
  ]
  return func => [deTodos, func, ...porPessoa.map(lista => lista.get(func.id))]
}
