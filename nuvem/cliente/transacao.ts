import { novoId } from '../comum/caminhos'
import type { CamposDe, PartesDe } from '../comum/colecoes'
import { ErroDaNuvem } from '../comum/erros'
import type { Escrita } from '../comum/escrita'
import { atualizacao, exclusao, gravacao, type OpcoesDoGravar } from './escritas'
import type { Banco, ReferenciaDoDocumento, RetratoDoDocumento } from './referencias'
import { esperar } from './tarefas'
import { type Conhecido, DocumentoLido } from './vista'

export interface OpcoesDaTransacao {
  tentativas?: number
  /** Recebe cada documento lido, também nas tentativas que não valeram. */
  aoLer?: (lido: RetratoDoDocumento) => void
}

const TENTATIVAS = 25

/** O que o corpo de uma transação lê e muda: vale tudo junto, e só se nada do que leu mudou nesse meio-tempo. */
export class Transacao {
  readonly escritas: Escrita[] = []
  private readonly lidos = new Map<string, Promise<Conhecido | undefined>>()

  constructor(
    private readonly banco: Banco,
    private readonly aoLer: OpcoesDaTransacao['aoLer'],
  ) {}

  async get(ref: ReferenciaDoDocumento): Promise<RetratoDoDocumento> {
    if (this.escritas.some(e => e.caminho === ref.caminho))
      throw new ErroDaNuvem('failed-precondition', 'Numa transação, o documento é lido antes de ser gravado.')
    let lido = this.lidos.get(ref.caminho)
    if (!lido) {
      lido = this.banco.nuvem.nucleo.lerParaTransacao(ref.caminho)
      this.lidos.set(ref.caminho, lido)
    }
    const retrato = new DocumentoLido(ref, (await lido)?.dados, false, false)
    this.aoLer?.(retrato)
    return retrato
  }

  set<Nome extends string>(ref: ReferenciaDoDocumento<Nome>, dados: CamposDe<Nome>, opcoes?: OpcoesDoGravar): this {
    this.escritas.push(gravacao(ref, dados, opcoes))
    return this
  }

  update<Nome extends string>(ref: ReferenciaDoDocumento<Nome>, patch: PartesDe<Nome>): this {
    this.escritas.push(atualizacao(ref, patch))
    return this
  }

  delete(ref: ReferenciaDoDocumento): this {
    this.escritas.push(exclusao(ref))
    return this
  }

  async concluir(): Promise<void> {
    if (!this.escritas.length) return
    const leituras = await Promise.all(
      [...this.lidos].map(async ([caminho, lido]): Promise<[string, number]> => [caminho, (await lido)?.versao ?? 0]),
    )
    await this.banco.nuvem.nucleo.gravarAgora({ id: novoId(), escritas: this.escritas, leituras })
  }
}

const mudouNoCaminho = (erro: unknown): boolean => erro instanceof ErroDaNuvem && erro.code === 'aborted'

/** O corpo roda de novo quando outra pessoa mudou o que ele leu: não pode ter efeitos fora da transação. */
export async function transacao<T>(
  banco: Banco,
  corpo: (transacao: Transacao) => Promise<T>,
  { tentativas = TENTATIVAS, aoLer }: OpcoesDaTransacao = {},
): Promise<T> {
  for (let vez = 1; ; vez++) {
    const desta = new Transacao(banco, aoLer)
    const resultado = await corpo(desta)
    try {
      await desta.concluir()
      return resultado
    } catch (erro) {
      if (!mudouNoCaminho(erro) || vez >= tentativas) throw erro
    }
    // Ao acaso, para que duas páginas em disputa não voltem sempre juntas.
    await esperar(Math.random() * Math.min(1_000, 10 * 2 ** vez))
  }
}
