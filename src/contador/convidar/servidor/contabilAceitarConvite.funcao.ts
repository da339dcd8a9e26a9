/*
 * Turns an invitation into an active vínculo for whoever holds its link. The token leads to the
 * invitation, the address decides between an existing account and a new one, and the form is
 * judged by the same rules as on the client. Refusals come before the writes to the database, and
 * those writes share one transaction, so a failed attempt leaves the link usable. The profile,
 * companies and end of access come from the invitation, never from the form.
 */
import { recusa } from '@nuvem/comum/erros'
import { type ContextoPublico, funcaoPublica } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { UFS } from '@/data/endereco/ufs'
import { caminhoDoContador, comOAmbiente } from '../../entrar/servidor/contadores'
import { anotarNaCentral } from '../../servidor/trilhaDaCentral'
import { faltasDoCadastroDoContador } from '../convite'
import { VERSAO_DO_TERMO } from '../termo'
import { abrirConvite, caminhoDoVinculo, contaDoConvidado, pedeASenha, provaOEmail } from './convites'

/** Os erros contam-se como os de quem entra; a sessão que a senha abre não fica para ninguém. */
async function conferirASenha({ contas, origem }: ContextoPublico, email: string, senha: string): Promise<void> {
  // Wrong credentials make this call throw, which also abandons the transaction around it.
  const { renovacao } = await contas.entrar(email, senha, origem)
  await contas.sair(renovacao)
}

/**
 * The schema bounds sizes and trims nome and crc. The passwords are left untrimmed, since spaces
 * may belong to them.
 */
export default funcaoPublica({
  entrada: z.object({
    token: z.string().max(200),
    nome: z.string().trim().max(120),
    crc: z.string().trim().max(30),
    uf: z.enum(UFS),
    senha: z.string().max(200),
    senha2: z.string().max(200),
    aceite: z.boolean(),
  }),
  executar: ({ token, uf, ...cadastro }, contexto) =>
    contexto.banco.transacao(async t => {
      const { destino, convite } = await abrirConvite(contexto, token, t)
      const [{ email, perfil, empresas, validoAte }, orgId] = [convite, destino.ambiente]
      const { nome, crc, senha } = cadastro
      const provado = provaOEmail(contexto, convite)
      // Looked up again although the invitation was checked when sent: an account of another kind
      // may have been created for the address meanwhile.
      const existente = await contaDoConvidado(contexto, email, { orgId, provado })
      const pedeSenha = await pedeASenha(contexto, convite, existente)
      const faltas = faltasDoCadastroDoContador(cadastro, existente !== null, pedeSenha)
      // Missing fields are refused before the password is tried, so an incomplete form never
      // reaches contas.entrar.
      if (faltas.length) throw recusa(`Falta ${faltas.join('; ')}.`)
      if (pedeSenha) await conferirASenha(contexto, email, senha)

      // O link chegou a quem lê este e-mail: aceitar é confirmá-lo. A conta que já existe não muda em nada.
      const { uid } =
        existente ??
        (await contexto.contas.criarEm(t, { email, senha, emailVerificado: true, marcas: { tipo: 'contador' } }))
      // Using up the link inside the transaction is what lets only one of two simultaneous
      // acceptances succeed.
      await contexto.links.revogar(destino, t)
      // Only an account created here from an unproven invitation gets the mark. Otherwise the key
      // is left out, not set to false.
      const semProva = !existente && !provado
      // The invitation lives under its own id and the access under the account uid, so accepting
      // moves the record instead of updating it.
      t.apagar(caminhoDoVinculo(orgId, convite.id))
      t.mesclar(caminhoDoContador(uid), { ...comOAmbiente(orgId), ...(semProva && { semProva }) })
      t.gravar(caminhoDoVinculo(orgId, uid), {
        orgId,
        uid,
        nome,
        email,
        perfil,
        empresas,
        validoAte,
        situacao: 'ATIVO',
        crc: { numero: crc, uf },
        termo: { versao: VERSAO_DO_TERMO, aceitoEm: new Date() },
      })
      const ato = { acao: 'aceitar-convite', alvo: email, resumo: `CRC ${crc} (${uf}).` } as const
      // The author is the contador who accepted, as there is no signed-in ator here.
      anotarNaCentral(t, { orgId, uid, nome, tipo: 'contador' }, ato)
    }),
})
