import { recusa } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { conferirLimites } from '@/sessao/servidor/limites'
import type { AssinaturaCriar } from '../contratos'
import { enviaDocumentos } from '../direitos'
import { contaComoSignatario, quemEstaNaVez } from '../envelope/situacao'
import type { Envelope, LinkDoSignatario } from '../tipos'
import { caminhoDoEnvelope } from './caminhos'
import { criarDocumento } from './criarDocumento'
import { type Entrega, entregar } from './entregarLinks'
import { criarLink } from './links'
import { umIdLocal, umPedido } from './pedido'

export default funcao({
  entrada: z.object({ chave: umIdLocal, pedido: umPedido }),
  quem: enviaDocumentos,
  async executar({ chave, pedido }, contexto): Promise<AssinaturaCriar['responde']> {
    const { ator, banco } = contexto
    const ambiente = ator.orgId
    await conferirLimites(contexto, { pessoa: pedido.signatarios.map(({ funcionarioId }) => funcionarioId) })
    const id = await criarDocumento(contexto, { ambiente, uid: ator.uid, nome: ator.nome }, pedido, chave)

    const criado = await banco.ler<Envelope>(caminhoDoEnvelope(ambiente, id))
    if (!criado) throw recusa('O documento foi criado, mas já não existe.')
    const saindo = criado.signatarios?.filter(({ saindoEm }) => saindoEm).map(pessoa => pessoa.id) ?? []
    const entregas = new Map<string, Entrega>()
    for (const entrega of await entregar(contexto, ambiente, id, saindo)) entregas.set(entrega.signatarioId, entrega)

    const naVez = new Set(quemEstaNaVez(criado).map(pessoa => pessoa.id))
    const links: LinkDoSignatario[] = []
    for (const pessoa of criado.signatarios?.filter(contaComoSignatario) ?? []) {
      const { id: signatarioId, nome, canalDoLink: enviadoPor } = pessoa
      // A quem ainda espera a vez, o sistema manda o link quando ela chegar.
      if (enviadoPor === 'painel' || (enviadoPor !== 'link' && !naVez.has(signatarioId))) continue
      const entrega = entregas.get(signatarioId)
      const link = entrega?.link ?? (await criarLink(contexto, ambiente, criado, signatarioId))
      const erroNoEnvio = entrega?.erro ?? pessoa.erroNoEnvio
      links.push({ signatarioId, nome, link, enviadoPor, ...(erroNoEnvio && { erroNoEnvio }) })
    }
    return { envelopeId: id, codigoVerificacao: criado.codigoVerificacao ?? '', links }
  },
})
