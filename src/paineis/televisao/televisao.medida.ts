/*
 * Measures whether a wall screen left on overnight piles up open reads or memory. It opens /tv on
 * a server of its own, takes a baseline, crosses three midnights by moving the server and page
 * clocks, and measures again. The results are ratios of after to before.
 */
import { abrirServidorProprio } from '@ferramentas/base/servidorProprio'
import type { Medir } from '@ferramentas/medidas/medida'
import { naPagina } from '@ferramentas/medidas/naPagina'
import { assentar } from '@ferramentas/percursos/assentar'
import { somarDias } from '@/data/calendario/dias'

const PRIMEIRO_DIA = '2026-12-01'
const MEIAS_NOITES = 3

/** O que a página faz a cada minuto, ou quase, ela faz aqui a cada segundo. */
function apressarOMinuto(): void {
  // The original is kept first, because the replacement calls it and would otherwise call itself.
  const nativo = globalThis.setInterval
  globalThis.setInterval = ((fazer: () => void, ms: number) =>
    nativo(fazer, ms >= 15_000 ? 1_000 : ms)) as typeof setInterval
}

export const medir: Medir = async () => {
  const servidor = await abrirServidorProprio({ agora: `${PRIMEIRO_DIA} 23:50` })
  return naPagina(servidor, 'painel', async pagina => {
    // The numbers of the reads now open: "ouvir" adds one and "parar" removes it. The listener has
    // to be in place before the page opens its socket.
    const escutas = new Set<number>()
    pagina.on('websocket', canal => {
      // Ao reconectar, a página pede tudo de novo.
      escutas.clear()
      canal.on('framesent', ({ payload }) => {
        const { t, n } = JSON.parse(String(payload)) as { t: string; n: number }
        if (t === 'ouvir') escutas.add(n)
        else if (t === 'parar') escutas.delete(n)
      })
    })
    const cdp = await pagina.context().newCDPSession(pagina)
    async function agora() {
      await assentar(pagina)
      // Without a collection first, garbage waiting to be freed would count as growth.
      await cdp.send('HeapProfiler.collectGarbage')
      const { usedSize } = await cdp.send('Runtime.getHeapUsage')
      return { escutas: escutas.size, memoria: usedSize }
    }
    // Must come before goto, so that the page's own intervals already use the faster version.
    await pagina.addInitScript(apressarOMinuto)
    await pagina.goto('/tv')
    await pagina
      .getByText(/\d+\/\d+/)
      .first()
      .waitFor()
    const antes = await agora()
    for (let noite = 1; noite <= MEIAS_NOITES; noite++) {
      const dia = somarDias(PRIMEIRO_DIA, noite)
      await servidor.acertarRelogio(`${dia} 00:01`)
      await pagina.context().clock.setSystemTime(servidor.agora())
      // The first round waits for ", 02 de dezembro". The month is fixed in the text, so the
      // nights must stay within December.
      await pagina.getByText(`, ${dia.slice(8)} de dezembro`).waitFor()
      // O que a véspera lia fica à mão por um minuto.
      await pagina.context().clock.setSystemTime(servidor.agora() + 2 * 60_000)
      await assentar(pagina, 2_000)
    }
    const depois = await agora()
    return [
      {
        nome: 'leituras abertas por uma parede depois de três meias-noites ÷ antes',
        valor: depois.escutas / antes.escutas,
        limite: 1,
      },
      { nome: 'a memória dela depois ÷ antes', valor: depois.memoria / antes.memoria, limite: 1.1 },
    ]
  })
}
