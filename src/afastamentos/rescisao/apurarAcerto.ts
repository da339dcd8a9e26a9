import { descontosDoMes, descontosForaDoRecibo } from '@/beneficios/perfis/descontosDoMes'
import { diaDaTransferencia } from '@/cadastro/contrato/empresaDeOrigem'
import { fgtsPctDaPessoa } from '@/cadastro/empresas/encargos'
import { mesmoEmpregador } from '@/cadastro/empresas/mesmoEmpregador'
import { fimDoContratoATermo } from '@/cadastro/prazos/experiencia'
import { fimDoContratoAnterior } from '@/cadastro/readmissao'
import type { Funcionario } from '@/cadastro/tipos'
import { ehAprendiz, ehEmpregado } from '@/cadastro/vinculo'
import { parteDoPiso } from '@/convencoes/pisosDaFolha'
import type { BaseParaCalculo } from '@/data/base/linhas'
import {
  type Dia,
  diasEntre,
  ehDiaIso,
  type Mes,
  type Periodo,
  proximaCompetencia,
  somarDias,
  somarMeses,
  ultimoDiaDoMes,
} from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr, diaEMes } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { naData } from '@/data/passado/passado'
import { compararTexto, emLista } from '@/data/texto/basico'
import { formatarCentavos, formatarCentavosSemMoeda } from '@/data/texto/dinheiro'
import type { RegistrosDoPonto } from '@/escalas/batidas/registrosDoPonto'
import { type ContextoDaFolha, montadorDoContexto } from '@/folha/calculo/contexto'
import { percentualDe } from '@/folha/calculo/ganhos'
import { outrosPagamentosNoMes } from '@/folha/calculo/outrosPagamentos'
import { calcularPessoaDaPrevia, type PessoaDaPrevia, remuneracaoNoDia } from '@/folha/calculo/pessoaDaPrevia'
import { descontosDoDecimo, type RegistrosDaFolha } from '@/folha/calculo/registrosDaFolha'
import { mesesSemAvoPorFaltas } from '@/folha/decimo/avos'
import { saldoDoContrato } from '@/folha/decimo/saldosDoDecimo'
import { devidoPelosOutrosDiasDasFerias } from '@/folha/diferencas/causas'
import { fgtsAcumulado } from '@/folha/fechamento/mesesDaFolha'
import type { FolhaFechada } from '@/folha/folhaFechada'
import { ehDaEmpresa } from '@/folha/lancamentos/lancamentosDoMes'
import { travaDoMes } from '@/folha/lancamentos/travaDoMes'
import { diaDePagamentoDaRescisao } from '@/folha/parametros/diasDePagamento'
import { COM_A_CONVENCAO_VENCIDA, minimoDoMes, seguiaConvencaoVencida } from '@/folha/previa/conferencias/convencao'
import { faltasPorFaltaDeBatida, semNenhumTurno } from '@/folha/previa/faltasPorFaltaDeBatida'
import {
  descontosDoMesDaSaida,
  FONTE_DO_VALE,
  lancadosDepoisDaSaida,
  pagoDepoisDaSaida,
  resultadosFechados,
  valoresFechadosDoMesDaSaida,
  variaveisDoMesDaSaida,
} from '@/folha/rescisao/mesDaSaida'
import { contratoSeguinte } from '@/folha/rescisao/noContratoDaSaida'
import { avosAteOMesAnterior, mesDoPagamentoDaRescisao, prazoDePagamentoDaRescisao } from '@/folha/rescisao/prazos'
import type { EntradaDaRescisao } from '@/folha/rescisao/termo'
import type { TipoDeDesligamento } from '@/folha/rescisao/tiposDeDesligamento'
import { lancamentosNoTermo } from '@/folha/rescisao/verbasDoMes'
import { avosQueFaltamAFevereiro } from '@/folha/salario/avosDoMes'
import { deducoesDaFicha } from '@/folha/tabelas/deducoesDaFicha'
import type { Batida } from '@/ponto/tipos'
import { afastadaNoAno, mesesSemTrabalho } from '../decimo/afastadaNoAno'
import { feriasDeAntesDoSistema, type QuemTiraFerias } from '../ferias/deAntesDoSistema'
import { saldosDosAquisitivos } from '../ferias/lancamento'
import type { Ferias } from '../tipos'
import { avisosDasFeriasCanceladas, decimoJaPagoNoAno, mediaDeVariaveisNaRescisao } from './jaPago'
import { mesesDaMedia, type PontoDaPessoa, SEM_PONTO, variaveisPeloPonto } from './mediaPeloPonto'
import {
  adiantadoNosSeguintes,
  afastamentosNoContrato,
  complementaresDaPessoa,
  decimosDaPessoa,
  folhasDaPessoa,
  type RegistrosDoAcerto,
} from './registrosDoAcerto'

