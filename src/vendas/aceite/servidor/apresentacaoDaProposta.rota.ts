/*
 * Answers a GET on a proposal's public link with the presentation that was sent to the client. The
 * request is counted against its network, the link is opened in a transaction, and the page is
 * built from the stored papelEnviado together with the images, company and layout read at that
 * moment. A dead link or too many attempts become a short HTML page, and other errors go on to the
 * caller.
 */
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { Banco } from '@nuvem/servidor/banco'
import { type ContextoPublico, enderecoWeb } from '@nuvem/servidor/funcoes/funcao'
import { linkInvalido } from '@nuvem/servidor/links'
import { redeDe, Tentativas } from '@nuvem/servidor/tentativas'
import type { Empresa } from '@/cadastro/tipos'
import { escaparHtml } from '@/data/papel/html'
import { comPadroes } from '@/shell/identidade/identidade'
import { marcaDaEmpresa } from '@/shell/identidade/marcaDaIdentidade'
import { montarContextoDoDeck } from '../../apresentacao/contexto'
import { lerDeck } from '../../apresentacao/deck'
import { imagemValida, imagensDoDeck } from '../../apresentacao/imagens'
import type { ImagemDoEstudio } from '../../apresentacao/imagensGuardadas'
import { paginaDoCliente } from '../../apresentacao/servidor/paginaDoCliente'
import { composicaoDoDocumento } from '../../propostas/dadosDoDocumento'
import { lerPapelEnviado } from '../../propostas/papelEnviado'
import { ROTA_DA_APRESENTACAO } from '../caminhoDaProposta'
import { abrirPeloLink, contandoOsErros, type EnderecoDoLink, type PropostaDoLink } from './abrirPeloLink'

/** Montar uma apresentação cheia de fotos pesa no servidor. */
const aberturasPorRede = new Tentativas(120, 10 * 60_000, 'resource-exhausted')

/**
 * Gives back a map from id to data URL. The images are read one after another, and an id with no
 * stored image, or with one that imagemValida turns down, is left out of the map, so whoever draws
 * the deck must cope with a missing key.
 */
async function lerImagens(banco: Banco, raiz: string, ids: string[]): Promise<Record<string, string>> {
  const imagens: Record<string, string> = {}
  for (const id of ids) {
    const [guardada] = await banco.buscar<ImagemDoEstudio>(`${raiz}/apresentacoes_imagens`, {
      filtros: [[CAMPO_ID, '==', id]],
    })
    const dataUrl = imagemValida(guardada?.dataUrl)
    if (dataUrl) imagens[id] = dataUrl
  }
  return imagens
}

async function mostrar({ banco, ajustes }: ContextoPublico, orgId: string, { papelEnviado }: PropostaDoLink) {
  const raiz = `orgs/${orgId}`
  const papel = lerPapelEnviado(papelEnviado)
  const deck = lerDeck(papelEnviado.apresentacao)
  if (!papel || !deck) throw linkInvalido()
  const { empresaId, marca } = papelEnviado
  const empresa = empresaId ? await banco.ler<Empresa>(`${raiz}/empresas/${empresaId}`) : null
  // The logo comes from the company and layout as they are now, and overrides the one in the sent
  // marca; the colour stays as it was sent.
  const { logoDataUrl } = marcaDaEmpresa(empresa, comPadroes(await banco.ler(`${raiz}/config/layout`)))
  const contexto = montarContextoDoDeck(deck, {
    ...composicaoDoDocumento(papel.d, papel.r, { ...marca, logoDataUrl }),
    imagens: await lerImagens(banco, raiz, imagensDoDeck(deck)),
    logo: logoDataUrl,
    corDaEmpresa: marca.cor,
  })
  return paginaDoCliente(contexto, `Proposta ${papel.d.numero} — ${papel.d.clienteNome}`, ajustes)
}

/** Quem abre um link morto é uma pessoa: lê uma frase, e não um erro. */
const semApresentacao = (erro: ErroDaNuvem): Response =>
  new Response(
    `<!doctype html><html lang="pt-BR"><meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>Proposta</title><p>${escaparHtml(erro.message)}</p></html>`,
    {
      status: erro.code === 'not-found' ? 404 : 429,
      headers: {
        'content-type': 'text/html; charset=utf-8',
        'content-security-policy': "default-src 'none'; frame-ancestors 'self'",
        'cache-control': 'no-store',
      },
    },
  )

export default enderecoWeb({
  caminho: ROTA_DA_APRESENTACAO,
  metodos: ['GET'],
  async executar(pedido, contexto) {
    // For /x/org/prop/token the split gives an empty first piece and then x, and slice(2) drops
    // both. Missing pieces become empty strings, which abrirPeloLink refuses like any other bad
    // link.
    const [orgId = '', propostaId = '', token = ''] = new URL(pedido.url).pathname.split('/').slice(2)
    const endereco: EnderecoDoLink = { orgId, propostaId, token }
    try {
      // Counted inside the try, so that going over the limit also ends in the readable page, with
      // status 429.
      aberturasPorRede.contar(redeDe(contexto.origem))
      const proposta = await contandoOsErros(contexto.origem, () =>
        contexto.banco.transacao(t => abrirPeloLink(t, endereco)),
      )
      // Without the await, a linkInvalido thrown while building the page would escape this catch.
      return await mostrar(contexto, orgId, proposta)
    } catch (erro) {
      if (erro instanceof ErroDaNuvem && ['not-found', 'resource-exhausted'].includes(erro.code))
        return semApresentacao(erro)
      throw erro
    }
  },
})
