/*
 * Validates, authorises and runs each reconciliation request, with operacao choosing the schema,
 * the required action and the executor from OPERACOES.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { exigirAcao } from '@/faturamento/servidor/faturaNaMesa'
import { podeConciliar } from '@/sessao/permissoes/direitos'
import { abrirMesaDaConciliacao } from './mesa'
import { OPERACOES, type Operacao, type PedidoDeConciliacao, type SaidaDaOperacao } from './operacoes'

const [primeira, ...outras] = Object.entries(OPERACOES).map(([nome, { entrada }]) =>
  (entrada as z.ZodObject).extend({ operacao: z.literal(nome), chave: z.string().max(100).optional() }),
)

/**
 * The literal operacao in each schema selects the one that checks the remaining fields.
 */
const entrada = z.discriminatedUnion('operacao', [primeira!, ...outras]) as unknown as z.ZodType<
  PedidoDeConciliacao,
  PedidoDeConciliacao
>

/** As outras pedem "editar"; a que cria um título pede também "inserir". */
const ACAO_EXIGIDA: Partial<Record<Operacao, 'inserir' | null>> = {
  importar: 'inserir',
  marcarPresenca: null,
  sairDaPresenca: null,
}

export default funcao({
  entrada,
  quem: ({ role, permissoes, isSuperAdmin }) => podeConciliar(role, permissoes, isSuperAdmin),
  async executar(pedido, contexto): Promise<SaidaDaOperacao<Operacao>> {
    // The default applies only to undefined: an operation absent from the table requires 'editar',
    // while null survives and skips exigirAcao, as for marcarPresenca.
    const { [pedido.operacao]: acao = 'editar' } = ACAO_EXIGIDA
    if (acao) exigirAcao(contexto.ator, acao)
    return contexto.umaVez<SaidaDaOperacao<Operacao>>(pedido.chave, t =>
      OPERACOES[pedido.operacao].executar(pedido as never, abrirMesaDaConciliacao(t, contexto)),
    )
  },
})