/** Por que a pessoa não tem acerto com esse último dia. */
export function recusaDoAcerto(func: Funcionario, desligamento: Dia): string | null {
  if (!ehEmpregado(func)) return 'Só quem é empregado tem termo de rescisão.'
  if (func.contratacaoCancelada) return 'A contratação foi cancelada: não há contrato a rescindir.'
  if (!ehDiaIso(func.admissao)) return 'A ficha não tem a data de admissão: preencha na aba Contrato.'
  if (!ehDiaIso(desligamento)) return 'Informe o último dia trabalhado.'
  if (desligamento < func.admissao) return 'A saída não pode ser antes da admissão.'
  const chegada = diaDaTransferencia(func)
  return chegada && desligamento < chegada
    ? `A pessoa só chegou a esta empresa em ${diaBr(chegada)}, por transferência: a saída não pode ser antes.`
    : null
}

/**
 * As férias marcadas para depois da saída não vão acontecer: os dias continuam devidos, e o que deles já se pagou abate-se. Do pagamento que
 * não guardou os valores não se sabe quanto foi, e as férias dão-se por tiradas.
 */
export function feriasNaSaida(
  ficha: QuemTiraFerias,
  desligamento: Dia,
  ferias: readonly Ferias[],
  faltas: readonly Dia[],
) {
  const porGozar = ferias.filter(({ inicio }) => inicio > desligamento)
  const pagas = porGozar.filter(({ status }) => status === 'Paga')
  const tiradas = ferias.filter(uma => !porGozar.includes(uma) || (pagas.includes(uma) && !uma.valores))
  const { acertadas, semResposta } = feriasDeAntesDoSistema(ficha, tiradas, faltas)
  const valem = [...tiradas, ...acertadas]
  const ninguemDisse = (inicioISO: Dia) => semResposta.some(({ aquisitivoDe }) => aquisitivoDe === inicioISO)
  const ateASaida = faltas.filter(dia => dia <= desligamento)
  // O período que acaba no último dia foi trabalhado inteiro.
  const periodos = saldosDosAquisitivos(ficha.admissao, valem, somarDias(desligamento, 1), ateASaida)
  const emCurso = periodos.find(({ completo }) => !completo)
  return {
    pagasPorGozarCentavos: somaDe(pagas, ({ inicio, valores }) => {
      if (!valores) return 0
      // O 13º adiantado para o ano da saída já se abate do 13º do termo.
      const noDecimo = inicio.slice(0, 4) === desligamento.slice(0, 4) ? valores.adiantamento13Centavos : 0
      return Math.max(0, valores.liquidoCentavos - noDecimo)
    }),
    feriasVencidas: periodos.flatMap(({ periodo, completo, saldo }) =>
      completo && saldo
        ? {
            de: periodo.inicioISO,
            ate: periodo.fimISO,
            dias: saldo,
            emDobro: periodo.concessivoAteISO < desligamento,
            ...(ninguemDisse(periodo.inicioISO) && { deAntesDoSistema: true as const }),
          }
        : [],
    ),
    aquisitivo: emCurso && {
      de: emCurso.periodo.inicioISO,
      ate: emCurso.periodo.fimISO,
      faltas: emCurso.faltas,
      diasJaGozados: emCurso.jaLancados,
    },
  }
}

