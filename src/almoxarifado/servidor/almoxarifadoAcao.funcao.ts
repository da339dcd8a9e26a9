import { ErroDaNuvem } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { AcaoNoServidor } from './acao'

const ACOES = new Map(
  Object.entries(import.meta.glob<AcaoNoServidor>('./*.acaoDoAlmox.ts', { import: 'default' })).map(
    ([caminho, carregar]) => [caminho.replace(/^.*\/|\.acaoDoAlmox\.ts$/g, ''), carregar],
  ),
)

/** Toda mudança de saldo, requisição e contagem. */
export default funcao({
  entrada: z.looseObject({ acao: z.string().max(60) }),
  quem: ({ role, isSuperAdmin }) => isSuperAdmin || role !== null,
  async executar(pedido, contexto): Promise<object> {
    const acao = await ACOES.get(pedido.acao)?.()
    if (!acao) throw new ErroDaNuvem('invalid-argument', `O almoxarifado não conhece a ação "${pedido.acao}".`)
    const { data, error } = acao.entrada.safeParse(pedido)
    if (error)
      throw new ErroDaNuvem(
        'invalid-argument',
        `O pedido veio incompleto ou fora do formato (${error.issues[0]?.path.join('.')}).`,
      )
    return acao.executar(data as never, contexto)
  },
})
