import type { ColecaoDesconhecida, Colecoes } from '@nuvem/comum/colecoes'
import type { Filtro } from '@nuvem/comum/consulta'
import type { SemColecao } from './referencias'

export interface Registro {
  id: string
}

/** Como vai uma leitura, ou várias que se juntaram. */
export interface Andamento {
  carregando: boolean
  erro: Error | null
  /** O servidor ainda tem o que dizer: isto fica à vista, mas nada se conta, grava ou imprime com ele. */
  porAtualizar?: true
}

export interface RespostaDaColecao<T> extends Andamento {
  data: T[]
  /** A frase a mostrar, só quando o papel da pessoa não recebe esta coleção. */
  semAcesso?: string
}

export interface RespostaDoDocumento<T> {
  data: T | null
  carregando: boolean
  erro: Error | null
  /** Sem conexão, e a cópia do aparelho não o tem: não se sabe se existe. */
  semCopia?: true
}

interface Respostas<T> {
  colecao: RespostaDaColecao<T>
  documento: RespostaDoDocumento<T>
  porId: Record<string, T>
  umaVez: Promise<T[]>
}

type Literal<Nome extends string> = string extends Nome ? never : Nome

/** Uma leitura que sabe, pelo nome da coleção, o que ela guarda. */
export interface LeituraPeloNome<Resposta extends keyof Respostas<Registro>, Resto extends unknown[]> {
  <Nome extends keyof Colecoes>(colecao: Nome | SemColecao, ...resto: Resto): Respostas<Colecoes[Nome]>[Resposta]
  // Sem isto, um nome com uma letra trocada seria uma coleção de que só se conhece o id.
  <Nome extends string>(colecao: Literal<Nome>, ...resto: Resto): ColecaoDesconhecida<Nome>
  /** Para ler dela só uma parte: `useCollection<ComNome>('clientes')`. */
  <T extends Registro>(colecao: string, ...resto: Resto): Respostas<T>[Resposta]
}

/** "Dá-me os registros desta coleção", para o que se faz igual na página e no servidor. */
export type Ler = LeituraPeloNome<'umaVez', Filtro[]>
