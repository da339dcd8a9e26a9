import type { ContextoPublico } from '@nuvem/servidor/funcoes/funcao'
import type { z } from 'zod'
import type { AcoesDoLink } from '../../contratos'
import type { LinkAberto } from '../../servidor/links'
import type { CanalDoCodigo, EventoDoHistorico } from '../../tipos'

/** Por onde a pessoa provou quem é. */
export interface CodigoConfirmado {
  canal: CanalDoCodigo
  contato: string
}

export interface QuemAssina extends LinkAberto {
  contexto: ContextoPublico
  /** Como o histórico diz de onde veio. */
  rede: NonNullable<EventoDoHistorico['rede']>
  /** Como o histórico diz quem foi. */
  autor: { tipo: 'signatario'; nome: string }
}

export type QuemConfirmou = QuemAssina & { codigo: CodigoConfirmado }

type SemSessao<T> = Omit<T, 'sessao'>

/** Uma ação de `assinaturaPublica`, em "{acao}.acaoDoLink.ts"; a sessão é conferida antes, e não chega a ela. */
export interface AcaoDoLink {
  entrada: z.ZodType
  antesDoCodigo?: true
  executar: (dados: never, quem: never) => Promise<object>
}

/** Uma que já vale ao abrir o link. */
export const acaoAntesDoCodigo =
  <A extends 'abrir' | 'pedirCodigo' | 'validarCodigo'>() =>
  <E extends z.ZodType<AcoesDoLink[A]['pede']>>(definicao: {
    entrada: E
    executar: (dados: z.output<E>, quem: QuemAssina) => Promise<AcoesDoLink[A]['responde']>
  }): AcaoDoLink =>
    ({ ...definicao, antesDoCodigo: true }) as unknown as AcaoDoLink

export const acaoDoLink =
  <A extends Exclude<keyof AcoesDoLink, 'abrir' | 'pedirCodigo' | 'validarCodigo'>>() =>
  <E extends z.ZodType<SemSessao<AcoesDoLink[A]['pede']>>>(definicao: {
    entrada: E
    executar: (dados: z.output<E>, quem: QuemConfirmou) => Promise<AcoesDoLink[A]['responde']>
  }): AcaoDoLink =>
    definicao as unknown as AcaoDoLink
