/** O que um `*.trabalho.ts` exporta como padrão: entra e sai só dado, e nunca há banco. */
export interface Trabalho<Entrada = never, Saida = unknown> {
  especie: 'trabalho'
  executar: (entrada: Entrada, andamento: (feito: number) => void) => Saida | Promise<Saida>
}

export const trabalho = <Entrada, Saida>(executar: Trabalho<Entrada, Saida>['executar']): Trabalho<Entrada, Saida> => ({
  especie: 'trabalho',
  executar,
})

type EntradaDoTrabalho<M> = M extends { default: Trabalho<infer Entrada, unknown> } ? Entrada : never
type SaidaDoTrabalho<M> = M extends { default: Trabalho<never, infer Saida> } ? Saida : never

export interface OpcoesDoTrabalho {
  /** De quem é: um ambiente com muitos trabalhos não faz os outros esperarem. */
  ambiente?: string
  sinal?: AbortSignal
  aoAndar?: (feito: number) => void
}

/** Contas pesadas, fora da linha que atende a todos. */
export class Trabalhos {
  fazer<M extends { default: Trabalho<never, unknown> }>(
    _nome: string,
    _entrada: EntradaDoTrabalho<M>,
    _opcoes?: OpcoesDoTrabalho,
  ): Promise<SaidaDoTrabalho<M>> {
    throw new Error('Falta escrever')
  }
}
