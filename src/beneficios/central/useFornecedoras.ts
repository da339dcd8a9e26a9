/*
 * Offers the supplier of each benefit and company, worked out from recent orders together with the
 * choices made on screen. Those choices live only in this hook's state and are lost when it
 * unmounts.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo, useState } from 'react'
import { somarMeses } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { useCollection } from '@/data/leituras/ganchos'
import type { Beneficio } from '../compraDeBeneficio'
import { PEDIDOS } from '../pedidos/blocos'
import type { CabecalhoDoPedido } from '../pedidos/tipos'
import { chaveDaFornecedora, fornecedorasDasEmpresas } from './fornecedoras'

const MESES_LEMBRADOS = 4

export function useFornecedoras() {
  // On 2025-06-15 this gives 2025-02, the earliest competencia read.
  const desde = somarMeses(hoje(), -MESES_LEMBRADOS).slice(0, 7)
  const { data, carregando } = useCollection<CabecalhoDoPedido>(PEDIDOS, onde('competencia', '>=', desde))
  const [escolhidas, setEscolhidas] = useState<Record<string, string>>({})
  return {
    carregando,
    fornecedoraDe: useMemo(() => fornecedorasDasEmpresas(data, escolhidas), [data, escolhidas]),
    // One choice per benefit and company: choosing again replaces the earlier one.
    escolherFornecedora: (beneficio: Beneficio, empresaId: string, id: string) =>
      setEscolhidas({ ...escolhidas, [chaveDaFornecedora(beneficio, empresaId)]: id }),
  }
}

export type Fornecedoras = Omit<ReturnType<typeof useFornecedoras>, 'carregando'>
