import { contratoNaData } from '@/cadastro/contrato/vigenciaContratual'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { dataDaSaida } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { type Dia, diasEntre, type Mes } from '@/data/calendario/dias'
import { diaDeReferencia } from '@/data/calendario/periodoDeApuracao'
import { agruparPor } from '@/data/empresa/agruparPor'
import { soma, somaDe } from '@/data/empresa/somaDe'
import { pluralizar } from '@/data/texto/basico'
import { aplicarAliquota } from '@/data/texto/numeros'
import { viradasDoRisco } from '@/escalas/postos/riscoDoPosto'
import type { FichaComRisco } from '../adicionais/adicionaisDeRisco'
import { type AdicionaisDaFicha, adicionaisDaFicha } from '../adicionais/remuneracaoContratual'
import { mediaAMais } from '../ferias/recibo'
import { horasDosLancamentos, totaisDosLancamentos } from '../lancamentos/lancamentosDoMes'
import type { LancamentoDaConta } from '../lancamentos/tipos'
import {
  AVOS_DO_MES,
  avosDoMes,
  avosDoVinculo,
  avosNoPeriodo,
  diaDoAvo,
  emAvos,
  TODOS_OS_AVOS,
} from '../salario/avosDoMes'
import { salarioDaCompetencia } from '../salario/salarioDaCompetencia'
import type { GanhoDaConta, SegueOsDias } from './ganhosDaConta'
import type { OpcoesDoCalculo, TrechoDoRisco } from './opcoesDoCalculo'
import type { ReciboDeFeriasDoMes } from './tipos'
import { extrasDoMes, mesSemPonto, noturnoDoMes } from './variaveis'

export function percentualDe(centavos: number, pct: number): number {
  const valor = aplicarAliquota(centavos, Math.round(pct * 10_000), 'metade_para_cima')
  if (valor === null) throw new Error(`não dá para tirar ${pct}% de ${centavos} centavos`)
  return valor
}

type OpcoesDosGanhos = Omit<OpcoesDoCalculo, 'encargos'>

/** As férias que passam da saída, ou que estavam marcadas para depois dela, não tiram dias de trabalho. */
function diasAteASaida({ inicio, fim, diasNoMes }: ReciboDeFeriasDoMes, saida: Dia | null, competencia: Mes): number {
  if (!saida?.startsWith(competencia) || fim <= saida) return diasNoMes
  const primeiro = [inicio, `${competencia}-01`].sort()[1]
  return Math.max(0, (diasEntre(primeiro, saida) ?? -1) + 1)
}

function avosDaFolha(func: Funcionario, { competencia, feriasDaCompetencia = [], afastamento }: OpcoesDosGanhos) {
  const saida = dataDaSaida(func)
  const vinculo = avosDoMes(competencia, func.admissao, saida)
  const avosFerias = Math.min(
    vinculo.avos,
    somaDe(feriasDaCompetencia, recibo => diasAteASaida(recibo, saida, competencia)),
  )
  const avosDeAfastamento = Math.min(vinculo.avos - avosFerias, afastamento?.avosNaoPagos ?? 0)
  const avosPagos = vinculo.avos - avosFerias - avosDeAfastamento
  const ausente = [
    avosFerias && `${pluralizar(avosFerias, 'dia', 'dias')} de férias`,
    avosDeAfastamento && `${pluralizar(avosDeAfastamento, 'dia', 'dias')} de afastamento sem salário`,
  ].filter(Boolean)
  const doVinculo = vinculo.motivo ? `${vinculo.motivo}; ` : ''
  const motivoAvos = ausente.length ? `${doVinculo}${ausente.join(' e ')} — ${avosPagos}/30 avos pagos` : vinculo.motivo
  return { avosPagos, motivoAvos, avosFerias, avosDeAfastamento, avosDeVinculo: vinculo.avos }
}

/** O adicional do posto também começa, muda ou acaba no meio do mês: cada parte lê a versão que valia nela. */
function porVersaoDoPosto({ risco, naFicha, avos }: TrechoDoRisco, competencia: Mes, saida: Dia | null) {
  const viradas = viradasDoRisco(risco, competencia)
  if (!viradas.length) return [{ risco, naFicha, avos, dia: diaDeReferencia(competencia) }]
  const comecoDe = (avo: number) =>
    viradas.findLast(dia => dia <= diaDoAvo(competencia, avo, saida)) ?? `${competencia}-01`
  return [...agruparPor(avos, comecoDe)].map(([dia, avos]) => ({ risco, naFicha, avos, dia }))
}

interface RiscoDoMes extends AdicionaisDaFicha {
  /** Ainda que só nos dias que não se pagam: a remuneração do mês depende de quais são. */
  mudouNoMes: boolean
  /** A de um mês inteiro no posto, ou com a ficha, que mais a deu. */
  insalubridadeInteira: number
}

const menosOs = (avos: readonly number[]) => TODOS_OS_AVOS.filter(avo => !avos.includes(avo))

