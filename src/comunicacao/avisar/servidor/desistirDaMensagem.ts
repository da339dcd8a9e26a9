import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { esquecerConteudo } from './conteudoNaFila'

/** Tira da fila do WhatsApp o que ainda espera pela hora de sair e já não serve a quem o receberia. */
export const desistirDaMensagem = (meios: Meios, ambiente: string, id: string, motivo: string): Promise<void> =>
  meios.banco.transacao(async t => {
    const caminho = `orgs/${ambiente}/wa_fila/${id}` as const
    const item = await t.ler(caminho)
    if (item?.estado !== 'pendente') return
    t.atualizar(caminho, { estado: 'cancelado', motivo })
    await esquecerConteudo(meios, ambiente, id, t)
  })
