import { registrarAnterior, type ValeDesde } from '@nuvem/comum/anteriores'
import type { Cliente } from '@/cadastro/tipos'
import type { Dia, Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { faturaEmitidaOuPaga } from '@/data/empresa/faturas'
import { somaDe } from '@/data/empresa/somaDe'
import type { ComPassado } from '@/data/passado/passado'
import { emLista } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { brutoDaFatura, creditoDaFatura } from '../fatura/dinheiroDaFatura'
import { faturaContestada } from '../fatura/faturaContestada'
import { normalizarCompetencia } from '../fatura/leitura'
import { coberturaDosPostos } from '../medir/coberturaDosPostos'
import type { Medicao } from '../medir/tipos'
import type { Contrato, Fatura } from '../tipos'
import {
  contratoNoMes,
  deQuemNaoOTem,
  ficaComQuemOTeve,
  LEMBRADOS_DO_CONTRATO,
  PARTES_DO_CONTRATO,
} from './contratoNoMes'
import { deveOMes } from './contratoSituacao'
import { valorDoMesDoContrato } from './valorDoMes'

/** O que uma fatura é no mês do contrato dela: a do mês, ou uma cobrança ao lado dela. */
export type OQueCobra = 'o-mes' | 'a-mais'

export const ROTULOS_DO_QUE_COBRA: Readonly<Record<OQueCobra, string>> = {
  'o-mes': 'É a fatura do mês',
  'a-mais': 'É uma cobrança a mais',
}

type Resposta = Pick<Fatura, 'adicional' | 'cobraOMes'>

export const oQueCobra = ({ adicional }: Resposta): OQueCobra => (adicional ? 'a-mais' : 'o-mes')

/** Como a fatura guarda a resposta; sem uma, nada se guarda. */
export const respostaDoQueCobra = (resposta: OQueCobra | '' | undefined): Resposta => ({
  ...(resposta === 'a-mais' && { adicional: true }),
  ...(resposta === 'o-mes' && { cobraOMes: true }),
})

/** A fatura que o sistema fez, ou que veio de outro, já se sabe o que cobra. */
const digitada = ({ origem, medicaoId, importacao }: Fatura) => origem !== 'recorrencia' && !medicaoId && !importacao

/** Ligada ao contrato por alguém, o que ela cobra é o que essa pessoa disse, e pode ser engano. */
export const podeMudarOQueCobra = (fatura: Fatura): boolean =>
  !!fatura.contratoId && (!!fatura.adicional || !!fatura.cobraOMes || digitada(fatura))

/** O que se cobra pelo mês: o que se mediu, ou o valor do contrato. */
export function valorACobrarNoMes(contrato: Contrato, competencia: Mes, medicoes: readonly Medicao[] = []): number {
  const medicao = medicoes.find(uma => uma.contratoId === contrato.id && uma.competencia.slice(0, 7) === competencia)
  if (medicao) return (medicao.valores ?? coberturaDosPostos(medicao)).brutoCentavos
  return valorDoMesDoContrato(contratoNoMes(contrato, competencia), competencia).valorCentavos
}

/** Um extra ligado ao contrato passaria pela fatura do mês, que nunca mais se cobraria: só quem o fez sabe o que é. */
export function duvidaDoQueCobra(fatura: Fatura, valorDoMesCentavos: number): string | null {
  const bruto = brutoDaFatura(fatura)
  if (fatura.adicional || fatura.cobraOMes || !digitada(fatura) || bruto * 10 >= valorDoMesCentavos * 9) return null
  return `${formatarCentavos(bruto)} é menos do que os ${formatarCentavos(valorDoMesCentavos)} do mês: diga se é a fatura do mês ou uma cobrança a mais.`
}

type OQueSeLembra = Pick<Contrato, keyof (typeof LEMBRADOS_DO_CONTRATO)['porMes']>

/** O contrato como ficará com outro valor, de outro cliente ou empresa, ou suspenso, a valer do dia que se diz. */
export const comAMudanca = (
  contrato: Contrato & ComPassado,
  mudanca: Partial<OQueSeLembra>,
  valeDesde: ValeDesde,
  hoje: Dia,
): Contrato & ComPassado => ({
  ...contrato,
  ...mudanca,
  anteriores: Object.entries(mudanca).reduce(
    (anteriores, [campo, agora]) =>
      registrarAnterior(anteriores, {
        campo,
        era: contrato[campo as keyof OQueSeLembra],
        agora,
        valeDesde,
        porMes: true,
        emBranco: LEMBRADOS_DO_CONTRATO.porMes[campo as keyof OQueSeLembra],
        hoje,
      }),
    contrato.anteriores ?? [],
  ),
})

/** Suspender e voltar contam meses inteiros: os outros dias do mês só se acertam na fatura dele. */
export function avisoDoMesEmParte(situacao: Contrato['status'], desde: Dia): string {
  const mes = mesBr(desde.slice(0, 7))
  return situacao === 'Suspenso'
    ? `${mes} não se cobra, nem os dias dele em que ainda houve serviço. Se o serviço parou no meio do mês, escolha o mês seguinte, e corrija o valor da fatura de ${mes} antes de a emitir.`
    : `${mes} cobra-se inteiro. Se o serviço só voltou no meio do mês, corrija o valor da fatura dele antes de a emitir.`
}

const MESES_QUE_SE_DIZEM = 4

export const dizerMeses = (meses: readonly Mes[]): string =>
  meses.length > MESES_QUE_SE_DIZEM
    ? `${meses.length} meses, de ${mesBr(meses[0]!)} a ${mesBr(meses.at(-1)!)},`
    : emLista(meses.map(mesBr))

type Clientes = readonly Pick<Cliente, 'id' | 'nome'>[]

interface MesQueMudou {
  mes: Mes
  /** De quem se cobrou. */
  clienteId: string
  creditoCentavos: number
  /** Quanto o mês vale agora a mais, ou a menos. */
  centavos: number
  /** Saiu inteiro, como o contrato o dizia, e o cliente aceitou-o: sabe-se quanto falta, ou sobra. */
  peloValorDeAntes: boolean
}

/** Os que já saíram, numa fatura ou em várias, e valem agora outro dinheiro. */
function mesesQueMudaram(antes: Contrato, depois: Contrato, faturas: readonly Fatura[]): MesQueMudou[] {
  const doContrato = faturas.filter(
    uma => uma.contratoId === antes.id && uma.competencia && faturaEmitidaOuPaga(uma) && !uma.adicional,
  )
  return [...agruparPor(doContrato, ({ competencia }) => normalizarCompetencia(competencia))]
    .flatMap(([mes, doMes]) => {
      const jaNaoVale = deveOMes(antes, mes) && !deveOMes(depois, mes)
      const valia = valorDoMesDoContrato(antes, mes).valorCentavos
      const vale = jaNaoVale ? 0 : valorDoMesDoContrato(depois, mes).valorCentavos
      const bruto = somaDe(doMes, brutoDaFatura)
      if (valia === vale || bruto === vale) return []
      const creditoCentavos = somaDe(doMes, creditoDaFatura)
      const emDuvida = !!creditoCentavos || doMes.some(faturaContestada)
      const peloValorDeAntes = bruto === valia && !(vale > valia && emDuvida)
      return { mes, clienteId: doMes[0]!.clienteId, creditoCentavos, centavos: vale - valia, peloValorDeAntes }
    })
    .sort((a, b) => a.mes.localeCompare(b.mes))
}

const dizerMesesQue = (meses: readonly Pick<MesQueMudou, 'mes'>[], sairam: string, saiu: string): string =>
  `${dizerMeses(meses.map(({ mes }) => mes))} ${meses.length > 1 ? sairam : saiu}`

/** O que já saiu pelo valor de antes não se refaz: a diferença ficaria por cobrar sem ninguém a nomear. */
function faltaCobrar(mudaram: readonly MesQueMudou[], { clienteId: deAgora }: Contrato, clientes: Clientes): string[] {
  const faltas = mudaram.filter(um => um.peloValorDeAntes && um.centavos > 0)
  return [...agruparPor(faltas, ({ clienteId }) => clienteId)].map(([clienteId, dele], _, { length }) => {
    const total = formatarCentavos(somaDe(dele, ({ centavos }) => centavos))
    const nome = clientes.find(({ id }) => id === clienteId)?.nome ?? 'o cliente de então'
    // O que foi de outro não se cobra a quem o contrato é hoje.
    const aQuem = length > 1 || clienteId !== deAgora ? ` a ${nome}` : ''
    return `${dizerMesesQue(dele, 'já saíram', 'já saiu')} pelo valor de antes: faltam ${total}. Cobre-os${aQuem} como faturamento adicional.`
  })
}

/** Uma parte do serviço passou a outro contrato, e o mês que já saiu inteiro cobrar-se-ia também nele. */
function cobrouAMais(mudaram: readonly MesQueMudou[]): string | null {
  const sobras = mudaram
    .filter(({ peloValorDeAntes }) => peloValorDeAntes)
    .map(({ creditoCentavos, mes, centavos }) => ({ mes, centavos: -centavos - creditoCentavos }))
    .filter(({ centavos }) => centavos > 0)
  if (!sobras.length) return null
  const total = formatarCentavos(somaDe(sobras, ({ centavos }) => centavos))
  return `${dizerMesesQue(sobras, 'já saíram', 'já saiu')} pelo valor de antes, ${total} a mais: abata-os com uma nota de crédito, ou cancele o que se emitiu e emita-o de novo.`
}

/** Do mês que o cliente contestou, só quem acertou com ele sabe se a diferença se cobra inteira. */
function porConferir(mudaram: readonly MesQueMudou[]): string | null {
  const meses = mudaram.filter(({ peloValorDeAntes }) => !peloValorDeAntes)
  if (!meses.length) return null
  const quais = dizerMesesQue(meses, 'não se cobraram, ou não se aceitaram', 'não se cobrou, ou não se aceitou')
  return `${quais}, por inteiro: confira com o cliente que diferença ainda se acerta ${meses.length > 1 ? 'neles' : 'nele'}.`
}

/** A emitida fica em nome de quem era: dito tarde que o contrato passou a outro, esse mês ficaria cobrado de quem já não o deve. */
function saiuPorQuemOTinha(antes: Contrato, depois: Contrato, faturas: readonly Fatura[]): string | null {
  const emitidas = faturas
    .filter(uma => uma.contratoId === antes.id && uma.competencia && faturaEmitidaOuPaga(uma))
    .filter(uma => !deQuemNaoOTem(antes, uma) && (!!uma.postoId || !ficaComQuemOTeve(depois, uma)))
    .filter(uma => {
      const [era, sera] = [antes, depois].map(contrato => contratoNoMes(contrato, uma.competencia))
      return PARTES_DO_CONTRATO.some(parte => uma[parte] === era![parte] && era![parte] !== sera![parte])
    })
    .map(uma => normalizarCompetencia(uma.competencia))
  const meses = [...new Set(emitidas)].sort()
  if (!meses.length) return null
  const sairam = meses.length > 1 ? 'saíram' : 'saiu'
  return `${dizerMeses(meses)} já ${sairam} em nome do anterior: cancele o que se emitiu e emita-o de novo.`
}

/** O que a mudança deixa por acertar nos meses que já se faturaram. */
export function porAcertarNosFaturados(
  antes: Contrato,
  depois: Contrato,
  faturas: readonly Fatura[],
  clientes: Clientes = [],
): string[] {
  const mudaram = mesesQueMudaram(antes, depois, faturas)
  const frases = [
    ...faltaCobrar(mudaram, depois, clientes),
    cobrouAMais(mudaram),
    porConferir(mudaram),
    saiuPorQuemOTinha(antes, depois, faturas),
  ]
  return frases.flatMap(frase => frase ?? [])
}
