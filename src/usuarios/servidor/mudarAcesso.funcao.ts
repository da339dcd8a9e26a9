import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { umId } from '@/data/servidor/umId'
import { emailNoPerfil } from '@/shell/servidor/emailNoPerfil'
import {
  administra,
  avisoDeAcesso,
  Email,
  enderecosDeEntrada,
  type LinkMandado,
  Login,
  mandarOLink,
  perfilMexivel,
  porAvisoDeAcesso,
  reservarAvisos,
} from './acessos'

/** Troca o usuário e o e-mail com que a pessoa entra, na conta e no perfil. Devolve o link que se mandou ao e-mail por provar. */
export default funcao({
  entrada: z.object({ uid: umId, usuario: Login.optional(), email: Email.optional() }),
  quem: administra,
  async executar({ uid, usuario, email }, contexto): Promise<LinkMandado | null> {
    const { ator, banco, contas, sessao } = contexto
    if (uid === ator.uid) await contas.exigirProvaRecente(sessao)
    const antes = await perfilMexivel(contexto, uid)
    const enderecos = await enderecosDeEntrada(contexto, usuario, email)
    // Pelo e-mail também se cria uma senha nova: quem o perdeu sem o ter pedido tem de o saber por ele, e não pelo novo.
    const aviso = await avisoDeAcesso(
      contexto,
      'usuarios.email-de-acesso-mudou',
      antes.email === enderecos.email ? undefined : antes.email,
      empresa => `Você já não entra no sistema da ${empresa} com este e-mail: ${ator.nome} tirou-o do seu acesso.`,
    )
    await reservarAvisos(contexto, Number(aviso !== null) + Number(enderecos.emailPorProvar !== null))
    // Num commit só: o perfil nunca mostra um usuário com que a pessoa já não entra.
    await banco.transacao(async t => {
      const conta = await contas.mudarEm(t, uid, enderecos)
      const depois = { loginUsuario: usuario ?? '', ...emailNoPerfil(conta) }
      t.atualizar(`orgs/${ator.orgId}/usuarios/${uid}`, depois)
      anotarNaTrilha(t, ator, {
        acao: 'alteracao',
        colecao: 'usuarios',
        docId: uid,
        antes,
        depois: { ...antes, ...depois },
      })
      porAvisoDeAcesso(t, ator, aviso)
    })
    return mandarOLink(contexto, uid, enderecos.emailPorProvar)
  },
})
