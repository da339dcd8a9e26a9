import { CAMPO_ID, type Filtro } from './consulta'
import { ErroDaNuvem } from './erros'

type LinhaDe<T, Campo extends keyof T> = T[Campo] extends readonly (infer Linha)[] ? Linha : never

/** Um registro com uma lista grande demais para um documento: guarda-se como um cabeçalho e um documento por linha. */
export interface ComLinhas<T, Campo extends keyof T & string> {
  colecao: string
  /** A coleção das linhas, que declara o índice `['registroId']` e que só o servidor grava. */
  linhas: string
  campo: Campo
  /** O que fica à vista em cada linha guardada, para os índices e os limites de acesso. */
  procura?: (linha: LinhaDe<T, Campo>, registro: T) => object
}

/** O que o cabeçalho sabe das suas linhas. */
export interface Cabecalho {
  linhasGuardadas: { versao: string; total: number }
}

export interface LinhaGuardada<Linha = unknown> {
  registroId: string
  versao: string
  linha: Linha
}

const TENTATIVAS = 5

export const idDaLinha = (registroId: string, posicao: number): string =>
  `${registroId}_${String(posicao).padStart(6, '0')}`

/** Os documentos em que o registro se guarda; `versao` distingue estas linhas das de qualquer outra gravação dele. */
export function separarLinhas<T, Campo extends keyof T & string>(
  forma: ComLinhas<T, Campo>,
  id: string,
  registro: T,
  versao: string,
): { colecao: string; id: string; dados: object }[] {
  const { [forma.campo]: lista, ...resto } = registro
  const linhas = lista as readonly LinhaDe<T, Campo>[]
  const cabecalho = { ...resto, linhasGuardadas: { versao, total: linhas.length } } satisfies Cabecalho
  return [
    { colecao: forma.colecao, id, dados: cabecalho },
    ...linhas.map((linha, i) => ({
      colecao: forma.linhas,
      id: idDaLinha(id, i),
      dados: { ...forma.procura?.(linha, registro), registroId: id, versao, linha } satisfies LinhaGuardada,
    })),
  ]
}

/** O registro inteiro, com as linhas do cabeçalho que se leu: se alguém o regravou entre as duas leituras, lê de novo. */
export async function juntarLinhas<T, Campo extends keyof T & string>(
  forma: ComLinhas<T, Campo>,
  id: string,
  buscar: <R>(colecao: string, filtro: Filtro) => Promise<(R & { id: string })[]>,
): Promise<(T & { id: string }) | null> {
  for (let tentativa = 0; tentativa < TENTATIVAS; tentativa++) {
    const [lido] = await buscar<Cabecalho>(forma.colecao, [CAMPO_ID, '==', id])
    if (!lido) return null
    const { linhasGuardadas, ...cabecalho } = lido
    const guardadas = await buscar<LinhaGuardada>(forma.linhas, ['registroId', '==', id])
    const linhas = guardadas.filter(({ versao }) => versao === linhasGuardadas.versao).map(({ linha }) => linha)
    if (linhas.length === linhasGuardadas.total) return { ...cabecalho, [forma.campo]: linhas } as T & { id: string }
  }
  throw new ErroDaNuvem('unavailable', 'Não foi possível ler o registro inteiro. Tente de novo.')
}
