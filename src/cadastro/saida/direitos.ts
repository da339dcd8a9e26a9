import { type Ator, atorPode, temPapel } from '@/sessao/permissoes/ator'

/** Desligar, excluir e juntar fichas: mexe em escala, rosto e histórico, e por isso é do departamento pessoal. */
export const podeTirarFichas = (ator: Ator | null): boolean =>
  ator !== null && temPapel(ator, 'Admin', 'RH') && atorPode(ator, 'excluir')
