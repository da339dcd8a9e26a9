/*
 * Weighs the opening of the login page, then that of the demonstration portal, and reports the
 * second as a multiple of the first: 130 kB against 100 kB gives 1.3, the limit.
 */
import { abrirServidorProprio } from '@ferramentas/base/servidorProprio'
import type { Medir } from '@ferramentas/medidas/medida'
import { naPagina, pesoDaAbertura } from '@ferramentas/medidas/naPagina'

export const medir: Medir = async () => {
  const pesar = async (quem: string, endereco: string) =>
    naPagina(await abrirServidorProprio(), quem, pagina => pesoDaAbertura(pagina, endereco))
  const entrada = await pesar('ninguem', '/login')
  const dentro = await pesar('portal', '/portal/demonstracao')
  return [
    {
      nome: 'script do portal aberto, em vezes o da página de entrada',
      valor: dentro.kB / entrada.kB,
      limite: 1.3,
    },
  ]
}
