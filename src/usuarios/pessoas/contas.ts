import { noServidor } from '@nuvem/cliente/funcoes'
import type { PapelBase } from '@/sessao/tipos'
import { normalizarLogin } from '@/shell/entrada/enderecoInterno'
import type { LinkMandado } from '../servidor/acessos'

const criar = noServidor<typeof import('../servidor/criarAcesso.funcao')>('criarAcesso')
const mudar = noServidor<typeof import('../servidor/mudarAcesso.funcao')>('mudarAcesso')
const redefinir = noServidor<typeof import('../servidor/redefinirSenha.funcao')>('redefinirSenha')

export interface NovoAcesso {
  nome: string
  senha: string
  role: Exclude<PapelBase, 'Dispositivo'>
  usuario?: string
  email?: string
  grupoId?: string
  funcionarioId?: string
  postoId?: string
  /** Só o de quem entra no portal do cliente. */
  clienteId?: string
}

/** O usuário e o e-mail que a pessoa digitou, sem os que ficaram em branco. */
const preenchidos = ({ usuario, email }: Pick<NovoAcesso, 'usuario' | 'email'>) => ({
  usuario: normalizarLogin(usuario ?? '') || undefined,
  email: email?.trim() || undefined,
})

/** Cria a conta com o perfil dela, já ativo. */
export function criarConta({ nome, senha, role, ...resto }: NovoAcesso): ReturnType<typeof criar> {
  const entraNoPortal = role === 'Cliente'
  return criar({
    nome: nome.trim(),
    senha,
    role,
    ...preenchidos(resto),
    grupoId: resto.grupoId || null,
    funcionarioId: resto.funcionarioId || null,
    postoId: (!entraNoPortal && resto.postoId) || null,
    clienteId: (entraNoPortal && resto.clienteId) || null,
  })
}

export const mudarAcesso = (uid: string, acesso: Pick<NovoAcesso, 'usuario' | 'email'>): ReturnType<typeof mudar> =>
  mudar({ uid, ...preenchidos(acesso) })

/** O que ouve quem deu um e-mail que a pessoa ainda tem de provar que é seu. */
export const fraseDoLink = ({ para, falha }: LinkMandado): string =>
  falha
    ? `A pessoa só entra com ${para} depois de abrir um link, que não saiu. ${falha} Para o mandar de novo, edite a pessoa e aperte "Atualizar usuário e e-mail".`
    : `Mandei um e-mail a ${para}: a pessoa entra com este endereço depois de abrir o link.`

export const redefinirSenha = async (uid: string, senha: string): Promise<void> => {
  await redefinir({ uid, senha })
}

/** O serviço de contas diz por si o que recusou: usuário já tomado, senha fraca. */
export const fraseDaConta = (erro: unknown, senao: string): string =>
  (erro instanceof Error && erro.message.trim()) || senao
