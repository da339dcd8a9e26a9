import { ErroDaNuvem } from '@nuvem/comum/erros'
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { Ator } from '@/sessao/permissoes/ator'
import { conferirLimites } from '@/sessao/servidor/limites'
import { ehContador } from '../direitos'

/** Toda chamada diz em que cliente a tela pensa estar: com duas abas abertas, nada cai no ambiente errado. */
export const funcaoDaCentral = <E extends z.ZodType<object>, Saida>(definicao: {
  entrada: E
  quem: (ator: Ator) => boolean
  executar: (entrada: z.output<E>, contexto: Contexto) => Promise<Saida>
}) =>
  funcao({
    ...definicao,
    entrada: z.intersection(z.object({ orgId: z.string() }), definicao.entrada),
    executar(entrada, contexto) {
      if (!entrada.orgId || entrada.orgId !== contexto.ator.orgId)
        throw new ErroDaNuvem('permission-denied', 'Seu acesso não alcança este cliente.')
      return definicao.executar(entrada, contexto)
    },
  })

/** O contador alcança só as empresas do vínculo, e nenhum registro sem empresa; a equipe, as que vê. */
export async function conferirEmpresa(
  contexto: Pick<Contexto, 'banco' | 'ator'>,
  empresaId: string | null | undefined,
): Promise<void> {
  const { ator } = contexto
  if (!ehContador(ator)) return conferirLimites(contexto, { empresa: empresaId })
  if (!empresaId || !ator.vinculo?.empresas.includes(empresaId))
    throw new ErroDaNuvem('permission-denied', 'Seu acesso não alcança esta empresa.')
}
