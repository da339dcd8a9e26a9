import { recusa } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { emailValido } from '@/data/texto/email'
import { administraAEmpresaToda } from '@/sessao/permissoes/alcance'
import { type ContaDeEmailPrincipal, DOCUMENTO_DO_EMAIL, remetentePrincipal } from '../tipos'
import { conectarConta, entradaDaConta, umEndereco, umTexto } from './conectarConta'

/** Conecta a conta principal do ambiente. */
export default funcao({
  entrada: z.object({
    ...entradaDaConta,
    host: umTexto.min(1),
    /** Vazio: o do próprio usuário. */
    email: umEndereco('O endereço da conta não é um e-mail.'),
    remetenteNome: umTexto.default(''),
  }),
  // Por esta conta passam as cartas de todas as empresas.
  quem: administraAEmpresaToda,
  async executar({ senha, ...pedido }, contexto) {
    const { host, porta, usuario, remetenteNome, responderPara } = pedido
    // Há serviços em que o usuário não é um endereço: aí a carta sai pelo de resposta.
    const email = [pedido.email, usuario, responderPara].find(emailValido)
    if (!email) throw recusa('O usuário não é um e-mail: informe também o endereço de resposta.')
    const conta = { host, porta, usuario, senha, email, nome: remetenteNome }
    await conectarConta(contexto, remetentePrincipal, conta, t =>
      t.mesclar(`orgs/${contexto.ator.orgId}/config/${DOCUMENTO_DO_EMAIL}`, {
        ...pedido,
        email,
      } satisfies ContaDeEmailPrincipal),
    )
  },
})
