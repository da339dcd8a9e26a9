import { novoId } from '@nuvem/comum/caminhos'
import { recusa } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { agoraEmISO } from '@/data/calendario/fuso'
import { emailValido } from '@/data/texto/email'
import { temPapel } from '@/sessao/permissoes/ator'
import { normalizarConfigDaComunicacao } from '../configDaComunicacao'
import { DOCUMENTO_DA_COMUNICACAO } from '../tipos'
import { conectarConta, entradaDaConta, umTexto } from './conectarConta'

/** Conecta o remetente de uma área: um novo, ou de novo o que já existe. */
export default funcao({
  entrada: z.object({
    ...entradaDaConta,
    acao: z.literal('conectar'),
    id: umTexto.default(''),
    nome: umTexto.default(''),
    email: umTexto.refine(emailValido, 'O endereço do remetente não é um e-mail.'),
    servidor: umTexto.min(1),
    provedor: umTexto.default(''),
  }),
  quem: ator => temPapel(ator, 'Admin'),
  async executar({ servidor, porta, usuario, senha, ...pedido }, contexto) {
    const { nome, email, responderPara, provedor } = pedido
    const caminho = `orgs/${contexto.ator.orgId}/config/${DOCUMENTO_DA_COMUNICACAO}`
    const id = pedido.id || novoId()
    await conectarConta(contexto, id, { host: servidor, porta, usuario, senha, nome, email }, async t => {
      const { remetentes } = normalizarConfigDaComunicacao(await t.ler(caminho), null)
      const anterior = remetentes.find(remetente => remetente.id === id)
      if (pedido.id && !anterior) throw recusa('Este remetente não existe mais.')
      const criadoEm = anterior?.criadoEm ?? agoraEmISO()
      const remetente = { id, nome, email, responderPara, provedor, criadoEm }
      t.mesclar(caminho, {
        remetentes: anterior ? remetentes.map(r => (r.id === id ? remetente : r)) : [...remetentes, remetente],
      })
    })
    return { id }
  },
})
