/*
 * Reads an organisation's layout settings, passes them through comPadroes and keeps just the name,
 * colour and logo, with an empty logo turned into null.
 */
import type { Banco } from '@nuvem/servidor/banco'
import { comPadroes } from '@/shell/identidade/identidade'

export interface MarcaDaPagina {
  nome: string
  cor: string
  logo: string | null
}

export async function marcaDoAmbiente(banco: Pick<Banco, 'ler'>, orgId: string): Promise<MarcaDaPagina> {
  const { nomeExibicao, corPrimaria, logoDataUrl } = comPadroes(await banco.ler(`orgs/${orgId}/config/layout`))
  return { nome: nomeExibicao, cor: corPrimaria, logo: logoDataUrl || null }
}
