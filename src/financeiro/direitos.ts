import { type Ator, atorPode, temPapel } from '@/sessao/permissoes/ator'

export const lancaDespesas = (quem: Ator): boolean => temPapel(quem, 'Admin', 'Financeiro') && atorPode(quem, 'editar')
