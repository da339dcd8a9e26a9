import { type FichaDoContrato, rotuloDoValorDoContrato, termoAtual } from '@/cadastro/contrato/termos'
import { mudancasDoCampo, valeDesde, valorNaData } from '@/cadastro/contrato/vigenciaContratual'
import { type Dia, ehMes, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { AVOS_DO_MES, avoDoDia, avosDoVinculo } from './avosDoMes'

export interface TrechoDoSalario {
  deAvo: number
  ateAvo: number
  centavos: number | null
}

export interface SalarioDaCompetencia {
  /** O de um mês inteiro: quem paga é que aplica os avos. */
  centavos: number | null
  trechos: TrechoDoSalario[]
  trocaNoMeio: boolean
  /** Alguma mudança de salário já valia até o fim do mês. */
  pelaVigencia: boolean
  explicacao: string | null
}

const SALARIO = 'salarioCentavos'
const emReais = (centavos: number | null) => rotuloDoValorDoContrato(SALARIO, centavos)

function emTrechos(avos: readonly number[], doAvo: (avo: number) => number | null): TrechoDoSalario[] {
  const trechos: TrechoDoSalario[] = []
  for (const avo of avos) {
    const centavos = doAvo(avo)
    const aberto = trechos.at(-1)
    if (aberto?.centavos === centavos) aberto.ateAvo = avo
    else trechos.push({ deAvo: avo, ateAvo: avo, centavos })
  }
  return trechos
}

export interface SalarioDesde {
  desde: Dia
  centavos: number | null
}

/** Os que valeram no mês, estivesse a pessoa a trabalhar ou não. */
export function salariosDoMes(ficha: FichaDoContrato, competencia: Mes): SalarioDesde[] {
  const primeiro = `${competencia}-01`
  const datas = mudancasDoCampo(ficha, SALARIO).map(mudanca => valeDesde(mudanca, SALARIO))
  // Dois aumentos podem valer do mesmo dia.
  const noMeio = new Set(datas.filter(dia => dia.startsWith(competencia) && dia > primeiro).sort())
  return [primeiro, ...noMeio].map(desde => ({ desde, centavos: valorNaData(ficha, SALARIO, desde) }))
}

export const mesmosSalarios = (uns: readonly SalarioDesde[], outros: readonly SalarioDesde[]): boolean =>
  uns.length === outros.length &&
  uns.every(({ desde, centavos }, i) => desde === outros[i]?.desde && centavos === outros[i]?.centavos)

interface OpcoesDoSalario {
  desligamento?: Dia | null
  /** Os avos de afastamento ou de férias: o salário que valeu só neles não pesa no dos outros. */
  semSalario?: readonly number[]
}

/** Quando o salário muda no meio do mês, cada um pesa pelos avos trabalhados em que valeu. */
export function salarioDaCompetencia(
  ficha: FichaDoContrato,
  competencia: Mes,
  { desligamento, semSalario = [] }: OpcoesDoSalario = {},
): SalarioDaCompetencia {
  const datas = mudancasDoCampo(ficha, SALARIO).map(mudanca => valeDesde(mudanca, SALARIO))
  const semTroca = { trocaNoMeio: false, explicacao: null }
  if (!ehMes(competencia) || !datas.length)
    return { ...semTroca, centavos: termoAtual(ficha, SALARIO), trechos: [], pelaVigencia: false }

  const pelaVigencia = datas.some(dia => dia <= ultimoDiaDoMes(competencia))
  const degraus = salariosDoMes(ficha, competencia).map(({ desde, centavos }) => ({ deAvo: avoDoDia(desde), centavos }))
  const doAvo = (avo: number) => degraus.findLast(({ deAvo }) => deAvo <= avo)?.centavos ?? null
  const doVinculo = avosDoVinculo(competencia, ficha.admissao, desligamento)
  const pagos = doVinculo.filter(avo => !semSalario.includes(avo))
  const avos = pagos.length ? pagos : doVinculo
  const trechos = emTrechos(avos, doAvo)
  if (trechos.length < 2) return { ...semTroca, centavos: doAvo(avos[0] ?? AVOS_DO_MES), trechos, pelaVigencia }

  const centavos = Math.round(avos.reduce((soma, avo) => soma + (doAvo(avo) ?? 0), 0) / avos.length)
  const partes = trechos.map(trecho => `${emReais(trecho.centavos)} do avo ${trecho.deAvo} ao ${trecho.ateAvo}`)
  return {
    centavos,
    trechos,
    trocaNoMeio: true,
    pelaVigencia,
    explicacao: `Salário com mudança no mês: ${partes.join(', ')} — salário do mês de ${emReais(centavos)} (régua dos 30 avos).`,
  }
}
