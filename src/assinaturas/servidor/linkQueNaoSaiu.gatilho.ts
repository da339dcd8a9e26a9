import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { chaveDaConversa } from '@/comunicacao/conversas/telefone'
import type { ItemDaFilaWhatsApp } from '@/comunicacao/tipos'
import { estaNaLixeira } from '../envelope/guarda'
import { situacaoAtual } from '../envelope/situacao'
import type { Envelope } from '../tipos'
import { caminhoDoEnvelope } from './caminhos'
import { naMesa } from './naMesa'

/** O link foi para a fila do WhatsApp, e só depois se soube que não chegou: quem enviou o documento tem de o ver. */
export default gatilho<ItemDaFilaWhatsApp>({
  colecao: 'wa_fila',
  quando: ({ antes, depois }) =>
    !!antes &&
    depois?.refColecao === 'assinaturas' &&
    depois.estado !== antes.estado &&
    ['erro', 'cancelado', 'sem-destino'].includes(depois.estado),
  async executar({ ambiente, depois }, { banco }) {
    const { refId, chave, aviso, motivo: erro = '', telefone } = depois!
    if (!refId || !(await banco.ler<Envelope>(caminhoDoEnvelope(ambiente, refId)))) return
    await naMesa(banco, ambiente, refId, ({ envelope, agora, anotar }) => {
      if (situacaoAtual(envelope, agora) !== 'em_curso') return
      const pessoa = envelope.signatarios?.find(
        ({ canalDoLink, celular, resposta }) =>
          canalDoLink === 'whatsapp' && !resposta && chaveDaConversa(celular) === chave,
      )
      if (!pessoa || pessoa.erroNoEnvio === erro) return
      if (estaNaLixeira(envelope)) {
        // Não chegou a sair: se o documento voltar, o link ainda vai.
        if (aviso === 'assinaturas.link') delete pessoa.enviadoEm
        return
      }
      if (aviso === 'assinaturas.link') {
        pessoa.erroNoEnvio = erro
        delete pessoa.enviadoEm
      }
      anotar({
        tipo: 'falha_no_envio',
        signatarioId: pessoa.id,
        dados: { canal: 'whatsapp', destino: pessoa.celular ?? telefone, erro },
      })
    })
  },
})
