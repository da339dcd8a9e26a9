/*
 * Decides which union category a cargo falls under, and prepares the company's answer to that
 * question for saving. Reading goes from the strongest source to the weakest: the answer stored
 * for the cargo's key, then the function the cargo is understood as, then nothing. Each result
 * carries its source and a sentence explaining it. Reading and answering build the key with
 * chaveDoCargo, so an answer is found again whatever the case or accents of the name.
 */
import type { ParametrosDoDp, QuemRespondeu } from '../parametros'
import { type ChaveDaCategoria, categoriaValida, NOMES_DAS_CATEGORIAS } from './categorias'
import { categoriaDaFuncao, chaveDoCargo, funcaoDoCargo } from './funcaoDoCargo'

export interface CategoriaDaPessoa {
  categoria: ChaveDaCategoria | null
  origem: 'cargo-respondido' | 'enquadramento' | 'palpite' | 'nenhuma'
  porque: string
}

type RespostasDeCargos = Pick<ParametrosDoDp, 'categoriaDosCargos' | 'enquadramentoDeCargos'>

/** A categoria sindical que decide o vale de quem tem este cargo: vale o que a empresa respondeu, depois o palpite. */
export function categoriaSindicalDoCargo(cargo: unknown, config: RespostasDeCargos): CategoriaDaPessoa {
  const chave = chaveDoCargo(cargo)
  if (!chave)
    return {
      categoria: null,
      origem: 'nenhuma',
      porque: 'a ficha não tem cargo — sem ele não há categoria sindical',
    }
  const dizer = (categoria: ChaveDaCategoria) => `o cargo "${cargo}" é ${NOMES_DAS_CATEGORIAS[categoria].toLowerCase()}`

  const respondida = config.categoriaDosCargos?.[chave]
  // A null (erased) or unknown answer fails this check and falls through to the function, so
  // "Porteiro" answered with "não existe" still ends as asseio by guess.
  if (categoriaValida(respondida))
    return {
      categoria: respondida,
      origem: 'cargo-respondido',
      porque: `${dizer(respondida)} (resposta da empresa)`,
    }

  const entendida = funcaoDoCargo(cargo, config.enquadramentoDeCargos)
  if (!entendida)
    return {
      categoria: null,
      origem: 'nenhuma',
      porque: `o cargo "${cargo}" não casa com nenhuma categoria sindical — responda o enquadramento do cargo`,
    }
  const categoria = categoriaDaFuncao(entendida.funcao)
  return entendida.respondida
    ? { categoria, origem: 'enquadramento', porque: `${dizer(categoria)} (enquadramento respondido pela empresa)` }
    : {
        categoria,
        origem: 'palpite',
        porque: `${dizer(categoria)} (palpite pelo nome do cargo — confirme no enquadramento)`,
      }
}

type MapasDasRespostas = Required<Pick<ParametrosDoDp, 'categoriaDosCargos' | 'categoriaDosCargosQuem'>>

interface Resposta {
  config: Partial<MapasDasRespostas>
  cargo: string
  /** Nula apaga a resposta: volta a valer o enquadramento ou o palpite. */
  categoria: string | null
  quem: QuemRespondeu
}

/** Os dois mapas a gravar em `config/dp`, com a resposta da empresa para o cargo. */
export function responderCategoriaDoCargo({
  config,
  cargo,
  categoria,
  quem,
}: Resposta): MapasDasRespostas | { erro: string } {
  const chave = chaveDoCargo(cargo)
  if (!chave) return { erro: 'Cargo sem nome.' }
  // Null passes because it means erase; an empty string does not, and returns the error.
  if (categoria !== null && !categoriaValida(categoria)) return { erro: `Categoria "${categoria}" desconhecida.` }
  // Both maps are copied, never changed in place: aplicarCategoriasDosCargos detects new answers
  // by comparing references. Erasing stores null under the key in both maps, so no author remains
  // beside an erased answer.
  return {
    categoriaDosCargos: { ...config.categoriaDosCargos, [chave]: categoria },
    categoriaDosCargosQuem: { ...config.categoriaDosCargosQuem, [chave]: categoria && quem },
  }
}