/** Os da folha; mas as férias só tiram os dias até a saída, e fevereiro inteiro vale um mês. */
function avosDeSalario({ r, avosSemSalario }: PessoaDaPrevia, desligamento: Dia): number {
  const mes = desligamento.slice(0, 7)
  const deFerias = somaDe(r.ferias?.recibos ?? [], ({ inicio, fim }) => {
    const dias = diasEntre([inicio, `${mes}-01`].sort()[1], [fim, desligamento].sort()[0]) ?? -1
    return Math.max(0, dias + 1)
  })
  return Math.max(0, r.avosDeVinculo + avosQueFaltamAFevereiro(desligamento) - deFerias - avosSemSalario)
}

function baseDaRescisao(contexto: ContextoDaFolha, linha: PessoaDaPrevia, desligamento: Dia) {
  const { config, competencia, baseLegal } = contexto
  const { func, postoRisco, empresaId, r } = linha
  const remuneracaoCentavos = remuneracaoNoDia(contexto, func, desligamento, postoRisco)
  const { itens } = descontosDoMes(func, competencia, remuneracaoCentavos, config.perfis, {
    avosDeVinculo: r.avosDeVinculo,
    empresaNoPat: config.patPorEmpresa?.[empresaId] === true,
  })
  const foraDoRecibo = descontosForaDoRecibo(itens, r.ferias?.recibos ?? [], competencia)
  return {
    remuneracaoCentavos,
    remuneracaoDoMesCentavos: r.remuneracaoMensal,
    fgtsPct: fgtsPctDaPessoa(contexto.encargosDe(empresaId), func, competencia, baseLegal),
    descontos: [
      ...foraDoRecibo.naoCoube.map(({ descricao, valorCentavos }) => ({
        rotulo: descricao,
        centavos: valorCentavos,
        fonte: 'Não coube no recibo das férias',
      })),
      ...foraDoRecibo.itens.map(({ descricao, referencia, valorCentavos }) => ({
        rotulo: `${descricao} (${referencia})`,
        centavos: valorCentavos,
        fonte: 'Desconto da ficha no mês da saída',
      })),
    ],
  }
}

export interface LeituraDoAcerto {
  registros: RegistrosDoAcerto
  ponto: RegistrosDoPonto
  biblioteca: RegistrosDaFolha['biblioteca']
  /** Até à última folha fechada; os do mês da saída vêm da conta dele. */
  diasQueFaltou: readonly Dia[]
  /** Dos meses que outro sistema pagou. */
  pontoDeAntes: PontoDaPessoa
  /** Dos meses a seguir ao da saída; só faz falta a quem confere o termo. */
  pontoDepois?: PontoDaPessoa
}

const MESES_DEPOIS_DA_SAIDA = 2

/** Quem trocou o mês ao digitar o último dia, ou o do fim do mês, só tem batidas nos seguintes. */
export function periodoDepoisDaSaida(desligamento: Dia, hoje: Dia): Periodo | null {
  const de = ehDiaIso(desligamento) ? somarDias(ultimoDiaDoMes(desligamento.slice(0, 7)), 1) : ''
  const ate = [hoje, somarMeses(de, MESES_DEPOIS_DA_SAIDA)].sort()[0]!
  return de && de <= ate ? { de, ate } : null
}

/** O mês da saída como a folha o calcularia, se a ficha já tivesse esse último dia. */
function mesDaSaida(leitura: LeituraDoAcerto, func: Funcionario, hoje: Dia, baseLegal: BaseParaCalculo) {
  const { registros, ponto, biblioteca } = leitura
  const desligamento = func.desligamentoEm!
  const ferias = (ponto.ferias.get(func.id) ?? []).filter(({ inicio }) => inicio <= desligamento)
  // O que o termo a refazer já levou continua a ser dele, ainda que a saída passe para outro mês.
  const rescisoes = registros.rescisoes.filter(({ dtDeslig }) => dtDeslig < (func.admissao ?? ''))
  const contexto = montadorDoContexto()(
    { competencia: desligamento.slice(0, 7), empresaId: null, hoje },
    { ...registros, biblioteca, funcionarios: [func], rescisoes },
    { ...ponto, ferias: new Map([[func.id, ferias]]) },
    baseLegal,
  )
  return { contexto, linha: calcularPessoaDaPrevia(contexto, func) }
}

