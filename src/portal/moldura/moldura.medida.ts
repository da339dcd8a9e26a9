import { abrirServidorProprio } from '@ferramentas/base/servidorProprio'
import type { Medir } from '@ferramentas/medidas/medida'
import { naPagina, pesoDaAbertura } from '@ferramentas/medidas/naPagina'

export const medir: Medir = async () => {
  const pesar = async (quem: string) =>
    naPagina(await abrirServidorProprio(), quem, pagina => pesoDaAbertura(pagina, '/portal/demonstracao'))
  const entrada = await pesar('ninguem')
  const dentro = await pesar('portal')
  return [
    {
      nome: 'script do portal aberto, em vezes o da entrada dele',
      valor: dentro.kB / entrada.kB,
      limite: 1.3,
    },
  ]
}
