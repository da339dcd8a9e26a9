import type { z } from 'zod'
import type { Ator } from '@/sessao/permissoes/ator'
import type { Ajustes } from '../ajustes'
import type { Arquivos } from '../arquivos/arquivos'
import type { Banco } from '../banco'
import type { Confirmacao } from '../contas/confirmacao'
import type { Contas } from '../contas/contas'
import type { Correio } from '../correio'
import type { Pessoas } from '../pessoas'

/** O que o código do servidor tem à mão. Aqui não há regra de acesso: quem chama confere antes. */
export interface Casa {
  banco: Banco
  contas: Contas
  confirmacao: Confirmacao
  pessoas: Pessoas
  arquivos: Arquivos
  correio: Correio
  ajustes: Ajustes
  registro: { info(dados: object, frase: string): void; error(dados: object, frase: string): void }
}

export interface ContextoPublico extends Casa {
  /** De onde veio o pedido: é por ela que se limita quem tenta demais. */
  origem: string
}

export interface Contexto extends ContextoPublico {
  ator: Ator
}

export interface Funcao<Entrada = unknown, Saida = unknown> {
  especie: 'funcao'
  entrada: z.ZodType<unknown, Entrada>
  quem: ((ator: Ator) => boolean) | null
  executar: (entrada: never, contexto: never) => Promise<Saida>
}

/** Para a página escrever a chamada com os tipos da própria função: `EntradaDe<typeof import('…').default>`. */
export type EntradaDe<F> = F extends Funcao<infer Entrada, unknown> ? Entrada : never
export type SaidaDe<F> = F extends { executar: (...a: never) => Promise<infer Saida> } ? Saida : never

/** Uma função chamada pelo nome do arquivo. `quem` decide se a pessoa pode; dentro dela, `contexto.ator` é quem chamou. */
export const funcao = <E extends z.ZodType, Saida>(definicao: {
  entrada: E
  quem: (ator: Ator) => boolean
  executar: (entrada: z.output<E>, contexto: Contexto) => Promise<Saida>
}): Funcao<z.input<E>, Saida> => ({ especie: 'funcao', ...definicao }) as Funcao<z.input<E>, Saida>

/** Uma função que atende também quem não entrou. */
export const funcaoPublica = <E extends z.ZodType, Saida>(definicao: {
  entrada: E
  executar: (entrada: z.output<E>, contexto: ContextoPublico) => Promise<Saida>
}): Funcao<z.input<E>, Saida> => ({ especie: 'funcao', quem: null, ...definicao }) as Funcao<z.input<E>, Saida>

/** Um endereço web comum, para o que não é chamada de função: bytes, avisos de serviços de fora, páginas do servidor. */
export interface EnderecoWeb {
  especie: 'endereco'
  /** Fora de "/api/funcoes/": exige que o arquivo se chame "{nome}.rota.ts". */
  caminho?: string
  metodos: readonly ('GET' | 'POST')[]
  executar: (pedido: Request, contexto: ContextoPublico) => Promise<Response>
}

export const enderecoWeb = (definicao: Omit<EnderecoWeb, 'especie'>): EnderecoWeb => ({
  especie: 'endereco',
  ...definicao,
})

/** Um trabalho com hora marcada, em "{nome}.rotina.ts"; `quando` é um padrão de cron no horário de São Paulo. */
export interface Rotina {
  quando: string
  executar: (casa: Casa) => Promise<void>
}

export const rotina = (definicao: Rotina): Rotina => definicao
