import type { Transacao } from '@nuvem/servidor/banco'
import type { Conta } from '@nuvem/servidor/contas/contas'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import type { DestinoDoLink } from '@nuvem/servidor/links'
import type { Funcionario } from '@/cadastro/tipos'
import { agoraEmISO } from '@/data/calendario/fuso'
import { anotarAcaoDoSistema } from '@/data/servidor/trilha'
import type { PessoaDoPortal } from '@/sessao/tipos'
import { COLECAO_PORTAL_PESSOAS, enderecoDeEntradaDoPortal } from '../../entrar/acesso'

export const caminhoDoAcesso = (ambiente: string, funcionarioId: string) =>
  `orgs/${ambiente}/${COLECAO_PORTAL_PESSOAS}/${funcionarioId}` as const

export const conviteDe = (ambiente: string, funcionarioId: string): DestinoDoLink => ({
  ambiente,
  finalidade: 'portal-do-colaborador',
  alvo: funcionarioId,
})

/**
 * A conta da pessoa é a mesma enquanto ela tiver portal, porque as respostas que deu a citam. A que outra pessoa fez, quando
 * este CPF estava por engano na ficha dela, não serve: com a conta iriam a adesão e as respostas.
 */
async function contasDaPessoa({ contas }: Pick<Meios, 'contas'>, ambiente: string, ficha: Funcionario, uid?: string) {
  const email = (await enderecoDeEntradaDoPortal(ambiente, ficha.cpf ?? ''))!
  const ehDela = (conta: Conta | null): conta is Conta =>
    conta?.marcas.tipo === 'portal' && conta.marcas.orgId === ambiente && conta.marcas.funcionarioId === ficha.id
  const doCpf = await contas.lerPorEmail(email)
  const conta = [uid ? await contas.ler(uid) : null, doCpf].find(ehDela)
  return { email, doCpf, conta }
}

interface SenhaNova {
  ambiente: string
  ficha: Funcionario
  acesso: PessoaDoPortal | null
  senha: string
  /** Como em `SenhaDoPortal`. */
  como: string
}

export interface ContaPreparada {
  uid: string
  /** A conta estava desligada, e volta com a senha nova. */
  religar?: boolean
}

const SENHAS_LEMBRADAS = 5

/**
 * A conta da pessoa, com a senha nova: entra quem a sabe, e mais ninguém do que estava dentro. Quem gera um link, ou muda o e-mail
 * da ficha, pode criá-la por ela: a pessoa (`senhaDoPortal.gatilho`, e o início do portal) e a trilha ficam a sabê-lo.
 */
export async function prepararConta(
  t: Transacao,
  { contas }: Pick<Meios, 'contas'>,
  { ambiente, ficha, acesso, senha, como }: SenhaNova,
): Promise<ContaPreparada> {
  const marcas = { tipo: 'portal', orgId: ambiente, funcionarioId: ficha.id }
  const { email, conta } = await contasDaPessoa({ contas }, ambiente, ficha, acesso?.uid)
  const uid = conta ? conta.uid : (await contas.criarEm(t, { email, senha, marcas })).uid
  if (conta) {
    await contas.mudarEm(t, uid, { email })
    await contas.definirSenhaEm(t, uid, senha)
  }
  t.gravar(caminhoDoAcesso(ambiente, ficha.id), {
    funcionarioId: ficha.id,
    uid,
    situacao: 'ativo',
    ativo: true,
    ativadoEm: agoraEmISO(),
    senhas: [{ criadaEm: agoraEmISO(), como }, ...(acesso?.senhas ?? [])].slice(0, SENHAS_LEMBRADAS),
  } satisfies Omit<PessoaDoPortal, 'id'>)
  anotarAcaoDoSistema(t, ambiente, {
    colecao: COLECAO_PORTAL_PESSOAS,
    docId: ficha.id,
    alvo: ficha.nome,
    resumo: `Senha do Portal do Colaborador criada ${como}.`,
  })
  return { uid, religar: conta?.desativada ?? false }
}

/** Depois da senha nova. */
export async function abrirConta({ contas }: Pick<Meios, 'contas'>, { uid, religar }: ContaPreparada): Promise<void> {
  if (religar) await contas.mudar(uid, { desativada: false })
}

/**
 * Antes da senha nova: quem entrava por este CPF, e já tem outro na ficha, deixa-o livre. Volta a entrar, pelo dele, com
 * um link novo.
 */
export async function liberarCpf({ contas, banco }: Meios, ambiente: string, ficha: Funcionario): Promise<void> {
  const acesso = await banco.ler(caminhoDoAcesso(ambiente, ficha.id))
  const { doCpf, conta } = await contasDaPessoa({ contas }, ambiente, ficha, acesso?.uid)
  if (doCpf && doCpf.uid !== conta?.uid) await contas.mudar(doCpf.uid, { email: `livre-${doCpf.uid}@portal.invalid` })
}

/** O acesso acaba já: a página da pessoa diz por quê, e nem a senha antiga nem um link que estivesse no caminho o abre. */
export async function desligarAcesso(
  t: Transacao,
  { links }: Pick<Meios, 'links'>,
  ambiente: string,
  funcionarioId: string,
  porQuem: string,
): Promise<void> {
  await links.revogar(conviteDe(ambiente, funcionarioId), t)
  t.mesclar(caminhoDoAcesso(ambiente, funcionarioId), {
    funcionarioId,
    situacao: 'revogado',
    ativo: false,
    revogadoEm: agoraEmISO(),
    revogadoPor: porQuem,
  })
}
