/*
 * Writes the records a test needs to start from an implantação already under way: its summary, a
 * link with its token, and areas already finished. Paths come from the same helpers as the
 * collections, and area summaries from resumirAreas. comecarImplantacao goes first, since
 * terminarAsAreas merges only `setores` into the summary. listaRespondida shapes a list answer to
 * pass to it.
 */
import type { DestinoDoLink } from '@nuvem/servidor/links'
import {
  caminhoDaImplantacao,
  caminhoDaResposta,
  caminhoDoLink,
  FINALIDADE_DA_IMPLANTACAO,
  LINKS_DA_IMPLANTACAO,
  type LinkDaImplantacao,
  type ResumoDaImplantacao,
} from './colecoes'
import { resumirAreas } from './progresso'
import { perguntaPorId } from './questionario'
import { areasDaImplantacao, type RespostaDaImplantacao, type Valores } from './tipos'

/** O servidor de um teste, ou o `servidor.meios` de um percurso. */
interface Onde {
  banco: Record<'gravar' | 'mesclar', (caminho: string, dados: object) => Promise<unknown>>
  links: { criar(destino: DestinoDoLink, dias: number): Promise<string> }
}

/** Uma implantação começada agora, sem resposta nenhuma. */
export async function comecarImplantacao({ banco }: Onde, orgId: string, orgNome: string): Promise<void> {
  const em = new Date().toISOString()
  // The id stays out of the data because the path carries it.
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
  // `mais` is spread last, so a test can replace any default, such as revogadoEm for a revoked
  // link.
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
  // The target is the document id without its collection: 'implantacoes_links/org1_unificado'
  // leaves 'org1_unificado', the +1 dropping the slash.
  const alvo = caminho.slice(LINKS_DA_IMPLANTACAO.length + 1)
  // The 7 days go to the token; the record keeps its own limit in valeAte.
  return links.criar({ ambiente: orgId, finalidade: FINALIDADE_DA_IMPLANTACAO, alvo }, 7)
}

/** O cliente respondeu isto e deu as cinco áreas por terminadas. */
export async function terminarAsAreas(
  { banco }: Pick<Onde, 'banco'>,
  orgId: string,
  respostas: Readonly<Record<string, RespostaDaImplantacao>>,
): Promise<void> {
  const em = new Date().toISOString()
  const por = { nome: 'Bia', email: 'bia@x.com' }
  // Every answer is built before the first write, so an id the questionnaire does not know throws
  // with nothing recorded.
  const guardadas = Object.entries(respostas).map(([perguntaId, valor]) => {
    const { setor } = perguntaPorId(perguntaId)!
    return { orgId, setor, perguntaId, valor, naoSei: false, nota: '', versao: 1, em, por }
  })
  for (const guardada of guardadas) await banco.gravar(caminhoDaResposta(orgId, guardada.perguntaId), guardada)
  const { setores } = resumirAreas(new Map(guardadas.map(guardada => [guardada.perguntaId, guardada])))
  // The state is set to green whatever resumirAreas worked out, even for an area with required
  // answers missing; its counts stay as computed.
  const terminadas = areasDaImplantacao.map(({ id }) => [id, { ...setores[id], estado: 'verde', concluidoEm: em }])
  await banco.mesclar(caminhoDaImplantacao(orgId), { setores: Object.fromEntries(terminadas) })
}

/**
 * Each key becomes the item's _id, so another answer can cite that item by a known id.
 */
export const listaRespondida = (itens: Readonly<Record<string, Valores>>): RespostaDaImplantacao => ({
  forma: 'lista',
  itens: Object.entries(itens).map(([_id, valores]) => ({ _id, valores })),
})
