import type { Dia, Mes } from '@/data/calendario/dias'

/*
 * O que se combinou com cada cliente, e o que daí se lhe deve cobrar: contas de quem tem o papel à frente, sem perguntar nada ao sistema.
 */

/** Em centésimos de por cento: 4,65% é 465. */
export interface Retem {
  inss?: number
  /** PIS, COFINS e CSLL, pela lei do dia em que se paga. */
  pcc?: boolean
  irrf?: number
  iss?: number
}

export interface PostoVivido {
  id: string
  nome: string
  modelo: '12x36' | '24 horas' | 'comercial'
  /** O primeiro e o último dia dele, se o contrato já corria, ou ainda corre. */
  abre?: Dia
  fecha?: Dia
  /** Turnos que o cliente esperava e os que alguém lá fez, por mês. */
  esperados: Map<Mes, number>
  feitos: Map<Mes, number>
}

export interface Acordo {
  id: string
  nome: string
  /** De quem é o contrato, e desde que mês. */
  clientes: { desde: Mes; id: string }[]
  medido: boolean
  /** O primeiro e o último dia de serviço. */
  de: Dia
  ate: Dia | null
  /** Do mais antigo ao mais novo. */
  precos: { desde: Mes; centavos: number }[]
  /** Os meses em que o contrato esteve suspenso. */
  descansa: Mes[]
  retem: Retem
  /** O contrato que segue um índice reajusta-se sozinho no mês em que faz anos. */
  indice: 'IPCA' | null
  postos: PostoVivido[]
  /** Os pontos de falha que o fiscal do cliente deu em cada mês medido: cem tiram 10% do que sobra dos postos. */
  falhas: Map<Mes, number>
  /** O que se combinou a mais, ou a menos, num mês. */
  acertos: { mes: Mes; centavos: number }[]
}

const diasNoMes = (mes: Mes) => new Date(Date.UTC(Number(mes.slice(0, 4)), Number(mes.slice(5)), 0)).getUTCDate()

export const mesesDepois = (mes: Mes, n: number): Mes =>
  new Date(Date.UTC(Number(mes.slice(0, 4)), Number(mes.slice(5)) - 1 + n, 1)).toISOString().slice(0, 7)

/** Os dias do mês em que houve serviço. */
export function diasDeServico({ de, ate, descansa }: Acordo, mes: Mes): number {
  if (descansa.includes(mes)) return 0
  const [primeiro, ultimo] = [`${mes}-01`, `${mes}-${diasNoMes(mes)}`]
  if (de > ultimo || (ate && ate < primeiro)) return 0
  const comeca = de > primeiro ? Number(de.slice(8)) : 1
  const acaba = ate && ate < ultimo ? Number(ate.slice(8)) : diasNoMes(mes)
  return acaba - comeca + 1
}

/** Outro preço, de um mês em diante. */
export function mudarPreco({ precos }: Acordo, desde: Mes, centavos: number) {
  const igual = precos.findIndex(um => um.desde >= desde)
  precos.splice(igual < 0 ? precos.length : igual, precos.length, { desde, centavos })
}

/** Cada preço que valeu, ou se combinou para depois, sobe o mesmo desde o mês em que o contrato faz anos. */
export function reajustar(acordo: Acordo, desde: Mes, milionesimos: number) {
  const deEntao = { desde, centavos: precoNoMes(acordo, desde) }
  const subir = (um: Acordo['precos'][number]) => ({ ...um, centavos: Math.round((um.centavos * milionesimos) / 1e6) })
  const { precos } = acordo
  const [antes, depois] = [precos.filter(um => um.desde < desde), precos.filter(um => um.desde > desde)]
  acordo.precos = [...antes, ...[deEntao, ...depois].map(subir)]
}

export const clienteNoMes = ({ clientes }: Acordo, mes: Mes): string =>
  (clientes.findLast(({ desde }) => desde <= mes) ?? clientes[0]!).id

export const precoNoMes = ({ precos }: Acordo, mes: Mes): number =>
  precos.findLast(({ desde }) => desde <= mes)?.centavos ?? precos[0]!.centavos

export const abertoEm = ({ abre = '', fecha }: PostoVivido, dia: Dia): boolean =>
  abre <= dia && (!fecha || dia <= fecha)

const precoDosDias = (acordo: Acordo, mes: Mes): number =>
  Math.round((precoNoMes(acordo, mes) * diasDeServico(acordo, mes)) / diasNoMes(mes))

/** O que cabe a cada posto do que se combinou para o mês: partes iguais, pelos dias em que cada um esteve aberto. */
export function partesDosPostos(acordo: Acordo, mes: Mes): { posto: PostoVivido; cheio: number }[] {
  const { de, ate, postos } = acordo
  const dias = Array.from({ length: diasNoMes(mes) }, (_, i) => `${mes}-${String(i + 1).padStart(2, '0')}`)
  const servidos = dias.filter(dia => de <= dia && (!ate || dia <= ate))
  const abertos = postos
    .map(posto => ({ posto, dias: servidos.filter(dia => abertoEm(posto, dia)).length }))
    .filter(um => um.dias)
  const [doMes, todos] = [precoDosDias(acordo, mes), abertos.reduce((soma, um) => soma + um.dias, 0)]
  const partes = abertos.map(um => ({ posto: um.posto, cheio: Math.floor((doMes * um.dias) / todos) }))
  // Os centavos que sobram vão para os primeiros.
  const sobram = doMes - partes.reduce((soma, { cheio }) => soma + cheio, 0)
  return partes.map(({ posto, cheio }, i) => ({ posto, cheio: cheio + (i < sobram ? 1 : 0) }))
}

/** O que a fatura do mês deve dizer: o preço, pelos dias em que houve serviço e, no medido, pelos turnos que alguém fez. */
export function valorDoMes(acordo: Acordo, mes: Mes): number {
  if (!acordo.medido) return precoDosDias(acordo, mes)
  const dosPostos = partesDosPostos(acordo, mes).reduce((soma, { posto, cheio }) => {
    const [esperados = 0, feitos = 0] = [posto.esperados.get(mes), posto.feitos.get(mes)]
    return soma + cheio - (esperados ? Math.round((cheio * (esperados - feitos)) / esperados) : 0)
  }, 0)
  return dosPostos - Math.round((dosPostos * (acordo.falhas.get(mes) ?? 0)) / 1000)
}

/** Tudo o que o cliente deve pelo mês, com o que se acertou depois. */
export const devidoNoMes = (acordo: Acordo, mes: Mes): number =>
  valorDoMes(acordo, mes) + acordo.acertos.reduce((soma, um) => soma + (um.mes === mes ? um.centavos : 0), 0)

const parte = (centavos: number, centesimos: number) => Math.round((centavos * centesimos) / 10_000)

/** O que o cliente retém de uma fatura que paga nesse dia. */
export function retencaoDe(bruto: number, { inss = 0, pcc, irrf = 0, iss = 0 }: Retem, pagaEm: Dia): number {
  const doInss = Math.floor((bruto * inss) / 10_000)
  const doPcc = pcc ? parte(bruto, pagaEm >= '2027-01-01' ? 100 : 465) : 0
  const doIr = parte(bruto, irrf)
  return (doInss >= 10_00 ? doInss : 0) + (doPcc > 10_00 ? doPcc : 0) + (doIr > 10_00 ? doIr : 0) + parte(bruto, iss)
}
