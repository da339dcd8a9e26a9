import { type Ator, temPapel } from '@/sessao/permissoes/ator'

export const OUTRA_PESSOA_LANCA = 'O seu próprio turno pago como diária, outra pessoa lança.'

/** Quem escala não faz a empresa dever dinheiro a si mesmo. */
export const naoLancaDiariaDe = (quem: Ator | null, funcionarioId: unknown): boolean =>
  !!quem?.perfil?.funcionarioId && quem.perfil.funcionarioId === funcionarioId && !temPapel(quem, 'Admin')
