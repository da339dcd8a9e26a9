import { abrirServidorProprio } from '@ferramentas/base/servidorProprio'
import type { Medir } from '@ferramentas/medidas/medida'
import { naPagina } from '@ferramentas/medidas/naPagina'

export const medir: Medir = async () =>
  naPagina(await abrirServidorProprio(), 'ninguem', async pagina => {
    await pagina.goto('/login', { waitUntil: 'networkidle' })
    const bytes = await pagina.evaluate(() =>
      (performance.getEntriesByType('resource') as PerformanceResourceTiming[])
        .filter(r => new URL(r.name).pathname.endsWith('.js'))
        .reduce((soma, r) => soma + r.encodedBodySize, 0),
    )
    return { nome: 'kB de script comprimido na página de entrada', valor: bytes / 1000, limite: 200 }
  })
