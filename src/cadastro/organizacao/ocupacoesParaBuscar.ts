/*
 * Supplies the CBO field of a cargo with the occupations to search and with the remark shown under
 * the typed code. Both use the official table when it is loaded and the smaller catalogue when it
 * is null.
 */
import type { Sugestao } from '@/data/ui/listas/CampoComLista'
import { catalogoDeOcupacoes, codigoDaCbo, tituloDoCbo } from './catalogoDeOcupacoes'
import type { TabelaOficialCarregada } from './useTabelaOficial'

export interface OcupacaoParaBuscar extends Sugestao {
  codigo: string
}

/** As ocupações e os outros nomes delas; sem a tabela oficial, as do catálogo. */
export function ocupacoesParaBuscar(tabela: TabelaOficialCarregada | null): OcupacaoParaBuscar[] {
  if (!tabela)
    return catalogoDeOcupacoes.ocupacoes.map(({ codigo, titulo }) => ({
      id: codigo,
      codigo,
      nome: titulo,
      detalhe: codigo,
    }))
  // Several synonyms can share a code, so the index goes into their `id` to keep it from
  // repeating.
  return [
    ...[...tabela.titulos].map(([codigo, titulo]) => ({ id: codigo, codigo, nome: titulo, detalhe: codigo })),
    ...tabela.sinonimos.map(({ codigo, titulo }, i) => ({
      id: `${codigo}-${i}`,
      codigo,
      nome: titulo,
      detalhe: `${codigo} · ${tabela.titulos.get(codigo) ?? ''}`,
    })),
  ]
}

export interface ConferenciaDaCbo {
  texto: string
  certo: boolean
}

/** O que dizer embaixo do código de um cargo; nada, enquanto ele está vazio. */
export function conferirCbo(cbo: string | undefined, tabela: TabelaOficialCarregada | null): ConferenciaDaCbo | null {
  if (!cbo?.trim()) return null
  const codigo = codigoDaCbo(cbo)
  if (!codigo) return { texto: 'o código tem 6 números', certo: false }
  const titulo = tabela?.titulos.get(codigo) ?? tituloDoCbo(codigo)
  if (titulo) return { texto: titulo, certo: true }
  // Without the table this returns null: a code absent from the catalogue may still exist, so
  // nothing is said.
  return tabela && { texto: 'não existe na CBO', certo: false }
}
