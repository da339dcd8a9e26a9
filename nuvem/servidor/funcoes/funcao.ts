import type { z } from 'zod'
import type { AutorDaGravacao } from '../../comum/acesso'
import type { Ajustes } from '../ajustes'
import type { Alertas } from '../alertas'
import type { Procurado } from '../armazem/porta'
import type { Arquivos } from '../arquivos/arquivos'
import type { Push } from '../avisos/push'
import type { Banco, Registro } from '../banco'
import type { Codigos } from '../codigos'
import type { Cofre } from '../cofre'
import type { ContaDeUso } from '../contaDeUso'
import type { Confirmacao } from '../contas/confirmacao'
import type { Contas } from '../contas/contas'
import type { Correio } from '../correio/correio'
import type { Links } from '../links'
import type { Pessoas } from '../pessoas'
import type { Saida } from '../saida/saida'
import type { Ator } from '../salas'
import type { Trabalhos } from '../trabalhos/trabalhos'
import type { UmaVez } from './umaVez'

/** O que o código do servidor tem à mão. Aqui não há regra de acesso: quem chama confere antes. */
export interface Meios {
  banco: Banco
  contas: Contas
  confirmacao: Confirmacao
  pessoas: Pessoas
  arquivos: Arquivos
  correio: Correio
  cofre: Cofre
  links: Links
  codigos: Codigos
  saida: Saida
  push: Push
  trabalhos: Trabalhos
  ajustes: Ajustes
  rotinas: {
    /** Roda já, no ambiente dado ou em todos, e lança o erro dela. `marcada` é a hora que a rotina recebe. */
    rodar(nome: string, ambiente?: string, marcada?: Date): Promise<void>
  }
  alertas: Alertas
  uso: ContaDeUso
  registro: { info(dados: object, frase: string): void; error(dados: object, frase: string): void }
}

export interface ContextoPublico extends Meios {
  /** De onde veio o pedido: é por ela que se limita quem tenta demais. */
  origem: string
  /** O que o navegador diz de si: com a origem, é prova de quem assinou. */
  navegador?: string | undefined
}

export interface Contexto extends ContextoPublico {
  ator: Ator
  /** O id da sessão de quem chamou. */
  sessao: string
  umaVez: UmaVez
  /** Os bytes de um arquivo que a página enviou antes de chamar, se quem chamou o pode ler. */
  lerArquivo: (caminho: string) => Promise<Buffer>
}

/**
 * Confere o que a página pôs em `noServidor(nome, { passe })`, ou o endereço e os cabeçalhos de um endereço web.
 * Perguntado quando um pedido sem conta passa dos 16 kB de um estranho: se lança, ou não responde nada, o pedido acaba ali, e o
 * resto dele nem se guarda. E, numa função, antes de se repetir a alguém o que já se lhe respondeu.
 */
export type QuemManda<Prova> = (prova: Prova, contexto: ContextoPublico) => Promise<unknown>

/** Em bytes; sem ele, os 16 kB de um estranho. Quem recebe mais diz como se sabe, antes disso, quem manda. */
type CorpoDeEstranho<Q> = { corpoMaximo?: undefined; quemManda?: undefined } | { corpoMaximo: number; quemManda: Q }

/** O que se sabe de um endereço web antes de o pedido chegar inteiro. */
export type ProvaDoPedido = Pick<Request, 'url' | 'headers'>

/** Só o pedido inteiro prova quem o manda: recebem-se poucos ao mesmo tempo, e quem não teve vez repete. */
export type PelosBytes = 'pelos-bytes'

/** A página aberta por um link põe o token dele no passe. */
export const quemTemLink =
  (finalidade: string): QuemManda<string> =>
  (token, { links, origem }) =>
    links.conferir(finalidade, token, origem)

export interface Funcao<Entrada = unknown, Saida = unknown> {
  especie: 'funcao'
  entrada: z.ZodType<unknown, Entrada>
  quem: ((ator: Ator) => boolean) | null
  naParede?: boolean
  corpoMaximo?: number
  quemManda?: QuemManda<string>
  longos?: readonly string[]
  porPessoa?: number
  gasta?: (entrada: never) => number
  executar: (entrada: never, contexto: never) => Promise<Saida>
}

/** Para a página escrever a chamada com os tipos da própria função, ou ação: `EntradaDe<typeof import('…').default>`. */
export type EntradaDe<F> = F extends { entrada: z.ZodType<unknown, infer Entrada> } ? Entrada : never
export type SaidaDe<F> = F extends { executar: (...a: never) => Promise<infer Saida> } ? Saida : never

/** Uma função chamada pelo nome do arquivo. `quem` decide se a pessoa pode; dentro dela, `contexto.ator` é quem chamou. */
export const funcao = <E extends z.ZodType, Saida>(definicao: {
  entrada: E
  quem: (ator: Ator) => boolean
  /** Atende também a televisão da parede: não grava nada, e só diz o que um cartão mostra. */
  naParede?: boolean
  /** Em bytes; sem ele, 10 MiB. */
  corpoMaximo?: number
  /** Os campos da entrada que levam um arquivo inteiro: nos outros, um texto tem até 20.000 letras. */
  longos?: readonly string[]
  /** Quantas vezes a mesma pessoa a chama em dez minutos: para a que gasta um serviço pago. */
  porPessoa?: number
  /** Por quantas vezes conta esta chamada, quando uma só gasta o serviço muitas vezes. */
  gasta?: (entrada: z.output<E>) => number
  executar: (entrada: z.output<E>, contexto: Contexto) => Promise<Saida>
}): Funcao<z.input<E>, Saida> => ({ especie: 'funcao', ...definicao }) as Funcao<z.input<E>, Saida>

