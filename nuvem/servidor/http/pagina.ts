import { existsSync } from 'node:fs'
import { resolve } from 'node:path'
import estaticos from '@fastify/static'
import type { FastifyInstance } from 'fastify'
import { ErroDaNuvem } from '../../comum/erros'

/** O nome muda quando o conteúdo muda: o navegador pode guardar para sempre. */
const COM_RESUMO_NO_NOME = /[\\/]assets[\\/]/
const UM_ANO_S = 31_536_000

/** Também comprimida. */
const PAGINA = /\.html(?:\.br)?$/

/**
 * O Safari congela a página que se deixa, com a gravação que ela tinha a meio, e as seguintes esperariam por essa gravação
 * para sempre. A que não se pode guardar, ele fecha.
 */
const quantoSeGuarda = (arquivo: string): string => {
  if (COM_RESUMO_NO_NOME.test(arquivo)) return `public, max-age=${UM_ANO_S}, immutable`
  return PAGINA.test(arquivo) ? 'no-store' : 'no-cache'
}

/** Toma por inteiro o arquivo comprimido que chegou cortado, se lhe disserem o tamanho; sem ele, dá pela falta. */
const NAO_CONFERE_O_TAMANHO = /\bFirefox\//

/** Um ponto no meio de um id ou de uma versão ("1.2") não faz dele um arquivo. */
const COM_EXTENSAO = /\.[a-z][a-z\d]{1,10}$/i

/** Caminhos que são arquivos ou respostas próprias do servidor: se faltam, faltam, e não viram a página inicial. */
const FORA_DA_PAGINA = [/^\/(?:api|assets|models|models-v2|pa|c)\//, COM_EXTENSAO, /^\/politica-privacidade/]

export async function rotasDaPagina(app: FastifyInstance, pasta: string): Promise<void> {
  const raiz = resolve(pasta)
  if (!existsSync(raiz)) return
  // Um link colado com barras a mais é de uma página como as outras; a biblioteca recusá-lo-ia como malformado.
  app.addHook('onRequest', async (pedido, resposta) => {
    const direito = pedido.url.replace(/^[^?]+/, caminho => caminho.replace(/[\\/]{2,}/g, '/'))
    if (pedido.routeOptions.url === '/*' && direito !== pedido.url) return resposta.redirect(direito)
  })
  // As versões que vêm depois desta pedem Node 22, e leem a pasta inteira a cada arquivo que mandam.
  await app.register(estaticos, {
    root: raiz,
    cacheControl: false,
    index: 'index.html',
    preCompressed: true,
    setHeaders: (resposta, arquivo) => {
      resposta.header('cache-control', quantoSeGuarda(arquivo.slice(raiz.length)))
      if (arquivo.endsWith('.br') && NAO_CONFERE_O_TAMANHO.test(resposta.request.headers['user-agent'] ?? ''))
        resposta.removeHeader('content-length')
      // Os relógios de ponto se acertam por esta hora: tem de ser a mesma com que o servidor carimba o que grava.
      resposta.header('date', new Date().toUTCString())
    },
  })
  app.setNotFoundHandler((pedido, resposta) => {
    const caminho = pedido.url.split('?', 1)[0]!
    const navega = pedido.method === 'GET' || pedido.method === 'HEAD'
    // Para quem passa sem o arquivo: um 404 ficaria como erro no console do navegador.
    if (navega && Object.hasOwn(pedido.query as object, 'seHouver')) return resposta.status(204).send()
    if (!navega || FORA_DA_PAGINA.some(fora => fora.test(caminho)))
      throw new ErroDaNuvem('not-found', 'Este endereço não existe.')
    return resposta.sendFile('index.html')
  })
}
