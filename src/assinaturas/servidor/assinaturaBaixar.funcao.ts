import { ErroDaNuvem } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { AssinaturaBaixar } from '../contratos'
import type { Envelope } from '../tipos'
import { alcancaDocumento } from './alcance'
import { caminhoDoEnvelope } from './caminhos'

const MINUTOS = 5
const DO_DOCUMENTO = /^orgs\/([^/]+)\/assinaturas\/envelopes\/([^/]+)\//

const naoAchei = () => new ErroDaNuvem('not-found', 'Este arquivo não existe mais.')

/** Os PDFs de um documento, a quem o envia e a quem o assina; as provas só saem no dossiê. */
export default funcao({
  entrada: z.object({ caminho: z.string().max(500) }),
  quem: ({ role, isSuperAdmin, portal }) => isSuperAdmin || role !== null || !!portal,
  soLe: true,
  async executar({ caminho }, { ator, banco, arquivos }): Promise<AssinaturaBaixar['responde']> {
    const [, org, id] = DO_DOCUMENTO.exec(caminho) ?? []
    if (!id) await arquivos.regraPara(ator, caminho, 'le')
    else {
      const envelope = org === ator.orgId ? await banco.ler<Envelope>(caminhoDoEnvelope(org, id)) : null
      const { documentos = [], final, digital, pessoas = [] } = envelope ?? {}
      const ficha = ator.portal?.funcionarioId ?? ator.perfil?.funcionarioId
      const assina = pessoas.includes(`usuario:${ator.uid}`) || (!!ficha && pessoas.includes(`ficha:${ficha}`))
      const ehPdfDele = [...documentos, final, digital].some(arquivo => arquivo?.caminho === caminho)
      if (!envelope || !ehPdfDele || !(assina || alcancaDocumento(ator, envelope))) throw naoAchei()
    }
    const guardado = await arquivos.ler(caminho).catch(() => {
      throw naoAchei()
    })
    return { url: arquivos.endereco(guardado, new Date(Date.now() + MINUTOS * 60_000)) }
  },
})