/** Uma função que atende também quem não entrou. */
export const funcaoPublica = <E extends z.ZodType, Saida>(
  definicao: {
    entrada: E
    executar: (entrada: z.output<E>, contexto: ContextoPublico) => Promise<Saida>
  } & CorpoDeEstranho<QuemManda<string>>,
): Funcao<z.input<E>, Saida> => ({ especie: 'funcao', quem: null, ...definicao }) as Funcao<z.input<E>, Saida>

/** Um endereço web comum, para o que não é chamada de função: bytes, avisos de serviços de fora, páginas do servidor. */
type DefinicaoDoEndereco = {
  /** Fora de "/api/funcoes/": exige que o arquivo se chame "{nome}.rota.ts". */
  caminho?: string
  metodos: readonly ('GET' | 'POST')[]
  executar: (pedido: Request, contexto: ContextoPublico) => Promise<Response>
} & CorpoDeEstranho<QuemManda<ProvaDoPedido> | PelosBytes>

export type EnderecoWeb = { especie: 'endereco' } & DefinicaoDoEndereco

export const enderecoWeb = (definicao: DefinicaoDoEndereco): EnderecoWeb => ({ especie: 'endereco', ...definicao })

export interface HoraDaRotina {
  ambiente: string
  /** A hora para a qual estava marcada: depois de uma parada do servidor, já ficou para trás. */
  marcada: Date
  /** A última hora marcada que neste ambiente chegou ao fim; nula, se nenhuma: para a que recupera o que houve desde então. */
  ultimaFeita: () => Promise<Date | null>
}

/** Um trabalho com hora marcada, em "{nome}.rotina.ts"; `quando` é um padrão de cron no horário do negócio. */
export interface Rotina {
  quando: string
  porAmbiente: boolean
  /**
   * O que a primeira busca da rotina procura: a coleção e os filtros dela; quem começa por várias diz todas. Pergunta-se uma vez por
   * todos os ambientes, e a rotina só passa por onde haja alguma coisa disto. Sem este campo passa por todos.
   */
  ondeHaTrabalho?: (marcada: Date) => readonly Procurado[]
  executar: (hora: HoraDaRotina, meios: Meios) => Promise<unknown>
}

/** Roda uma vez para o servidor inteiro. */
export const rotina = ({
  quando,
  executar,
}: {
  quando: string
  executar: (meios: Meios) => Promise<unknown>
}): Rotina => ({
  quando,
  porAmbiente: false,
  executar: (_, meios) => executar(meios),
})

type RotinaDeTodos = Omit<Rotina, 'porAmbiente' | 'ondeHaTrabalho'> & { ondeHaTrabalho?: undefined }

/** As horas em que não passou por um ambiente pareceriam, à que pergunta pela última feita, um servidor parado. */
type RotinaDeAlguns = Required<Pick<Rotina, 'quando' | 'ondeHaTrabalho'>> & {
  executar: (hora: Omit<HoraDaRotina, 'ultimaFeita'>, meios: Meios) => Promise<unknown>
}

/** Roda uma vez em cada ambiente, ou só onde tem o que fazer; a falha em um não tira a vez dos outros. */
export function rotinaPorAmbiente(definicao: RotinaDeAlguns): Rotina
export function rotinaPorAmbiente(definicao: RotinaDeTodos): Rotina
export function rotinaPorAmbiente(definicao: Omit<Rotina, 'porAmbiente'>): Rotina {
  return { ...definicao, porAmbiente: true }
}

/** Um registro antes e depois de um commit; nulo onde não existia. */
export interface Disparo<T = object> {
  ambiente: string
  colecao: string
  id: string
  antes: Registro<T> | null
  depois: Registro<T> | null
  /** Nulo quando foi o próprio servidor. */
  autor: AutorDaGravacao | null
  em: Date
}

/** Um trabalho que segue cada mudança de uma coleção, em "{nome}.gatilho.ts". Pode rodar mais de uma vez para a mesma. */
export interface Gatilho<T = object> {
  /** Como na tabela de acesso: as da plataforma começam com "/". */
  colecao: string | readonly string[]
  /** Decidido dentro do commit, e por isso puro e rápido: a mudança que não passa aqui não custa mais nada. */
  quando?: (mudanca: Pick<Disparo<T>, 'colecao' | 'antes' | 'depois'>) => boolean
  executar: (disparo: Disparo<T>, meios: Meios) => Promise<unknown>
}

/** O que lança um gatilho que só espera por outra coisa: repete-se como os que falham, e não é um alerta do console. */
export class AindaNao extends Error {}

export const gatilho = <T = Record<string, unknown>>(definicao: Gatilho<T>): Gatilho => definicao as unknown as Gatilho
