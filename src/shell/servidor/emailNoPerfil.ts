import type { Transacao } from '@nuvem/servidor/banco'
import type { Conta } from '@nuvem/servidor/contas/contas'
import { anotarDaRotina } from '@/data/servidor/trilha'
import type { PerfilDeUsuario } from '@/sessao/tipos'

type EmailDoPerfil = Required<Pick<PerfilDeUsuario, 'email' | 'emailPorProvar'>>

/** O que a lista de usuários mostra é aquilo com que a pessoa entra. */
export const emailNoPerfil = ({ email, emailPorProvar }: Conta): EmailDoPerfil => ({
  email: email ?? '',
  emailPorProvar: emailPorProvar ?? '',
})

/** O e-mail foi para quem provou que o lê: quem administra cada uma das duas empresas vê-o na lista e na trilha. */
export async function levarOEmailAoPerfil(t: Transacao, conta: Conta): Promise<void> {
  const orgId = String(conta.marcas.orgId)
  const caminho = `orgs/${orgId}/usuarios/${conta.uid}` as const
  const antes = await t.ler<PerfilDeUsuario>(caminho)
  if (!antes) return
  const mudou = emailNoPerfil(conta)
  t.atualizar(caminho, mudou)
  const depois = { ...antes, ...mudou }
  anotarDaRotina(t, orgId, { acao: 'alteracao', colecao: 'usuarios', docId: conta.uid, antes, depois })
}
