/*
 * Reads one company record from the caller's own organisation, once conferirEmpresa has let the
 * caller through.
 */
import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import type { Empresa } from '@/cadastro/tipos'
import { conferirEmpresa } from './funcaoDaCentral'

/** Só a que quem chama alcança. */
export async function lerEmpresa(contexto: Contexto, empresaId: string): Promise<Empresa> {
  // Awaited before the read, so a contador asking for an id outside the vinculo gets
  // permission-denied, never not-found.
  await conferirEmpresa(contexto, empresaId)
  const empresa = await contexto.banco.ler<Empresa>(`orgs/${contexto.ator.orgId}/empresas/${empresaId}`)
  if (!empresa) throw new ErroDaNuvem('not-found', 'Esta empresa não existe mais.')
  return empresa
}
