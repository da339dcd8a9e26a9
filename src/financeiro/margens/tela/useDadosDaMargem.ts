/*
 * Gathers what the margin calculations need for a period into one memoised request, along with a
 * combined reading state. Invoices and expenses come from the period's titles, categories from the
 * chart of accounts, and depreciation is computed from the assets and added as extra expenses.
 */
import { useMemo } from 'react'
import { type Mes, mesesEntre } from '@/data/calendario/dias'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { useEmpresa } from '@/sessao/empresa'
import { useTitulosDoPeriodo } from '../../periodo/useTitulosDoPeriodo'
import { usePlanoDeContas } from '../../plano/usePlanoDeContas'
import { depreciacaoPorMes, despesasDaDepreciacao } from '../../projecao/depreciacao'
import { useBensQueDepreciam } from '../../projecao/useBensQueDepreciam'

/** Com a depreciação na estrutura, como na DRE: o mesmo cliente não pode ter duas margens no mesmo mês. */
export function useDadosDaMargem(de: Mes, ate: Mes) {
  const { empresaSelecionada: empresaId } = useEmpresa()
  const plano = usePlanoDeContas()
  const titulos = useTitulosDoPeriodo({ de, ate })
  const postos = useCollection('postos')
  const contratos = useCollection('contratos')
  // What remains in `dosBens` goes into the combined state below, so the screen also waits for the
  // assets.
  const { ativos, fechamentos, ...dosBens } = useBensQueDepreciam()
  const [{ faturas, despesas: lancadas }, { categorias }] = [titulos, plano]
  // Callers use `pedido` as a memo dependency, so a new object on each render would redo their
  // whole calculation.
  const pedido = useMemo(() => {
    const depreciacao = depreciacaoPorMes({ ativos, fechamentos, despesas: lancadas, meses: mesesEntre(de, ate) })
    // `concat` builds a new array and leaves the list from the read untouched; depreciation is
    // derived from the entered expenses before its own lines join them.
    const despesas = lancadas.concat(despesasDaDepreciacao(depreciacao))
    return { faturas, despesas, categorias, de, ate, empresaId, postos: postos.data, contratos: contratos.data }
  }, [faturas, lancadas, ativos, fechamentos, categorias, de, ate, empresaId, postos.data, contratos.data])
  return { pedido, leitura: estadoDasLeituras(titulos, plano, postos, contratos, dosBens) }
}
