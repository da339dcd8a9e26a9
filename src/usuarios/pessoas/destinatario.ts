import { podeAbrir } from '@/sessao/permissoes/decidir'
import { permissoesEfetivas } from '@/sessao/permissoes/grupos'
import { usuarioAtivo } from '@/sessao/permissoes/perfil'
import type { Grupo } from '@/sessao/tipos'
import { ehEnderecoInterno, loginDoEndereco } from '@/shell/entrada/enderecoInterno'
import type { DestinatarioDoConvite } from '../convite/JanelaDeConvite'
import type { Membro } from '../grupos/membros'

type Entrada = Pick<Membro, 'loginUsuario' | 'email' | 'emailPorProvar'>

/** Com que a pessoa entra, ou vai entrar, para mostrar: o endereço interno nunca aparece como e-mail. */
export const entradaDaPessoa = ({ loginUsuario, email, emailPorProvar }: Entrada) => ({
  usuario: loginUsuario || loginDoEndereco(email),
  email: emailPorProvar || (ehEnderecoInterno(email) ? '' : (email ?? '')),
})

/** O `grupo` é o que a pessoa recebe de todos os seus. */
export function destinatarioDe(
  perfil: Membro,
  grupo: Pick<Grupo, 'permissoes'> | null,
  telefone?: string,
): DestinatarioDoConvite {
  const { permissoes, permissoesModelo, role = 'Colaborador' } = perfil
  const modeloSoma = permissoesModelo === 'soma'
  const valem = permissoesEfetivas(permissoes, grupo?.permissoes, { modeloSoma, role, temGrupo: grupo !== null })
  return {
    uid: perfil.id,
    nome: perfil.nome,
    ...entradaDaPessoa(perfil),
    porProvar: !!perfil.emailPorProvar,
    telefone,
    ehCampo: podeAbrir(role, 'campo', valem),
    bloqueado: !usuarioAtivo(perfil),
  }
}
