/*
 * Hands one invoice to whoever holds its link, either as page data or as a PDF in base64. The
 * token is checked before the invoice is read, and the invoice is joined with today's payment
 * details before the two answers part, so both are built from the same data.
 */
import { funcaoPublica } from '@nuvem/servidor/funcoes/funcao'
import { linkInvalido } from '@nuvem/servidor/links'
import { z } from 'zod'
import type { FaturaDeEvento } from '../../tiposDaNoite'
import { type FaturaNaPagina, faturaParaACasa } from '../faturaNaPagina'
import { caminhoDaFatura, comRecebimento } from './faturaNaMesa'
import { folhasDaFatura } from './folhasDaFatura'
import { FINALIDADE_DO_LINK, pdfDasFolhas } from './mandarFatura'

/** A página que a casa abre pelo link. Outro ambiente, outra fatura e um token errado ouvem a mesma coisa. */
export default funcaoPublica({
  entrada: z.object({
    orgId: z.string().max(128),
    faturaId: z.string().max(128),
    token: z.string().max(100),
    acao: z.enum(['ver', 'pdf']),
  }),
  async executar(
    { orgId, faturaId, token, acao },
    contexto,
  ): Promise<FaturaNaPagina | { pdfBase64: string; nomeArquivo: string }> {
    const { banco, links, origem } = contexto
    const { ambiente, alvo } = await links.conferir(FINALIDADE_DO_LINK, token, origem)
    // A token that passes is still refused when the request names another pair; the read below
    // uses the pair the token gave.
    if (ambiente !== orgId || alvo !== faturaId) throw linkInvalido()
    const guardada = await banco.ler<FaturaDeEvento>(caminhoDaFatura(ambiente, alvo))
    if (!guardada) throw linkInvalido()
    const completa = await comRecebimento(banco, ambiente, guardada)
    if (acao === 'ver') return faturaParaACasa(completa)
    const { nome, bytes } = await pdfDasFolhas(contexto, ambiente, folhasDaFatura(completa))
    return { pdfBase64: Buffer.from(bytes).toString('base64'), nomeArquivo: nome }
  },
})
