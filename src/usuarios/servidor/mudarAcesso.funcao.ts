import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { umId } from '@/data/servidor/umId'
import { administra, avisarDoAcesso, Email, enderecosDeEntrada, Login, perfilMexivel } from './acessos'

/** Troca o usuário e o e-mail com que a pessoa entra, na conta e no perfil. */
export default funcao({
  entrada: z.object({ uid: umId, usuario: Login.optional(), email: Email.optional() }),
  quem: administra,
  async executar({ uid, usuario, email }, contexto): Promise<void> {
    const { ator, banco, contas, sessao } = contexto
    if (uid === ator.uid) await contas.exigirProvaRecente(sessao)
    const antes = await perfilMexivel(contexto, uid)
    const enderecos = enderecosDeEntrada(contexto, usuario, email)
    // Num commit só: o perfil nunca mostra um usuário com que a pessoa já não entra.
    const { email: passou } = await banco.transacao(async t => {
      const conta = await contas.mudarEm(t, uid, enderecos)
      const depois = { loginUsuario: usuario ?? '', email: conta.email }
      t.atualizar(`orgs/${ator.orgId}/usuarios/${uid}`, depois)
      anotarNaTrilha(t, ator, {
        acao: 'alteracao',
        colecao: 'usuarios',
        docId: uid,
        antes,
        depois: { ...antes, ...depois },
      })
      return conta
    })
    // Pelo e-mail também se cria uma senha nova: quem o perdeu sem o ter pedido tem de o saber por ele, e não pelo novo.
    if (antes.email !== passou)
      avisarDoAcesso(
        contexto,
        'usuarios.email-de-acesso-mudou',
        antes.email,
        empresa => `Você já não entra no sistema da ${empresa} com este e-mail: ${ator.nome} tirou-o do seu acesso.`,
      )
  },
})
