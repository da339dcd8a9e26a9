/*
 * Builds the list of screens from the menu and searches it. Screens are indexed by key, with
 * synonyms and the menu title as extra text. A search first goes through the ordinary ranking, and
 * only an empty result leads to the slower comparison that forgives typing errors.
 */
import { SINONIMOS_DAS_TELAS } from '@/comunicacao/ajuda/termos/vocabulario'
import { compararTexto, palavras } from '@/data/texto/basico'
import { palavraParecida } from '@/data/texto/palavrasParecidas'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import type { EntradaDeTela, ItemDaBusca } from './tipos'

export interface GrupoDeTelas {
  title?: string
  items: readonly { key: string; rotulo: string }[]
}

const SEM_TITULO = 'Início'

/** Uma entrada por tela; a que está em duas partes do menu também se acha pelas palavras da segunda. */
export function indiceDeTelas(
  gruposDoMenu: readonly GrupoDeTelas[],
  extras: readonly EntradaDeTela[] = [],
): EntradaDeTela[] {
  // A Map keeps insertion order, so a repeated screen stays where it first appeared.
  const porChave = new Map<string, EntradaDeTela>()
  for (const { title = '', items } of gruposDoMenu)
    for (const { key, rotulo } of items) {
      // The entry is changed in place: label and `onde` stay those of the first part, and the
      // second only adds words, such as "Quadro de gente RH".
      const jaEsta = porChave.get(key)
      if (jaEsta) jaEsta.palavras = `${jaEsta.palavras} ${rotulo} ${title}`.trim()
      else
        porChave.set(key, {
          id: key,
          chave: key,
          rotulo,
          caminho: `/app/${key}`,
          onde: title || SEM_TITULO,
          palavras: SINONIMOS_DAS_TELAS[key] ?? '',
        })
    }
  // Extras go in as they come, with no check against keys already in the menu.
  return [...porChave.values(), ...extras]
}

const textoExtraDaTela = ({ onde, palavras }: EntradaDeTela): string => `${onde} ${palavras}`

export const itemDaTela = (tela: EntradaDeTela): ItemDaBusca => ({
  id: tela.id,
  rotulo: tela.rotulo,
  apoio: tela.onde,
  caminho: tela.caminho,
  procura: textoExtraDaTela(tela),
})

/** As telas que a busca acha e, só quando não acha nenhuma, as de nome parecido. */
export function telasParecidas(telas: readonly EntradaDeTela[], consulta: string, limite = 8) {
  const procuradas = palavras(consulta)
  const nenhuma = { achados: [] as EntradaDeTela[], parecidos: [] as EntradaDeTela[] }
  if (!procuradas.length) return nenhuma
  const achados = buscarEOrdenar(telas, consulta, tela => tela.rotulo, { extraDe: textoExtraDaTela }, limite)
  if (achados.length) return { ...nenhuma, achados }

  // The prefix test is needed beside the similarity one, which refuses very short words: "fer" is
  // not similar to "ferias", but does begin it.
  const serve = (procurada: string) => (palavra: string) =>
    palavra.startsWith(procurada) || palavraParecida(procurada, palavra)
  const parecidos = telas
    .map(tela => {
      // Every typed word must fit somewhere, in the label or in the extra text. Those that fit the
      // label are counted apart to decide the order, with ties settled by label.
      const doRotulo = palavras(tela.rotulo)
      const todas = [...doRotulo, ...palavras(textoExtraDaTela(tela))]
      return {
        tela,
        parece: procuradas.every(procurada => todas.some(serve(procurada))),
        noRotulo: procuradas.filter(procurada => doRotulo.some(serve(procurada))).length,
      }
    })
    .filter(({ parece }) => parece)
    .sort((a, b) => b.noRotulo - a.noRotulo || compararTexto(a.tela.rotulo, b.tela.rotulo))
    .slice(0, limite)
    .map(({ tela }) => tela)
  return { ...nenhuma, parecidos }
}
