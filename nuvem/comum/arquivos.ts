import { segmentosValidos } from './caminhos'
import type { Filtro } from './consulta'
import { ErroDaNuvem } from './erros'

export const UM_MEGA = 1_048_576

/** Um registro do ambiente que passe em todos os filtros de um dos grupos. */
export interface RegistroExigido {
  colecao: string
  grupos: Filtro[][]
}

/** Onde se acha o registro que cita um arquivo. */
export interface OndeSeCita {
  colecao: string
  /** O campo que se compara com uma parte do caminho, ou com ele todo; sem o dizer, o id do registro. */
  campo?: string
  /** A parte do caminho que diz o registro: 3 em "orgs/{ambiente}/visitas/{id}/…". */
  parte?: number
}

export type EspecieDeArquivo = 'pdf' | 'imagem' | 'audio' | 'video'

/**
 * O que cada sala declara de cada pasta sua, em `acesso.ts`. Pasta que ninguém declarou não recebe nem entrega nada. Página
 * nenhuma troca um arquivo que já chegou: o que se assinou, ou se pagou, tem de continuar a ler-se como era.
 */
export interface RegraDeArquivos<Ator> {
  le: (quem: Ator, caminho: string) => boolean
  escreve: (quem: Ator, caminho: string) => boolean
  /** Só mexe no arquivo, para ler ou escrever, se um destes registros existir; nulo quando não depende de nenhum. */
  exige?: (quem: Ator, caminho: string) => RegistroExigido | readonly RegistroExigido[] | null
  /**
   * Um arquivo que já chegou, só o abre quem o mandou e quem lê um dos registros que o citam. Para o que pode chegar antes do
   * registro: quem escreve na pasta não espera por ele. A pasta não se lista.
   */
  soComQuemLe?: readonly OndeSeCita[]
  /** Conferidas nos bytes, e não no que o navegador diz. Sem isto, aceita qualquer arquivo. */
  especies?: readonly EspecieDeArquivo[]
  /** Em bytes; um arquivo exatamente deste tamanho entra. */
  maximo: number
  /** Quantos bytes esta pessoa envia num dia, quando são menos do que os de todos. */
  maximoPorDia?: (quem: Ator) => number | undefined
  /** Não tem endereço que se guarde ou se passe adiante: cada leitura confere a conta. */
  protegida?: boolean
  /** Só lê um arquivo quem já sabe o caminho dele, que está nos registros que cada um vê: a pasta não se lista. */
  soPeloCaminho?: true
  /** Nenhuma página apaga o que já está lá, nem antes de um registro o citar: uma foto serve de prova. */
  umaVez?: true
  /**
   * Onde procurar primeiro quem cita os arquivos da pasta. Com isto, o envio antigo que registro nenhum cita é apagado, e quem
   * o mandou pode desfazê-lo logo.
   */
  citadosEm?: readonly [string, ...string[]]
}

/** Pasta dentro do ambiente ("financeiro/faturas"); as da plataforma, comuns a todos, começam com "/". */
export type RegrasDeArquivos<Ator> = Readonly<Record<string, RegraDeArquivos<Ator>>>

export interface LugarDoArquivo {
  /** "" para os arquivos da plataforma. */
  ambiente: string
  /** A pasta como está na tabela das regras. */
  pasta: string
}

export function lugarDoArquivo(caminho: unknown): LugarDoArquivo {
  const partes = typeof caminho === 'string' && segmentosValidos(caminho) ? caminho.split('/') : []
  const [raiz, ambiente, ...resto] = partes
  if (raiz === 'orgs' && ambiente && resto.length > 1) return { ambiente, pasta: resto.slice(0, -1).join('/') }
  if (raiz === 'plataforma' && partes.length > 2) return { ambiente: '', pasta: `/${partes.slice(1, -1).join('/')}` }
  throw new ErroDaNuvem('storage/invalid-argument', 'Caminho de arquivo inválido.')
}

/** A regra da pasta mais próxima do arquivo. */
export function regraDoArquivo<Ator>(
  regras: RegrasDeArquivos<Ator>,
  { pasta }: LugarDoArquivo,
): RegraDeArquivos<Ator> | undefined {
  for (let nome = pasta; nome; nome = nome.slice(0, Math.max(0, nome.lastIndexOf('/'))))
    if (Object.hasOwn(regras, nome)) return regras[nome]
  return undefined
}
