import { ErroDaNuvem } from '../../comum/erros'
import type { EnderecoWeb, Funcao, Gatilho, Rotina } from './funcao'

type Modulo<T> = { default?: T }

// Carregadas na primeira chamada: abrir o servidor não custa o que todas as salas juntas custam.
const funcoes = import.meta.glob<Modulo<Funcao | EnderecoWeb>>('/src/*/**/*.funcao.ts')
const rotas = import.meta.glob<Modulo<EnderecoWeb>>('/src/*/**/*.rota.ts')
const rotinas = import.meta.glob<Modulo<Rotina>>('/src/*/**/*.rotina.ts')
const gatilhos = import.meta.glob<Modulo<Gatilho>>('/src/*/**/*.gatilho.ts')

const nomeDoArquivo = (caminho: string): string => caminho.slice(caminho.lastIndexOf('/') + 1).split('.', 1)[0]!

function porNome<T>(modulos: Record<string, () => Promise<Modulo<T>>>): Map<string, () => Promise<Modulo<T>>> {
  const nomes = new Map<string, () => Promise<Modulo<T>>>()
  for (const [caminho, carregar] of Object.entries(modulos)) {
    const nome = nomeDoArquivo(caminho)
    if (nomes.has(nome)) throw new Error(`Duas salas têm uma função chamada "${nome}".`)
    nomes.set(nome, carregar)
  }
  return nomes
}

const funcoesPorNome = porNome(funcoes)

export async function acharFuncao(nome: string): Promise<Funcao | EnderecoWeb> {
  const achada = (await funcoesPorNome.get(nome)?.())?.default
  if (!achada) throw new ErroDaNuvem('not-found', `A função "${nome}" não existe.`)
  return achada
}

async function carregarTodos<T>(modulos: Map<string, () => Promise<Modulo<T>>>): Promise<[string, T][]> {
  return Promise.all(
    [...modulos].map(async ([nome, carregar]): Promise<[string, T]> => {
      const { default: definicao } = await carregar()
      if (!definicao) throw new Error(`"${nome}" não exporta nada como padrão.`)
      return [nome, definicao]
    }),
  )
}

export const carregarRotas = () => carregarTodos(porNome(rotas))
export const carregarRotinas = () => carregarTodos(porNome(rotinas))
export const carregarGatilhos = () => carregarTodos(porNome(gatilhos))
