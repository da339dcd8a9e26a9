/*
 * Sends a filled form to the server as one creation and turns the answer into what the person sees
 * next: a list of what was done or is left, and the text of the invitation. The password is
 * generated first, the request is built from the form, the server creates the client, and only
 * then is the rollout started, if asked for. A failure in the creation goes to the caller; later
 * failures become lines in the list, because by then the client exists.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { enderecoEmLinha } from '@/cadastro/empresas/endereco'
import { enderecoPublicoDoSistema } from '@/sessao/ajustes'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { implantacaoAcao } from '../implantacao/acompanhar/chamadas'
import { gerarSenhaDoNovoCliente, linkDeEntrada, textoDoAcessoDoCliente } from './acessoDoCliente'
import type { FormularioDoNovoCliente } from './formularioDoNovoCliente'

/**
 * The import is only a type and disappears on compilation, so no server code reaches the browser
 * through it.
 */
const criarClienteSaas = noServidor<typeof import('./servidor/criarClienteSaas.funcao')>('criarClienteSaas')
type Criado = Awaited<ReturnType<typeof criarClienteSaas>>

export interface LinhaDoDesfecho {
  /**
   * False does not mean that the creation failed: the client exists, and the text says what is
   * left to complete and where.
   */
  ok: boolean
  texto: string
}

export interface ClienteCriado {
  orgId: string
  nome: string
  whatsapp: string
  email: string
  /** Falso só quando o e-mail já tinha conta. */
  contaNova: boolean
  linhas: LinhaDoDesfecho[]
  convite: string
}

export const COMECO_DA_IMPLANTACAO = 'Implantação'

const feito = (texto: string): LinhaDoDesfecho => ({ ok: true, texto })
const falta = (texto: string): LinhaDoDesfecho => ({ ok: false, texto })

/** O que o formulário diz, como o servidor o recebe. */
export const pedidoDoNovoCliente = (form: FormularioDoNovoCliente, adminSenha: string) => ({
  orgId: form.orgId,
  criacaoId: form.criacaoId,
  nome: form.nomeDoAmbiente.trim(),
  adminNome: form.adminNome.trim(),
  adminEmail: form.adminEmail.trim().toLowerCase(),
  adminSenha,
  ...(!form.semCnpj && {
    empresa: {
      nome: form.razaoSocial.trim(),
      nomeFantasia: form.nomeFantasia.trim(),
      cnpj: form.cnpj.trim(),
      telefone: form.telefone.trim(),
      emailContato: form.emailContato.trim(),
      endereco: enderecoEmLinha(form.end),
      enderecoPartes: { ...form.end, cep: form.end.cep.replace(/\D/g, '') },
      receita: form.receita,
    },
  }),
  marca: { logoDataUrl: form.logoDataUrl, cor: form.cor },
})

/**
 * The form decides which lines appear, and the server's answer decides how each reads. Both are
 * needed: the server can report the brand as recorded even when the form had no logo or colour.
 */
export function linhasDaCriacao(
  { orgId, semCnpj, logoDataUrl, cor, adminNome, adminEmail }: FormularioDoNovoCliente,
  { contaNova, empresa, marca }: Criado,
): LinhaDoDesfecho[] {
  const linhas = [
    feito(`Ambiente ${orgId} criado, separado dos outros clientes.`),
    feito(
      contaNova
        ? `Conta de ${adminNome.trim()} criada como administrador.`
        : `${adminEmail.trim().toLowerCase()} já tinha conta: entra com a senha de sempre.`,
    ),
  ]
  // Without a CNPJ the request carries no company, so there is nothing to report.
  if (!semCnpj)
    linhas.push(
      empresa.preenchida
        ? feito('Primeira empresa cadastrada com os dados do CNPJ.')
        : falta(
            `A empresa não foi preenchida${empresa.motivo ? `: ${empresa.motivo}` : ''}. Complete em Administração → Empresas do Grupo.`,
          ),
    )
  if (logoDataUrl || cor)
    linhas.push(
      marca.gravada
        ? feito('Logo e cor do cliente aplicadas.')
        : falta('A marca não foi gravada. O cliente envia em Central de Layout.'),
    )
  return linhas
}

/**
 * Does not throw when the call fails: an exception here would hide from the caller a client that
 * already exists, along with its password.
 */
async function iniciarImplantacao(orgId: string): Promise<LinhaDoDesfecho> {
  try {
    await implantacaoAcao({ acao: 'iniciar', orgId })
    return feito(`${COMECO_DA_IMPLANTACAO} iniciada: os links estão prontos para mandar.`)
  } catch (erro) {
    return falta(`A implantação não iniciou: ${mensagemDeErro(erro, 'iniciar')} Inicie na ficha do cliente.`)
  }
}

/** Cria o cliente e diz o que ficou feito e o que falta; lança quando nem o ambiente nasceu. */
export async function criarNovoCliente(form: FormularioDoNovoCliente): Promise<ClienteCriado> {
  // Another attempt generates another password. The server takes the newest one while nobody has
  // signed in, so the one in the last message is valid.
  const senha = gerarSenhaDoNovoCliente()
  const pedido = pedidoDoNovoCliente(form, senha)
  // Outside any try: if this fails, the rollout is not started and no invitation is written.
  const criado = await criarClienteSaas(pedido)
  const linhas = linhasDaCriacao(form, criado)
  // Needs the environment created above, so it cannot run in parallel with it.
  if (form.iniciarImplantacao) linhas.push(await iniciarImplantacao(form.orgId))
  // Taken from the request and not from the form, so that the invitation shows the trimmed name
  // and the lower-case e-mail that the server received.
  const { orgId, nome, adminEmail: email } = pedido
  return {
    orgId,
    nome,
    whatsapp: form.adminWhatsapp,
    email,
    contaNova: criado.contaNova,
    linhas,
    convite: textoDoAcessoDoCliente({
      nome: pedido.adminNome,
      empresa: nome,
      link: linkDeEntrada(enderecoPublicoDoSistema(), orgId),
      email,
      ...(criado.contaNova && { senha }),
    }),
  }
}
