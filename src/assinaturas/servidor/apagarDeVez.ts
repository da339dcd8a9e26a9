import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { estaNaLixeira } from '../envelope/guarda'
import type { Envelope, RegistroDeExclusao } from '../tipos'
import { estaGuardado } from './acoes/guardas'
import { caminhoDoCodigo, caminhoDoEnvelope, colecaoDoHistorico } from './caminhos'
import { revogarLinks } from './links'

/** Quem conferir o código de um documento eliminado só fica sabendo disto. */
export interface CodigoDoDocumento {
  ambiente: string
  envelopeId: string
  eliminadoEm?: string
}

/**
 * O que se sabe das pessoas, para sempre; os arquivos vão a seguir, por um gatilho. Ficam o registro da exclusão, sem ninguém dentro, e o
 * código de verificação, que diz que o documento foi eliminado. Falso quando uma guarda judicial o proíbe, ou já não há o que apagar.
 */
export async function apagarDeVez(meios: Meios, ambiente: string, id: string): Promise<boolean> {
  const { banco } = meios
  const caminho = caminhoDoEnvelope(ambiente, id)
  const cartas = `orgs/${ambiente}/emails_enviados` as const
  const mensagens = `orgs/${ambiente}/wa_fila` as const
  return banco.transacao(async t => {
    const envelope = await t.ler<Envelope>(caminho)
    const agora = new Date().toISOString()
    const { lixeira, codigoVerificacao, signatarios = [] } = envelope ?? {}
    if (!envelope || !estaNaLixeira(envelope) || !lixeira || lixeira.apagarEm > agora) return false
    if (await estaGuardado(t, ambiente, envelope)) return false
    for (const colecao of [colecaoDoHistorico(ambiente), `orgs/${ambiente}/assinaturas_provas`])
      for (const registro of await t.buscar(colecao, { filtros: [['envelopeId', '==', id]] }))
        t.apagar(`${colecao}/${registro.id}`)
    for (const pessoa of signatarios) await revogarLinks(meios, t, ambiente, id, pessoa.id)
    // Os históricos de envios guardam para quem foi cada mensagem, e o de e-mails também o título do documento.
    for (const carta of await t.buscar(cartas, { filtros: [['motivo', '==', `assinatura:${id}`]] }))
      t.atualizar(`${cartas}/${carta.id}`, { para: '', assunto: 'Documento eliminado' })
    for (const mensagem of await t.buscar(mensagens, { filtros: [['refId', '==', id]] }))
      t.atualizar(`${mensagens}/${mensagem.id}`, { nomeContato: '', telefone: '', chave: '' })
    t.atualizar(`orgs/${ambiente}/assinaturas_exclusoes/${lixeira.exclusaoId}`, {
      estado: 'eliminado',
      apagadoDefinitivamenteEm: agora,
    } satisfies Partial<RegistroDeExclusao>)
    if (codigoVerificacao)
      t.mesclar(caminhoDoCodigo(codigoVerificacao), { eliminadoEm: agora } satisfies Partial<CodigoDoDocumento>)
    t.apagar(caminho)
    return true
  })
}
