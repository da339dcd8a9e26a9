/*
 * Weighs what a browser must fetch for the login page and for two office screens, and returns
 * three figures with their limits. The login page is opened as 'ninguem' and the screens as
 * 'admin', one after another.
 */
import { abrirServidorProprio } from '@ferramentas/base/servidorProprio'
import type { Medir } from '@ferramentas/medidas/medida'
import { naPagina, pesoDaAbertura } from '@ferramentas/medidas/naPagina'

/** De todas as telas, a que pede mais arquivos e a mais pesada. */
const [INICIO, FATURAMENTO] = ['/app/dashboard', '/app/faturamento-painel']

export const medir: Medir = async () => {
  const pesar = async (quem: string, endereco: string) =>
    naPagina(await abrirServidorProprio(), quem, pagina => pesoDaAbertura(pagina, endereco))
  const entrada = await pesar('ninguem', '/login')
  // The two maxima below are taken separately, so the request count and the kB may come from
  // different screens.
  const telas = [await pesar('admin', INICIO), await pesar('admin', FATURAMENTO)]
  return [
    { nome: 'kB de script comprimido na página de entrada', valor: entrada.kB, limite: 200 },
    {
      nome: 'pedidos para abrir uma tela do escritório',
      valor: Math.max(...telas.map(({ pedidos }) => pedidos)),
      limite: 50,
    },
    {
      nome: 'kB de script comprimido numa tela do escritório',
      valor: Math.max(...telas.map(({ kB }) => kB)),
      limite: 989,
    },
  ]
}
