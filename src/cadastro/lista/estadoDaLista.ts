import { type FiltroDaLista, type OrdemDaLista, POR_NOME, SEM_FILTRO } from './filtrarPessoas'

/** O que a pessoa deixou na lista: continua igual quando ela volta de uma ficha. */
export interface EstadoDaLista {
  busca: string
  filtro: FiltroDaLista
  ordem: OrdemDaLista
  /** Verdadeiro depois que alguém escolheu a ordem: aí a busca a respeita. */
  ordemEscolhida: boolean
  disposicao: 'cartoes' | 'linhas'
  selecao: ReadonlySet<string>
  rolagem: number
}

export const LISTA_ABERTA: EstadoDaLista = {
  busca: '',
  filtro: SEM_FILTRO,
  ordem: POR_NOME,
  ordemEscolhida: false,
  disposicao: 'linhas',
  selecao: new Set(),
  rolagem: 0,
}

export type MudarLista = (mudanca: Partial<EstadoDaLista> | ((atual: EstadoDaLista) => Partial<EstadoDaLista>)) => void

/** Com todas as visíveis escolhidas, tira-as; senão, soma as que faltam. As escondidas ficam como estão. */
export function alternarVisiveis(selecao: ReadonlySet<string>, visiveis: readonly string[]): ReadonlySet<string> {
  const nova = new Set(selecao)
  const todas = visiveis.every(id => selecao.has(id))
  for (const id of visiveis) todas ? nova.delete(id) : nova.add(id)
  return nova
}
