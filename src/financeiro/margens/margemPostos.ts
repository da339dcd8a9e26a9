import { diasDoMes, type Mes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { abertoNoDia } from '@/escalas/jornada/situacaoDoPosto'
import { brutoDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import { competenciaDaFatura } from '@/faturamento/fatura/faturaNoTempo'
import { osQueJaHavia } from '@/faturamento/medir/montarMedicao'
import type { Fatura } from '@/faturamento/tipos'
import { type ComResultado, comAEstruturaDoCliente } from './margemClientes'
import { movimentoDoPeriodo, noFimDoPeriodo, type PedidoDaMargem, type PostoDaMargem } from './movimentoDoPeriodo'

export interface LinhaDaMargemDoPosto extends ComResultado {
  postoId: string
  postoNome: string
  custoDeFolhaCentavos: number
}

export interface MargemPorPosto {
  linhas: LinhaDaMargemDoPosto[]
  receitaNaoAtribuidaCentavos: number
}

/**
 * Os do contrato que estavam abertos em algum dia do mês: o que só existiu duas semanas não tira ao outro a receita do resto do ano.
 * Se nenhum esteve aberto, não se sabe.
 */
function abertosNoMes(doContrato: readonly PostoDaMargem[], mes: Mes): readonly PostoDaMargem[] {
  const abertos = osQueJaHavia(doContrato, mes).filter(posto => diasDoMes(mes).some(dia => abertoNoDia(posto, dia)))
  return abertos.length ? abertos : doContrato
}

/** O posto que a fatura diz, ou o único do contrato dela nesse mês. Entre vários não se adivinha. */
function postoDasFaturas(pedido: PedidoDaMargem) {
  const postos = noFimDoPeriodo(pedido.postos, pedido.ate)
  const porId = mapaPorId(postos)
  const porContrato = agruparPor(postos, ({ contratoId }) => contratoId ?? '')
  const lidos = new Map<string, readonly PostoDaMargem[]>()
  function doContratoNoMes(contratoId: string, mes: Mes): readonly PostoDaMargem[] {
    const doContrato = porContrato.get(contratoId) ?? []
    if (doContrato.length < 2) return doContrato
    const chave = `${contratoId} ${mes}`
    const abertos = lidos.get(chave) ?? abertosNoMes(doContrato, mes)
    lidos.set(chave, abertos)
    return abertos
  }
  return (fatura: Fatura) => {
    const { postoId, contratoId, clienteId } = fatura
    const doContrato = !postoId && contratoId ? doContratoNoMes(contratoId, competenciaDaFatura(fatura)) : []
    const [posto, outro] = postoId ? [porId.get(postoId)] : doContrato
    return !outro && clienteId && posto?.clienteId === clienteId ? posto : undefined
  }
}

const zerada = ({ id, nome = '', clienteId }: PostoDaMargem) => ({
  postoId: id,
  postoNome: nome,
  clienteId: clienteId ?? '',
  receitaCentavos: 0,
  custoDiretoCentavos: 0,
  custoDeFolhaCentavos: 0,
})

export function margemPostos(pedido: PedidoDaMargem): MargemPorPosto {
  const movimento = movimentoDoPeriodo(pedido)
  const postoDe = postoDasFaturas(pedido)
  const somas = new Map(
    movimento.custos.map(({ posto, centavos, folhaCentavos }) => [
      posto.id,
      { ...zerada(posto), custoDiretoCentavos: centavos, custoDeFolhaCentavos: folhaCentavos },
    ]),
  )
  let receitaNaoAtribuidaCentavos = 0
  for (const fatura of movimento.faturas) {
    const posto = postoDe(fatura)
    if (!posto) {
      receitaNaoAtribuidaCentavos += brutoDaFatura(fatura)
      continue
    }
    const soma = somas.get(posto.id) ?? zerada(posto)
    soma.receitaCentavos += brutoDaFatura(fatura)
    somas.set(posto.id, soma)
  }
  return { linhas: comAEstruturaDoCliente([...somas.values()], movimento), receitaNaoAtribuidaCentavos }
}

export function avisosDaMargemDosPostos({ linhas, receitaNaoAtribuidaCentavos: solta }: MargemPorPosto): string {
  const semFolha = linhas.filter(linha => linha.custoDiretoCentavos > 0 && linha.custoDeFolhaCentavos === 0).length
  return [
    solta > 0 && `${formatarCentavos(solta)} de receita não entrou em posto nenhum`,
    semFolha > 0 && `${pluralizar(semFolha, 'posto está', 'postos estão')} sem custo de folha`,
  ]
    .filter(Boolean)
    .join(' · ')
}