interface MesDaPessoa {
  func: Funcionario
  opcoes: OpcoesDosGanhos
  gratificacaoPorMes: number
  config: ParametrosDoDp
  baseLegal: BaseParaCalculo
}

/** Quem mudou no mês, de posto ou na ficha, recebe cada adicional pelos dias em que o teve, e pelo salário deles. */
function riscoDoMes(
  { opcoes: { competencia, postoRisco }, config, baseLegal }: MesDaPessoa,
  fichaDoMes: FichaComRisco,
  fichaSem: (avos: readonly number[]) => FichaComRisco,
  trechos: ReturnType<typeof porVersaoDoPosto>,
  foraDaConta: readonly number[],
): RiscoDoMes {
  const adicionaisCom = (
    { risco, naFicha, dia }: Omit<ReturnType<typeof porVersaoDoPosto>[number], 'avos'>,
    ficha = fichaDoMes,
  ) => adicionaisDaFicha({ ...ficha, ...naFicha }, config, risco, dia, baseLegal)
  const noMes = () => adicionaisCom({ risco: postoRisco, naFicha: {}, dia: diaDeReferencia(competencia) })
  const todas = trechos.map(trecho => ({
    trecho,
    pagos: trecho.avos.filter(avo => !foraDaConta.includes(avo)),
    adicionais: adicionaisCom(trecho),
  }))
  const mudouNoMes = todas.some(({ adicionais }) => adicionais.total !== todas[0]!.adicionais.total)
  const insalubridadeInteira = Math.max(0, ...todas.map(({ adicionais }) => adicionais.insalubridade))
  const doMes = { mudouNoMes, insalubridadeInteira }
  const pagas = todas.filter(({ pagos }) => pagos.length)
  const ultima = pagas.at(-1)
  if (!ultima) return { ...noMes(), ...doMes }
  if (pagas.every(({ adicionais }) => adicionais.total === ultima.adicionais.total))
    return { ...ultima.adicionais, ...doMes }
  const partes = pagas.map(({ trecho, pagos }) => ({
    avos: pagos.length,
    adicionais: adicionaisCom(trecho, fichaSem(menosOs(pagos))),
  }))
  const total = somaDe(partes, ({ avos }) => avos)
  const media = (qual: 'periculosidade' | 'insalubridade') =>
    Math.round(somaDe(partes, ({ avos, adicionais }) => adicionais[qual] * avos) / total)
  const [periculosidade, insalubridade] = [media('periculosidade'), media('insalubridade')]
  return {
    ...noMes(),
    ...doMes,
    periculosidade,
    insalubridade,
    total: periculosidade + insalubridade,
    insalubridadePct: Math.max(...partes.map(({ adicionais }) => adicionais.insalubridadePct)),
    semBase: partes.some(({ adicionais }) => adicionais.semBase),
    avisos: [
      ...new Set(partes.flatMap(({ adicionais }) => adicionais.avisos)),
      'A pessoa mudou de posto ou de adicional no mês: o de risco segue os dias em que valeu cada um.',
    ],
  }
}

/** O que se paga do lançamento a quem teve estes avos: o que conta como salário segue os dias dele. */
export const valorNosAvos = ({ valorCentavos, contaComoSalario }: LancamentoDaConta, avosPagos: number): number =>
  contaComoSalario ? emAvos(valorCentavos, avosPagos) : valorCentavos

/** A remuneração de um mês inteiro como foi nos avos que contam: um aumento, ou outro posto, só pesa nos seus dias. */
function remuneracaoNosAvos(mes: MesDaPessoa, foraDaConta: readonly number[]) {
  const { func, opcoes, gratificacaoPorMes } = mes
  const { competencia, postoRisco } = opcoes
  const desligamento = dataDaSaida(func)
  const salarioSem = (semSalario: readonly number[]) =>
    salarioDaCompetencia(func, competencia, { desligamento, semSalario })
  const { centavos: salario, explicacao } = salarioSem(foraDaConta)
  const doContrato = contratoNaData(func, diaDeReferencia(competencia))
  const comSalario = (centavos: number | null) => ({ ...doContrato, salarioCentavos: centavos ?? undefined })
  const ficha = comSalario(salario)
  const fichaSem = (avos: readonly number[]) => comSalario(salarioSem(avos).centavos)
  const trechos = opcoes.riscosDoMes ?? [
    { risco: postoRisco, naFicha: {}, avos: avosDoVinculo(competencia, func.admissao, desligamento) },
  ]
  const porVersao = trechos.flatMap(trecho => porVersaoDoPosto(trecho, competencia, desligamento))
  const risco = riscoDoMes(mes, ficha, fichaSem, porVersao, foraDaConta)
  // Sem o salário da ficha a folha não fecha: a gratificação sozinha passaria por ele.
  const remuneracao = (salario ?? 0) + risco.total + (salario ? gratificacaoPorMes : 0)
  return { salario, explicacao, ficha, risco, remuneracao }
}

