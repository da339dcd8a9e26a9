import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import type { RespostaDoFaturamento } from '../faturamentoAssinado'

/** Enquanto a fatura de eventos não é emitida pelo sistema, quem assina o termo ouve isso, e não que está tudo pronto. */
export default funcao({
  entrada: z.object({ eventoId: z.string().regex(/^[^/]{1,128}$/) }),
  soLe: true,
  quem: ator => leColecaoInteira('eventos', ator),
  executar: async (): Promise<RespostaDoFaturamento> => ({
    gerada: false,
    explicacao: 'o sistema ainda não emite a fatura de eventos. O financeiro a emite por fora.',
  }),
})
