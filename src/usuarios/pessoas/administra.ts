import { type Ator, temPapel } from '@/sessao/permissoes/ator'

/** Papéis e permissões só o Admin escreve; os outros que abrem estas telas leem. */
export const administraAcessos = (quem: Ator | null): boolean => quem !== null && temPapel(quem, 'Admin')
