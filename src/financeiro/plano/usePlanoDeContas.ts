/*
 * Derives the effective categories from the settings and a name lookup over them. A null, missing
 * or unknown id gets the name of SEM_CATEGORIA, so callers can print the result without a check.
 */
import { useMemo } from 'react'
import { useParametrosDP } from '@/cadastro/parametros'
import { planoDeContasEfetivo, SEM_CATEGORIA } from './planoDeContas'

export function usePlanoDeContas() {
  const { config, carregando, erro } = useParametrosDP()
  return useMemo(() => {
    const categorias = planoDeContasEfetivo(config.categoriasFinanceiras)
    const nomes = new Map(categorias.map(({ id, nome }) => [id, nome]))
    const nomeDaCategoria = (id: string | null | undefined): string => nomes.get(id ?? '') ?? SEM_CATEGORIA.nome
    return { categorias, nomeDaCategoria, carregando, erro }
  }, [config.categoriasFinanceiras, carregando, erro])
}
