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

/** Os prestadores que guardam certificados na nuvem, da lista que a autoridade certificadora raiz publica. */
export interface TabelaDosProvedores {
  emitidaEm: string
  assinadaPor: string
  proxima: string
  provedores: { codigo: string; servico: string; marca: string; empresa: string; endereco: string }[]
}

/** As que não vêm com o sistema: quem cuida do servidor as carrega com `npm run tabelas`. */
export interface TabelasCarregadas {
  cbo: TabelaCbo
  cid10: TabelaCid10
  psc: TabelaDosProvedores
}

/** Responde 204 enquanto a tabela não foi carregada neste servidor: um 404 sujaria o console de quem passa sem ela. */
export const buscarTabela = (nome: keyof TabelasCarregadas): Promise<Response> =>
  fetch(`${nuvemAtual().endereco}/dados/${nome}.json?seHouver`)

export async function tabelaSeHouver<Nome extends keyof TabelasCarregadas>(nome: Nome) {
  const resposta = await buscarTabela(nome)
  return resposta.status === 200 ? ((await resposta.json()) as TabelasCarregadas[Nome]) : null
}
