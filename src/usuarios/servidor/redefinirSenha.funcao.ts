import { recusarSe } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { anotarAcaoNaTrilha } from '@/data/servidor/trilha'
import { umId } from '@/data/servidor/umId'
import { administra, avisoDeAcesso, perfilMexivel, porAvisoDeAcesso, reservarAvisos, Senha } from './acessos'

/** Põe uma senha provisória; quem estava usando a conta sai de todos os aparelhos. */
export default funcao({
  entrada: z.object({ uid: umId, senha: Senha }),
  quem: administra,
  async executar({ uid, senha }, contexto): Promise<void> {
    const { ator, banco, contas } = contexto
    // Quem achasse a tela aberta ficaria com a conta.
    recusarSe(uid === ator.uid && 'A sua senha, troque-a com a atual, em "Trocar a minha senha".')
    const { nome, email } = await perfilMexivel(contexto, uid)
    // Quem pôs a senha entra com ela, e assina e aprova em nome da pessoa.
    const aviso = await avisoDeAcesso(
      contexto,
      'usuarios.senha-redefinida',
      email,
      empresa => `${ator.nome} pôs uma senha provisória no seu acesso ao sistema da ${empresa}.`,
    )
    await reservarAvisos(contexto, aviso ? 1 : 0)
    await banco.transacao(async t => {
      await contas.definirSenhaEm(t, uid, senha)
      anotarAcaoNaTrilha(t, ator, {
        colecao: 'usuarios',
        docId: uid,
        alvo: nome,
        resumo: `Redefiniu a senha de ${nome}`,
      })
      porAvisoDeAcesso(t, ator, aviso)
    })
  },
})
