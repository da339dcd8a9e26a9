import { nuvemAtual } from '@nuvem/cliente/nuvem'

export interface ItemDaCbo {
  codigo: string
  titulo: string
}

export interface TabelaCbo {
  grandesGrupos: ItemDaCbo[]
  subgruposPrincipais: ItemDaCbo[]
  subgrupos: ItemDaCbo[]
  familias: ItemDaCbo[]
  ocupacoes: ItemDaCbo[]
  /** Outros nomes das ocupações, cada um com o código da sua. */
  sinonimos: ItemDaCbo[]
}

export interface TabelaCid10 {
  fonte: string
  sistema: 'CID10'
  capitulos: [numero: number, de: string, ate: string, titulo: string][]
  /** Categorias ("A00") e subcategorias ("A00.0"), na ordem dos códigos. */
  codigos: [codigo: string, descricao: string][]
}

/** As que não vêm com o sistema: quem cuida do servidor as carrega com `npm run tabelas`. */
export interface TabelasCarregadas {
  cbo: TabelaCbo
  cid10: TabelaCid10
}

const enderecoDe = (nome: keyof TabelasCarregadas) => `${nuvemAtual().endereco}/dados/${nome}.json`

/** Responde 404 enquanto a tabela não foi carregada neste servidor. */
export const buscarTabela = (nome: keyof TabelasCarregadas): Promise<Response> => fetch(enderecoDe(nome))

/** Para a tela que passa sem a tabela: a falta dela é nulo, e não um erro no console. */
export async function tabelaSeHouver<Nome extends keyof TabelasCarregadas>(nome: Nome) {
  const resposta = await fetch(`${enderecoDe(nome)}?seHouver`)
  return resposta.status === 200 ? ((await resposta.json()) as TabelasCarregadas[Nome]) : null
}