function avisoDasFaltasSemTurno(contexto: ContextoDaFolha, linha: PessoaDaPrevia): string[] {
  const dias = semNenhumTurno(linha) ? faltasPorFaltaDeBatida(contexto)(linha).outras.map(diaEMes) : []
  const faltas = `${dias.length > 1 ? 'Há faltas' : 'Há uma falta'} em ${emLista(dias)}`
  return dias.length
    ? [`${faltas} e nenhum turno batido no mês: se a pessoa trabalhou, digite as batidas antes de confirmar.`]
    : []
}

/** Quem sai não está na folha, que o diria a quem a fecha. */
const avisoDosDiasDoInss = ({ doInssSemZerarDesde: desde }: PessoaDaPrevia, desligamento: Dia): string[] =>
  desde && desde <= desligamento
    ? [
        `De ${diaBr(desde)} em diante quem paga o afastamento é o INSS, e o saldo de salário ainda paga esses dias: antes de confirmar, passe-o ao INSS em Ausências.`,
      ]
    : []

/** O do mês da saída: o de um ano novo, a folha só o confere em quem fica. */
function avisoDoMinimo(contexto: ContextoDaFolha, { func, horasPorSemana, ...linha }: PessoaDaPrevia): string[] {
  const minimo = Math.round(minimoDoMes(contexto) * parteDoPiso(func, horasPorSemana))
  const { salarioContratualCentavos: salario } = linha
  return salario && salario < minimo
    ? [
        `O salário da ficha está abaixo do mínimo de ${formatarCentavos(minimo)}: corrija-o na aba Contrato antes de confirmar.`,
      ]
    : []
}

/** Das horas a mais e da noite deste mês, a folha só o diz de quem fica. */
const avisoDaConvencao = (contexto: ContextoDaFolha, linha: PessoaDaPrevia): string[] =>
  (linha.r.horaExtra || linha.r.adicionalNoturno) && seguiaConvencaoVencida(contexto, linha)
    ? [`A pessoa está ${COM_A_CONVENCAO_VENCIDA}.`]
    : []

/** Só a entrada o diz: a saída de quem faz a última noite já é do dia seguinte. */
const diasEmQueEntrou = (batidas: readonly Batida[]): Dia[] => [
  ...new Set(
    batidas.flatMap(({ tipo, data, desconsiderada }) => (tipo === 'Entrada' && !desconsiderada ? diaNoFuso(data) : [])),
  ),
]

/** O 13º que só se corrigiu com a folha do mês da saída já fechada: cobrava-o a seguinte, e quem sai não a tem. */
const saldoDoDecimoPorCobrar = (registros: RegistrosDoAcerto, competencia: Mes, func: Funcionario) =>
  (descontosDoDecimo(registros, proximaCompetencia(competencia)).get(func.id) ?? []).filter(saldo =>
    saldoDoContrato(saldo, func),
  )

const somarPorMes = (pagos: ReturnType<typeof pagoDepoisDaSaida>) =>
  [...agruparPor(pagos, ({ competencia }) => competencia)]
    .map(([competencia, doMes]) => ({ competencia, centavos: somaDe(doMes, ({ centavos }) => centavos) }))
    .sort((a, b) => compararTexto(a.competencia, b.competencia))

