import type { PerfilDeUsuario } from '@/sessao/tipos'

const PEDIR_A_LIGACAO =
  'Seu acesso não está ligado à sua ficha. Peça ao Departamento Pessoal para ligar o seu usuário à sua ficha de colaborador.'

/** A escala só se conhece com a ficha da pessoa. */
export const PORQUE_NAO_HA_ESCALA = {
  'sem-copia': {
    titulo: 'Sem sinal, a sua escala não está neste aparelho',
    dica: 'Ela aparece aqui quando a conexão voltar.',
  },
  'nao-existe': {
    titulo: 'A sua ficha de colaborador não existe mais',
    dica: 'Fale com o Departamento Pessoal.',
  },
}

/** O telefone do posto passa de mão em mão: ninguém o ligaria à ficha de uma pessoa. */
export const porQueNaoHaFicha = (perfil: PerfilDeUsuario | null): string =>
  perfil?.postoId
    ? 'Este acesso é do posto, e não de uma pessoa. Cada um vê o que é seu pelo próprio telefone, no portal do colaborador.'
    : PEDIR_A_LIGACAO
