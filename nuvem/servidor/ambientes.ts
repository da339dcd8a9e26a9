import { ehIdDeAmbiente } from '../../src/shell/ajustes'
import type { Ambiente, PapelBase, PerfilDeUsuario } from '../../src/shell/tipos'
import { ErroDaNuvem } from '../comum/erros'
import { MarcaDeEscrita } from '../comum/valores'
import type { Banco } from './banco'
import type { Conta, Contas } from './contas/contas'

const AGORA = new MarcaDeEscrita({ $m: 'hora' })

export interface NovaPessoa extends Partial<PerfilDeUsuario> {
  nome: string
  role: PapelBase
  /** O endereço com que entra. */
  email: string
  apelido?: string | null
  senha: string
  emailVerificado?: boolean
}

type Casa = { banco: Banco; contas: Contas }

/** Uma conta com o perfil dela no ambiente; se o perfil não entra, a conta não fica. */
export async function criarPessoa(
  { banco, contas }: Casa,
  orgId: string,
  { email, apelido = null, senha, emailVerificado = false, ...perfil }: NovaPessoa,
): Promise<Conta> {
  const conta = await contas.criar({ email, apelido, senha, emailVerificado, marcas: { orgId } })
  const { uid } = conta
  try {
    await banco.criar(`orgs/${orgId}/usuarios/${uid}`, {
      ativo: true,
      permissoesModelo: 'soma',
      ...perfil,
      uid,
      email: conta.email,
      criadoEm: AGORA,
    })
  } catch (erro) {
    await contas.apagar(uid)
    throw erro
  }
  return conta
}

/** Abre um ambiente novo com o seu primeiro administrador. */
export async function criarAmbiente(
  casa: Casa,
  { id, ...dados }: Ambiente,
  admin: Pick<NovaPessoa, 'nome' | 'email' | 'senha'>,
): Promise<Conta> {
  if (!ehIdDeAmbiente(id)) throw new ErroDaNuvem('invalid-argument', 'O código da empresa não é válido.')
  await casa.banco.criar(`orgs/${id}`, { ...dados, criadoEm: AGORA })
  try {
    return await criarPessoa(casa, id, { ...admin, role: 'Admin' })
  } catch (erro) {
    await casa.banco.apagar(`orgs/${id}`)
    throw erro
  }
}
