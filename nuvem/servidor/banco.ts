import type { AutorDaGravacao } from '../comum/acesso'
import { colecaoDoDocumento, conferirDocumento, idDoCaminho, novoId } from '../comum/caminhos'
import type { CamposEm, ColecaoComTipo, DocumentoComTipo, PartesEm, RegistroDa, RegistroEm } from '../comum/colecoes'
import { CAMPO_ID, type ConsultaCrua } from '../comum/consulta'
import { ErroDaNuvem } from '../comum/erros'
import type { Escrita, Gravacao, Leitura } from '../comum/escrita'
import { codificar, type DadosCrus, decodificar } from '../comum/valores'
import type {
  Armazem,
  DocumentoGuardado,
  OpcoesDaGravacao,
  Procurado,
  RespostaLida,
  ResultadoDaGravacao,
} from './armazem/porta'
import { Memoria } from './memoria'

export type Registro<T> = T & { id: string }
export type Busca = Partial<Omit<ConsultaCrua, 'colecao'>>

const TENTATIVAS_DA_TRANSACAO = 25

export const registro = <T>({ id, texto }: Pick<DocumentoGuardado, 'id' | 'texto'>): Registro<T> => ({
  ...decodificar<T>(JSON.parse(texto)),
  id,
})

export const consultaDoDocumento = (caminho: string): ConsultaCrua => ({
  colecao: colecaoDoDocumento(caminho),
  filtros: [[CAMPO_ID, '==', idDoCaminho(caminho)]],
  ordem: [],
})

/** Junta escritas para um só commit. Os dados podem trazer datas, instantes e marcas de escrita. */
export class Lote {
  readonly escritas: Escrita[] = []
  private com(op: Exclude<Escrita['op'], 'apagar'>, caminho: string, dados: object): this {
    this.escritas.push({ op, caminho, dados: codificar(dados) as DadosCrus })
    return this
  }
  gravar = <C extends string>(caminho: C, dados: CamposEm<C>) => this.com('gravar', caminho, dados)
  criar = <C extends string>(caminho: C, dados: CamposEm<C>) => this.com('criar', caminho, dados)
  mesclar = <C extends string>(caminho: C, dados: CamposEm<C>) => this.com('mesclar', caminho, dados)
  atualizar = <C extends string>(caminho: C, dados: PartesEm<C>) => this.com('atualizar', caminho, dados)
  apagar(caminho: string): this {
    this.escritas.push({ op: 'apagar', caminho })
    return this
  }
}

export class Transacao extends Lote {
  readonly leituras: Leitura[] = []
  readonly respostas: RespostaLida[] = []
  private readonly contadores = new Map<string, Promise<{ ultimo?: number }>>()
  constructor(private readonly armazem: Armazem) {
    super()
  }
  ler<C extends string>(caminho: DocumentoComTipo<C>): Promise<RegistroEm<C> | null>
  ler<T>(caminho: string): Promise<Registro<T> | null>
  async ler<T>(caminho: string): Promise<Registro<T> | null> {
    const [doc] = (await this.armazem.consultar(consultaDoDocumento(caminho))).docs
    this.leituras.push([caminho, doc?.versao ?? 0])
    return doc ? registro<T>(doc) : null
  }

  /** O commit só entra se a resposta ainda for esta: ninguém a mais, a menos ou mudado. Não vê o que `t` já escreveu. */
  buscar<C extends string>(colecao: ColecaoComTipo<C>, busca?: Busca): Promise<RegistroDa<C>[]>
  buscar<T>(colecao: string, busca?: Busca): Promise<Registro<T>[]>
  async buscar<T>(colecao: string, busca: Busca = {}): Promise<Registro<T>[]> {
    const consulta = { colecao, filtros: [], ordem: [], ...busca }
    const { docs } = await this.armazem.consultar(consulta)
    this.respostas.push({ consulta, docs: docs.map(({ id, versao }) => ({ id, versao })) })
    return docs.map(registro<T>)
  }

  /** O número seguinte do contador guardado em `caminho`, nunca abaixo de `minimo`. Só se gasta se o commit entrar. */
  async proximoNumero(caminho: string, minimo = 1): Promise<number> {
    const lido = this.contadores.get(caminho) ?? this.ler<{ ultimo?: number }>(caminho).then(doc => ({ ...doc }))
    this.contadores.set(caminho, lido)
    const contador = await lido
    contador.ultimo = Math.max((contador.ultimo ?? 0) + 1, minimo)
    this.mesclar(caminho, { ultimo: contador.ultimo })
    return contador.ultimo
  }
}

