import type { ConversaWhatsApp, VinculoDaConversa } from '../tipos'

/** Os campos da conversa que dizem de quem ela é no cadastro. */
export const comVinculo = (
  vinculo: VinculoDaConversa | null | undefined,
): Pick<ConversaWhatsApp, 'vinculo' | 'funcionarioId'> => ({
  vinculo: vinculo ?? null,
  ...(vinculo?.tipo === 'funcionario' && { funcionarioId: vinculo.id }),
})
