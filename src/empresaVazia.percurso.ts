/*
 * Browser journey that enters an empty company as its first administrator, collects the links of
 * the menu and visits them one by one, looking for text that blames a filter. Offending lines are
 * gathered and compared at the end, so one run names each screen at fault.
 */
import { assentar } from '@ferramentas/percursos/assentar'
import { navegar } from '@ferramentas/percursos/gestos'
import { percurso } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import { primeiroAdministrador } from '@/plataforma/paraPercursos'

const PRAZO_POR_TELA_MS = 20_000

const CULPA_UM_FILTRO = /Limpar filtros|(?:nenhum|ninguém|nada).*\bfiltros?\b/i
/** Diz assim também com pedidos: é um relatório, que só conta o que se escolheu. */
const DO_RELATORIO = 'Nenhum pedido comprado neste período e filtro.'

percurso(
  'numa empresa sem nada abrem-se todas as telas do menu, e nenhuma lista culpa um filtro',
  async ({ abrir, servidor }) => {
    const pagina = await abrir(await primeiroAdministrador(servidor), '/app')
    await assentar(pagina)
    const telas = await pagina
      .getByRole('navigation', { name: 'Telas' })
      .locator('a')
      .evaluateAll(links => links.map(link => link.getAttribute('href')!))
    // Without this, a menu that failed to load would give an empty loop and a passing test.
    expect(telas.length).toBeGreaterThan(100)
    // The number of screens is known only now: 101 links add 2020 seconds.
    percurso.setTimeout(percurso.info().timeout + telas.length * PRAZO_POR_TELA_MS)
    const culpam: string[] = []
    for (const tela of telas) {
      await navegar(pagina, tela)
      await assentar(pagina, 200)
      const linhas = (await pagina.locator('body').innerText()).split('\n')
      for (const linha of linhas)
        if (CULPA_UM_FILTRO.test(linha) && linha !== DO_RELATORIO) culpam.push(`${tela}: ${linha}`)
    }
    expect(culpam).toEqual([])
  },
)
