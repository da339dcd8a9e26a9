/*
 * Creates or renews an invitation and mails its link. Checks on the input, the means of sending
 * and the address come first; a transaction then writes the pending vínculo, the trail and the
 * link together. The letter goes out only after that commits, so a link never travels for an
 * invitation that was rolled back. The invitation lasts DIAS_DO_CONVITE days or until the access
 * itself ends, whichever comes first.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { recusa } from '@nuvem/comum/erros'
import { naoConfigurado } from '@nuvem/servidor/ajustes'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { Tentativas } from '@nuvem/servidor/tentativas'
import { semComoEnviar, temComoEnviar } from '@/comunicacao/avisar/servidor/contasDoAmbiente'
import { enviarAvisoOuRecusar } from '@/comunicacao/avisar/servidor/enviarAviso'
import { diaBr } from '@/data/calendario/textos'
import { lerMarcaDaCentral } from '@/data/contador/marcaDaCentral'
import { comPontoFinal } from '@/data/texto/basico'
import { NOME_DA_CENTRAL_CONTABIL } from '@/sessao/permissoes/telas/contador'
import type { Ambiente } from '@/sessao/tipos'
import { lerNomeDaCasa } from '@/shell/identidade/servidor/lerNomeDaCasa'
import { anotarNaCentral } from '../../servidor/trilhaDaCentral'
import { type AcessoDoContador, VINCULOS } from '../../tipos'
import { validarConvite } from '../convite'
import { PERFIS } from '../perfis'
import { DIAS_DO_CONVITE } from '../vinculo'
import { caminhoDoVinculo, contaDoConvidado, destinoDoConvite, lerVinculo, nomesDasEmpresas } from './convites'

const UM_DIA = 86_400_000
/**
 * The window is 86,400,000 / 24 = 3,600,000 ms, one hour. It is kept per ambiente, outside the
 * function, so that successive calls share the count.
 */
const convitesPorAmbiente = new Tentativas(60, UM_DIA / 24, 'resource-exhausted')

/** Um e-mail tem um convite só: o novo toma o lugar do anterior, e o link antigo morre. */
async function idDoConvite(t: Transacao, contexto: Contexto, email: string): Promise<string> {
  const { orgId } = contexto.ator
  // The search brings back every status, so an active access and an old invitation for the same
  // address are both seen.
  const dele = await t.buscar<AcessoDoContador>(`orgs/${orgId}/${VINCULOS}`, { filtros: [['email', '==', email]] })
  if (dele.some(({ situacao }) => situacao === 'ATIVO'))
    throw recusa('Este contador já tem acesso. Mude ou renove o acesso dele, ou encerre-o antes de convidar de novo.')
  // The prefix separates invitations from accesses, whose id is the account uid. A cancelled
  // invitation matches too, and its record is reused; a revoked access does not.
  const anterior = dele.find(({ id }) => id.startsWith('convite-'))
  if (!anterior) return `convite-${novoId()}`
  await lerVinculo(t, contexto, anterior.id)
  // The old link must go in the same transaction that creates the new one, or two links would open
  // the same record.
  await contexto.links.revogar(destinoDoConvite(orgId, anterior.id), t)
  return anterior.id
}

interface Convite {
  email: string
  perfil: string
  empresas: string[]
  /**
   * When left out, validarConvite applies the default of twelve months.
   */
  validade?: string | undefined
}

export async function convidarContador(digitado: Convite, contexto: Contexto): Promise<void> {
  const { ator, banco, links, ajustes } = contexto
  const lido = validarConvite(digitado, Date.now())
  if (!lido.ok) throw recusa(lido.erro)
  const { email, perfil, empresas, validoAteMs } = lido.pedido
  // Checked before anything is written, so an ambiente unable to send mail does not collect
  // invitations nobody receives.
  if (!(await temComoEnviar(contexto, ator.orgId))) throw semComoEnviar()
  if (!ajustes.enderecoPublico) throw naoConfigurado('O endereço público do sistema', 'ENDERECO_PUBLICO')
  // Counted after the checks above, so a mistyped form uses up no quota; a refusal further down
  // still does.
  convitesPorAmbiente.contar(ator.orgId)
  const nomes = await nomesDasEmpresas(contexto, empresas)
  // The returned account is not needed. The call is made because it refuses an address that
  // belongs to another kind of account.
  await contaDoConvidado(contexto, email, { orgId: ator.orgId, provado: contexto.correio.configurado })
  // Aceito depois de o acesso acabar, diria a quem o aceita que já atende um cliente que não se abre.
  const conviteExpiraEm = new Date(
    Math.min(Date.now() + DIAS_DO_CONVITE * UM_DIA, validoAteMs ?? Number.POSITIVE_INFINITY),
  )

  const token = await banco.transacao(async t => {
    const ambiente = await t.ler<Ambiente>(`orgs/${ator.orgId}`)
    // Read inside the transaction, so the invitation is decided on the same state in which it is
    // written.
    if (!lerMarcaDaCentral(ambiente?.centralContador).acesso) throw recusa('Ligue a Central antes de convidar.')
    const id = await idDoConvite(t, contexto, email)
    // Until acceptance uid repeats the invitation id, as no account is tied to it yet. The
    // semProva mark records that the server had no mail account of its own, so the letter passes
    // through the company's mailbox and receiving it proves less.
    t.gravar(caminhoDoVinculo(ator.orgId, id), {
      orgId: ator.orgId,
      uid: id,
      email,
      perfil,
      empresas,
      situacao: 'PENDENTE',
      conviteExpiraEm,
      ...(!contexto.correio.configurado && { semProva: true }),
      validoAte: validoAteMs === null ? null : new Date(validoAteMs),
    })
    anotarNaCentral(t, ator, {
      acao: 'convidar',
      alvo: email,
      resumo: `${PERFIS[perfil].nome} de ${comPontoFinal(nomes)}`,
    })
    // The last argument matches the 43 characters of the token that ends the link.
    return links.criar(destinoDoConvite(ator.orgId, id), DIAS_DO_CONVITE, t, 43)
  })
  const cliente = await lerNomeDaCasa(banco, ator.orgId)

  // O token só viaja por aqui: quem o visse poderia criar a conta do contador e ficar com os outros clientes dele.
  const carta = {
    assunto: `${cliente} convidou você para a ${NOME_DA_CENTRAL_CONTABIL}`,
    texto: [
      'Olá,',
      `${ator.nome}, de ${cliente}, convidou você como ${PERFIS[perfil].nome.toLowerCase()} de ${comPontoFinal(nomes)}`,
      `Para aceitar, abra o link abaixo. Ele vale até ${diaBr(conviteExpiraEm)}, uma vez só; não o encaminhe a ninguém.`,
      `${ajustes.enderecoPublico}/contador/convite/${token}`,
      'Se você não esperava este convite, ignore esta mensagem.',
    ].join('\n\n'),
  }
  const pedido = { ambiente: ator.orgId, aviso: 'sistema.convite-do-contador' as const, carta, para: email }
  // The invitation is already committed at this point, so a failed sending cannot undo it.
  // Inviting the same address again reuses the record and replaces the link, which is why the
  // message suggests resending.
  await enviarAvisoOuRecusar(contexto, pedido).catch((erro: Error) => {
    throw recusa(`${erro.message} O convite ficou na lista, mas o e-mail pode não ter saído: reenvie.`)
  })
}
