import { useMemo } from 'react'
import { useCollection } from '@/data/leituras/ganchos'
import { PLANILHAS_DE_CUSTO, type PlanilhaDeCusto } from '@/vendas/planilhas/tipos'

/** Os postos, de quem são e quanto se orçou para eles; quem não lê as planilhas de preço fica sem `planilhas`. */
export function useCadastros() {
  const postos = useCollection('postos')
  const clientes = useCollection('clientes')
  const contratos = useCollection('contratos')
  const lidas = useCollection<PlanilhaDeCusto>(PLANILHAS_DE_CUSTO)
  const planilhas = lidas.semAcesso ? undefined : lidas.data
  const cadastros = useMemo(
    () => ({ postos: postos.data, clientes: clientes.data, contratos: contratos.data, planilhas }),
    [postos.data, clientes.data, contratos.data, planilhas],
  )
  return { cadastros, leituras: [postos, clientes, contratos, lidas] }
}
