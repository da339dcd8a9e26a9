/*
 * Joins the recipient's formatted CNPJ and address on separate lines, or gives null when both are
 * missing.
 */
import { formatarCnpj } from '@/data/texto/documento'
import type { DadosDeRecebimento } from '../cobrar/recebimento'

export const sublinhaDoRecebedor = ({ cnpj, endereco }: Pick<DadosDeRecebimento, 'cnpj' | 'endereco'>): string | null =>
  [cnpj && `CNPJ ${formatarCnpj(cnpj)}`, endereco].filter(Boolean).join('\n') || null