interface OpcoesDoBanco extends Pick<OpcoesDaGravacao, 'autor' | 'conferir' | 'semGatilhos' | 'semGuardas'> {
  aoGravar?: () => void
}

/** O banco como o código do servidor o usa: sem regras de acesso, com os instantes já decodificados. */
export class Banco {
  constructor(
    private readonly armazem: Armazem,
    private readonly opcoes: OpcoesDoBanco = {},
    private readonly memoria = new Memoria(armazem),
  ) {}

  private com = (opcoes: OpcoesDoBanco): Banco => new Banco(this.armazem, { ...this.opcoes, ...opcoes }, this.memoria)

  /** O mesmo banco; o que se gravar por ele fica no histórico como feito por esta pessoa. */
  emNomeDe = ({ uid, nome }: AutorDaGravacao): Banco => this.com({ autor: { uid, nome } })

  /** O mesmo banco; o que se gravar por ele não dispara gatilhos nem guardas. Para dados que já chegam completos, como os de exemplo. */
  semGatilhos = (): Banco => this.com({ semGatilhos: true, semGuardas: true })

  /** O mesmo banco, para quem é dono dos campos que uma guarda protege. */
  semGuardas = (): Banco => this.com({ semGuardas: true })

  /** O mesmo banco; o que se gravar por ele passa antes por `conferir`, que o recusa lançando. */
  conferindo = (conferir: NonNullable<OpcoesDoBanco['conferir']>): Banco => this.com({ conferir })

  /** O mesmo banco, que chama `aoGravar` depois de cada gravação que entrou por ele. */
  avisando = (aoGravar: () => void): Banco => this.com({ aoGravar })

  /** O mesmo banco, para o que se pode fazer duas vezes: quem repete o pedido ouve o que é verdade agora, e não a resposta de antes. */
  repetivel = (): Banco => this.avisando(() => {})

  ler<C extends string>(caminho: DocumentoComTipo<C>): Promise<RegistroEm<C> | null>
  ler<T>(caminho: string): Promise<Registro<T> | null>
  async ler<T>(caminho: string): Promise<Registro<T> | null> {
    const [doc] = (await this.armazem.consultar(consultaDoDocumento(caminho))).docs
    return doc ? registro<T>(doc) : null
  }

  buscar<C extends string>(colecao: ColecaoComTipo<C>, busca?: Busca): Promise<RegistroDa<C>[]>
  buscar<T>(colecao: string, busca?: Busca): Promise<Registro<T>[]>
  async buscar<T>(colecao: string, busca: Busca = {}): Promise<Registro<T>[]> {
    const { docs } = await this.armazem.consultar({ colecao, filtros: [], ordem: [], ...busca })
    return docs.map(registro<T>)
  }

  /**
   * Uma consulta grande, aos poucos e de um só instante: a memória não cresce, os outros são atendidos entre as páginas,
   * e o que se gravar no caminho não entra nem repete ninguém. Sem `ordem`, vem na do índice; com uma que nenhum índice
   * dá, tudo é lido antes da primeira página.
   */
  paginas<C extends string>(
    colecao: ColecaoComTipo<C>,
    busca?: Busca,
    tamanho?: number,
  ): AsyncGenerator<RegistroDa<C>[]>
  paginas<T>(colecao: string, busca?: Busca, tamanho?: number): AsyncGenerator<Registro<T>[]>
  async *paginas<T>(colecao: string, busca: Busca = {}, tamanho = 1_000): AsyncGenerator<Registro<T>[]> {
    const consulta = { colecao, filtros: [], ordem: [], ...busca }
    for await (const { docs } of this.armazem.fatias(consulta, !consulta.ordem.length))
      for (let i = 0; i < docs.length; i += tamanho) yield docs.slice(i, i + tamanho).map(registro<T>)
  }

  /** O mesmo, como está guardado: quem o leva a outra linha de trabalho abre-o lá, com `registro`. */
  async *porAbrir(colecao: string, busca: Busca = {}): AsyncGenerator<DocumentoGuardado[]> {
    for await (const { docs } of this.armazem.fatias(
      { colecao, filtros: [], ordem: [], ...busca },
      !busca.ordem?.length,
    ))
      yield docs
  }

