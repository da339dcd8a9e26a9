/*
 * Measures the script time of the slowest key while a name is typed in the search of a very long
 * list of people, and returns it with its limit.
 */
import type { Medir } from '@ferramentas/medidas/medida'
import { abrirComMuitaGente } from '@ferramentas/medidas/muitaGente'
import { naPagina, scriptPorTecla } from '@ferramentas/medidas/naPagina'

export const medir: Medir = async () =>
  naPagina(await abrirComMuitaGente(), 'rh', async pagina => {
    await pagina.goto('/app/funcionarios')
    // Asks for at least four digits or dots, as in 'Mostrando 5.000', so typing starts with the
    // large list already shown.
    await pagina.getByText(/^Mostrando [\d.]{4,}/).waitFor()
    await pagina.getByPlaceholder(/^Nome,/).focus()
    const valor = await scriptPorTecla(pagina, 'maria da silva')
    const porQuePassa =
      'A primeira tecla só troca os seis cartões à vista, mas com o código ainda frio; as outras ficam em 12.'
    return { nome: 'ms de script da pior tecla, na busca entre 5.000 pessoas', valor, limite: 16, porQuePassa }
  })
