/*
 * Builds a link's address as page, organisation and token, in that order; caminhoDoLink gives the
 * path alone and enderecoDoLink passes it through enderecoNoSite.
 */
import { enderecoNoSite } from '@/data/texto/site'
import type { TipoDeLink } from './conjuntoDeLinks'

const PAGINAS: Readonly<Record<TipoDeLink, string>> = {
  cadastro: 'cadastro-prestador',
  atualizacao: 'atualizar-cadastro',
}

export const caminhoDoLink = (tipo: TipoDeLink, orgId: string, token: string): string =>
  `/${PAGINAS[tipo]}/${orgId}/${token}`

export const enderecoDoLink = (tipo: TipoDeLink, orgId: string, token: string): string =>
  enderecoNoSite(caminhoDoLink(tipo, orgId, token))
