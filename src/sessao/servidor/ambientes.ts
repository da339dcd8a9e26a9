import { ErroDaNuvem, recusarSe } from '@nuvem/comum/erros'
import { MarcaDeEscrita } from '@nuvem/comum/valores'
import type { Banco, Lote } from '@nuvem/servidor/banco'
import type { Conta, Contas } from '@nuvem/servidor/contas/contas'
import { ehIdDeAmbiente } from '../ajustes'
import { GRUPO_EXCLUIDO, gruposEmQueEntra } from '../permissoes/perfil'
import type { Ambiente, PapelBase, PerfilDeUsuario } from '../tipos'

const AGORA = new MarcaDeEscrita({ $m: 'hora' })

export interface NovaPessoa extends Omit<Partial<PerfilDeUsuario>, 'email'> {
  nome: string
  role: PapelBase
  /** O endereço com que entra. Nulo para quem só tem o que ainda vai provar. */
  email: string | null
  apelido?: string | null
  senha: string
  emailVerificado?: boolean
  emailDaPlataforma?: boolean
}

type Meios = { banco: Banco; contas: Contas }

/** Uma conta com o perfil dela no ambiente, num commit só; `junto` põe nele o que mais nasce com a pessoa. */
export const criarPessoa = (
  { banco, contas }: Meios,
  orgId: string,
  { uid: dado, email, apelido = null, senha, emailVerificado = false, emailDaPlataforma, ...perfil }: NovaPessoa,
  junto?: (lote: Lote, uid: string) => void,
): Promise<Conta> =>
  banco.transacao(async t => {
    for (const id of gruposEmQueEntra(null, perfil))
      recusarSe(!(await t.ler(`orgs/${orgId}/grupos/${id}`)) && GRUPO_EXCLUIDO)
    const { emailPorProvar } = perfil
    const enderecos = { email, apelido, emailPorProvar, emailVerificado, emailDaPlataforma }
    const conta = await contas.criarEm(t, { uid: dado, ...enderecos, senha, marcas: { orgId } })
    const { uid } = conta
    t.criar(`orgs/${orgId}/usuarios/${uid}`, {
      ativo: true,
      permissoesModelo: 'soma',
      ...perfil,
      uid,
      email: conta.email ?? '',
      criadoEm: AGORA,
    })
    junto?.(t, uid)
    return conta
  })

/** Abre um ambiente novo com o seu primeiro administrador; `junto` põe no mesmo commit o que mais nasce com ele. */
export async function criarAmbiente(
  meios: Meios,
  { id, ...dados }: Ambiente,
  admin: Pick<NovaPessoa, 'nome' | 'email' | 'senha'>,
  junto?: (lote: Lote, uid: string) => void,
): Promise<Conta> {
  if (!ehIdDeAmbiente(id)) throw new ErroDaNuvem('invalid-argument', 'O código da empresa não é válido.')
  return criarPessoa(meios, id, { ...admin, role: 'Admin', emailDaPlataforma: true }, (lote, uid) => {
    lote.criar(`orgs/${id}`, { ...dados, criadoEm: AGORA })
    junto?.(lote, uid)
  })
}