  /**
   * Uma coleção inteira na memória, só com o que `resumir` guarda de cada registro (nulo, nada). A primeira leitura custa
   * a coleção; as outras, o que mudou desde então. `resumir` é sempre a mesma função, e não uma criada na chamada.
   */
  naMemoria<T, R>(colecao: string, resumir: (registro: Registro<T>) => R | null): Promise<ReadonlyMap<string, R>> {
    return this.memoria.ler(colecao, resumir, documento => resumir(registro<T>(documento)))
  }

  /** Em que ponto da história está o ambiente desta coleção: é dele que `mudadosDesde` conta. */
  async sequencia(colecao: string): Promise<number> {
    return (await this.armazem.consultar(consultaDoDocumento(`${colecao}/-`))).seq
  }

  /** O que se gravou e se apagou na coleção depois daquela sequência; nulo quando foi demais, ou já não se sabe dizer. */
  async mudadosDesde<T>(colecao: string, seq: number): Promise<{ gravados: Registro<T>[]; apagados: string[] } | null> {
    const mudancas = await this.armazem.mudancasDesde({ colecao, filtros: [], ordem: [] }, seq)
    return mudancas && { gravados: mudancas.docs.map(registro<T>), apagados: mudancas.sairam }
  }

  contar(colecao: string, busca: Busca = {}): Promise<number> {
    return this.armazem.contar({ colecao, filtros: [], ordem: [], ...busca })
  }

  /**
   * Em que ambientes há alguma coisa disto, perguntado uma vez por todos: quem trabalha em cada um só passa por esses.
   * Pode vir um a mais, e nunca falta nenhum.
   */
  ambientesCom(procurados: readonly Procurado[]): Promise<Set<string>> {
    return this.armazem.ambientesCom(procurados)
  }

  lote = (): Lote => new Lote()

  private async gravarComo(gravacao: Gravacao, respostas: RespostaLida[] = []): Promise<ResultadoDaGravacao> {
    // O armazém guardaria um id inválido, mas nunca mais o acharia. Apagar passa: pode haver um antigo por limpar.
    for (const { op, caminho } of gravacao.escritas) if (op !== 'apagar') conferirDocumento(caminho)
    const { aoGravar, ...opcoes } = this.opcoes
    // O id é novo de cada vez: só as páginas e os aparelhos mandam de novo a mesma gravação.
    const resultado = await this.armazem.gravar(gravacao, { ...opcoes, respostas, semReenvio: true })
    aoGravar?.()
    return resultado
  }

  async escrever(lote: Lote): Promise<ResultadoDaGravacao> {
    if (!lote.escritas.length) return { seqs: {}, repetida: false }
    return this.gravarComo({ id: novoId(), escritas: lote.escritas })
  }

  gravar = <C extends string>(caminho: C, dados: CamposEm<C>) => this.escrever(this.lote().gravar(caminho, dados))
  criar = <C extends string>(caminho: C, dados: CamposEm<C>) => this.escrever(this.lote().criar(caminho, dados))
  mesclar = <C extends string>(caminho: C, dados: CamposEm<C>) => this.escrever(this.lote().mesclar(caminho, dados))
  atualizar = <C extends string>(caminho: C, dados: PartesEm<C>) => this.escrever(this.lote().atualizar(caminho, dados))
  apagar = (caminho: string) => this.escrever(this.lote().apagar(caminho))

  /** O corpo roda de novo quando algo que ele leu mudou antes do commit. */
  async transacao<R>(corpo: (t: Transacao) => Promise<R>, tentativas = TENTATIVAS_DA_TRANSACAO): Promise<R> {
    for (let tentativa = 1; ; tentativa++) {
      const t = new Transacao(this.armazem)
      const resultado = await corpo(t)
      if (!t.escritas.length) return resultado
      try {
        await this.gravarComo({ id: novoId(), escritas: t.escritas, leituras: t.leituras }, t.respostas)
        return resultado
      } catch (erro) {
        const mudou = erro instanceof ErroDaNuvem && erro.code === 'aborted'
        if (!mudou || tentativa >= tentativas) throw erro
        // Ao acaso e cada vez mais longe: muitos atrás do mesmo contador acabam por passar um a um.
        await new Promise(r => setTimeout(r, Math.random() * Math.min(1_000, 5 * 2 ** tentativa)))
      }
    }
  }
}
