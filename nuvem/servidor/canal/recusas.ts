import { type CodigoDeErro, ErroDaNuvem } from '../../comum/erros'

const LEMBRADAS = 5_000
/** As que dependem de como o banco estava, e de que a página desiste. */
const DEFINITIVAS = new Set<CodigoDeErro>(['not-found', 'already-exists', 'permission-denied', 'failed-precondition'])

/**
 * O armazém lembra as gravações que entraram; aqui ficam as últimas recusadas. A mesma pode vir por duas abas, e a que a
 * página já deu por recusada não pode entrar na segunda vez.
 */
export class Recusas<R> {
  private readonly respostas = new Map<string, Promise<R>>()

  async responder(chave: string, gravar: () => Promise<R>): Promise<R> {
    const anterior = this.respostas.get(chave)
    if (anterior) return anterior
    const resposta = gravar()
    this.respostas.set(chave, resposta)
    if (this.respostas.size > LEMBRADAS) this.respostas.delete(this.respostas.keys().next().value!)
    try {
      const aceita = await resposta
      this.respostas.delete(chave)
      return aceita
    } catch (erro) {
      if (!(erro instanceof ErroDaNuvem && DEFINITIVAS.has(erro.code))) this.respostas.delete(chave)
      throw erro
    }
  }
}
