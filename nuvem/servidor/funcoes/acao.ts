import { z } from 'zod'
import { ErroDaNuvem } from '../../comum/erros'
import type { EntradaDe, SaidaDe } from './funcao'
import { type PorArquivo, porNome } from './registro'

/** Uma das muitas coisas que uma função faz, em "{acao}.acao.ts". */
export interface Acao<Entrada = unknown, Saida = object> {
  entrada: z.ZodType<unknown, Entrada>
  executar: (dados: never, com: never) => Promise<Saida>
}

/** A que não pede nada aceita-se ao lado do nome dela. */
type Pede<Entrada> = Entrada extends Record<string, never> ? object : Entrada

/** O que cada ação pede e responde, para a página que as chama pelo nome. */
export type ContratoDe<Arquivos extends Record<keyof Arquivos, { default: Acao }>> = {
  [A in keyof Arquivos]: { pede: Pede<EntradaDe<Arquivos[A]['default']>>; responde: SaidaDe<Arquivos[A]['default']> }
}

/** Como se escrevem as ações de uma função: `Com` é o que ela lhes entrega, e `Regra`, o que cada uma diz de quem pode. */
export const definicaoDeAcao =
  <Com, Regra = object>() =>
  <E extends z.ZodType, Saida extends object>(
    definicao: Regra & { entrada: E; executar: (dados: z.output<E>, com: Com) => Promise<Saida> },
  ) =>
    definicao as Regra & Acao<z.input<E>, Saida>

/** O resto do pedido é da ação, que o confere. */
export const pedidoDeAcao = z.looseObject({ acao: z.string().max(60) })

interface Despacho<A extends Acao, Contexto, Com> {
  arquivos: PorArquivo<A>
  /** As frases para a página de uma versão antiga. */
  desconhecida: (acao: string) => string
  incompleto?: string
  /** Lança, se a pessoa não pode fazer esta ação; o que depende do que ela pede confere-se em `preparar`. */
  quem?: (acao: A, contexto: Contexto) => void
  /** O que a ação recebe; sem ele, o contexto como veio. */
  preparar?: (contexto: Contexto, dados: unknown, acao: A) => Promise<Com>
}

/** O corpo de uma função que faz muitas coisas: acha a ação pelo nome do arquivo, confere o pedido e executa-a. */
export function despachante<A extends Acao, Contexto, Com = Contexto>({
  arquivos,
  desconhecida,
  incompleto,
  quem,
  preparar,
}: Despacho<A, Contexto, Com>) {
  const acoes = porNome(arquivos)
  return async (pedido: z.output<typeof pedidoDeAcao>, contexto: Contexto): Promise<object> => {
    const acao = (await acoes.get(pedido.acao)?.())?.default
    if (!acao) throw new ErroDaNuvem('invalid-argument', desconhecida(pedido.acao))
    quem?.(acao, contexto)
    const { data, error } = acao.entrada.safeParse(pedido)
    if (error)
      throw new ErroDaNuvem(
        'invalid-argument',
        incompleto ?? `O pedido veio incompleto ou fora do formato (${error.issues[0]?.path.join('.')}).`,
      )
    const com = preparar ? await preparar(contexto, data, acao) : contexto
    return acao.executar(data as never, com as never)
  }
}
