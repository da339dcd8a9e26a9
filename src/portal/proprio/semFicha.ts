import type { PerfilDeUsuario } from '@/sessao/tipos'

const PEDIR_A_LIGACAO =
  'Seu acesso não está ligado à sua ficha. Peça ao Departamento Pessoal para ligar o seu usuário à sua ficha de colaborador.'

/** O telefone do posto passa de mão em mão: ninguém o ligaria à ficha de uma pessoa. */
export const porQueNaoHaFicha = (perfil: PerfilDeUsuario | null): string =>
  perfil?.postoId
    ? 'Este acesso é do posto, e não de uma pessoa. Cada um vê o que é seu pelo próprio telefone, no portal do colaborador.'
    : PEDIR_A_LIGACAO
