import { useMemo } from 'react'
import { useCollection } from '@/data/leituras/ganchos'

/** Por nome. Os dados de pagamento só vêm para quem pode vê-los. */
export function useFornecedores() {
  const { data, carregando, erro } = useCollection('fornecedores')
  const fornecedores = useMemo(() => data.toSorted((a, b) => a.nome.localeCompare(b.nome, 'pt-BR')), [data])
  return { fornecedores, carregando, erro }
}
