import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { administra, Email, enderecosDeEntrada, Login, perfilMexivel } from './acessos'

/** Troca o usuário e o e-mail com que a pessoa entra, na conta e no perfil. */
export default funcao({
  entrada: z.object({ uid: z.string().min(1).max(400), usuario: Login.optional(), email: Email.optional() }),
  quem: administra,
  async executar({ uid, usuario, email }, contexto): Promise<void> {
    const { ator, banco, contas } = contexto
    const antes = await perfilMexivel(contexto, uid)
    const enderecos = enderecosDeEntrada(contexto, usuario, email)
    // Num commit só: o perfil nunca mostra um usuário com que a pessoa já não entra.
    await banco.transacao(async t => {
      const conta = await contas.mudarEm(t, uid, enderecos)
      const depois = { loginUsuario: usuario ?? '', email: conta.email }
      t.atualizar(`orgs/${ator.orgId}/usuarios/${uid}`, depois)
      anotarNaTrilha(t, ator, 'alteracao', 'usuarios', uid, antes, { ...antes, ...depois })
    })
  },
})