/** O que os registros dizem de quem sai nesse dia, antes de qualquer escolha do DP. */
export function apurarAcerto(
  leitura: LeituraDoAcerto,
  { desligamento, hoje, ...saida }: { func: Funcionario; desligamento: Dia; hoje: Dia },
  baseLegal: BaseParaCalculo,
) {
  // O que mudou na ficha depois da saída não muda o acerto.
  const func = naData(saida.func, desligamento)
  const { contexto, linha } = mesDaSaida(leitura, { ...func, desligamentoEm: desligamento }, hoje, baseLegal)
  const [{ id: funcionarioId, admissao = '' }, { competencia }] = [func, contexto]
  // De quem foi readmitido, cada contrato tem o seu acerto.
  const fimDoAnterior = fimDoContratoAnterior(func)
  const seguinte = contratoSeguinte(leitura.registros.funcionarios[0] ?? func, desligamento) ?? '9999-12-31'
  // O que se pagou depois de um contrato acabar, e antes de a pessoa voltar, ainda é dele.
  const doContrato = (dia: Dia) => (!fimDoAnterior || dia >= admissao) && dia < seguinte
  const ausencias = leitura.registros.todasAsAusencias.filter(({ data }) => data < seguinte)
  const ferias = leitura.registros.todasAsFerias.filter(({ inicio }) => doContrato(inicio))
  const fechadas = folhasDaPessoa(leitura.registros).filter(
    folha => folha.competencia > fimDoAnterior.slice(0, 7) && folha.competencia < seguinte.slice(0, 7),
  )
  const complementares = complementaresDaPessoa(leitura.registros).filter(
    ({ competencia: mes, canceladaEm }) =>
      !canceladaEm && mes > fimDoAnterior.slice(0, 7) && mes < seguinte.slice(0, 7),
  )
  const pagoAParte = complementares.flatMap(({ linhas }) => linhas)
  const decimos = decimosDaPessoa(leitura.registros).filter(({ pagamentoEm }) => doContrato(pagamentoEm))
  const base = baseDaRescisao(contexto, linha, desligamento)
  const ano = Number(desligamento.slice(0, 4))
  const afastamentos = afastamentosNoContrato(leitura.registros)
  const decimo = decimoJaPagoNoAno({ desligamento, decimos, ferias, funcionarioId })
  const depositado = fgtsAcumulado(fechadas, funcionarioId)
  const deAnosPassados = avosAteOMesAnterior(admissao, `${desligamento.slice(0, 4)}-01-01`) / 12
  const semFolha = Math.max(0, avosAteOMesAnterior(admissao, desligamento) - depositado.meses) + deAnosPassados
  const estimado = Math.round(base.remuneracaoCentavos * semFolha) + decimo.centavos
  const adiantado = contexto.adiantados.get(funcionarioId)?.centavos
  const depois = leitura.pontoDepois ?? SEM_PONTO
  const diarias = [...(contexto.diarias.get(funcionarioId) ?? []), ...depois.diarias]
  const daEmpresa = diaDePagamentoDaRescisao(contexto.config, linha.empresaId, desligamento)
  const doMes = { ...variaveisDoMesDaSaida(linha), competencia }
  // O que um termo confirmado levou continua a ser dele, ainda que a pessoa volte nesse mês.
  const confirmados = leitura.registros.rescisoes
    .filter(({ dtDeslig }) => doContrato(dtDeslig))
    .flatMap(lancamentosNoTermo)
  const fechado = valoresFechadosDoMesDaSaida(fechadas, funcionarioId, competencia)
  const jaSePagou = ({ pagamentoEm, pagaDesde = pagamentoEm ?? '' }: FolhaFechada) => pagaDesde <= hoje
  const mesFechado = travaDoMes(leitura.registros.fechadas)(competencia, linha.empresaId, funcionarioId)
  return {
    func,
    admissao,
    desligamento,
    linha,
    base,
    decimo,
    doMes,
    fechado,
    /** Também se a folha fechou sem a pessoa: já não recebe lançamentos. */
    mesFechado,
    lancadosDepois: [
      ...lancadosDepoisDaSaida(leitura.registros.todosOsLancamentos, lancado => {
        const { id, competencia: mes } = lancado
        const pagas = resultadosFechados(fechadas, funcionarioId, mes)
        // Com o mês da saída reaberto ainda se lança nele, e a linha de quem já saiu fica como estava.
        const semFolha =
          mes === competencia
            ? pagas.length > 0 && !pagas.some(({ lancamentos }) => lancamentos?.some(um => um.id === id))
            : mesFechado && mes > competencia && !pagas.length
        const doTermo = mes < seguinte.slice(0, 7) || confirmados.includes(id)
        return semFolha && doTermo && ehDaEmpresa(lancado, linha.empresaId)
      }),
      ...(fechado ? saldoDoDecimoPorCobrar(leitura.registros, competencia, func) : []),
    ],
    // O adiantamento sai antes de a folha fechar, e não volta quando ela se corrige.
    pagoDepoisDaSaida: somarPorMes([
      ...pagoDepoisDaSaida(fechadas.filter(jaSePagou), linha, desligamento),
      ...adiantadoNosSeguintes(leitura.registros, hoje).filter(({ competencia: mes }) => mes < seguinte.slice(0, 7)),
    ]),
    /** O dinheiro ainda não saiu: corrige-se a folha, e nada se pede à pessoa. */
    porPagarDepoisDaSaida: pagoDepoisDaSaida(
      fechadas.filter(folha => !jaSePagou(folha)),
      linha,
      desligamento,
    ),
    /** Com a folha do mês fechada com a pessoa, acha-o quem a confere. */
    pelasFeriasCentavos: fechado ? 0 : devidoPelosOutrosDiasDasFerias({ contexto, ficha: func, linha: { r: linha.r } }),
    trabalhouDepois: diasEmQueEntrou([...(leitura.ponto.pontos.get(funcionarioId) ?? []), ...depois.batidas])
      .filter(dia => dia > desligamento && dia < seguinte && !diarias.some(({ data }) => data === dia))
      .sort(),
    media: mediaDeVariaveisNaRescisao({
      ...base,
      semTrabalho: mesesSemTrabalho(afastamentos, mesesDaMedia(desligamento, admissao)),
      desligamento,
      admissao,
      fechadas,
      complementares,
      funcionarioId,
      noMesDaSaida: linha.r.lancamentos,
      peloPonto: variaveisPeloPonto(
        contexto,
        linha,
        { ...leitura.pontoDeAntes, lancamentos: leitura.registros.todosOsLancamentos },
        base.remuneracaoCentavos,
        desligamento,
      ),
    }),
    ferias: feriasNaSaida(func, desligamento, ferias, [
      ...new Set([...leitura.diasQueFaltou, ...linha.apuracao.diasDeFalta]),
    ]),
    feriasCanceladas: avisosDasFeriasCanceladas(ferias),
    faltasSemTurno: avisoDasFaltasSemTurno(contexto, linha),
    diasDoInss: avisoDosDiasDoInss(linha, desligamento),
    abaixoDoMinimo: avisoDoMinimo(contexto, linha),
    convencaoVencida: avisoDaConvencao(contexto, linha),
    mesesSemAvo: mesesSemAvoPorFaltas(ausencias, ano),
    afastamentos: afastadaNoAno(afastamentos, { ano, admissao, desligamento }).afastamentos,
    fgtsEstimadoCentavos:
      depositado.centavos +
      somaDe(pagoAParte, ({ fgtsCentavos }) => fgtsCentavos) +
      percentualDe(estimado, base.fgtsPct),
    pagamentos: {
      fechadas,
      complementares: contexto.complementares,
      rescisoes: [],
      devolucoes: contexto.lancamentosGravados,
      doMesmoEmpregador: mesmoEmpregador(contexto.empresas, linha.empresaId),
    },
    /** O dia dos parâmetros do DP, quando vem antes do prazo legal. */
    pagamentoSugerido: daEmpresa && daEmpresa < prazoDePagamentoDaRescisao(desligamento).pagarAteISO ? daEmpresa : '',
    temVale: !!adiantado || doMes.valeQuinzenalCentavos > 0,
    /** Só o adiantamento fechado diz quanto se pagou; o percentual da ficha é uma previsão. */
    valeFechado: adiantado ? formatarCentavosSemMoeda(adiantado) : '',
  }
}

