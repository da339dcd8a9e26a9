/*
 * Proves that an e-mail account can log in and only then saves it, whichever form it came from.
 * The caller's gravar, the vault, the account's health and the trail share one transaction, so
 * they are all written or none is.
 */
import { recusa } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import type { ContaDeEnvio } from '@nuvem/servidor/correio/correio'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { agoraEmISO } from '@/data/calendario/fuso'
import { anotarAcaoNaTrilha } from '@/data/servidor/trilha'
import { emailValido } from '@/data/texto/email'
import { classificarFalhaDeEmail } from '../classificarFalhaDeEmail'
import { DOCUMENTO_DA_COMUNICACAO, type SaudeDoRemetente } from '../tipos'
import { guardarLigacao } from './contasDoAmbiente'
import { textoDoErro } from './mandarCarta'

export const umTexto = z.string().trim().max(250)
/** Um endereço que pode ficar vazio. */
export const umEndereco = (torto: string) => umTexto.refine(texto => !texto || emailValido(texto), torto).default('')
/** O que os dois formulários têm em comum. A senha vai como foi escrita. */
export const entradaDaConta = {
  porta: z.number().int().min(1).max(65_535),
  usuario: umTexto.min(1),
  senha: z.string().min(1).max(1_000),
  responderPara: umEndereco('O endereço de resposta não é um e-mail.'),
}

/** Só se guarda a conta em que o servidor de e-mail deixou entrar. */
export async function conectarConta(
  contexto: Contexto,
  id: string,
  conta: ContaDeEnvio,
  gravar: (t: Transacao) => unknown,
): Promise<void> {
  const { ator, banco, correio } = contexto
  const { host, porta, usuario, senha, email } = conta
  // Done outside the transaction, which need not stay open while another server answers. The
  // refusal shows both the classified reason and the server's own words.
  await correio.experimentar(conta).catch(erro => {
    const dito = textoDoErro(erro)
    throw recusa(`${classificarFalhaDeEmail(dito).texto} (${dito})`)
  })
  await banco.transacao(async t => {
    // Comes first so that the caller can still refuse by throwing, before the password is stored.
    await gravar(t)
    await guardarLigacao(contexto, ator.orgId, id, { host, porta, usuario, senha }, t)
    const saude: SaudeDoRemetente = { situacao: 'ok', motivo: '', em: agoraEmISO() }
    // Connecting again replaces the 'falha' or other state this id had with 'ok'.
    t.mesclar(`orgs/${ator.orgId}/config/${DOCUMENTO_DA_COMUNICACAO}`, { saude: { [id]: saude } })
    anotarAcaoNaTrilha(t, ator, {
      colecao: 'config',
      docId: DOCUMENTO_DA_COMUNICACAO,
      alvo: email,
      resumo: `Conectou a conta de e-mail ${email} (${host}).`,
    })
  })
}
