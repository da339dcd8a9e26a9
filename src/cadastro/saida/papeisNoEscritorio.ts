import { atorDoPerfil } from '@/sessao/permissoes/alcance'
import type { Ator } from '@/sessao/permissoes/ator'
import type { Grupo, PerfilDeUsuario } from '@/sessao/tipos'

/** O que a conta faz além do aplicativo de quem trabalha na rua. */
export const papelNoEscritorio = ({ papeis }: Ator): string | undefined => papeis.find(papel => papel !== 'Colaborador')

/**
 * Os papéis com que alguém entra no sistema, pelas contas ligadas à ficha. A do aplicativo acaba sozinha depois do
 * último dia; as do escritório, só outra pessoa as tira, porque uma pode ser a do único administrador.
 */
export function papeisNoEscritorio(
  contas: readonly (PerfilDeUsuario & { id: string })[],
  grupos: readonly Grupo[],
): string[] {
  const papeis = contas.map(conta => papelNoEscritorio(atorDoPerfil('', { ...conta, uid: conta.id }, grupos)))
  return [...new Set(papeis)].filter(papel => papel !== undefined)
}

export const fraseDeQuemAindaEntra = (primeiroNome: string, papeis: readonly string[]): string =>
  papeis.length ? `${primeiroNome} ainda entra no sistema como ${papeis.join(' e ')}: desative em Usuários.` : ''