export type Acerto = ReturnType<typeof apurarAcerto>

/** Sem um destes valores o termo inteiro sairia menor: é a mesma falta que não deixa fechar a folha. */
export function faltaNaRemuneracao({ base, linha }: Acerto): string | null {
  if (!base.remuneracaoCentavos) return 'A ficha não tem salário: preencha na aba Contrato.'
  return linha.adicionalSemBase
    ? 'Esta pessoa recebe insalubridade, e falta o valor sobre o qual ela se calcula: preencha-o em Parâmetros DP, em "Insalubridade e periculosidade".'
    : null
}

export interface EscolhasDoAcerto {
  motivo: TipoDeDesligamento
  desligamento: Dia
  avisoTrabalhado?: boolean
  avisoDispensado?: boolean
  dataDoAviso?: Dia
  indenizacaoDispensada?: boolean
  /** Como foi digitado; sem isto, vale o adiantamento fechado. */
  vale?: string
  saldoFgtsCentavos?: number
  descontoVT?: number
  percAliment?: number
  vrAlimCentavos?: number
  pagamentoEm?: Dia
}

/** O contrato que acaba nesse dia acaba por si: ninguém despede nem se demite. */
export const motivoSugerido = (func: Funcionario, desligamento: Dia): TipoDeDesligamento =>
  fimDoContratoATermo(naData(func, desligamento), desligamento) === desligamento
    ? 'termino-experiencia'
    : 'sem-justa-causa'

