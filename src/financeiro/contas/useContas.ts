import { useMemo } from 'react'
import { useCollection } from '@/data/leituras/ganchos'
import { compararTexto } from '@/data/texto/basico'

/** Todas as contas que a pessoa alcança, pelo apelido: o filtro de empresa fica com quem lista. */
export function useContas() {
  const { data, carregando, erro } = useCollection('contas_financeiras')
  return useMemo(() => {
    const contas = data.toSorted((a, b) => compararTexto(a.apelido, b.apelido))
    return { contas, ativas: contas.filter(({ ativo }) => ativo !== false), carregando, erro }
  }, [data, carregando, erro])
}
