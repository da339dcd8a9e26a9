/*
 * Withdraws a holiday's published papers once it is cancelled or stops being paid. The trigger
 * picks the status change, then one transaction reads the holiday again, checks for another
 * holiday holding the same start day, and removes the matching papers, archiving those that were
 * answered.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { CANCELADA } from '@/cadastro/prazos/periodosDasFerias'
import {
  COLECAO_DOCUMENTOS_PUBLICADOS,
  COLECAO_RESPOSTAS_ANTERIORES,
  type DocumentoPublicado,
  type TipoDePublicacao,
} from '@/comunicacao/publicados/publicado'
import { guardarPapelRespondido } from '@/comunicacao/publicados/servidor/guardarPapelRespondido'
import { agoraEmISO } from '@/data/calendario/fuso'
import type { Ferias } from '../../tipos'

/** Um papel que deixou de valer sai do portal; o que a pessoa respondeu fica guardado, com a resposta. */
export default gatilho<Ferias>({
  colecao: 'ferias',
  // Creation and deletion don't pass, since both snapshots must exist; nor do edits that keep the
  // status.
  quando: ({ antes, depois }) =>
    !!antes && !!depois && antes.status !== depois.status && (depois.status === CANCELADA || antes.status === 'Paga'),
  async executar({ ambiente, id }, { banco }) {
    const raiz = `orgs/${ambiente}`
    await banco.transacao(async t => {
      const ferias = await t.ler<Ferias>(`${raiz}/ferias/${id}`)
      // The status may have moved since the trigger fired: paid again means the papers stand.
      if (!ferias || ferias.status === 'Paga') return
      const { funcionarioId, inicio } = ferias
      const daPessoa = { filtros: [['funcionarioId', '==', funcionarioId]] } satisfies Parameters<typeof t.buscar>[1]
      // Canceladas e lançadas de novo para o mesmo dia: os papéis já são das que valem.
      const outras = (await t.buscar<Ferias>(`${raiz}/ferias`, daPessoa)).filter(
        outra => outra.id !== id && outra.inicio === inicio && outra.status !== CANCELADA,
      )
      if (outras.length) return
      // Going from paid back to an earlier status takes away only the receipt; the notice still
      // holds.
      const saem: TipoDePublicacao[] =
        ferias.status === CANCELADA ? ['aviso_ferias', 'recibo_ferias'] : ['recibo_ferias']
      const publicados = await t.buscar<DocumentoPublicado>(`${raiz}/${COLECAO_DOCUMENTOS_PUBLICADOS}`, daPessoa)
      for (const publicado of publicados) {
        const { id: documentoId, html: _, ...papel } = publicado
        // Papers are tied to a holiday by its start day, not by its id.
        if (papel.referencia !== inicio || !saem.includes(papel.tipo)) continue
        t.apagar(`${raiz}/${COLECAO_DOCUMENTOS_PUBLICADOS}/${documentoId}`)
        if (!papel.ciencia) continue
        const resposta = { ...papel, documentoId, motivo: 'retirado', substituidoEm: agoraEmISO(), substituidoPor: '' }
        // With the hash prefix in the key, answers to different contents of one document don't
        // overwrite each other.
        t.gravar(`${raiz}/${COLECAO_RESPOSTAS_ANTERIORES}/${documentoId}_${papel.hash.slice(0, 12)}`, resposta)
        await guardarPapelRespondido(t, raiz, 'documentos_publicados', publicado)
      }
    })
  },
})