/** Sem ele não se sabe quantos dias de um aviso trabalhado ficaram por cumprir. */
export function erroDoDiaDoAviso(
  { admissao, desligamento }: Pick<Acerto, 'admissao' | 'desligamento'>,
  { avisoTrabalhado, dataDoAviso = '' }: EscolhasDoAcerto,
): string | null {
  if (!avisoTrabalhado) return null
  if (!ehDiaIso(dataDoAviso)) return 'Diga em que dia se deu o aviso prévio.'
  return dataDoAviso < admissao || dataDoAviso > desligamento
    ? 'O aviso prévio dá-se entre a admissão e o último dia trabalhado.'
    : null
}

const FONTE_DO_CARTAO = 'Saldo do cartão'

const pensaoNoFgts = ({ percAliment, vrAlimCentavos }: Pick<EscolhasDoAcerto, 'percAliment' | 'vrAlimCentavos'>) => ({
  ...(percAliment && { percAliment }),
  ...(vrAlimCentavos && { vrAlimCentavos }),
})

/** As escolhas com que um termo foi feito, para o refazer. */
export function escolhasDaEntrada({
  descontos = [],
  fgts,
  pagamentoEm,
  ...entrada
}: EntradaDaRescisao): EscolhasDoAcerto {
  const { motivo, desligamento, avisoTrabalhado, avisoDispensado, dataDoAviso, indenizacaoDispensada } = entrada
  const descontado = (de: string) => descontos.find(({ fonte }) => fonte === de)?.centavos
  const vale = descontado(FONTE_DO_VALE)
  return {
    motivo,
    desligamento,
    avisoTrabalhado,
    avisoDispensado,
    dataDoAviso: dataDoAviso ?? '',
    indenizacaoDispensada,
    ...(vale && { vale: formatarCentavosSemMoeda(vale) }),
    ...pensaoNoFgts(entrada),
    descontoVT: descontado(FONTE_DO_CARTAO),
    saldoFgtsCentavos: fgts?.estimado ? 0 : fgts?.saldoCentavos,
    pagamentoEm: pagamentoEm ?? '',
  }
}

