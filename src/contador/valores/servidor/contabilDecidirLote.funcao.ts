/*
 * Lets an administrator approve or return a batch that is waiting for a decision. Reading,
 * checking and writing happen in one transaction, and the published values are applied to the
 * records only after it ends. A return sends the batch back to draft with the reason. An approval
 * of a baseline may stop halfway: if records changed since the import and the administrator hasn't
 * acknowledged it, the changes are sent back and the batch keeps waiting.
 */
import { recusa } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import type { Ator } from '@/sessao/permissoes/ator'
import { ehAdminDoAmbiente } from '../../direitos'
import { funcaoDaCentral } from '../../servidor/funcaoDaCentral'
import { anotarNaCentral } from '../../servidor/trilhaDaCentral'
import { aplicarValores } from '../../trava/servidor/aplicarValores'
import { chaveDaMudanca, MINIMO_DO_MOTIVO } from '../lote'
import type { LoteDoContador, MudancaDesdeAImportacao } from '../tipos'
import { mudancasDaLinhaDeBase } from './linhaDeBase'
import { lerLote } from './lotes'
import { gravarLote, planoSemImpedimentos, publicar } from './publicar'

interface Decisao {
  situacao: 'publicado' | 'rascunho' | 'aguardando_aprovacao'
  /** Com elas o lote segue esperando: aprova-se de novo, dizendo em `cientes` que foram vistas. */
  mudancas: MudancaDesdeAImportacao[]
}

function devolver(t: Transacao, ator: Ator, lote: LoteDoContador, motivo: string): void {
  // The schema has already trimmed the reason, so spaces at the ends don't help reach 15. Throwing
  // here comes before the batch or the trail is touched.
  if (motivo.length < MINIMO_DO_MOTIVO)
    throw recusa(`Explique o motivo (pelo menos ${MINIMO_DO_MOTIVO} letras) — é ele que o contador vai ler.`)
  gravarLote(t, ator, { ...lote, situacao: 'rascunho', motivoDaRecusa: motivo })
  anotarNaCentral(t, ator, { acao: 'devolver-lote', empresaId: lote.empresaId, alvo: lote.titulo, porque: motivo })
}

export default funcaoDaCentral({
  entrada: z.object({
    loteId: umId,
    decisao: z.enum(['aprovar', 'recusar']),
    motivo: z.string().trim().max(1_000).default(''),
    cientes: z.array(z.string()).default([]),
  }),
  quem: ehAdminDoAmbiente,
  async executar({ loteId, decisao, motivo, cientes }, contexto): Promise<Decisao> {
    const { banco, ator } = contexto
    const { desdeSeq, ...resposta } = await banco.transacao(async (t): Promise<Decisao & { desdeSeq?: number }> => {
      const lote = await lerLote(t, contexto, loteId)
      // Checked inside the transaction, on the batch just read: a second decision on a batch
      // already settled is refused.
      if (lote.situacao !== 'aguardando_aprovacao') throw recusa('Este lote já não espera a sua decisão.')
      if (decisao === 'recusar') {
        devolver(t, ator, lote, motivo)
        return { situacao: 'rascunho', mudancas: [] }
      }
      const plano = await planoSemImpedimentos(t, ator.orgId, lote)
      const mudancas = lote.origem === 'linha_de_base' ? await mudancasDaLinhaDeBase(t, ator.orgId, lote) : []
      const vistas = new Set(cientes)
      // The key includes the current value, so a change acknowledged as true and since turned
      // false no longer matches. One unseen change is enough to return the whole list, with
      // nothing published.
      if (mudancas.some(mudanca => !vistas.has(chaveDaMudanca(mudanca))))
        return { situacao: 'aguardando_aprovacao', mudancas }
      await publicar(t, ator, plano)
      return { situacao: 'publicado', mudancas: [], desdeSeq: plano.marca.sequencia }
    })
    // `desdeSeq` is taken out of the reply and used only here, to tell `aplicarValores` where to
    // start; returned or still waiting batches skip this step.
    if (resposta.situacao === 'publicado') await aplicarValores(banco, ator.orgId, { desdeSeq })
    return resposta
  },
})
