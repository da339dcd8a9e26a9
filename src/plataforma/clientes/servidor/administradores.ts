/*
 * Finds who can really sign in to administer a client, by crossing the active Admin profiles with
 * their accounts and then adding each one's last access. The result follows the order of the
 * profiles, not of the accesses.
 */
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import type { PerfilDeUsuario } from '@/sessao/tipos'

export interface AdministradorDoCliente {
  uid: string
  nome: string
  /** O endereço com que entra. */
  email: string
  /** Nulo enquanto não entrou. */
  entrouEm: string | null
}

/** Quem administra um cliente e tem conta com que entrar. */
export async function administradoresDoCliente(
  { banco, contas }: Pick<Meios, 'banco' | 'contas'>,
  orgId: string,
): Promise<AdministradorDoCliente[]> {
  const perfis = await banco.buscar<PerfilDeUsuario>(`orgs/${orgId}/usuarios`, { filtros: [['role', '==', 'Admin']] })
  const comConta = await Promise.all(
    perfis
      .filter(({ ativo }) => ativo === true)
      .map(async ({ id, nome }) => {
        // The address comes from the account, since the profile's copy may differ. A missing or
        // disabled account, or one without an e-mail, becomes null and is dropped below.
        const conta = await contas.ler(id)
        return conta?.email && !conta.desativada ? { uid: id, nome, email: conta.email } : null
      }),
  )
  const administradores = comConta.filter(pessoa => pessoa !== null)
  const acessos = await contas.ultimosAcessos(administradores.map(({ uid }) => uid))
  return administradores.map(pessoa => ({
    ...pessoa,
    entrouEm: acessos.get(pessoa.uid)?.toDate().toISOString() ?? null,
  }))
}
