import type { DestinoDoLink } from '@nuvem/servidor/links'
import {
  caminhoDaImplantacao,
  caminhoDoLink,
  FINALIDADE_DA_IMPLANTACAO,
  LINKS_DA_IMPLANTACAO,
  type LinkDaImplantacao,
  type ResumoDaImplantacao,
} from './colecoes'
import { resumirAreas } from './progresso'

/** O servidor de um teste, ou o `servidor.casa` de um percurso. */
interface Onde {
  banco: { gravar(caminho: string, dados: object): Promise<unknown> }
  links: { criar(destino: DestinoDoLink, dias: number): Promise<string> }
}

/** Uma implantação começada agora, sem resposta nenhuma. */
export async function comecarImplantacao({ banco }: Onde, orgId: string, orgNome: string): Promise<void> {
  const em = new Date().toISOString()
  const nova: Omit<ResumoDaImplantacao, 'id'> = {
    orgId,
    orgNome,
    iniciadaEm: em,
    andouEm: em,
    situacao: 'aberta',
    ...resumirAreas(new Map()),
  }
  await banco.gravar(caminhoDaImplantacao(orgId), nova)
}

/** O token de um link novo, para quem o responde. */
export async function abrirLinkDeTeste(
  { banco, links }: Onde,
  orgId: string,
  setor: LinkDaImplantacao['setor'],
  mais: Partial<LinkDaImplantacao> = {},
): Promise<string> {
  const caminho = caminhoDoLink(orgId, setor)
  const link: Omit<LinkDaImplantacao, 'id'> = {
    orgId,
    setor,
    responsavel: null,
    contatos: [],
    acessoDoCodigo: { modo: 'lista', emails: [] },
    valeAte: '2099-01-01T00:00:00.000Z',
    revogadoEm: null,
    ...mais,
  }
  await banco.gravar(caminho, link)
  const alvo = caminho.slice(LINKS_DA_IMPLANTACAO.length + 1)
  return links.criar({ ambiente: orgId, finalidade: FINALIDADE_DA_IMPLANTACAO, alvo }, 7)
}
