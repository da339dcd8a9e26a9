/*
 * A portal password is created here with a code sent to the e-mail on the person's record.
 * pedirCodigo counts the request and leaves mandarCodigo running; criarSenhaPeloCodigo later
 * checks the code, uses it up and prepares the account in a transaction. Both paths go through
 * donoDoCpf, and both key the code by the CPF's digits within the organisation, so they must keep
 * building that key alike.
 */
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { PEDIDOS_POR_REDE } from '@nuvem/servidor/codigos'
import type { ContextoPublico } from '@nuvem/servidor/funcoes/funcao'
import type { DestinoDoLink } from '@nuvem/servidor/links'
import { redeDe, Tentativas } from '@nuvem/servidor/tentativas'
import type { Funcionario } from '@/cadastro/tipos'
import { cartaDoCodigo } from '@/comunicacao/avisar/servidor/cartaDoCodigo'
import { enviarAviso } from '@/comunicacao/avisar/servidor/enviarAviso'
import { soDigitos } from '@/data/texto/basico'
import type { PessoaDoPortal } from '@/sessao/tipos'
import { comPadroes } from '@/shell/identidade/identidade'
import {
  abrirConta,
  caminhoDoAcesso,
  conviteDe,
  liberarCpf,
  prepararConta,
} from '../../acessos/servidor/acessoDaPessoa'
import { fichaDoCpf } from '../../acessos/servidor/fichaDoCpf'

/**
 * One counter for the whole module, so requests from the same network add up whatever CPF they
 * name.
 */
const pedidosPorOrigem = new Tentativas(PEDIDOS_POR_REDE, 10 * 60_000, 'resource-exhausted')

/** O código é do CPF nesta empresa, exista ele ou não: quem erra ouve sempre o mesmo. */
const destinoDoCodigo = (ambiente: string): DestinoDoLink => ({ ambiente, finalidade: 'senha-do-portal', alvo: 'cpf' })

/**
 * A function, so each refusal creates its own error with its own stack.
 */
const ACESSO_FECHADO = () =>
  new ErroDaNuvem('permission-denied', 'O seu acesso foi desligado. Para voltar, peça um link novo ao RH.')

interface DonoDoCpf {
  ficha: Funcionario
  acesso: PessoaDoPortal | null
}

/**
 * CPF e código da empresa não são segredos: só prova quem é a pessoa o e-mail que está na ficha dela. Quem teve o acesso
 * desligado volta apenas por um link do RH.
 */
async function donoDoCpf(contexto: ContextoPublico, org: string, cpf: string): Promise<DonoDoCpf | null> {
  // A missing record, a blank e-mail and a revoked access all give null. Callers can't tell them
  // apart, and may rely on the e-mail being filled in when they get an owner.
  const ficha = await fichaDoCpf(contexto, org, cpf)
  if (!ficha?.email?.trim()) return null
  const acesso = await contexto.banco.ler<PessoaDoPortal>(caminhoDoAcesso(org, ficha.id))
  return acesso?.revogadoEm ? null : { ficha, acesso }
}

async function mandarCodigo(contexto: ContextoPublico, org: string, cpf: string): Promise<void> {
  const dono = await donoDoCpf(contexto, org, cpf)
  // Ends silently: the caller has already been answered, and nothing tells them that no code went
  // out.
  if (!dono) return
  const { nomeExibicao } = comPadroes(await contexto.banco.ler(`orgs/${org}/config/layout`))
  // Stored under digits only, so a CPF requested as 000.111.222-33 and later typed as 00011122233
  // meets the same code.
  const codigo = await contexto.codigos.criar(destinoDoCodigo(org), soDigitos(cpf), contexto.origem, {
    aQualquerUm: true,
  })
  await enviarAviso(contexto, {
    ambiente: org,
    aviso: 'pessoas.codigo-do-portal',
    motivo: `portal:${dono.ficha.id}`,
    origem: { colecao: 'funcionarios', id: dono.ficha.id },
    para: dono.ficha.email!,
    carta: cartaDoCodigo(codigo, { empresa: nomeExibicao, paraQue: 'criar a sua senha do Portal do Colaborador' }),
  })
}

export function pedirCodigo(contexto: ContextoPublico, org: string, cpf: string): void {
  // Counted before any lookup and outside the catch below, so an error thrown here reaches the
  // caller, while a failure to send only goes to the log.
  pedidosPorOrigem.contar(redeDe(contexto.origem))
  // Sem esperar: pela demora se saberia quem trabalha aqui.
  mandarCodigo(contexto, org, cpf).catch(erro =>
    contexto.registro.error({ erro }, '[portal] o código para criar a senha não saiu'),
  )
}

interface SenhaPeloCodigo {
  org: string
  cpf: string
  codigo: string
  senha: string
}

export async function criarSenhaPeloCodigo(contexto: ContextoPublico, pedido: SenhaPeloCodigo): Promise<void> {
  const { org, codigo, senha } = pedido
  const { banco, codigos, links, origem } = contexto
  const destino = destinoDoCodigo(org)
  const cpf = soDigitos(pedido.cpf)
  // The code is checked before the owner is looked up, so only someone holding a valid code can
  // hear that the access is closed.
  await codigos.conferir(destino, cpf, codigo, 1, origem)
  // The code is spent before the account is ready. If a later step fails, the person has to ask
  // for another.
  await codigos.encerrar(destino, cpf)
  const dono = await donoDoCpf(contexto, org, cpf)
  if (!dono) throw ACESSO_FECHADO()
  const { ficha } = dono
  await liberarCpf(contexto, org, ficha)
  const preparada = await banco.transacao(async t => {
    // Read again inside the transaction, since the access may have been revoked after donoDoCpf
    // looked.
    const acesso = await t.ler<PessoaDoPortal>(caminhoDoAcesso(org, ficha.id))
    if (acesso?.revogadoEm) throw ACESSO_FECHADO()
    // A pending invitation ends together with the new password, so the old link can't be used
    // afterwards to set another one.
    await links.revogar(conviteDe(org, ficha.id), t)
    const como = `pelo código mandado a ${ficha.email!.trim()}`
    return prepararConta(t, contexto, { ambiente: org, ficha, acesso, senha, como })
  })
  // Runs only once the transaction has resolved; if that throws, no account is opened.
  await abrirConta(contexto, preparada)
}
