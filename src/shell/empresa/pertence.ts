import { passaNaEmpresa } from '@/data/empresa/escopo'

export type PertenceEmpresa = (empresaId: string | null | undefined) => boolean

/**
 * Se um registro desta empresa entra na lista. Sem escolha, entram as empresas que a pessoa vê; o que não tem empresa
 * passa sempre, e a tela avisa dele.
 */
export function montarPertenceEmpresa(
  usaFiltroDeEmpresa: boolean,
  haEmpresas: boolean,
  selecionada: string,
  idsVisiveis: ReadonlySet<string>,
): PertenceEmpresa {
  if (!usaFiltroDeEmpresa || !haEmpresas) return () => true
  if (selecionada) return empresaId => passaNaEmpresa(empresaId, selecionada)
  return empresaId => !empresaId || idsVisiveis.has(empresaId)
}
