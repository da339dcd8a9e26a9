import { SEMPRE } from '@nuvem/comum/anteriores'
import { type Dia, diasEntre, type Mes, type Periodo, somarDias } from '@/data/calendario/dias'
import { type ComPassado, desdeQuandoVale } from '@/data/passado/passado'
import { inteiroPositivo } from '@/data/texto/numeros'
import { comoLista } from '../fatura/leitura'
import type { Contrato, ProRata, ReajusteAplicado, ReajusteDoContrato } from '../tipos'
import { diasDaCompetencia } from './calendarioDeFaturamento'

type Vigencia = Pick<Contrato, 'vigenciaInicio' | 'vigenciaFim'>
type ComValor = Pick<Contrato, 'valorMensalCentavos' | 'reajustes'> & Vigencia & ComPassado

export interface ValorDoMes {
  valorCentavos: number
  proRata?: ProRata
  reajusteAplicado?: ReajusteAplicado
}

export const diaDeCalendarioOuVazio = (valor: unknown): Dia =>
  /^\d{4}-(0[1-9]|1[0-2])-(0[1-9]|[12]\d|3[01])/.exec(String(valor ?? '').trim())?.[0] ?? ''

/** Do mais antigo ao mais novo, sem os de data ilegível. */
export const reajustesEmOrdem = (contrato: Pick<Contrato, 'reajustes'>): ReajusteDoContrato[] =>
  comoLista(contrato.reajustes)
    .map(reajuste => ({ ...reajuste, em: diaDeCalendarioOuVazio(reajuste?.em) }))
    .filter(reajuste => reajuste.em)
    .sort((a, b) => a.em.localeCompare(b.em))

const SEM_FIM = '9999-12-31'

/** O de um mês passado é o que o reajuste seguinte encontrou, ou o que valia antes de alguém lhe escrever outro. */
function valorCombinado(contrato: ComValor, competencia: Mes, reajustes: readonly ReajusteDoContrato[]): unknown {
  const [primeiroDia, ultimoDia] = [`${competencia}-01`, `${competencia}-${diasDaCompetencia(competencia)}`]
  const valores = comoLista(contrato.anteriores).filter(({ campo }) => campo === 'valorMensalCentavos')
  const trechos = [...valores, { ate: SEM_FIM, valor: contrato.valorMensalCentavos }]
  const qual = trechos.findIndex(({ ate }) => ate >= primeiroDia)
  const { ate, valor } = trechos[qual]!
  const desde = trechos[qual - 1]?.ate ?? ''
  const vespera = (em: Dia) => somarDias(`${em.slice(0, 7)}-01`, -1)
  const semPassado = reajustes.filter(
    ({ em, deCentavos, guardouOValor }) =>
      !guardouOValor && !valores.some(um => um.ate === vespera(em) && um.valor === deCentavos),
  )
  const seguinte = semPassado.find(({ em, paraCentavos }) => {
    if (em <= ultimoDia) return false
    // Depois de alguém escrever um valor a valer de antes do reajuste, é esse que vale.
    return desde ? em <= ate && valor === paraCentavos : vespera(em) <= ate || valor === paraCentavos
  })
  if (seguinte) return seguinte.deCentavos
  // O reajuste que só depois se registrou já valia neste mês; o que alguém desfez, não.
  const tardio =
    ate < SEM_FIM &&
    semPassado.findLast(
      um =>
        um.em > desde && um.em <= ultimoDia && um.deCentavos === valor && um.paraCentavos !== trechos[qual - 1]?.valor,
    )
  return tardio ? tardio.paraCentavos : valor
}

/** Os reajustes que se fizeram, sem os que alguém desfez: o contrato voltou, desde o mês deles, ao que valia antes. */
export function reajustesQueValem(contrato: ComValor): ReajusteDoContrato[] {
  const reajustes = reajustesEmOrdem(contrato)
  return reajustes.filter(
    ({ em, deCentavos, paraCentavos }) =>
      deCentavos === paraCentavos || valorCombinado(contrato, em.slice(0, 7), reajustes) !== deCentavos,
  )
}

