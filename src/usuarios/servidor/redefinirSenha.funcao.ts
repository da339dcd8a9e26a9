import { recusarSe } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { anotarAcaoNaTrilha } from '@/data/servidor/trilha'
import { umId } from '@/data/servidor/umId'
import { recebeCartas } from '@/shell/entrada/enderecoInterno'
import { administra, avisarDoAcesso, perfilMexivel, reservarAvisos, Senha } from './acessos'

/** Põe uma senha provisória; quem estava usando a conta sai de todos os aparelhos. */
export default funcao({
  entrada: z.object({ uid: umId, senha: Senha }),
  quem: administra,
  async executar({ uid, senha }, contexto): Promise<void> {
    const { ator, banco, contas } = contexto
    // Quem achasse a tela aberta ficaria com a conta.
    recusarSe(uid === ator.uid && 'A sua senha, troque-a com a atual, em "Trocar a minha senha".')
    const { nome, email } = await perfilMexivel(contexto, uid)
    await reservarAvisos(contexto, recebeCartas(email) ? 1 : 0)
    await contas.definirSenha(uid, senha)
    const lote = banco.lote()
    anotarAcaoNaTrilha(lote, ator, {
      colecao: 'usuarios',
      docId: uid,
      alvo: nome,
      resumo: `Redefiniu a senha de ${nome}`,
    })
    await banco.escrever(lote)
    // Quem pôs a senha entra com ela, e assina e aprova em nome da pessoa.
    avisarDoAcesso(
      contexto,
      'usuarios.senha-redefinida',
      email,
      empresa => `${ator.nome} pôs uma senha provisória no seu acesso ao sistema da ${empresa}.`,
    )
  },
})
