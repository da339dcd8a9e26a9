/*
 * Indexes lazily loaded modules by the short name of their file. Building the index loads nothing:
 * `procuraDeFuncoes` loads a module when its name is asked for, while `carregarTodos` loads them
 * all together and gives back name and definition.
 */
import { ErroDaNuvem } from '../../comum/erros'
import type { TrabalhosDasSalas } from '../trabalhos/trabalho'
import type { EnderecoWeb, Funcao, Gatilho, Rotina } from './funcao'

type Modulo<T> = { default?: T }

export type PorArquivo<T> = Record<string, () => Promise<Modulo<T>>>

/** Os arquivos das salas, pelo caminho, ainda por carregar. */
export interface ModulosDasSalas {
  funcoes: PorArquivo<Funcao | EnderecoWeb>
  rotas: PorArquivo<EnderecoWeb>
  rotinas: PorArquivo<Rotina>
  gatilhos: PorArquivo<Gatilho>
  trabalhos: TrabalhosDasSalas
}

/**
 * Cuts at the first dot after the last slash: "salas/caixa/fechar.acao.ts" gives "fechar".
 */
const nomeDoArquivo = (caminho: string): string => caminho.slice(caminho.lastIndexOf('/') + 1).split('.', 1)[0]!

export function porNome<T>(modulos: PorArquivo<T>): Map<string, () => Promise<Modulo<T>>> {
  const nomes = new Map<string, () => Promise<Modulo<T>>>()
  for (const [caminho, carregar] of Object.entries(modulos)) {
    const nome = nomeDoArquivo(caminho)
    // The folder is not part of the name, so equal file names in two folders clash here, before
    // anything is loaded.
    if (nomes.has(nome)) throw new Error(`Duas salas têm uma função chamada "${nome}".`)
    nomes.set(nome, carregar)
  }
  return nomes
}

export function procuraDeFuncoes({ funcoes }: ModulosDasSalas) {
  const nomes = porNome(funcoes)
  return async (nome: string): Promise<Funcao | EnderecoWeb> => {
    const achada = (await nomes.get(nome)?.())?.default
    if (!achada) throw new ErroDaNuvem('not-found', `A função "${nome}" não existe.`)
    return achada
  }
}

export async function carregarTodos<T>(modulos: PorArquivo<T>): Promise<[string, T][]> {
  // One module that fails to load, or has no default export, rejects the whole list.
  return Promise.all(
    [...porNome(modulos)].map(async ([nome, carregar]): Promise<[string, T]> => {
      const { default: definicao } = await carregar()
      if (!definicao) throw new Error(`"${nome}" não exporta nada como padrão.`)
      return [nome, definicao]
    }),
  )
}
