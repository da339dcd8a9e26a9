import { competenciaFechada, diaEmMesAberto, podeMexerNaCompetencia } from '../calendario/competenciaFechada'
import { somaDe } from '../empresa/somaDe'
import { formatarCentavos } from '../texto/dinheiro'
import {
  competenciaDaDespesa,
  type Despesa,
  type EscritaDeDespesa,
  idDoComplementoDaConta,
  valorEstaPreso,
} from './despesa'

type Campos = EscritaDeDespesa['campos']

interface Pedido {
  id: string
  esperada: Campos & { valorCentavos: number }
  base: Despesa | null
  complementos: readonly Despesa[]
  fechadoAte?: string | null
  agora: string
  /** Os pedidos de benefício levados em conta: anotam-se também no que já foi pago. */
  carimbo: string[] | null
  autor: string
  motivoDoCancelamento: string
}

export const camposDoCancelamento = (motivo: string, por: string, em: string): Campos => ({
  status: 'Cancelada',
  canceladaEm: em,
  canceladaPor: por,
  observacao: `Cancelada: ${motivo}`,
})

const emMesFechado = (despesa: Despesa, fechadoAte: Pedido['fechadoAte']) =>
  competenciaFechada(competenciaDaDespesa(despesa), fechadoAte)

/** O que se pagou, está no banco ou pesa num mês já entregue fica com o valor que tem: o que faltar é um complemento. */
export const contasFixas = (guardadas: readonly Despesa[], fechadoAte: Pedido['fechadoAte']): Despesa[] =>
  guardadas.filter(conta => valorEstaPreso(conta) || (conta.status !== 'Cancelada' && emMesFechado(conta, fechadoAte)))

/** Por que as contas fixas não descem ao que agora se deve. */
export function porQueNaoDesce(fixas: readonly Despesa[], fechadoAte: Pedido['fechadoAte'], agoraDa: string): string {
  const porPagar = fixas.find(conta => !valorEstaPreso(conta))
  const competencia = porPagar && competenciaDaDespesa(porPagar)
  const total = formatarCentavos(somaDe(fixas, ({ valorCentavos }) => valorCentavos))
  return (
    podeMexerNaCompetencia({ competencia, fechadoAte, acao: 'editar' }).motivo ??
    `${total} já foram pagos ou estão no banco, e ${agoraDa}`
  )
}

const DE_VOLTA: Campos = { canceladaEm: null, canceladaPor: null, canceladaPelaCobertura: false }

function mudar(guardada: Despesa, campos: Campos): EscritaDeDespesa[] {
  const mudados = Object.entries(campos).filter(
    ([campo, valor]) => JSON.stringify(guardada[campo as keyof Despesa]) !== JSON.stringify(valor),
  )
  return mudados.length ? [{ op: 'mudar', id: guardada.id, campos: Object.fromEntries(mudados) }] : []
}

function escritaDoResto(
  { id, base, complementos }: Pedido,
  esperada: Pedido['esperada'],
  livre: Despesa | undefined,
  resto: number,
) {
  const destino = livre?.id ?? (base ? idDoComplementoDaConta(id, complementos.length + 1) : id)
  const campos = {
    ...esperada,
    valorCentavos: resto,
    ...(destino !== id && { descricao: `${esperada.descricao} — complemento` }),
  }
  if (!livre) return [{ op: 'criar', id: destino, campos } satisfies EscritaDeDespesa]
  return mudar(livre, { ...campos, ...(livre.status === 'Cancelada' && DE_VOLTA) })
}

/** O que gravar para a conta e os seus complementos somarem o esperado, sem tocar no valor do que já não muda. */
export function conciliarDespesaEsperada(pedido: Pedido): {
  travada: { motivo: string } | null
  escritas: EscritaDeDespesa[]
} {
  const { esperada, base, complementos, fechadoAte, agora, carimbo, autor, motivoDoCancelamento } = pedido
  const guardadas = base ? [base, ...complementos] : complementos
  const fixas = contasFixas(guardadas, fechadoAte)
  const livres = guardadas.filter(despesa => !fixas.includes(despesa) && !emMesFechado(despesa, fechadoAte))
  const resto = esperada.valorCentavos - somaDe(fixas, ({ valorCentavos }) => valorCentavos)
  if (resto < 0 && fixas.length) {
    const agoraDa = `a linha agora dá ${formatarCentavos(esperada.valorCentavos)}`
    return { travada: { motivo: porQueNaoDesce(fixas, fechadoAte, agoraDa) }, escritas: [] }
  }
  // Só o que encareceu passa ao mês seguinte: a conta inteira é do mês dela.
  const dia = esperada.dataCompetencia
  const dataCompetencia = dia && fixas.length ? diaEmMesAberto(dia, fechadoAte) : dia
  const { motivo } = podeMexerNaCompetencia({ competencia: dataCompetencia, fechadoAte, acao: 'editar' })
  if (motivo && resto) return { travada: { motivo }, escritas: [] }
  const sobram = livres.slice(resto ? 1 : 0).filter(({ status }) => status !== 'Cancelada')
  const escritas = [
    ...(resto ? escritaDoResto(pedido, { ...esperada, dataCompetencia }, livres[0], resto) : []),
    ...sobram.flatMap(despesa => mudar(despesa, camposDoCancelamento(motivoDoCancelamento, autor, agora))),
    ...fixas.flatMap(despesa => (carimbo ? mudar(despesa, { pedidosConsiderados: carimbo }) : [])),
  ]
  return { travada: null, escritas }
}
