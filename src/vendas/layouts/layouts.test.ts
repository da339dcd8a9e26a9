/*
 * Renders every catalogue variant in a real browser, once per slide format, and gathers the
 * elements whose text leaves the slide or reaches the footer. The slides are built once per
 * format, with the example content and again with long texts, then turned into HTML in batches on
 * a single page. Findings from both checks pile up in one list that has to end empty, so a failing
 * run names all of them together.
 */
import type { Browser } from '@playwright/test'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { abrirNavegador } from '../../../ferramentas/base/navegador'
import { letrasQueNaoEncolhem } from '../../../ferramentas/percursos/defeitos'
import { novoSlide } from '../apresentacao/deck'
import { htmlDoDeck } from '../apresentacao/exportar'
import { CHAVES_DOS_FORMATOS } from '../apresentacao/formatos'
import { contextoDeTeste, dadosDeTeste, FOTO_DE_TESTE } from '../apresentacao/paraTestes'
import type { EspacosDoSlide, LayoutDeSlide, ValorDoEspaco } from '../apresentacao/tipos'
import { catalogoDeLayouts, layoutsPorId } from './catalogo'

let navegador: Browser
beforeAll(async () => {
  navegador = await abrirNavegador()
})
// The optional call covers a browser that failed to open, when the variable is still unset.
afterAll(() => navegador?.close())

const FRASE = 'Cobertura de folgas, férias e faltas por conta da empresa, com supervisor de plantão'

/** Tantos itens quantos o layout desenha, com textos de gente que escreve bastante. */
function cheio({ espacos }: LayoutDeSlide): EspacosDoSlide {
  // A list without a max gets 6 items. Short texts are cut at 44 characters, and the space keyed
  // numero gets a figure instead of a sentence.
  const valorDe = ({ chave, tipo, curto, max = 6 }: LayoutDeSlide['espacos'][number]): ValorDoEspaco => {
    if (tipo === 'imagem') return { t: 'imagem', id: 'foto', ajuste: 'cobrir' }
    if (tipo === 'lista')
      return {
        t: 'lista',
        itens: Array.from({ length: max }, () => ({ titulo: FRASE.slice(0, 44), texto: FRASE, marca: '98,5%' })),
      }
    if (chave === 'numero') return { t: 'texto', v: '98,5%' }
    return { t: 'texto', v: curto ? FRASE.slice(0, 44) : FRASE }
  }
  return Object.fromEntries(espacos.map(espaco => [espaco.chave, valorDe(espaco)]))
}

const comPostos = (quantos: number) =>
  dadosDeTeste(
    Array.from({ length: quantos }, (_, i) => ({
      cargo: `Vigilante patrimonial ${i + 1}`,
      quantidade: 1,
      modo: 'posto',
      jornada: '12x36',
      horaInicio: '07:00',
      horaFim: '07:00',
      turno: '07:00 às 07:00',
    })),
  )

/** Uma proposta pequena e uma de doze postos: os slides de dados têm de caber nas duas. */
const PROPOSTAS = [dadosDeTeste(), comPostos(12)]
const DE_UMA_LINHA_POR_POSTO = ['postos', 'dimensionamento']

/** Os slides cujo conteúdo passa das bordas, ou chega ao rodapé. */
function slidesQueTransbordam(): string[] {
  // Runs inside the page, so it can't use anything declared outside its own body. It reports at
  // most one element per slide, the first that breaks a limit.
  return [...document.querySelectorAll<HTMLElement>('.tk-sl')].flatMap(slide => {
    const { top, left, width } = slide.getBoundingClientRect()
    // Rectangles come in screen pixels and offsets in layout pixels. A slide 1000 wide drawn at
    // 500 gives 0.5, so an edge 300 down the screen counts as 600.
    const escala = width / slide.offsetWidth
    const fim = slide.offsetHeight - (slide.querySelector('.tk-rodape') ? 72 : 0)
    const fora = [...slide.querySelectorAll<HTMLElement>('.tk-miolo *')].find(elemento => {
      // Looks at direct text nodes, so that a container isn't blamed for the text of its children.
      const temTexto = [...elemento.childNodes].some(no => no.nodeType === 3 && no.textContent?.trim())
      const caixa = elemento.getBoundingClientRect()
      const baixo = (caixa.bottom - top) / escala
      const direita = (caixa.right - left) / escala
      return (
        temTexto &&
        caixa.width > 0 &&
        (baixo > fim + 4 || direita > slide.offsetWidth || caixa.top < top || caixa.left < left)
      )
    })
    return fora ? [`${slide.className.replace('slide tk-sl ', '')}: ${fora.className}`] : []
  })
}

test.each(CHAVES_DOS_FORMATOS)('em %s, toda variante cabe no slide, com o exemplo e cheia', async formato => {
  const slides = catalogoDeLayouts.flatMap(layout =>
    layout.variantes.flatMap(({ id }) => [
      novoSlide(`${layout.id}-${id}-e`, layout.id, id)!,
      novoSlide(`${layout.id}-${id}-c`, layout.id, id, cheio(layout))!,
    ]),
  )
  // An address of 91 characters with no space at which to wrap.
  const endereco = { t: 'texto', v: `www.${'condominio'.repeat(8)}.com.br` } as const
  slides.push(novoSlide('endereco', 'secao', 'simples', { titulo: endereco, texto: endereco })!)
  // A abertura que o vendedor escreveu em vários parágrafos.
  const abertura = { t: 'texto', v: Array.from({ length: 12 }, () => FRASE).join('\n\n') } as const
  slides.push(novoSlide('abertura', 'frase', 'lateral', { frase: abertura })!)
  // O preço numa metade do slide, com uma foto na outra.
  slides.push(novoSlide('metade', 'investimento', 'rosca', {}, { recuo: { e: 0, d: 450, t: 0, b: 0 } })!)
  const transbordam: string[] = []
  const pagina = await navegador.newPage()
  const conferir = async (alguns: typeof slides, dados: ReturnType<typeof dadosDeTeste>) => {
    const contexto = contextoDeTeste(alguns, { deck: { formato }, imagens: { foto: FOTO_DE_TESTE }, dados })
    await pagina.setContent(htmlDoDeck(contexto, layoutsPorId, { titulo: '' }))
    transbordam.push(...(await pagina.evaluate(slidesQueTransbordam)), ...(await letrasQueNaoEncolhem(pagina)))
  }
  // Each document holds at most 60 slides, and the last batch takes what is left.
  for (const dados of PROPOSTAS)
    for (let i = 0; i < slides.length; i += 60) await conferir(slides.slice(i, i + 60), dados)
  // Forty posts are tried just on the example slides of the layouts listed as growing with the
  // posts.
  await conferir(
    slides.filter(({ id, layout }) => id.endsWith('-e') && DE_UMA_LINHA_POR_POSTO.includes(layout)),
    comPostos(40),
  )
  await pagina.close()
  expect(transbordam).toEqual([])
})
