import { percorrerContasDeBeneficio } from '@/beneficios/pagar/rateioDoBeneficio'
import { type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import { empresaDaFatura, faturaEmitidaOuPaga } from '@/data/empresa/faturas'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { type Despesa, ehDaEquipeDosEventos, ORIGEM_DA_COMPLEMENTAR, ORIGEM_DA_PONTE } from '@/data/lancamentos/despesa'
import { recebeTudo } from '@/data/leituras/recebeTudo'
import { type ComPassado, naData, todosNaData } from '@/data/passado/passado'
import type { Posto } from '@/escalas/tipos'
import { competenciaDaFatura } from '@/faturamento/fatura/faturaNoTempo'
import type { Contrato, Fatura } from '@/faturamento/tipos'
import { CATEGORIAS_DA_FOLHA } from '@/folha/contas/categoriasDaFolha'
import { classificador } from '../plano/classificacao'
import type { CategoriaFinanceira } from '../plano/planoDeContas'

export interface PostoDaMargem extends ComPassado, Partial<Pick<Posto, 'criadoEm' | 'status' | 'fechaEm'>> {
  id: string
  nome?: string
  clienteId?: string | null
  contratoId?: string | null
}

export interface PedidoDaMargem {
  faturas: readonly Fatura[]
  despesas: readonly Despesa[]
  postos: readonly PostoDaMargem[]
  contratos: readonly Contrato[]
  categorias?: readonly CategoriaFinanceira[]
  de: Mes
  ate: Mes
  empresaId?: string | null
}

/** Cada posto, e cada contrato, é de quem era ao acabar o período, e não de quem o tem hoje. */
export const noFimDoPeriodo = <T extends object>(registros: readonly T[], ate: Mes): readonly T[] =>
  todosNaData(registros, ultimoDiaDoMes(ate))

/** Cada posto como era no mês de um lançamento: em vários meses, pode ter passado a outro contrato ou cliente. Sem mês, como está. */
export function postosNoMes<P extends { id: string }>(postos: readonly P[]) {
  const porId = mapaPorId(postos)
  return (id: string | null | undefined, mes: Mes | ''): P | undefined => {
    const posto = porId.get(id ?? '')
    return posto && mes ? naData(posto, ultimoDiaDoMes(mes)) : posto
  }
}

/** O que um posto custou enquanto nada mudou nele: o que trocou de cliente ou de contrato aparece mais de uma vez. */
export interface CustoDoPosto {
  posto: PostoDaMargem & { clienteId: string }
  centavos: number
  folhaCentavos: number
  lancamentos: number
}

function custosDoPeriodo({ despesas, postos, categorias, de, ate, empresaId }: PedidoDaMargem) {
  const classificar = classificador(categorias)
  const noMes = postosNoMes(postos)
  const custos = new Map<PostoDaMargem, CustoDoPosto>()
  let estruturaCentavos = 0
  let semPosto = 0
  const { avisos } = percorrerContasDeBeneficio(despesas, linha => {
    // Repartida como estrutura, a equipe dos eventos pesaria nos contratos.
    if (ehDaEquipeDosEventos(linha)) return
    const { mes, categoriaId, gastoOperacional, centavos } = classificar(linha)
    if (!gastoOperacional || !mes || mes < de || mes > ate || !passaNaEmpresa(linha.empresaId, empresaId)) return
    const posto = noMes(linha.postoId, mes)
    if (!posto?.clienteId) {
      estruturaCentavos += centavos
      if (linha.postoId) semPosto++
      return
    }
    const custo = custos.get(posto) ?? {
      posto: { ...posto, clienteId: posto.clienteId },
      centavos: 0,
      folhaCentavos: 0,
      lancamentos: 0,
    }
    const veioDaFolha = linha.origem === ORIGEM_DA_PONTE || linha.origem === ORIGEM_DA_COMPLEMENTAR
    if (veioDaFolha || CATEGORIAS_DA_FOLHA.has(categoriaId)) custo.folhaCentavos += centavos
    custo.centavos += centavos
    custo.lancamentos++
    custos.set(posto, custo)
  })
  if (semPosto) {
    const deQue = recebeTudo('postos') ? 'apontam para posto que não existe mais' : 'são de postos fora do seu acesso'
    avisos.push(`${semPosto} lançamento(s) ${deQue} — entraram em estrutura.`)
  }
  return { custos: [...custos.values()], estruturaCentavos, avisos }
}

/** O que toda margem soma: as faturas emitidas, o custo de cada posto e o que não é de cliente nenhum. */
export function movimentoDoPeriodo(pedido: PedidoDaMargem) {
  const contratosPorId = mapaPorId(pedido.contratos)
  const faturas = pedido.faturas.filter(fatura => {
    const mes = competenciaDaFatura(fatura)
    if (!faturaEmitidaOuPaga(fatura) || !mes || mes < pedido.de || mes > pedido.ate) return false
    return passaNaEmpresa(empresaDaFatura(fatura, contratosPorId), pedido.empresaId)
  })
  return { faturas, ...custosDoPeriodo(pedido) }
}

export type MovimentoDoPeriodo = ReturnType<typeof movimentoDoPeriodo>