export function entradaDoAcerto(acerto: Acerto, escolhas: EscolhasDoAcerto) {
  const { func, admissao, desligamento, linha, base, decimo, doMes, temVale, ferias, mesesSemAvo, afastamentos } =
    acerto
  const { motivo, saldoFgtsCentavos, descontoVT = 0, vale: valeInformado = acerto.valeFechado } = escolhas
  const jaTratado = !!acerto.fechado
  const { variaveisDoMes, descontos, valePendente } = descontosDoMesDaSaida({
    fechado: acerto.fechado,
    valeInformado,
    doMes,
    temVale,
  })
  const noMes = jaTratado ? null : linha.r.ferias
  // Quem morreu nesse dia não faltou a ele.
  const morreuEmDiaDeFalta = motivo === 'morte-do-empregado' && linha.apuracao.diasDeFalta.includes(desligamento)
  const semODia = (faltas: number) => Math.max(0, faltas - Number(morreuEmDiaDeFalta))
  const pagamentoEm = ehDiaIso(escolhas.pagamentoEm) ? escolhas.pagamentoEm : null
  const fimDoContrato = fimDoContratoATermo(func, desligamento)
  const doCartao = { rotulo: 'Vale-transporte carregado e não usado', centavos: descontoVT, fonte: FONTE_DO_CARTAO }
  const entrada: EntradaDaRescisao = {
    admissao,
    desligamento,
    motivo,
    variaveisDoMes: variaveisDoMes && { ...variaveisDoMes, faltas: semODia(variaveisDoMes.faltas) },
    ...(acerto.lancadosDepois.length && { lancadosDepois: acerto.lancadosDepois }),
    mesesSemAvo,
    ...(afastamentos.length && { afastamentos }),
    avisoTrabalhado: escolhas.avisoTrabalhado === true,
    avisoDispensado: escolhas.avisoDispensado === true,
    dataDoAviso: (escolhas.avisoTrabalhado && escolhas.dataDoAviso) || null,
    indenizacaoDispensada: escolhas.indenizacaoDispensada === true,
    remuneracaoCentavos: base.remuneracaoCentavos,
    ...(base.remuneracaoDoMesCentavos !== base.remuneracaoCentavos && {
      remuneracaoDoMesCentavos: base.remuneracaoDoMesCentavos,
    }),
    mediaCentavos: acerto.media.mediaCentavos,
    avosDeSalario: jaTratado ? 0 : avosDeSalario(linha, desligamento),
    salarioFamiliaCentavos: jaTratado ? 0 : doMes.salarioFamiliaCentavos,
    feriasNoMes: noMes
      ? { baseInssCentavos: noMes.baseInssCentavos, inssRetidoCentavos: noMes.inssRetidoCentavos }
      : null,
    decimoJaPagoCentavos: decimo.centavos,
    decimoAnualJaFechado: decimo.anualJaFechado,
    ...(decimo.doCompletoCentavos && { decimoPagoDepoisCentavos: decimo.doCompletoCentavos }),
    feriasVencidas: ferias.feriasVencidas,
    aquisitivo: ferias.aquisitivo ? { ...ferias.aquisitivo, faltas: semODia(ferias.aquisitivo.faltas) } : null,
    ...(ferias.pagasPorGozarCentavos && { feriasPagasPorGozarCentavos: ferias.pagasPorGozarCentavos }),
    ...(acerto.fechado?.pensaoCentavos && { pensaoNaFolha: true }),
    // Aprendiz que sai antes do fim não recebe nem deve a metade dos dias que faltavam (CLT, art. 433, § 2º).
    ...(ehAprendiz(func)
      ? { fimDaExperiencia: null, fimDaAprendizagem: fimDoContrato }
      : { fimDaExperiencia: fimDoContrato }),
    descontos: [...descontos, ...(jaTratado ? [] : base.descontos), ...(descontoVT > 0 ? [doCartao] : [])],
    ...deducoesDaFicha(func),
    ...pensaoNoFgts(escolhas),
    fgts: {
      saldoCentavos: saldoFgtsCentavos || acerto.fgtsEstimadoCentavos,
      estimado: !saldoFgtsCentavos,
      pct: base.fgtsPct,
    },
    pagamentoEm,
    outrosPagamentos: outrosPagamentosNoMes({
      ...acerto.pagamentos,
      funcionarioId: func.id,
      func,
      mesDoPagamento: mesDoPagamentoDaRescisao(desligamento, pagamentoEm),
    }),
  }
  return { entrada, valePendente }
}
