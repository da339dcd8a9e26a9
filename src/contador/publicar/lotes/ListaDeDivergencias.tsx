/*
 * List of divergences, each with its situation, origin, date and justification, and with the
 * analysis panel where it applies. The list keeps a single id in state to control which panel is
 * expanded, and the row key joins id and criadaEm, so a reopened divergence with a new date gets a
 * fresh row.
 */
import { useState } from 'react'
import { dataHoraBr } from '@/data/calendario/textos'
import { Selo } from '@/data/ui/avisos/Selo'
import type { DefinicaoDeFiltro } from '../../pecas/filtros'
import { AnaliseDaDivergencia } from '../../pedidos/AnaliseDaDivergencia'
import type { DivergenciaDaCentral } from '../../valores/tipos'

/**
 * The keys are the stored values. They label the seal and also serve as the filter options, which
 * Publicacoes compares with situacao in its query.
 */
const SITUACOES = { aberta: 'Aberta', aceita: 'Aceita', resolvida: 'Resolvida' }
const ORIGENS = {
  migracao: 'Veio da linha de base',
  religada: 'Mudou com a trava desligada',
  mes_fechado: 'Lançado em mês fechado',
  depois_do_lote: 'Mudou depois do lote',
}

export const SITUACAO_DA_DIVERGENCIA: DefinicaoDeFiltro = {
  chave: 'situacao',
  rotulo: 'Situação',
  opcoes: SITUACOES,
}

export function ListaDeDivergencias({ divergencias }: { divergencias: readonly DivergenciaDaCentral[] }) {
  // One id for the whole list, so at most one analysis is expanded: opening B while A is open
  // closes A, and clicking B again sets null. An item that stops being open keeps its panel while
  // its id is here, so the panel does not vanish in the middle of use.
  const [emAnalise, setEmAnalise] = useState<string | null>(null)
  return (
    <ul className="cartao divide-y divide-slate-100 py-1 text-sm">
      {divergencias.map(divergencia => {
        const { id, resumo, origem, situacao, criadaEm, justificativa } = divergencia
        // A aceita reabre sob o mesmo id quando o título muda outra vez.
        return (
          <li key={id + criadaEm} className="flex flex-col gap-1.5 py-3">
            <p className="text-slate-900">
              <Selo tom={situacao === 'aberta' ? 'atencao' : 'neutro'}>{SITUACOES[situacao]}</Selo> {resumo}
            </p>
            <p className="text-xs text-slate-600">
              {ORIGENS[origem]} · {dataHoraBr(criadaEm)}
              {justificativa && ` · “${justificativa}”`}
            </p>
            {(situacao === 'aberta' || id === emAnalise) && (
              <AnaliseDaDivergencia
                divergencia={divergencia}
                aberta={id === emAnalise}
                abrir={() => setEmAnalise(id === emAnalise ? null : id)}
              />
            )}
          </li>
        )
      })}
    </ul>
  )
}
