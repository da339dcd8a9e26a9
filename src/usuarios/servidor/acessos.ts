import { novoId } from '@nuvem/comum/caminhos'
import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { enderecoLimpo } from '@nuvem/servidor/contas/contas'
import { rastroDoErro } from '@nuvem/servidor/falhas'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { reservarAvisoDeAcesso } from '@/comunicacao/avisar/servidor/cartasDoDia'
import type { PedidoDeAviso } from '@/comunicacao/avisar/servidor/enviarAviso'
import type { IdDoAviso } from '@/data/salas/aviso'
import { ALCANCA_MAIS_QUE_VOCE, daMaisDoQueTem, temLimites } from '@/sessao/permissoes/alcance'
import { type Ator, temPapel } from '@/sessao/permissoes/ator'
import { conferirLimites } from '@/sessao/servidor/limites'
import type { Grupo, PerfilDeUsuario } from '@/sessao/tipos'
import { ehEnderecoInterno, enderecoInterno, normalizarLogin, recebeCartas } from '@/shell/entrada/enderecoInterno'
import { lerNomeRegistrado } from '@/shell/identidade/servidor/lerNomeDaCasa'

export const administra = (quem: Ator): boolean => quem.orgId !== '' && temPapel(quem, 'Admin')

const LOGIN = /^[a-z0-9._-]{2,60}$/
export const Login = z.string().max(100).transform(normalizarLogin)
export const Email = z.string().trim().max(250)
export const Senha = z.string().max(200)

/** Os que ainda não saíram; nenhuma regra de acesso os abre. */
export const AVISOS_DE_ACESSO = 'avisos_de_acesso'

interface Enderecos {
  email: string | null
  apelido: string | null
  emailPorProvar: string | null
}

/**
 * Os endereços com que a pessoa entra. Com usuário e e-mail, entra por qualquer um dos dois. O e-mail que outra empresa digitou, e
 * ninguém provou, só é dela depois de abrir o link que lá chega.
 */
export async function enderecosDeEntrada(
  { ator, pessoas, contas, confirmacao }: Contexto,
  usuario?: string,
  digitado?: string,
): Promise<Enderecos> {
  const email = digitado && enderecoLimpo(digitado)
  if (usuario && !LOGIN.test(usuario))
    throw new ErroDaNuvem('invalid-argument', 'O usuário só pode ter letras, números, ponto, hífen e sublinhado.')
  // Quem administra uma empresa não toma o endereço da equipe da plataforma, nem o de um usuário de outra empresa.
  if (email && (pessoas.equipe.ehEndereco(email) || ehEnderecoInterno(email)))
    throw new ErroDaNuvem('permission-denied', 'Este e-mail não pode ser usado aqui.')
  const interno = usuario ? enderecoInterno(usuario, ator.orgId) : null
  const deOutra = email && confirmacao.configurada ? await contas.lerPorEmail(email) : null
  if (email && deOutra && (await contas.cedeOEmail(deOutra, ator.orgId)))
    return { email: interno, apelido: null, emailPorProvar: email }
  if (email) return { email, apelido: interno, emailPorProvar: null }
  if (interno) return { email: interno, apelido: null, emailPorProvar: null }
  throw new ErroDaNuvem('invalid-argument', 'A conta precisa de ao menos um: usuário ou e-mail.')
}

/** Quem só cuida de uma parte da empresa não cria nem abre uma conta que alcance o resto dela. */
export async function conferirQueNaoVaiAlem({ ator, banco }: Contexto, perfil: PerfilDeUsuario): Promise<void> {
  if (!temLimites(ator)) return
  const { funcionarioId: pessoa, clienteId: cliente, postoId: posto } = perfil
  await conferirLimites({ ator, banco }, { pessoa, cliente, posto })
  const grupos = await banco.buscar<Grupo>(`orgs/${ator.orgId}/grupos`)
  if (daMaisDoQueTem(ator, perfil, grupos)) throw new ErroDaNuvem('permission-denied', ALCANCA_MAIS_QUE_VOCE)
}

/** O perfil de quem vai ter o acesso mexido, se é alguém desta empresa em quem um administrador pode mexer. */
export async function perfilMexivel(contexto: Contexto, uid: string): Promise<PerfilDeUsuario> {
  const { ator, banco, contas, pessoas } = contexto
  const perfil = await banco.ler<PerfilDeUsuario>(`orgs/${ator.orgId}/usuarios/${uid}`)
  const conta = perfil && (await contas.ler(uid))
  if (!perfil || conta?.marcas.orgId !== ator.orgId)
    throw new ErroDaNuvem('not-found', 'Esta pessoa não tem acesso nesta empresa.')
  if (perfil.role === 'Dispositivo')
    throw new ErroDaNuvem('permission-denied', 'O acesso de um aparelho só se muda pareando de novo.')
  if (pessoas.equipe.tem(conta))
    throw new ErroDaNuvem('permission-denied', 'O acesso da equipe da plataforma não se muda aqui.')
  if (uid !== ator.uid) await conferirQueNaoVaiAlem(contexto, perfil)
  return perfil
}

/** Antes de mudar: o acesso em que se mexe sem que a pessoa o saiba é o de quem outro quer enganar. */
export async function reservarAvisos(contexto: Contexto, quantos: number): Promise<void> {
  if (quantos && !(await reservarAvisoDeAcesso(contexto, contexto.ator.orgId, quantos)))
    throw recusa('Hoje já se mudaram acessos demais nesta empresa. Tente amanhã.')
}

export interface LinkMandado {
  para: string
  /** Porque não saiu. */
  falha?: string
}

/** O acesso já existe, saia ou não a carta: a que não saiu manda-se outra vez quando se atualiza o acesso. */
export async function mandarOLink(contexto: Contexto, uid: string, para: string | null): Promise<LinkMandado | null> {
  if (!para) return null
  try {
    await contexto.confirmacao.enviar(uid, {
      voltarPara: '/app',
      quemConvida: await lerNomeRegistrado(contexto, contexto.ator.orgId),
    })
    return { para }
  } catch (erro) {
    contexto.registro.error({ erro: rastroDoErro(erro) }, '[acessos] o link de confirmação não saiu')
    return { para, falha: erro instanceof ErroDaNuvem ? erro.message : 'O e-mail não saiu.' }
  }
}

export interface AvisoDeAcesso extends Pick<PedidoDeAviso, 'aviso' | 'carta'> {
  para: string
}

/** O que se diz a uma pessoa do que outra fez ao acesso dela; nulo, se não tem caixa de correio. */
export async function avisoDeAcesso(
  contexto: Contexto,
  aviso: IdDoAviso,
  para: string | undefined,
  oQueHouve: (empresa: string) => string,
): Promise<AvisoDeAcesso | null> {
  if (!para || !recebeCartas(para)) return null
  const empresa = await lerNomeRegistrado(contexto, contexto.ator.orgId)
  const texto = `${oQueHouve(empresa)}\n\nSe você não sabia, fale já com quem administra o sistema na empresa.`
  return { aviso, para, carta: { assunto: `${empresa}: o seu acesso mudou`, texto } }
}

/** No commit que muda o acesso, já com o lugar dele reservado entre os de hoje: nem uma queda nem o correio em baixo o calam. */
export function porAvisoDeAcesso(t: Transacao, { orgId }: Ator, aviso: AvisoDeAcesso | null): void {
  if (aviso) t.criar(`orgs/${orgId}/${AVISOS_DE_ACESSO}/${novoId()}`, aviso)
}
