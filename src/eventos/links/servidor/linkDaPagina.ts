/*
 * Checks a public page's token against the ones still valid for its type, either directly or as
 * the quem rule of a server function, which takes both parts from the passe.
 */
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import type { QuemManda } from '@nuvem/servidor/funcoes/funcao'
import { linkInvalido } from '@nuvem/servidor/links'
import { mesmoTexto } from '../../termo/servidor/termoNaMesa'
import { conjuntoDe, type LinksDosEventos, type TipoDeLink, tokensQueValem } from '../conjuntoDeLinks'

/** Um ambiente que não existe e um link revogado ouvem a mesma coisa. */
export async function conferirLinkDaPagina(
  banco: Pick<Banco | Transacao, 'ler'>,
  tipo: TipoDeLink,
  orgId: string,
  token: string,
): Promise<void> {
  // The orgId becomes part of a path, so one with a slash or a dot is never read.
  const config = /^[\w-]+$/.test(orgId) ? await banco.ler<LinksDosEventos>(`orgs/${orgId}/config/eventos_links`) : null
  if (!tokensQueValem(conjuntoDe(config, tipo)).some(vale => mesmoTexto(token, vale))) throw linkInvalido()
}

export const quemTemLinkDaPagina =
  (tipo: TipoDeLink): QuemManda<string> =>
  async (passe, { banco }) => {
    // "alfa/abc" gives orgId "alfa" and token "abc"; a missing part becomes empty text.
    const [orgId = '', token = ''] = passe.split('/')
    await conferirLinkDaPagina(banco, tipo, orgId, token)
    return true
  }
