import type { AutorDaGravacao } from '../comum/acesso'
import { colecaoDoDocumento, idDoCaminho, novoId } from '../comum/caminhos'
import { CAMPO_ID, type ConsultaCrua } from '../comum/consulta'
import { ErroDaNuvem } from '../comum/erros'
import type { Escrita, Gravacao, Leitura } from '../comum/escrita'
import { codificar, type DadosCrus, decodificar } from '../comum/valores'
import type { Armazem, DocumentoGuardado, ResultadoDaGravacao } from './armazem/porta'

export type Registro<T> = T & { id: string }
export type Busca = Partial<Omit<ConsultaCrua, 'colecao'>>

const TENTATIVAS_DA_TRANSACAO = 8

const registro = <T>({ id, texto }: DocumentoGuardado): Registro<T> => ({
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
  gravar = (caminho: string, dados: object) => this.com('gravar', caminho, dados)
  criar = (caminho: string, dados: object) => this.com('criar', caminho, dados)
  mesclar = (caminho: string, dados: object) => this.com('mesclar', caminho, dados)
  atualizar = (caminho: string, dados: object) => this.com('atualizar', caminho, dados)
  apagar(caminho: string): this {
    this.escritas.push({ op: 'apagar', caminho })
    return this
  }
}

export class Transacao extends Lote {
  readonly leituras: Leitura[] = []
  constructor(private readonly armazem: Armazem) {
    super()
  }
  async ler<T>(caminho: string): Promise<Registro<T> | null> {
    const [doc] = (await this.armazem.consultar(consultaDoDocumento(caminho))).docs
    this.leituras.push([caminho, doc?.versao ?? 0])
    return doc ? registro<T>(doc) : null
  }
}

/** O banco como o código do servidor o usa: sem regras de acesso, com os instantes já decodificados. */
export class Banco {
  constructor(
    private readonly armazem: Armazem,
    private readonly autor?: AutorDaGravacao,
  ) {}

  /** O mesmo banco; o que se gravar por ele fica no histórico como feito por esta pessoa. */
  emNomeDe = ({ uid, nome }: AutorDaGravacao): Banco => new Banco(this.armazem, { uid, nome })

  async ler<T>(caminho: string): Promise<Registro<T> | null> {
    const [doc] = (await this.armazem.consultar(consultaDoDocumento(caminho))).docs
    return doc ? registro<T>(doc) : null
  }

  async buscar<T>(colecao: string, busca: Busca = {}): Promise<Registro<T>[]> {
    const { docs } = await this.armazem.consultar({ colecao, filtros: [], ordem: [], ...busca })
    return docs.map(registro<T>)
  }

  /** A coleção inteira em páginas, para rotinas que não devem segurar tudo na memória. */
  async *paginas<T>(
    colecao: string,
    busca: Pick<Busca, 'filtros'> = {},
    tamanho = 1_000,
  ): AsyncGenerator<Registro<T>[]> {
    let depoisDe: ConsultaCrua['depoisDe']
    while (true) {
      const pagina = await this.buscar<T>(colecao, { ...busca, limite: tamanho, ...(depoisDe ? { depoisDe } : {}) })
      if (pagina.length) yield pagina
      if (pagina.length < tamanho) return
      depoisDe = { valores: [], id: pagina.at(-1)!.id }
    }
  }

  contar(colecao: string, busca: Busca = {}): Promise<number> {
    return this.armazem.contar({ colecao, filtros: [], ordem: [], ...busca })
  }

  lote = (): Lote => new Lote()

  private gravarComo = (gravacao: Gravacao): Promise<ResultadoDaGravacao> =>
    this.armazem.gravar(gravacao, this.autor && { autor: this.autor })

  async escrever(lote: Lote): Promise<ResultadoDaGravacao> {
    if (!lote.escritas.length) return { seqs: {}, repetida: false }
    return this.gravarComo({ id: novoId(), escritas: lote.escritas })
  }

  gravar = (caminho: string, dados: object) => this.escrever(this.lote().gravar(caminho, dados))
  criar = (caminho: string, dados: object) => this.escrever(this.lote().criar(caminho, dados))
  mesclar = (caminho: string, dados: object) => this.escrever(this.lote().mesclar(caminho, dados))
  atualizar = (caminho: string, dados: object) => this.escrever(this.lote().atualizar(caminho, dados))
  apagar = (caminho: string) => this.escrever(this.lote().apagar(caminho))

  /** O corpo roda de novo quando algo que ele leu mudou antes do commit. */
  async transacao<R>(corpo: (t: Transacao) => Promise<R>): Promise<R> {
    for (let tentativa = 1; ; tentativa++) {
      const t = new Transacao(this.armazem)
      const resultado = await corpo(t)
      if (!t.escritas.length) return resultado
      try {
        await this.gravarComo({ id: novoId(), escritas: t.escritas, leituras: t.leituras })
        return resultado
      } catch (erro) {
        const mudou = erro instanceof ErroDaNuvem && erro.code === 'aborted'
        if (!mudou || tentativa === TENTATIVAS_DA_TRANSACAO) throw erro
        await new Promise(r => setTimeout(r, Math.random() * 10 * tentativa))
      }
    }
  }
}
