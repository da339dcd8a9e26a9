/*
 * Measures how much script time the slowest keystroke costs when typing a slide title in a deck of
 * the largest allowed size. The deck is written to the demonstration database before the page
 * opens, so the studio loads it as the company's own presentation. The result carries a limit of
 * 16 ms, about one frame at 60 Hz.
 */
import { abrirServidorProprio } from '@ferramentas/base/servidorProprio'
import type { Medir } from '@ferramentas/medidas/medida'
import { naPagina, scriptPorTecla } from '@ferramentas/medidas/naPagina'
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import { AMBIENTE_DE_DEMONSTRACAO } from '@/data/demonstracao/quemEntra'
import { deckPadrao } from '../apresentacao/deck'
import { MAX_SLIDES } from '../apresentacao/normalizarDeck'
import { idDaApresentacaoDaEmpresa } from '../apresentacao/resolverApresentacao'

/** Todos os slides que uma apresentação pode ter, de todos os layouts da padrão. */
function deckCheio() {
  const deck = deckPadrao('tela')
  // The default slides repeat in a cycle: with 8 of them, position 10 would reuse slide 2. Each
  // copy gets a new id, since repeated ids would make the copies indistinguishable.
  const slides = Array.from({ length: MAX_SLIDES }, (_, i) => ({
    ...deck.slides[i % deck.slides.length]!,
    id: `slide-${i}`,
  }))
  return { ...deck, slides }
}

export const medir: Medir = async () => {
  const servidor = await abrirServidorProprio()
  const colecao = caminhoDaColecao(AMBIENTE_DE_DEMONSTRACAO, 'propostas_apresentacoes')
  await servidor.meios.banco.atualizar(`${colecao}/${idDaApresentacaoDaEmpresa}`, { deck: deckCheio() })
  return naPagina(servidor, 'financeiro', async pagina => {
    await pagina.goto('/app/central-propostas')
    await pagina.getByRole('button', { name: 'Abrir no estúdio' }).first().click()
    await pagina.locator('[data-folha]').waitFor()
    const titulo = pagina.getByLabel('Título (o cliente)', { exact: true })
    // O que não cabe nos slides se mede aos poucos, depois que o estúdio abre.
    await pagina.waitForTimeout(15_000)
    await titulo.focus()
    const valor = await scriptPorTecla(pagina, 'vista do canal')
    return { nome: 'ms de script da pior tecla, no estúdio com 60 slides', valor, limite: 16 }
  })
}
