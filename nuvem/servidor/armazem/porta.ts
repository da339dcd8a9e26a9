import type { AutorDaGravacao } from '../../comum/acesso'
import type { ConsultaCrua, Filtro } from '../../comum/consulta'
import type { Escrita, Gravacao } from '../../comum/escrita'
import type { DadosCrus } from '../../comum/valores'

/** O documento como está guardado: o texto JSON segue para a página sem ser lido e escrito de novo. */
export interface DocumentoGuardado {
  id: string
  versao: number
  texto: string
}

/** Uma parte de uma resposta; todas valem na mesma `seq`. Pode vir vazia, quando nada do que se leu servia. */
export interface Fatia {
  seq: number
  docs: DocumentoGuardado[]
  fim: boolean
}

export interface Mudanca {
  colecao: string
  id: string
  antes: DadosCrus | null
  depois: DadosCrus | null
}

/** O que um commit mudou num ambiente; `seq` é também a nova versão de cada documento mudado. */
export interface Commit {
  ambiente: string
  seq: number
  mudancas: Mudanca[]
}

export type MudancasDoAmbiente = Omit<Commit, 'seq'>

export interface Pergunta extends ConsultaCrua {
  /** O que o próprio servidor muda com uma gravação já aceita: vai todo com ela, por mais que seja. */
  semLimite?: true
}

/** Um trabalho que vai perguntando ao banco até saber o que responder. */
export type Perguntas<R> = Generator<Pergunta, R, DocumentoGuardado[]>

export interface ResultadoDaGravacao {
  seqs: Record<string, number>
  /** A mesma gravação já tinha entrado antes: nada foi gravado outra vez. */
  repetida: boolean
}

export interface RespostaLida {
  consulta: ConsultaCrua
  docs: Pick<DocumentoGuardado, 'id' | 'versao'>[]
}

export interface OpcoesDaGravacao {
  agora?: number
  /**
   * Acerta o que a gravação muda e acrescenta o que tem de mudar com ela, nos mesmos ambientes. Cada consulta que pede é
   * respondida dentro da transação: ninguém grava entre a resposta e o commit.
   */
  completar?: (commits: MudancasDoAmbiente[]) => Perguntas<MudancasDoAmbiente[]>
  /**
   * Chamada dentro da transação, com o antes e o depois de cada documento; se lança, nada é gravado. Não muda o que
   * recebe. Uma gravação repetida não passa por aqui: já passou.
   */
  conferir?: (commits: MudancasDoAmbiente[]) => Perguntas<void> | undefined
  /**
   * O que gravar junto, depois de conferido: só documentos novos, nos mesmos ambientes. Não passa por `conferir`.
   */
  juntar?: (commits: Commit[], agora: number) => Escrita[]
  /** Se uma destas consultas já responde outra coisa, a gravação falha com "aborted". */
  respostas?: readonly RespostaLida[]
  /** Recusa-se a gravação que faria abrir dados demais. */
  limitada?: boolean
  semGatilhos?: boolean
  semGuardas?: boolean
  /** Quem a grava nunca a manda outra vez: não é preciso lembrar-se dela para a reconhecer. */
  semReenvio?: boolean
  autor?: AutorDaGravacao
}

/** Uma coleção que cada ambiente tem, pelo nome que tem dentro dele ("escoltas"); sem filtros, serve qualquer registro. */
export interface Procurado {
  colecao: string
  filtros?: Filtro[]
}

/** Os índices que as salas declararam: nome da coleção na tabela de acesso → sequências de campos. */
export type IndicesDeclarados = Readonly<Record<string, readonly (readonly string[])[]>>

/**
 * Tudo o que o servidor pede ao banco. Ausente e nulo são o mesmo para as consultas; a resposta é sempre a que
 * `responder`, de nuvem/comum/consulta.ts, daria sobre a coleção inteira.
 */
export interface Armazem {
  /** Outro texto quer dizer que o banco pode ser outro, ou uma cópia de segurança reposta: `valeAte` diz o que ficou. */
  readonly historia: string
  /** Até que sequência do ambiente ainda é verdade o que se leu noutra história; 0 quando nada é. */
  valeAte(historia: string, ambiente: string): number
  /** A resposta e a sequência do ambiente em que ela vale, lidas no mesmo instante. */
  consultar(consulta: ConsultaCrua): Promise<{ seq: number; docs: DocumentoGuardado[] }>
  /**
   * A mesma resposta, de um só instante, lida à medida que é pedida: a memória não cresce com ela e os outros são
   * atendidos entre as fatias. Com `qualquerOrdem`, uma consulta sem limite nunca espera pelo fim para ordenar.
   */
  fatias(consulta: ConsultaCrua, qualquerOrdem?: boolean): AsyncGenerator<Fatia, void>
  contar(consulta: ConsultaCrua): Promise<number>
  /**
   * Os ambientes ("" é a raiz) em que há algum registro do que se procura, todos numa pergunta só. O que nenhum índice
   * cobre fica por conferir: pode vir um ambiente a mais, e nunca falta nenhum.
   */
  ambientesCom(procurados: readonly Procurado[]): Promise<Set<string>>
  /**
   * O que mudou depois da sequência dada, visto por esta consulta (o limite não conta): `docs` pertencem agora;
   * `sairam` já não pertencem, ou nunca pertenceram. Nulo quando a história não alcança tão longe, ou quando mudou
   * tanto na coleção que responder de novo custa menos.
   */
  mudancasDesde(
    consulta: ConsultaCrua,
    seq: number,
  ): Promise<{ seq: number; docs: DocumentoGuardado[]; sairam: string[] } | null>
  /** Quando responde, `ouvir` já entregou neste processo o que ela mudou. */
  gravar(gravacao: Gravacao, opcoes?: OpcoesDaGravacao): Promise<ResultadoDaGravacao>
  /** Cada commit, de qualquer processo, uma vez e na ordem da sequência de cada ambiente. */
  ouvir(aoGravar: (commit: Commit) => void): () => void
  /** Resolve quando `ouvir` já entregou tudo até a sequência dada. */
  alcancar(ambiente: string, seq: number): Promise<void>
  fechar(): Promise<void>
}
