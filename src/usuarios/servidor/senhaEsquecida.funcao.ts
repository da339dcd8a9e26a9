import { naoConfigurado } from '@nuvem/servidor/ajustes'
import { PEDIDOS_POR_REDE } from '@nuvem/servidor/codigos'
import type { Conta } from '@nuvem/servidor/contas/contas'
import { conferirSenhaNova } from '@nuvem/servidor/contas/senhas'
import { type ContextoPublico, funcaoPublica } from '@nuvem/servidor/funcoes/funcao'
import { redeDe, Tentativas } from '@nuvem/servidor/tentativas'
import { z } from 'zod'
import { cartaDoCodigo } from '@/comunicacao/avisar/servidor/cartaDoCodigo'
import { contarQuemRecebeCodigo } from '@/comunicacao/avisar/servidor/cartasDoDia'
import { emailValido } from '@/data/texto/email'
import { ehEnderecoInterno } from '@/shell/entrada/enderecoInterno'
import { identidadePadrao } from '@/shell/identidade/identidade'
import { lerNomeRegistrado } from '@/shell/identidade/servidor/lerNomeDaCasa'
import { Email, Senha } from './acessos'

/** De ninguém em particular: o código é de um e-mail, seja de que empresa for a conta. */
const DESTINO = { ambiente: '', finalidade: 'senha', alvo: 'senha' }
const MINUTOS_DA_SESSAO = 1
const linksPorRede = new Tentativas(PEDIDOS_POR_REDE, 10 * 60_000, 'resource-exhausted')

/** O portal do colaborador tem a sua própria entrada; e um endereço interno não é caixa de correio. */
const podeCriarSenha = (conta: Conta | null, email: string): conta is Conta =>
  !!conta && conta.email === email && !conta.desativada && conta.marcas.tipo !== 'portal' && !ehEnderecoInterno(email)

/** Outra empresa também digitou este e-mail: a desta manda o seu link, como a outra já mandou o dela. */
async function mandarLink(contexto: ContextoPublico, { uid, marcas }: Conta): Promise<void> {
  linksPorRede.contar(redeDe(contexto.origem))
  const quemConvida = await lerNomeRegistrado(contexto, String(marcas.orgId))
  await contexto.confirmacao.enviar(uid, { voltarPara: '/app', quemConvida })
}

async function mandarCodigo(contexto: ContextoPublico, email: string): Promise<void> {
  const { contas, codigos, correio, origem } = contexto
  const conta = await contas.lerPorEmail(email)
  if (!podeCriarSenha(conta, email)) return
  const { orgId } = conta.marcas
  if (orgId && !(await contarQuemRecebeCodigo(contexto, String(orgId), [email]))) return
  // De duas contas que ninguém abriu, o código não sabe qual a pessoa quer; o link que ela abrir sabe.
  if (await contas.esperaPeloLink(conta)) return mandarLink(contexto, conta)
  const codigo = await codigos.criar(DESTINO, email, origem, { aQualquerUm: true })
  const carta = cartaDoCodigo(codigo, { empresa: identidadePadrao.nomeExibicao, paraQue: 'criar uma senha nova' })
  await correio.enviar({ para: email, ...carta })
}

async function trocar(
  { banco, contas, codigos, origem }: ContextoPublico,
  email: string,
  codigo: string,
  senha: string,
) {
  // Antes de gastar o código: uma senha recusada não obriga a pedir outro.
  conferirSenhaNova(senha)
  await codigos.conferir(DESTINO, email, codigo, MINUTOS_DA_SESSAO, origem)
  const conta = await contas.lerPorEmail(email)
  if (!podeCriarSenha(conta, email)) return
  // Quem leu o código provou que a caixa é sua.
  await banco.transacao(t => contas.definirSenhaDeQuemLeEm(t, conta, senha))
}

const email = Email.toLowerCase().refine(emailValido, 'Confira o e-mail.')

/** Quem esqueceu a senha cria outra com um código mandado ao e-mail. Um e-mail sem conta recebe as mesmas respostas. */
export default funcaoPublica({
  entrada: z.discriminatedUnion('acao', [
    z.object({ acao: z.literal('pedir'), email }),
    z.object({ acao: z.literal('trocar'), email, codigo: z.string().max(20), senha: Senha }),
  ]),
  async executar(pedido, contexto): Promise<void> {
    if (pedido.acao === 'trocar') return trocar(contexto, pedido.email, pedido.codigo, pedido.senha)
    if (!contexto.correio.configurado) throw naoConfigurado('O envio de e-mail', 'SMTP_URL')
    // Sem esperar: pela demora se saberia quem tem conta.
    void mandarCodigo(contexto, pedido.email).catch(erro =>
      contexto.registro.error({ erro }, '[senha esquecida] o código não saiu'),
    )
  },
})
