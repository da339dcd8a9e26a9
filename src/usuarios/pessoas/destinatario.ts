import { podeAbrir } from '@/sessao/permissoes/decidir'
import type { Grupo } from '@/sessao/tipos'
import { ehEnderecoInterno, loginDoEndereco } from '@/shell/entrada/enderecoInterno'
import type { DestinatarioDoConvite } from '../convite/JanelaDeConvite'
import type { Membro } from '../grupos/membros'

/** Com que a pessoa entra, para mostrar: o endereço interno nunca aparece como e-mail. */
export const entradaDaPessoa = ({ loginUsuario, email }: Pick<Membro, 'loginUsuario' | 'email'>) => ({
  usuario: loginUsuario || loginDoEndereco(email),
  email: ehEnderecoInterno(email) ? '' : (email ?? ''),
})

export function destinatarioDe(perfil: Membro, grupo: Grupo | undefined, telefone?: string): DestinatarioDoConvite {
  const { permissoes } = perfil
  const valem = permissoes?.modulos?.length ? permissoes : (grupo?.permissoes ?? permissoes)
  return {
    uid: perfil.id,
    nome: perfil.nome,
    ...entradaDaPessoa(perfil),
    telefone,
    ehCampo: podeAbrir(perfil.role ?? 'Colaborador', 'campo', valem),
  }
}
