import type { FastifyInstance, FastifyRequest } from 'fastify'
import { ROTA_DO_CANAL } from '../../comum/rotas'
import type { Ajustes } from '../ajustes'
import { ehDaInternet } from '../saida/enderecosDeDentro'

const SEM_O_AJUSTE =
  'Há um proxy na frente, e falta ATRAS_DE_PROXY=sim: todos passam por uma pessoa só. Quem erra a senha muitas vezes fecha a porta aos outros, e as assinaturas guardam o IP do proxy.'
const SEM_A_ORIGEM =
  'Chegou um pedido sem X-Forwarded-For, e ATRAS_DE_PROXY é "sim". Se veio pelo proxy, mande-o pôr esse cabeçalho, como em docs/operar.md.'
const SEM_O_CANAL =
  'O proxy da frente não deixa passar WebSockets: ninguém passa de "Inicializando...". Passe-lhe os cabeçalhos Upgrade e Connection, como em docs/operar.md.'

/** Um programa que vigia o servidor pergunta-lhe sem passar pelo proxy. */
const ehNavegador = ({ headers }: FastifyRequest): boolean => /^Mozilla\//.test(headers['user-agent'] ?? '')

/** O proxy tira o pedido de mudar de protocolo, e deixa o resto do que o navegador mandou para abrir o canal. */
const perdeuOCanal = ({ headers, routeOptions }: FastifyRequest): boolean =>
  routeOptions.url === ROTA_DO_CANAL &&
  'sec-websocket-key' in headers &&
  !(headers.upgrade && /\bupgrade\b/i.test(headers.connection ?? ''))

function oQueFalta(pedido: FastifyRequest, atrasDeProxy: boolean): string[] {
  const dizDeOndeVem = 'x-forwarded-for' in pedido.headers
  return [
    ...(dizDeOndeVem && !atrasDeProxy ? [SEM_O_AJUSTE] : []),
    ...(!dizDeOndeVem && atrasDeProxy && ehNavegador(pedido) ? [SEM_A_ORIGEM] : []),
    ...(perdeuOCanal(pedido) ? [SEM_O_CANAL] : []),
  ]
}

/**
 * Um proxy mal regulado só se vê nos pedidos, e nada mais o diz: diz-se na saída, uma vez cada coisa. Da internet, qualquer um
 * escreve os cabeçalhos que quiser.
 */
export function avisarDoProxy(app: FastifyInstance, { atrasDeProxy }: Pick<Ajustes, 'atrasDeProxy'>): void {
  const ditas = new Set<string>()
  app.addHook('onRequest', async pedido => {
    const novas = oQueFalta(pedido, atrasDeProxy).filter(frase => !ditas.has(frase))
    // Quem ligou de verdade, e não quem o cabeçalho diz; um IPv4 vem muitas vezes escrito como IPv6.
    const quemLigou = pedido.socket.remoteAddress?.replace(/^::ffff:/, '')
    if (!novas.length || !quemLigou || ehDaInternet(quemLigou)) return
    for (const frase of novas) {
      ditas.add(frase)
      app.log.warn(frase)
    }
  })
}
