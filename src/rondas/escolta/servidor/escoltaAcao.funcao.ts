import { ErroDaNuvem } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { temPapel } from '@/sessao/permissoes/ator'
import { QUEM_TRABALHA } from '@/sessao/permissoes/conjuntos'
import type { AcaoDaEscolta } from './acao'

const ACOES = new Map(
  Object.entries(
    import.meta.glob<AcaoDaEscolta>('/src/rondas/*/servidor/*.acaoDaEscolta.ts', { import: 'default' }),
  ).map(([caminho, carregar]) => [caminho.replace(/^.*\/|\.acaoDaEscolta\.ts$/g, ''), carregar]),
)

/** Toda mudança de uma missão, da central e da guarnição: nenhuma tela a grava. */
export default funcao({
  entrada: z.looseObject({ acao: z.string().max(60) }),
  quem: ator => temPapel(ator, ...QUEM_TRABALHA),
  async executar(pedido, contexto): Promise<object> {
    const acao = await ACOES.get(pedido.acao)?.()
    if (!acao) throw new ErroDaNuvem('invalid-argument', `A escolta não conhece a ação "${pedido.acao}".`)
    const { data, error } = acao.entrada.safeParse(pedido)
    if (error)
      throw new ErroDaNuvem(
        'invalid-argument',
        `O pedido veio incompleto ou fora do formato (${error.issues[0]?.path.join('.')}).`,
      )
    return acao.executar(data as never, contexto)
  },
})
