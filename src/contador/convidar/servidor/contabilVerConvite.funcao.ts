/*
 * Tells the holder of a link who is inviting and whether a password will be asked, without using
 * up the link.
 */
import { funcaoPublica } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { lerNomeDaCasa } from '@/shell/identidade/servidor/lerNomeDaCasa'
import { abrirConvite, contaDoConvidado, pedeASenha, provaOEmail } from './convites'

export default funcaoPublica({
  entrada: z.object({ token: z.string().max(200) }),
  async executar({ token }, contexto) {
    // No transaction is passed, as nothing is written; acceptance repeats these checks because the
    // answer may be outdated by then.
    const { convite, destino } = await abrirConvite(contexto, token)
    const provado = provaOEmail(contexto, convite)
    const conta = await contaDoConvidado(contexto, convite.email, { orgId: destino.ambiente, provado })
    const pedeSenha = await pedeASenha(contexto, convite, conta)
    const orgNome = await lerNomeDaCasa(contexto.banco, destino.ambiente)
    return { orgNome, email: convite.email, perfil: convite.perfil, jaTemConta: conta !== null, pedeSenha }
  },
})
