import type { Empresa } from '@/cadastro/tipos'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { marcaDaEmpresa } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'

/** A marca do papel de cada carta: a da empresa que a emitiu. */
export function useMarcaDaCarta(empresas: readonly Empresa[]): (carta: { empresaId: string }) => MarcaDoPapel {
  const identidade = useIdentidadeVisual()
  return ({ empresaId }) => {
    const empresa = empresas.find(({ id }) => id === empresaId)
    return { ...marcaDaEmpresa(empresa, identidade), ...(empresa?.cor && { cor: empresa.cor }) }
  }
}