/** O aumento e as horas que vieram depois de o recibo ser pago valem também para os dias de férias deste mês, com o terço. */
function diferencaDoRecibo(recibo: ReciboDeFeriasDoMes, nasFerias: number): number {
  const { remuneracaoBaseCentavos, diasNoMes } = recibo
  const salario = remuneracaoBaseCentavos ? Math.max(0, nasFerias - remuneracaoBaseCentavos) : 0
  const dias = emAvos(salario + mediaAMais(recibo, nasFerias), Math.min(AVOS_DO_MES, diasNoMes))
  return dias + Math.round(dias / 3)
}

/** O que a pessoa ganha no mês, antes de qualquer desconto. */
export function ganhosDoMes(
  func: Funcionario,
  config: ParametrosDoDp,
  opcoes: OpcoesDosGanhos,
  lancamentos: readonly LancamentoDaConta[],
  baseLegal: BaseParaCalculo,
) {
  const { competencia, feriasDaCompetencia = [], afastamento, trabalho = mesSemPonto(competencia) } = opcoes
  const gratificacoes = lancamentos.filter(({ contaComoSalario }) => contaComoSalario)
  const gratificacaoPorMes = somaDe(gratificacoes, ({ valorCentavos }) => valorCentavos)
  const avosDe = ({ inicio, fim }: ReciboDeFeriasDoMes) => avosNoPeriodo(competencia, { de: inicio, ate: fim })
  const mes = { func, opcoes, gratificacaoPorMes, config, baseLegal }
  const nosAvos = (foraDaConta: readonly number[]) => remuneracaoNosAvos(mes, foraDaConta)
  const soNosAvos = (avos: readonly number[]) => nosAvos(menosOs(avos)).remuneracao
  /** O recibo paga por dia: o 31, que não tem avo seu, pesa como o 30, e os avos que sobram em fevereiro não pesam. */
  const remuneracaoNasFerias = (recibo: ReciboDeFeriasDoMes) => {
    const avos = avosDe(recibo).slice(0, recibo.diasNoMes)
    const media = soNosAvos(avos)
    if (recibo.diasNoMes <= avos.length) return media
    return Math.round((media * avos.length + soNosAvos([AVOS_DO_MES])) / recibo.diasNoMes)
  }
  const semSalario = [...(afastamento?.semSalario ?? []), ...feriasDaCompetencia.flatMap(avosDe)]
  const { salario, explicacao, ficha, risco, remuneracao } = nosAvos(semSalario)
  const avos = avosDaFolha(func, opcoes)

  const pedido = { competencia, remuneracao, trabalho, config, lancadas: horasDosLancamentos(lancamentos) }
  const noturno = noturnoDoMes(pedido)
  const extra = extrasDoMes(pedido)
  const lancado = totaisDosLancamentos(lancamentos.filter(({ contaComoSalario }) => !contaComoSalario))
  const fixas: Record<SegueOsDias, number> = {
    salarioBase: emAvos(salario ?? 0, avos.avosPagos),
    periculosidade: emAvos(risco.periculosidade, avos.avosPagos),
    insalubridade: emAvos(risco.insalubridade, avos.avosPagos),
    gratificacao: somaDe(gratificacoes, lancamento => valorNosAvos(lancamento, avos.avosPagos)),
  }
  const variaveis: Record<Exclude<GanhoDaConta, SegueOsDias | 'diferencaDeFerias'>, number> = {
    adicionalNoturno: noturno.valorCentavos,
    horaExtra: extra.valorComumCentavos + extra.valorDomingoFeriadoCentavos,
    dsrHoraExtra: extra.dsrCentavos,
  }
  const fixo = soma(Object.values(fixas))
  const variavel = soma(Object.values(variaveis)) + lancado.salarioProvento
  const diferencaDeFerias = somaDe(feriasDaCompetencia, recibo => {
    return recibo.pago ? diferencaDoRecibo(recibo, remuneracaoNasFerias(recibo)) : 0
  })
  return {
    ficha,
    salario,
    /** De quem teve mais de um no mês. */
    explicacaoDoSalario: explicacao,
    risco,
    noturno,
    extra,
    lancado,
    fixo,
    variavel,
    /** Tudo o que tem natureza de salário. */
    salarial: fixo + variavel + diferencaDeFerias,
    campos: {
      ...avos,
      ...fixas,
      ...variaveis,
      remuneracaoMensal: remuneracao,
      horasNoturnasDePagamento: noturno.horasDePagamento,
      horaExtraDomFer: extra.valorDomingoFeriadoCentavos,
      horaExtraPercentuais: extra.percentuais,
      minutosHoraExtra: extra.minutosComuns + extra.minutosDomingoFeriado,
      diferencaDeFerias,
      proventos: fixo + variavel + diferencaDeFerias + lancado.premio,
    },
  }
}

export type GanhosDoMes = ReturnType<typeof ganhosDoMes>
