/*
 * Small display pieces for checking a place's goods: a notice for when there are no places, a
 * count before starting, and the list of items. ResumoDoLugar gets its numbers from the audit
 * functions, while ListaDaAuditoria only draws the items it is given. Empty cases end in the same
 * small grey text.
 */
import { Check } from 'lucide-react'
import type { ReactNode } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import type { Ativo, ItemEsperadoDaAuditoria } from '../tipos'
import {
  ehOAlmoxarifado,
  fraseDaUltimaConferencia,
  type LugarDaAuditoria,
  novaAuditoria,
  resultadoDaAuditoria,
} from './auditoria'

export const TextoMiudo = ({ texto }: { texto: ReactNode }) => <p className="text-sm text-slate-600">{texto}</p>

/** Conferir é por posto, e a empresa ainda não tem nenhum. */
export function AvisoSemPosto({ aoIr }: { aoIr: (() => void) | false }) {
  // With aoIr false the notice stops after its first sentence and offers no button.
  return (
    <Aviso gravidade="info">
      Conferência e auditoria são por posto, e ainda não há nenhum.
      {aoIr && (
        <>
          {' '}
          Cadastre o primeiro em{' '}
          <button type="button" className="font-medium text-marca-700 hover:underline" onClick={aoIr}>
            Postos de Serviço
          </button>
          .
        </>
      )}
    </Aviso>
  )
}

/** Quantos bens há para conferir num lugar, antes de começar. */
export function ResumoDoLugar({ ativos, lugar }: { ativos: readonly Ativo[]; lugar: LugarDaAuditoria }) {
  // Builds a throwaway audit with no actor and no time just to count, so the preview follows the
  // same rules as the audit that is opened later.
  const { esperadosNoPosto, comExplicacao } = resultadoDaAuditoria(novaAuditoria(ativos, lugar, null, ''))
  // Both counts must be empty for the 'nothing here' text. With 0 to check and 2 explained, the
  // summary still appears and mentions the 2.
  if (!esperadosNoPosto && !comExplicacao.length)
    return (
      <TextoMiudo
        texto={
          ehOAlmoxarifado(lugar.id)
            ? 'O almoxarifado não tem bem guardado.'
            : 'Este posto não tem equipamento da empresa cadastrado.'
        }
      />
    )
  return (
    <TextoMiudo
      texto={
        <>
          <b>{esperadosNoPosto}</b> {esperadosNoPosto === 1 ? 'item' : 'itens'} para conferir
          {comExplicacao.length > 0 && ` · ${comExplicacao.length} com a equipe ou fora para conserto`}.
        </>
      }
    />
  )
}

/**
 * explicacao takes precedence over marcado when the second line of text is chosen. What acao
 * returns is drawn at the end of the row.
 */
interface PropsDaLista {
  itens: readonly ItemEsperadoDaAuditoria[]
  vazio: string
  acao?: (item: ItemEsperadoDaAuditoria) => ReactNode
  marcado?: boolean
  explicacao?: boolean
}

export function ListaDaAuditoria({ itens, vazio, acao, marcado = false, explicacao = false }: PropsDaLista) {
  if (!itens.length) return <TextoMiudo texto={vazio} />
  // Read once per drawing, so the rows measure their last check from the same instant.
  const agoraMs = Date.now()
  // Shows the item's explanation if asked for, nothing for items already ticked, and otherwise
  // when it was last seen.
  const complemento = (item: ItemEsperadoDaAuditoria): string => {
    if (explicacao) return item.explicacao ?? ''
    return marcado ? '' : fraseDaUltimaConferencia(item.vistoEm, agoraMs)
  }
  return (
    <ul className="divide-y divide-slate-100">
      {itens.map(item => {
        const { ativoId, patrimonio, categoria, marca, modelo, serie } = item
        // Blanks are dropped at both levels. With only marca A and serie 3 the first part is 'A ·
        // 3', and if all three are missing no dash is left hanging before the complement.
        const apoio = [[marca, modelo, serie].filter(Boolean).join(' · '), complemento(item)]
        return (
          <li key={ativoId} className="flex items-center gap-3 py-2">
            {marcado && <Check aria-label="Conferido" size={18} className="shrink-0 text-emerald-700" />}
            <div className="min-w-0 flex-1">
              <p className={juntarClasses('text-sm', marcado ? 'text-slate-700' : 'font-medium text-slate-900')}>
                {patrimonio} · {categoria}
              </p>
              <p className="text-xs text-slate-600">{apoio.filter(Boolean).join(' — ')}</p>
            </div>
            {acao?.(item)}
          </li>
        )
      })}
    </ul>
  )
}
