import { abrirServidorProprio } from '@ferramentas/base/servidorProprio'
import type { Medir } from '@ferramentas/medidas/medida'
import { naPagina, pesoDaAbertura } from '@ferramentas/medidas/naPagina'

/** De todas as telas, a que mais arquivos pede. */
const TELA = '/app/faturamento-painel'

export const medir: Medir = async () => {
  const pesar = async (quem: string, endereco: string) =>
    naPagina(await abrirServidorProprio(), quem, pagina => pesoDaAbertura(pagina, endereco))
  const entrada = await pesar('ninguem', '/login')
  const tela = await pesar('admin', TELA)
  return [
    { nome: 'kB de script comprimido na página de entrada', valor: entrada.kB, limite: 200 },
    { nome: 'pedidos para abrir uma tela do escritório', valor: tela.pedidos, limite: 50 },
    { nome: 'kB de script comprimido numa tela do escritório', valor: tela.kB, limite: 989 },
  ]
}
