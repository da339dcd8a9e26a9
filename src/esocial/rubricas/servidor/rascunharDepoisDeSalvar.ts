/*
 * Tries to draft the S-1010 of a rubric right after it is saved, and tidies up drafts that the
 * save made stale. The new draft comes first, because its key tells which of the others to
 * withdraw. An esocial refusal becomes a message in the answer rather than an error.
 */
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { type RubricaDaEmpresa, situacaoNoGoverno } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { ehMes } from '@/data/calendario/dias'
import { COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'
import { naMesa } from '../../eventos/servidor/mesa'
import { gerarRascunho, retirarEvento } from '../../eventos/servidor/rascunhos'
import type { EventoEsocial } from '../../tipos'
import { eventosDaRubrica, inicioNoMes, lerRubrica } from './lerRubrica'

/**
 * An empty object means there is nothing to tell: no draft was due, or the event found is not a
 * draft.
 */
type Resposta = { evento?: { ok: boolean; motivo?: string }; eventoId?: string }

const semRascunho = (porQue: string): Resposta => ({
  evento: { ok: false, motivo: `O S-1010 não foi gerado: ${porQue}` },
})

/** Uma mudança com data não desfaz a linha que vale até a véspera dela. */
function aindaValeAntes(linha: RubricaDaEmpresa, { entrada }: EventoEsocial): boolean {
  // If the row now starts in 2026-05 and a draft starts in 2025-01, the draft stays when a version
  // starting in 2025-01 was in force then. If the start was merely corrected, no version begins
  // there and the draft goes. Months compare correctly as text.
  const inicio = entrada?.iniValid
  return ehMes(inicio) && inicio < linha.iniValid && inicioNoMes(linha, inicio) === inicio
}

/** A rubrica já está salva: o que impedir o S-1010 só se conta. */
export const rascunharDepoisDeSalvar = (contexto: Contexto, empresaId: string, codRubr: string): Promise<Resposta> =>
  naMesa(contexto, async (mesa): Promise<Resposta> => {
    const ambiente = await mesa.ambiente(empresaId)
    const linha = await lerRubrica(mesa, empresaId, codRubr)
    // A row already marked as accepted in this environment needs no event either.
    if (ambiente === 'desligado' || !linha?.dados.natRubr || situacaoNoGoverno(linha, ambiente) === 'aceita') return {}
    const { desfecho, evento } = await gerarRascunho(mesa, { codigo: 'S-1010', empresaId, referencia: { codRubr } })
    for (const outro of await eventosDaRubrica(mesa, linha, ambiente))
      if (outro.situacao === 'rascunho' && outro.chave !== evento.chave && !aindaValeAntes(linha, outro))
        await retirarEvento(mesa, outro, 'cancelado', 'A rubrica mudou de validade.')
    // Mudada e desfeita, a rubrica volta a ser a que o governo aceitou.
    if (desfecho === 'nada_mudou')
      mesa.t.atualizar(`${mesa.raiz}/${COLECOES_DO_ESOCIAL.tabelas}/${linha.id}`, { noGoverno: 'aceita', ambiente })
    if (desfecho === 'a_caminho') return semRascunho('o anterior ainda está a caminho do governo.')
    return evento.situacao === 'rascunho' ? { evento: { ok: true }, eventoId: evento.id } : {}
  }).catch(erro => {
    // Other errors go on to the caller, so a real failure is not shown as a refusal.
    if (erro instanceof RecusaDoEsocial) return semRascunho(erro.message)
    throw erro
  })
