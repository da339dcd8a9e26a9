import { appDaNuvem, funcaoChamavel, funcoesNaRegiao } from '../../../nuvem/cliente/funcoes'
import type servidorCria from '../../../nuvem/funcoes/shell/criarAcesso'
import type servidorMuda from '../../../nuvem/funcoes/shell/mudarAcesso'
import type servidorRedefine from '../../../nuvem/funcoes/shell/redefinirSenha'
import { normalizarLogin } from '../entrada/enderecoInterno'
import type { PapelBase } from '../tipos'

const funcoes = funcoesNaRegiao(appDaNuvem, 'us-central1')
const criar = funcaoChamavel<typeof servidorCria>(funcoes, 'criarAcesso')
const mudar = funcaoChamavel<typeof servidorMuda>(funcoes, 'mudarAcesso')
const redefinir = funcaoChamavel<typeof servidorRedefine>(funcoes, 'redefinirSenha')

export interface NovoAcesso {
  nome: string
  senha: string
  role: Exclude<PapelBase, 'Dispositivo'>
  usuario?: string
  email?: string
  grupoId?: string
  funcionarioId?: string
  postoId?: string
}

/** O usuário e o e-mail que a pessoa digitou, sem os que ficaram em branco. */
const preenchidos = ({ usuario, email }: Pick<NovoAcesso, 'usuario' | 'email'>) => ({
  usuario: normalizarLogin(usuario ?? '') || undefined,
  email: email?.trim() || undefined,
})

/** Cria a conta com o perfil dela, já ativo, e devolve o uid. */
export async function criarConta({ nome, senha, role, ...resto }: NovoAcesso): Promise<string> {
  const { data: uid } = await criar({
    nome: nome.trim(),
    senha,
    role,
    ...preenchidos(resto),
    grupoId: resto.grupoId || null,
    funcionarioId: resto.funcionarioId || null,
    postoId: resto.postoId || null,
  })
  return uid
}

export const mudarAcesso = async (uid: string, acesso: Pick<NovoAcesso, 'usuario' | 'email'>): Promise<void> => {
  await mudar({ uid, ...preenchidos(acesso) })
}

export const redefinirSenha = async (uid: string, senha: string): Promise<void> => {
  await redefinir({ uid, senha })
}

/** O serviço de contas diz por si o que recusou: usuário já tomado, senha fraca. */
export const fraseDaConta = (erro: unknown, senao: string): string =>
  (erro instanceof Error && erro.message.trim()) || senao
