import { enderecoEmDados } from '../pdf/retrato'

const FONTE_SERVIDA = /url\((["'])(?:https?:\/\/[^/"']+)?(\/(?:fontes|fonts)\/[\w/-]+\.woff2)\1\)/g

const emDados = new Map<string, Promise<string>>()

function lerUmaVez(endereco: string, ler: (endereco: string) => Promise<string>): Promise<string> {
  const lida = emDados.get(endereco) ?? ler(endereco)
  emDados.set(endereco, lida)
  lida.catch(() => emDados.delete(endereco))
  return lida
}

/**
 * O documento com as fontes do sistema dentro dele: uma imagem, ou um arquivo aberto fora daqui, não as busca. `ler` dá a
 * fonte em dados; na página, pela rede.
 */
export async function embutirFontes(html: string, ler = enderecoEmDados): Promise<string> {
  const enderecos = new Set([...html.matchAll(FONTE_SERVIDA)].map(([, , endereco]) => endereco!))
  const lidas = new Map<string, string>()
  await Promise.all(
    [...enderecos].map(async endereco => {
      try {
        lidas.set(endereco, await lerUmaVez(endereco, ler))
      } catch (erro) {
        console.warn('não consegui carregar a fonte do papel no app; o PDF sai com a de reserva', erro)
      }
    }),
  )
  return html.replace(FONTE_SERVIDA, (regra, _aspas, endereco: string) => {
    const dados = lidas.get(endereco)
    return dados ? `url("${dados}")` : regra
  })
}
