import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { enviarAviso } from '@/comunicacao/avisar/servidor/enviarAviso'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import type { Ambiente } from '@/sessao/tipos'
import { ehEnderecoInterno } from '@/shell/entrada/enderecoInterno'
import { administra, Email, enderecosDeEntrada, Login, perfilMexivel } from './acessos'

/** Pelo e-mail também se cria uma senha nova: quem o perdeu sem o ter pedido tem de o saber por ele, e não pelo novo. */
async function avisarOEmailDeAntes(contexto: Contexto, para: string): Promise<void> {
  const { ator, banco } = contexto
  const empresa = (await banco.ler<Ambiente>(`orgs/${ator.orgId}`))?.nome || ator.orgId
  await enviarAviso(contexto, {
    ambiente: ator.orgId,
    aviso: 'usuarios.email-de-acesso-mudou',
    para,
    carta: {
      assunto: `${empresa}: o seu acesso mudou`,
      texto: [
        `Você já não entra no sistema da ${empresa} com este e-mail: ${ator.nome} tirou-o do seu acesso.`,
        'Se você não sabia, fale já com quem administra o sistema na empresa.',
      ].join('\n\n'),
    },
  })
}

/** Troca o usuário e o e-mail com que a pessoa entra, na conta e no perfil. */
export default funcao({
  entrada: z.object({ uid: z.string().min(1).max(400), usuario: Login.optional(), email: Email.optional() }),
  quem: administra,
  async executar({ uid, usuario, email }, contexto): Promise<void> {
    const { ator, banco, contas, registro, sessao } = contexto
    if (uid === ator.uid) await contas.exigirProvaRecente(sessao)
    const antes = await perfilMexivel(contexto, uid)
    const enderecos = enderecosDeEntrada(contexto, usuario, email)
    // Num commit só: o perfil nunca mostra um usuário com que a pessoa já não entra.
    const { email: passou } = await banco.transacao(async t => {
      const conta = await contas.mudarEm(t, uid, enderecos)
      const depois = { loginUsuario: usuario ?? '', email: conta.email }
      t.atualizar(`orgs/${ator.orgId}/usuarios/${uid}`, depois)
      anotarNaTrilha(t, ator, 'alteracao', 'usuarios', uid, antes, { ...antes, ...depois })
      return conta
    })
    const era = antes.email
    if (!era || era === passou || ehEnderecoInterno(era)) return
    // Sem esperar: o acesso já mudou, chegue a carta ou não.
    void avisarOEmailDeAntes(contexto, era).catch(erro =>
      registro.error({ erro }, '[acessos] o aviso ao e-mail de antes não saiu'),
    )
  },
})
