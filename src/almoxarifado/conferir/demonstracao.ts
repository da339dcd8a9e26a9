/*
 * Builds the sample post audits for the demonstration, after the goods exist. Each entry of
 * CONFERENCIAS is paired by position with a post that is the base of at least two goods, then run
 * through the same functions that open, read and close an audit. The result is one document per
 * pair.
 */
import { somarDias } from '@/data/calendario/dias'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import type { Posto } from '@/escalas/tipos'
import type { Ativo, AuditoriaDePosto } from '../tipos'
import { anotarLeitura, classificarLeitura, fecharAuditoria, novaAuditoria } from './auditoria'

const AUTOR = QUEM_ENTRA.operacoes

/** Uma em que faltou um bem, uma completa e uma que ficou a meio. */
const CONFERENCIAS = [
  { haDias: 2, naoLidos: 1, fechada: true, observacao: 'O rádio que falta estava na ronda.' },
  { haDias: 4, naoLidos: 0, fechada: true, observacao: '' },
  { haDias: 1, naoLidos: 1, fechada: false, observacao: '' },
]

export const parte: ParteDaDemonstracao = {
  depoisDe: ['almoxarifado/bens'],
  gerar(hoje, acervo) {
    const ativos = acervo<Ativo>('ativos')
    const comBens = acervo<Posto>('postos').filter(
      ({ id }) => ativos.filter(({ postoBaseId }) => postoBaseId === id).length > 1,
    )
    return CONFERENCIAS.flatMap(({ haDias, naoLidos, fechada, observacao }, i) => {
      // With two suitable posts the third entry finds none and yields no document.
      const posto = comBens[i]
      if (!posto) return []
      // With hoje at 2026-03-10 and haDias 2, the whole audit happens at 14:00 UTC on 2026-03-08.
      const quando = `${somarDias(hoje, -haDias)}T14:00:00.000Z`
      const { id: postoId, nome, clienteId } = posto
      const nova = novaAuditoria(ativos, { id: postoId, nome, clienteId }, AUTOR, quando)
      const presentes = nova.esperados.filter(({ presencaEsperada }) => presencaEsperada)
      // Leaves out the first naoLidos goods and folds the others in one by one, each classified
      // against the audit as it stands by then. Five present goods with naoLidos 1 give four
      // readings.
      const lida = presentes
        .slice(naoLidos)
        .reduce(
          (aberta, { ativoId }) => anotarLeitura(aberta, classificarLeitura(ativoId, ativos, aberta, quando)),
          nova,
        )
      const pronta = fechada ? fecharAuditoria(lida, AUTOR, quando, observacao) : lida
      return documento<AuditoriaDePosto>('patrimonio_auditorias', { ...pronta, id: `auditoria-${i + 1}` })
    })
  },
}
