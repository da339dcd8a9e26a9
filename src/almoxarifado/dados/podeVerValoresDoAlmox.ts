import { type Ator, temPapel } from '@/sessao/permissoes/ator'

/** Quem vê custos e valores; os outros veem as quantidades. */
export const podeVerValoresDoAlmox = (quem: Ator | null): boolean =>
  !!quem && temPapel(quem, 'Admin', 'Financeiro', 'Suprimentos')
