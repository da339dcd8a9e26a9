/*
 * Lets the responsible accountant accept an open divergence by justifying it. One transaction
 * reads the record, checks the company and the state, and then stores the acceptance together with
 * its trail entry, so a refusal thrown on the way leaves neither behind.
 */
import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import { z } from 'zod'
import { agoraEmISO } from '@/data/calendario/fuso'
import { umId } from '@/data/servidor/umId'
import { ehContadorResponsavel } from '../../direitos'
import { conferirEmpresa, funcaoDaCentral } from '../../servidor/funcaoDaCentral'
import { anotarNaCentral } from '../../servidor/trilhaDaCentral'
import { MINIMO_DO_MOTIVO } from '../../valores/lote'
import { DIVERGENCIAS, type DivergenciaDaCentral } from '../../valores/tipos'
import { MAXIMO_DO_TEXTO } from '../pedidoDeAjuste'

export default funcaoDaCentral({
  entrada: z.object({
    divergenciaId: umId,
    acao: z.literal('aceitar'),
    justificativa: z.string().trim().max(MAXIMO_DO_TEXTO),
  }),
  quem: ehContadorResponsavel,
  executar: ({ divergenciaId, justificativa }, contexto) =>
    contexto.banco.transacao(async t => {
      const { ator } = contexto
      const caminho = `orgs/${ator.orgId}/${DIVERGENCIAS}/${divergenciaId}` as const
      const divergencia = await t.ler<DivergenciaDaCentral>(caminho)
      if (!divergencia) throw new ErroDaNuvem('not-found', 'Esta divergência não existe mais.')
      const { empresaId, origem, situacao, resumo: alvo } = divergencia
      // The company comes from the stored divergence, not from the input, so the access check
      // applies to the record that will really be changed.
      await conferirEmpresa(contexto, empresaId)
      if (origem === 'migracao') throw recusa('Esta divergência se resolve na linha de base.')
      if (situacao !== 'aberta') throw recusa('Esta divergência já não está em aberto.')
      // The schema has already trimmed the text, so surrounding spaces do not count towards the
      // minimum. The schema sets only the maximum; a short text gets its own phrase here, after
      // the origin and state checks.
      if (justificativa.length < MINIMO_DO_MOTIVO) throw recusa(`Pelo menos ${MINIMO_DO_MOTIVO} letras.`)
      t.atualizar(caminho, { situacao: 'aceita', justificativa, analisadaPorUid: ator.uid, analisadaEm: agoraEmISO() })
      anotarNaCentral(t, ator, { acao: 'aceitar-divergencia', empresaId, alvo, porque: justificativa })
    }),
})