/** De que mês vale outro valor que se lhe escreva: deste, ou do mês que vem de que já vale o que se lê no contrato. */
export function desdeQuandoOValorMuda(contrato: ComValor, hoje: Dia): Dia {
  const vale = desdeQuandoVale(contrato, 'valorMensalCentavos')
  const desde = vale === SEMPRE ? (reajustesEmOrdem(contrato).at(-1)?.em ?? '') : vale
  return `${(desde > hoje ? desde : hoje).slice(0, 7)}-01`
}

export function valorReajustadoDoMes(contrato: ComValor, competencia: Mes): Omit<ValorDoMes, 'proRata'> {
  const diasNoMes = diasDaCompetencia(competencia)
  const reajustes = diasNoMes > 0 ? reajustesEmOrdem(contrato) : []
  const ultimoDia = `${competencia}-${diasNoMes}`
  const aplicado = diasNoMes > 0 && reajustesQueValem(contrato).findLast(({ em }) => em <= ultimoDia)
  return {
    valorCentavos: inteiroPositivo(
      diasNoMes > 0 ? valorCombinado(contrato, competencia, reajustes) : contrato.valorMensalCentavos,
    ),
    ...(aplicado && {
      reajusteAplicado: {
        em: aplicado.em,
        indice: aplicado.indice ?? '',
        percentualPct: Number(aplicado.percentualPct) || 0,
        paraCentavos: inteiroPositivo(aplicado.paraCentavos),
      },
    }),
  }
}

/** Não diz se o mês está na vigência: só corta os dias de antes de ela começar, ou de depois de acabar, no meio dele. */
export function diasCobradosNoMes(contrato: Vigencia, competencia: Mes): Periodo {
  const primeiroDia = `${competencia}-01`
  const ultimoDia = `${competencia}-${diasDaCompetencia(competencia)}`
  const inicio = diaDeCalendarioOuVazio(contrato.vigenciaInicio)
  const fim = diaDeCalendarioOuVazio(contrato.vigenciaFim)
  return {
    de: inicio > primeiroDia && inicio <= ultimoDia ? inicio : primeiroDia,
    ate: fim >= primeiroDia && fim < ultimoDia ? fim : ultimoDia,
  }
}

export function valorDoMesDoContrato(contrato: ComValor, competencia: Mes): ValorDoMes {
  const diasNoMes = diasDaCompetencia(competencia)
  if (diasNoMes <= 0) return { valorCentavos: 0 }
  const cheio = valorReajustadoDoMes(contrato, competencia)
  const { de, ate } = diasCobradosNoMes(contrato, competencia)
  const dias = Math.max(0, diasEntre(de, ate)! + 1)
  if (dias === diasNoMes) return cheio
  return {
    ...cheio,
    valorCentavos: Math.round((cheio.valorCentavos * dias) / diasNoMes),
    proRata: { dias, diasNoMes, motivo: de.endsWith('-01') ? 'fim' : 'inicio' },
  }
}

/** O contrato como era antes de cada reajuste, e por último como é agora. */
const comoFoi = <C extends ComValor>(contrato: C): C[] => [
  ...comoLista(contrato.reajustes).map(({ em, deCentavos: valorMensalCentavos }, i, reajustes) => ({
    ...contrato,
    valorMensalCentavos,
    reajustes: reajustes.slice(0, i),
    anteriores: comoLista(contrato.anteriores).filter(({ ate }) => ate < em),
  })),
  contrato,
]

/** Com um reajuste de data passada, o mês tem agora outro valor: os que teve, do mais antigo ao de agora. */
export const valoresQueTeveNoMes = (contrato: ComValor, competencia: Mes): number[] =>
  comoFoi(contrato).map(um => valorDoMesDoContrato(um, competencia).valorCentavos)

/** Os mesmos, do mês inteiro, ainda que o contrato só cobre uma parte dele. */
export const precosQueTeveNoMes = (contrato: ComValor, competencia: Mes): number[] =>
  comoFoi(contrato).map(um => valorReajustadoDoMes(um, competencia).valorCentavos)

export const textoDoProRata = ({ dias, diasNoMes, motivo }: ProRata): string =>
  `${dias} de ${diasNoMes} dias — o contrato ${motivo === 'inicio' ? 'começou' : 'terminou'} no meio do mês`
