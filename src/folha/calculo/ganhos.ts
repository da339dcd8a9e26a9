import { dataDaSaida } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { somaDe } from '@/data/empresa/somaDe'
import { pluralizar } from '@/data/texto/basico'
import { aplicarAliquota } from '@/data/texto/numeros'
import { adicionaisDaFicha } from '../adicionais/remuneracaoContratual'
import { AVOS_DO_MES, avosDoMes, emAvos } from '../contrato/avosDoMes'
import { salarioDaCompetencia } from '../contrato/salarioDaCompetencia'
import { fichaNaData } from '../contrato/vigenciaContratual'
import { horasDosLancamentos, totaisDosLancamentos } from '../lancamentos/lancamentosDoMes'
import type { LancamentoDaConta } from '../lancamentos/tipos'
import type { ParametrosDoDp } from '../parametros'
import type { OpcoesDoCalculo } from './opcoesDoCalculo'
import { diaDeReferencia } from './periodoDeApuracao'
import type { ReciboDeFeriasDoMes } from './tipos'
import { extrasDoMes, mesSemPonto, noturnoDoMes } from './variaveis'

export function percentualDe(centavos: number, pct: number): number {
  const valor = aplicarAliquota(centavos, Math.round(pct * 10_000), 'metade_para_cima')
  if (valor === null) throw new Error(`não dá para tirar ${pct}% de ${centavos} centavos`)
  return valor
}

type OpcoesDosGanhos = Omit<OpcoesDoCalculo, 'encargos'>

function avosDaFolha(func: Funcionario, { competencia, feriasDaCompetencia = [], afastamento }: OpcoesDosGanhos) {
  const vinculo = avosDoMes(competencia, func.admissao, dataDaSaida(func))
  const avosFerias = Math.min(
    vinculo.avos,
    somaDe(feriasDaCompetencia, ({ diasNoMes }) => diasNoMes),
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

/** O aumento que veio depois de o recibo ser pago vale também para os dias de férias deste mês, com o terço. */
const diferencaDoRecibo = (recibo: ReciboDeFeriasDoMes, remuneracao: number): number => {
  const aMais = recibo.pago ? remuneracao - (recibo.remuneracaoBaseCentavos || remuneracao) : 0
  const dias = emAvos(Math.max(0, aMais), Math.min(AVOS_DO_MES, recibo.diasNoMes))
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
  const { competencia, postoRisco, feriasDaCompetencia = [], trabalho = mesSemPonto(competencia) } = opcoes
  const dia = diaDeReferencia(competencia)
  const salario = salarioDaCompetencia(func, competencia, { desligamento: dataDaSaida(func) }).centavos
  const ficha = { ...fichaNaData(func, dia), salarioCentavos: salario ?? undefined }
  const risco = adicionaisDaFicha(ficha, config, postoRisco, dia, baseLegal)
  const remuneracao = (salario ?? 0) + risco.total
  const avos = avosDaFolha(func, opcoes)

  const pedido = { competencia, remuneracao, trabalho, config, lancadas: horasDosLancamentos(lancamentos) }
  const noturno = noturnoDoMes(pedido)
  const extra = extrasDoMes(pedido)
  const lancado = totaisDosLancamentos(lancamentos)
  const fixas = {
    salarioBase: emAvos(salario ?? 0, avos.avosPagos),
    periculosidade: emAvos(risco.periculosidade, avos.avosPagos),
    insalubridade: emAvos(risco.insalubridade, avos.avosPagos),
  }
  const fixo = fixas.salarioBase + fixas.periculosidade + fixas.insalubridade
  const variavel = noturno.valorCentavos + extra.totalCentavos + lancado.salarioProvento
  const diferencaDeFerias = somaDe(feriasDaCompetencia, recibo => diferencaDoRecibo(recibo, remuneracao))
  return {
    ficha,
    salario,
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
      remuneracaoMensal: remuneracao,
      adicionalNoturno: noturno.valorCentavos,
      horasNoturnasDePagamento: noturno.horasDePagamento,
      horaExtra: extra.valorComumCentavos + extra.valorDomingoFeriadoCentavos,
      horaExtraDomFer: extra.valorDomingoFeriadoCentavos,
      horaExtraPercentuais: extra.percentuais,
      minutosHoraExtra: extra.minutosComuns + extra.minutosDomingoFeriado,
      dsrHoraExtra: extra.dsrCentavos,
      diferencaDeFerias,
      proventos: fixo + variavel + diferencaDeFerias + lancado.premio,
    },
  }
}

export type GanhosDoMes = ReturnType<typeof ganhosDoMes>
