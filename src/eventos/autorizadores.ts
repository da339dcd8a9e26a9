import type { Reuniao } from '@nuvem/comum/acesso'
import type { Prestador } from '@/cadastro/prestador'
import { papeisDaPessoa } from '@/sessao/permissoes/papeis'
import type { PerfilDeUsuario } from '@/sessao/tipos'

/** O único registro de `eventos_autorizadores_troca`. */
export const AUTORIZADORES = 'central'

export interface AutorizadoresDaTroca {
  id: string
  pessoas: { id: string; funcionarioId: string; nome: string; role: string }[]
}

/** Se esta pessoa pode hoje deixar alguém entrar: a ficha dela, se trabalha por evento, ou a lista da central. */
export const autorizaTrocas = (
  id: string,
  ficha: Pick<Prestador, 'podeAutorizarSubstituicao' | 'status'> | null | undefined,
  daCentral: Pick<AutorizadoresDaTroca, 'pessoas'> | null | undefined,
): boolean =>
  ficha
    ? ficha.podeAutorizarSubstituicao === true && ficha.status === 'Ativo'
    : !!daCentral?.pessoas.some(({ funcionarioId }) => funcionarioId === id)

export const CAMPOS_DO_AUTORIZADOR = ['funcionarioId', 'nome', 'role'] as const

const AUTORIZAM = ['Admin', 'Operacional']

/** Quem entra no sistema pela administração ou pela operação, e tem ficha: é por ela que se acha o rosto. */
export const QUEM_AUTORIZA: Reuniao = {
  em: dados => {
    const { ativo, funcionarioId, role, permissoes } = dados as unknown as PerfilDeUsuario
    const papeis = ativo === true && funcionarioId ? papeisDaPessoa(role, permissoes?.papeisExtras) : []
    return papeis.some(papel => AUTORIZAM.includes(papel)) ? { id: AUTORIZADORES } : null
  },
  lista: 'pessoas',
}
