import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { usuarioAtivo } from '@/sessao/permissoes/perfil'
import type { Ambiente, PerfilDeUsuario } from '@/sessao/tipos'
import { administradoresDoCliente } from './administradores'

const administraCom = (perfil: PerfilDeUsuario | null, email: string | undefined): boolean =>
  usuarioAtivo(perfil) && perfil?.role === 'Admin' && perfil.email === email

/**
 * Quem recebeu o primeiro acesso deixa de administrar, ou muda de e-mail: a equipe da plataforma passa a escrever-lhe para o novo,
 * ou a quem ficou a administrar e entrou por último. Sem mais ninguém, fica o que havia.
 */
export default gatilho<PerfilDeUsuario>({
  colecao: 'usuarios',
  quando: ({ antes, depois }) => administraCom(antes, antes?.email) && !administraCom(depois, antes?.email),
  async executar({ ambiente, id, antes }, meios) {
    const { adminEmail } = (await meios.banco.ler<Ambiente>(`orgs/${ambiente}`)) ?? {}
    if (!adminEmail || adminEmail !== antes?.email) return
    const ficaram = await administradoresDoCliente(meios, ambiente)
    if (ficaram.some(({ email }) => email === adminEmail)) return
    const [outro] = ficaram.sort((a, b) => (b.entrouEm ?? '').localeCompare(a.entrouEm ?? ''))
    const quem = ficaram.find(({ uid }) => uid === id) ?? outro
    if (quem) await meios.banco.atualizar(`orgs/${ambiente}`, { adminEmail: quem.email })
  },
})
